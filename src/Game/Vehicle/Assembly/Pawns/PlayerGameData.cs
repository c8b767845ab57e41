namespace Vantrel.Core;

/// <summary>The selected vehicle and the unit of the local player.</summary>
public static class PlayerGameData
{
    public static VehicleInfo? SelectedVehicleInfo;

    /// <summary>Identity of the unit that the player drives or drove last.</summary>
    public static Identity? playerIdentity;
}
