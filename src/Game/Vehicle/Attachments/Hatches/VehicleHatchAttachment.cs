namespace Vantrel.Core;

/// <summary>A lid, or one of its halves. It turns about its own origin; a turn that the model gives it is not kept.</summary>
public sealed class VehicleHatchActivePart
{
    public Transform? activePartTransform;

    /// <summary>The hinge, in the space of the part's parent.</summary>
    public Vector3 axis = Vector3.UnitX;

    /// <summary>Open and closed.</summary>
    public float activeAngle = 90, closeAngle;

    /// <summary>Degrees a second.</summary>
    public float moveSpeed = 120;
}

/// <summary>A hatch that opens and closes. The commander stands in the first one of a vehicle.</summary>
public sealed class VehicleHatchAttachment : SpecificVehicleAttachment
{
    public float hatchRadius = 0.5f;

    /// <summary>Where a person stands in it: so far below this as the person's own record says.</summary>
    public Transform? hatchTransform;

    /// <summary>Where the wrists lie. Z is where the fingers point, Y the back of the hand.</summary>
    public Transform? leftHandSlotTransform, rightHandSlotTransform;

    /// <summary>Even when it is closed, one sees who sits below.</summary>
    public bool isSemiOpen;

    public VehicleHatchActivePart[] activeParts = [];

    /// <summary>While the hatch is not shut, each of these shows the mesh with its number, which has an inside too.</summary>
    public MeshRenderer[] doubleSidedMeshFilters = [];

    public Mesh[] doubleSidedMeshes = [];

    [NotStored] public VehicleHatchAttachmentComponent? Component;

    public override string GetPackageName() => "com.Velmora.Hatch";

    public override void Initialize(VehicleInitSystem owner)
    {
        base.Initialize(owner);
        Component = owner.Entity!.Add<VehicleHatchAttachmentComponent, VehicleHatchAttachmentComponentConfig>(new(this));
    }

    public override void Dispose()
    {
        RemoveComponent(ref Component);
        base.Dispose();
    }
}

public sealed class VehicleHatchAttachmentSlot : SpecificVehicleAttachmentSlot<VehicleHatchAttachment>;

public sealed class VehicleHatchAttachmentMonoComponent : SpecificVehicleAttachmentMonoComponent
{
    public VehicleHatchAttachmentSlot hatchAttachmentSlot = new();

    public override AbstractVehicleAttachmentSlot GetAttachmentSlot() => hatchAttachmentSlot;
}
