/*
 * Names the interior of a vehicle and the place for its model, while the component that Initialize
 * adds to the vehicle's entity does the loading. That component also receives the vehicle, because
 * it loads depending on who drives. Component is null until Initialize has run, so
 * VehicleInteriorManagementAttachment checks it before use.
 */
namespace Vantrel.Core;

/// <summary>The interior of a vehicle, for the view of its player.</summary>
public sealed class VehicleInteriorAttachment : SpecificVehicleAttachment
{
    /// <summary>Guid of a <see cref="VehicleInteriorData"/>.</summary>
    public string interiorGuid = "";

    /// <summary>Parent of the interior's model.</summary>
    public Transform? interiorTransform;

    [NotStored] public VehicleInteriorAttachmentComponent? Component;

    public override string GetPackageName() => "com.Velmora.Interior";

    public override void Initialize(VehicleInitSystem owner)
    {
        base.Initialize(owner);
        Component = owner.Entity!.Add<VehicleInteriorAttachmentComponent, VehicleInteriorAttachmentComponentConfig>(new(this, owner));
    }

    public override void Dispose()
    {
        RemoveComponent(ref Component);
        base.Dispose();
    }
}

public sealed class VehicleInteriorAttachmentSlot : SpecificVehicleAttachmentSlot<VehicleInteriorAttachment>;

public sealed class VehicleInteriorAttachmentMonoComponent : SpecificVehicleAttachmentMonoComponent
{
    public VehicleInteriorAttachmentSlot interiorAttachmentSlot = new();

    public override AbstractVehicleAttachmentSlot GetAttachmentSlot() => interiorAttachmentSlot;
}
