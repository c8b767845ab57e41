namespace Vantrel.Core;

/// <summary>The screen VEHICLE_PICK_PANEL, in which the player chooses a vehicle during a battle. It answers with a <see cref="VehiclePickEvent"/>.</summary>
public interface IVehiclePickScreen
{
    /// <param name="isForcePick">Whether the player must choose a vehicle to go on.</param>
    /// <param name="vehicleList">What to choose from; all suitable vehicles if it is null or empty.</param>
    void Show(bool isForcePick, List<VehicleInfo>? vehicleList);
}
