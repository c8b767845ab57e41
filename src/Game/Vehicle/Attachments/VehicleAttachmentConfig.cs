namespace Vantrel.Core;

/// <summary>Configuration of components that manage all attachments of one kind, or the look of the whole vehicle.</summary>
public struct VehicleAttachmentConfig
{
    public VehicleInitSystem? Vehicle;
}
