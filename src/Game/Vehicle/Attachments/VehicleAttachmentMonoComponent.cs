namespace Vantrel.Core;

public enum EAttachmentSlotType { Universal = 0, Specific = 1 }

/// <summary>An attachment as the model lists it: with a slot of its own, or one that another part of the model holds.</summary>
public sealed class VehicleAttachmentMonoComponent : AbstractVehicleAttachmentMonoComponent
{
    public EAttachmentSlotType attachmentSlotType;
    public UniversalVehicleAttachmentSlot slot = new();
    public SpecificVehicleAttachmentMonoComponent? specificAttachmentMonoComponent;

    public bool isUniversal => attachmentSlotType == EAttachmentSlotType.Universal;
    public bool isSpecific => attachmentSlotType == EAttachmentSlotType.Specific;

    public override AbstractVehicleAttachmentSlot attachmentSlot =>
        isUniversal ? slot : isSpecific && specificAttachmentMonoComponent is { } specific ? specific.attachmentSlot : EmptyVehicleAttachmentSlot.Shared;
}
