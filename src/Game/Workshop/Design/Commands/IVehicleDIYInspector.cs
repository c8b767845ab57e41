namespace Vantrel.Core.Interface;

/// <summary>The inspector of the vehicle workshop, as far as the history needs it.</summary>
public interface IVehicleDIYInspector
{
    /// <summary>Shows the values of what is picked as they are now.</summary>
    void RefreshInspector();
}
