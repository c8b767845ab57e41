namespace Vantrel.Core;

/// <summary>The local player's present choice and unit.</summary>
public static class PlayerGameData
{
    public static VehicleInfo? SelectedVehicleInfo;

    /// <summary>Of the unit that the player drives; it may be gone by now.</summary>
    public static Identity? playerIdentity;
}
