namespace Vantrel.Core;

/// <summary>Raised with the unit that came or went.</summary>
[LuaApi]
public sealed class VehicleEvent : StableEvent<BaseInitSystem>;

/// <summary>Announces units that spawn, die or are removed.</summary>
public static class GameEventManager
{
    /// <summary>Raised when a unit is ready.</summary>
    public static VehicleEvent OnNewVehicleSpawned { get; set; } = new();

    /// <summary>Raised when a unit has died.</summary>
    public static VehicleEvent OnNewVehicleDestroyed { get; set; } = new();

    /// <summary>Raised when a unit leaves the scene, alive or as a wreck.</summary>
    public static VehicleEvent OnNewVehicleRemoved { get; set; } = new();
    public static StableEvent OnPlayerVehicleDestroyed { get; set; } = new();
}
