namespace Vantrel.Core;

/// <summary>A launcher of active protection: it shoots down missiles and slow shells before they hit.</summary>
public sealed class VehicleApsAttachment : SpecificVehicleAttachment
{
    /// <summary>Without it the launcher does nothing.</summary>
    public APSProfile? apsProfile;
    public APSVisualProfile? visualProfile;
    public APSTurretProfile? turretProfile;

    /// <summary>Its Z is the middle of what the launcher covers. Without it that is the vehicle's nose.</summary>
    public Transform? mountTransform;

    /// <summary>Where the interceptors leave, in turn.</summary>
    public SceneObject?[] firePoints = [];

    [NotStored] public VehicleApsAttachmentComponent? Component;
    [NotStored] private ApsTurretComponent? _turret;

    public override string GetPackageName() => "com.Velmora.Aps";

    /// <summary>The middle of what it covers, in the world.</summary>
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
