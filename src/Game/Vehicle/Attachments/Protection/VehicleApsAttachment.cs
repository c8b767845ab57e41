namespace Vantrel.Core;

/// <summary>A launcher of an active protection system (APS), which shoots down missiles and slow shells before they hit.</summary>
public sealed class VehicleApsAttachment : SpecificVehicleAttachment
{
    /// <summary>Parameters of the launcher, which does nothing without them.</summary>
    public APSProfile? apsProfile;
    public APSVisualProfile? visualProfile;
    public APSTurretProfile? turretProfile;

    /// <summary>
    /// The Z axis of this object is the centre of the protected sector.
    /// Without the object, the vehicle's forward axis is the centre.
    /// </summary>
    public Transform? mountTransform;

    /// <summary>Start points of the interceptors, used in turn.</summary>
    public SceneObject?[] firePoints = [];

    [NotStored] public VehicleApsAttachmentComponent? Component;
    [NotStored] private ApsTurretComponent? _turret;

    public override string GetPackageName() => "com.Velmora.Aps";

    /// <summary>Centre of the protected sector, in world space.</summary>
    public Vector3 GetForward() => (mountTransform ?? vehicle!.Body!).Forward;

    public override void Initialize(VehicleInitSystem owner)
    {
        base.Initialize(owner);
        Component = owner.Entity!.Add<VehicleApsAttachmentComponent, VehicleApsAttachmentComponentConfig>(new(this, owner));
        if (turretProfile is { isEnabled: true } profile && (profile.turret ?? profile.gun) is not null)
            _turret = owner.Entity!.Add<ApsTurretComponent, ApsTurretComponentConfig>(new(Component, profile));
    }

    public override void Dispose()
    {
        RemoveComponent(ref _turret);
        RemoveComponent(ref Component);
        base.Dispose();
    }
}

public sealed class VehicleApsAttachmentSlot : SpecificVehicleAttachmentSlot<VehicleApsAttachment>;

public sealed class VehicleApsAttachmentMonoComponent : SpecificVehicleAttachmentMonoComponent
{
    public VehicleApsAttachmentSlot apsAttachmentSlot = new();

    public override AbstractVehicleAttachmentSlot GetAttachmentSlot() => apsAttachmentSlot;
}
