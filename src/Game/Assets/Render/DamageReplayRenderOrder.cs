namespace Vantrel.Core;

/// <summary>
/// In which order the parts of a damage replay are drawn: plates first and without depth, then modules, then what has to show
/// through everything.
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

    /// <summary>Reports a material that would be drawn at the wrong moment.</summary>
    /// <param name="zWrite">Not looked at if it is below 0.</param>
    /// <param name="zTest">Not looked at if it is off.</param>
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
