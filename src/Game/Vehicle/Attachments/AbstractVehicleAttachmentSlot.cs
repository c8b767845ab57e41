namespace Vantrel.Core;

/// <summary>Holds an attachment in the file of a model.</summary>
public abstract class AbstractVehicleAttachmentSlot
{
    /// <summary>What the attachment is, in case this build does not know it.</summary>
    public string packageName = "";

    /// <summary>Null if the slot is empty or holds something that this build does not know.</summary>
    public abstract AbstractVehicleAttachment? GetAttachment();
}

public sealed class EmptyVehicleAttachmentSlot : AbstractVehicleAttachmentSlot
{
    public static readonly EmptyVehicleAttachmentSlot Shared = new();

    public override AbstractVehicleAttachment? GetAttachment() => null;
}

/// <summary>Takes any attachment whose class names itself in the file.</summary>
public sealed class UniversalVehicleAttachmentSlot : AbstractVehicleAttachmentSlot
{
    public UniversalVehicleAttachment? attachment;

    public override AbstractVehicleAttachment? GetAttachment() => attachment;
}

/// <summary>Takes attachments of one class.</summary>
public class SpecificVehicleAttachmentSlot<T> : AbstractVehicleAttachmentSlot where T : SpecificVehicleAttachment
{
    public T? attachment;

    public override AbstractVehicleAttachment? GetAttachment() => attachment;
}
