namespace Vantrel.Core;

/// <summary>Keeps the glow of a shell's entry on the plate of a replay's model, however that is turned.</summary>
public sealed class ShellHole : SceneComponent
{
    private const float Probe = 0.1f;

    private static readonly ShaderProperty StartTime = ShaderProperty.Id("_StartTime"), Strength = ShaderProperty.Id("_Strength"), Seed = ShaderProperty.Id("_Seed");

    private Vector3? _hitNormal;

    /// <summary>The model. Point and direction count in its space.</summary>
    public Transform? root { get; set; }
    public Vector3 hitPoint { get; set; }
    public Vector3 hitDir { get; set; }

    /// <param name="strength">From 1 to 3: how far its cracks reach, and how long it glows.</param>
    public void RegisterComponent(float strength)
    {
        if (Object.Get<MeshRenderer>()?.Overrides is { } look)
        {
            look.Set(StartTime, DamageReplayClock.Now);
            look.Set(Strength, strength);
            look.Set(Seed, Rand.Looks.Range(0, MathF.Tau));
        }

        Vector3 direction = GetWorldHitDir();
        bool isOnPlate = Physics.Raycast(GetWorldHitPoint() - direction * Probe, direction, out RayHit plate, 2 * Probe, 1 << SceneLayers.InternalReplay);
        _hitNormal = isOnPlate ? root!.DirectionToLocal(plate.Normal) : null;
        OnFrame(0);
    }

    public Vector3 GetWorldHitPoint() => root!.ToWorld(hitPoint);

    public Vector3 GetWorldHitDir() => root!.DirectionToWorld(hitDir);

    /// <summary>Against the shot, if no plate was found.</summary>
    public Vector3 GetWorldHitNormal() => root!.DirectionToWorld(_hitNormal ?? -hitDir);

    protected override void OnFrame(float dt)
    {
        if (root is { Object.IsGone: false })
            Transform.SetPose(GetWorldHitPoint(), Turn.Look(GetWorldHitNormal()));
    }
}
