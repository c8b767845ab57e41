namespace Vantrel.Core;

public enum EAttachmentSlotType { Universal = 0, Specific = 1 }

/// <summary>An entry in a model's list of attachments. Has a slot of its own, or refers to that of another component.</summary>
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
