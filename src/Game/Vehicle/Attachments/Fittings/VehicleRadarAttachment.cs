/*
 * Turns an antenna a little in each update, unless the vehicle's TrackController reports that it
 * is not visible. Initialize adds the component that does this to the vehicle's entity, and the
 * component reads axis, speed and transform from the attachment each time, so changed values take
 * effect at once.
 */
namespace Vantrel.Core;

/// <summary>Rotates a radar antenna, for its looks only.</summary>
[StoredName("VehicleRadarAttachment")]
public sealed class VehicleRadarAttachment : UniversalVehicleAttachment
{
    public Transform? radarTransform;

    /// <summary>In the antenna's own space.</summary>
    public Vector3 axis = Vector3.UnitY;

    /// <summary>Degrees a second.</summary>
    public float rotateSpeed = 30;

    [NotStored] public VehicleRadarAttachmentComponent? Component;

    public override string GetPackageName() => "com.Velmora.Radar";

    public override void Initialize(VehicleInitSystem owner)
    {
        base.Initialize(owner);
        Component = owner.Entity!.Add<VehicleRadarAttachmentComponent, VehicleRadarAttachmentComponentConfig>(new(this));
    }

    public override void Dispose()
    {
        RemoveComponent(ref Component);
        base.Dispose();
    }
}

public readonly record struct VehicleRadarAttachmentComponentConfig(VehicleRadarAttachment Data);

public sealed class VehicleRadarAttachmentComponent : GameComponent<VehicleRadarAttachmentComponentConfig>, IUpdatable
{
    private TrackController? _trackController;

    public override void OnActivate()
    {
        base.OnActivate();
        _trackController = Entity.Get<TrackController>();
    }

    public void Update(float dt)
    {
        VehicleRadarAttachment data = Config.Data;
        // Without a TrackController the left side is null, which differs from false, so the
        // antenna turns.
        if (_trackController?.isVisible.Get() != false && data.radarTransform is { Object.IsGone: false } aerial)
            aerial.LocalRotation = Quaternion.Normalize(aerial.LocalRotation * Turn.About(data.axis, data.rotateSpeed * dt));
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        _trackController = null;
    }
}
