namespace Vantrel.Core;

/// <summary>Raised with the unit that came or went.</summary>
[LuaApi]
public sealed class VehicleEvent : StableEvent<BaseInitSystem>;

/// <summary>Announces every unit that spawns, dies or is removed.</summary>
public static class GameEventManager
{
    /// <summary>A unit stands ready.</summary>
    public static VehicleEvent OnNewVehicleSpawned { get; set; } = new();

    /// <summary>A unit died.</summary>
    public static VehicleEvent OnNewVehicleDestroyed { get; set; } = new();

    /// <summary>A unit leaves the scene, alive or as a wreck.</summary>
    public static VehicleEvent OnNewVehicleRemoved { get; set; } = new();
    public static StableEvent OnPlayerVehicleDestroyed { get; set; } = new();
}
