namespace Vantrel.Core;

/// <summary>Keeps the glowing hole of a shell on the plate of a replay's model, however the model is turned.</summary>
public sealed class ShellHole : SceneComponent
{
    /// <summary>Search distance for the plate around the hit, in metres: the unit may have moved on by a frame.</summary>
    private const float Probe = 0.3f;

    private static readonly ShaderProperty StartTime = ShaderProperty.Id("_StartTime"), Strength = ShaderProperty.Id("_Strength"), Seed = ShaderProperty.Id("_Seed");

    /// <summary>The model. Point and directions are in its space.</summary>
    public Transform? root { get; set; }
    public Vector3 hitPoint { get; set; }
    public Vector3 hitDir { get; set; }
    public Vector3 hitNormal { get; set; }

    /// <summary>Normal of the real plate that was hit, since the copy has no colliders. If none is found, points against the shot.</summary>
    public static Vector3 NormalOfPlate(Vector3 hitPoint, Vector3 hitDir) =>
        Physics.Raycast(hitPoint - hitDir * Probe, hitDir, out RayHit plate, 2 * Probe, 1 << SceneLayers.HitBoxLayer) ? plate.Normal : -hitDir;

    /// <param name="strength">From 1 to 3: the reach of its cracks and the duration of its glow.</param>
    public void RegisterComponent(float strength)
    {
        if (Object.Get<MeshRenderer>()?.Overrides is { } look)
        {
            look.Set(StartTime, DamageReplayClock.Now);
            look.Set(Strength, strength);
            look.Set(Seed, Rand.Cosmetic.Range(0, MathF.Tau));
        }

        OnFrame(0);
    }

    public Vector3 GetWorldHitPoint() => root!.ToWorld(hitPoint);

    public Vector3 GetWorldHitDir() => root!.DirectionToWorld(hitDir);

    public Vector3 GetWorldHitNormal() => root!.DirectionToWorld(hitNormal);

    protected override void OnFrame(float dt)
    {
        if (root is { Object.IsGone: false })
            Transform.SetPose(GetWorldHitPoint(), Turn.Look(GetWorldHitNormal()));
    }
}
