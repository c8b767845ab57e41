namespace Vantrel.Core;

public struct CaptureZoneComponentConfig
{
    public long ZoneId;
    public string ZoneName;
    public Vector3 Position;

    /// <summary>In metres.</summary>
    public float Radius;
}

/// <summary>Detects units in a capture zone. A zone is a sphere, so units high above it are outside.</summary>
public sealed class CaptureZoneComponent : GameComponent<CaptureZoneComponentConfig>
{
    public CaptureZoneInfo Info { get; private set; } = null!;

    /// <summary>Whether the zone detects units. False until the mode enables it.</summary>
    public bool IsDetectionArmed { get; private set; }

    public void ArmDetection() => IsDetectionArmed = true;
    public void DisarmDetection() => IsDetectionArmed = false;

    public bool ContainsPoint(Vector3 position) =>
        IsDetectionArmed && Vector3.DistanceSquared(Config.Position, position) <= Config.Radius * Config.Radius;

    public override void OnActivate() => transform!.Position = Config.Position;

    public override void OnRecycled()
    {
        base.OnRecycled();
        Info = null!;
        IsDetectionArmed = false;
    }

    protected override void OnInit()
    {
        Info = new CaptureZoneInfo(Config.ZoneName, Config.Position, Config.Radius);
        Info.SetIndex(Config.ZoneId);
    }
}
