namespace Vantrel.Core;

/// <summary>
/// Render queues for views into a vehicle. A damage replay draws first the plates, which write no depth, then modules, then everything
/// that is visible through them.
/// </summary>
public static class DamageReplayRenderOrder
{
    public const int HitBox = 3000;
    public const int HitBoxFade = 3030;
    public const int InternalModule = 3040;
    public const int DamagedModule = 3041;
    public const int FragmentStreak = 3060;
    public const int Projectile = 3070;
    public const int GarageXRayModule = 2050;

    internal static readonly ShaderProperty ZWrite = ShaderProperty.Id("_ZWrite"), ZTest = ShaderProperty.Id("_ZTest");

    /// <summary>Reports a material that is missing, or has a wrong render queue or depth setting.</summary>
    /// <param name="zWrite">Not checked if below 0.</param>
    /// <param name="zTest">Not checked if off.</param>
    public static void Validate(Material? mat, int queue, int zWrite, DepthTest zTest)
    {
        if (mat is null)
        {
            ResourceLog.Error($"Replay material for queue {queue} is missing");
            return;
        }

        if (mat.Queue != queue)
            ResourceLog.Error($"{mat.Name}: renderQueue {mat.Queue}, expected {queue}");
        if (zWrite >= 0 && (int)mat.GetFloat(ZWrite) != zWrite)
            ResourceLog.Error($"{mat.Name}: _ZWrite {mat.GetFloat(ZWrite)}, expected {zWrite}");
        if (zTest != DepthTest.Off && (DepthTest)(int)mat.GetFloat(ZTest) != zTest)
            ResourceLog.Error($"{mat.Name}: _ZTest {(DepthTest)(int)mat.GetFloat(ZTest)}, expected {zTest}");
    }
}
