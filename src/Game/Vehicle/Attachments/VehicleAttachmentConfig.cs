namespace Vantrel.Core;

/// <summary>For the parts of a vehicle that govern all its attachments of a kind, or its looks as a whole.</summary>
public struct VehicleAttachmentConfig
{
    public VehicleInitSystem? Vehicle;
}
