namespace Vantrel.Core;

/// <summary>Stores an attachment in the file of a model.</summary>
public abstract class AbstractVehicleAttachmentSlot
{
    /// <summary>Id of the kind of attachment. Names the attachment in the log if this build does not support it.</summary>
    public string packageName = "";

    /// <summary>The attachment; null if the slot is empty, or this build does not support the attachment.</summary>
    public abstract AbstractVehicleAttachment? GetAttachment();
}

public sealed class EmptyVehicleAttachmentSlot : AbstractVehicleAttachmentSlot
{
    public static readonly EmptyVehicleAttachmentSlot Shared = new();

    public override AbstractVehicleAttachment? GetAttachment() => null;
}

/// <summary>The common slot: stores an attachment with its class name in the file.</summary>
public sealed class UniversalVehicleAttachmentSlot : AbstractVehicleAttachmentSlot
{
    public UniversalVehicleAttachment? attachment;

    public override AbstractVehicleAttachment? GetAttachment() => attachment;
}

/// <summary>Stores attachments of one class.</summary>
public class SpecificVehicleAttachmentSlot<T> : AbstractVehicleAttachmentSlot where T : SpecificVehicleAttachment
{
    public T? attachment;

    public override AbstractVehicleAttachment? GetAttachment() => attachment;
}
