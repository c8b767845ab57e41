namespace Vantrel.Core;

/// <summary>The local player's selected vehicle and current unit.</summary>
public static class PlayerGameData
{
    public static VehicleInfo? SelectedVehicleInfo;

    /// <summary>Identity of the unit that the player drives or drove last.</summary>
    public static Identity? playerIdentity;
}
