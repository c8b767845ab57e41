namespace Vantrel.Core;

/// <summary>Configuration of components that serve a vehicle as a whole, not one of its attachments.</summary>
public struct VehicleAttachmentConfig
{
    public VehicleInitSystem? Vehicle;
}
