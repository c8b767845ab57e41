namespace Vantrel.Core;

/// <summary>A lid, or one of its halves. It rotates about its own origin; its rotation in the model is replaced.</summary>
public sealed class VehicleHatchActivePart
{
    public Transform? activePartTransform;

    /// <summary>Axis of the hinge, in the space of the part's parent.</summary>
    public Vector3 axis = Vector3.UnitX;

    /// <summary>Angles in degrees when open and closed.</summary>
    public float activeAngle = 90, closeAngle;

    /// <summary>Degrees a second.</summary>
    public float moveSpeed = 120;
}

/// <summary>A hatch that opens and closes. The first hatch of a vehicle is the commander's.</summary>
public sealed class VehicleHatchAttachment : SpecificVehicleAttachment
{
    public float hatchRadius = 0.5f;

    /// <summary>Reference point for the character in the hatch. The character's record defines how far below this point he stands.</summary>
    public Transform? hatchTransform;

    /// <summary>Poses of the wrists: Z is the direction of the fingers, Y the back of the hand.</summary>
    public Transform? leftHandSlotTransform, rightHandSlotTransform;

    /// <summary>Whether the crew member below the hatch is visible even while it is closed.</summary>
    public bool isSemiOpen;

    public VehicleHatchActivePart[] activeParts = [];

    /// <summary>While the hatch is not closed, each of these renderers shows the double-sided mesh with the same index.</summary>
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
