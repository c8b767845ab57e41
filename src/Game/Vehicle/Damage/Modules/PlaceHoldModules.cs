/*
 * Gives several gun and turret interfaces a small object that implements them with BuffProperty
 * objects of its own and no further behaviour. VehiclePlaceHold creates one such object for each
 * concrete class and hands out the same one on each access. The base class keeps the name and kind
 * that the subclass passes to it, and derives the colour name from the kind.
 */
namespace Vantrel.Core;

public enum EPlaceHoldConnectModuleType { FireSystem = 0, TurretController = 1 }

/// <summary>Placeholder for a system of a gun or turret, to check whether a module can be connected to one.</summary>
public abstract class AbstractPlaceHoldVehicleModule(string name, EPlaceHoldConnectModuleType type)
{
    public string GetModuleName() => name;

    public EPlaceHoldConnectModuleType GetModuleType() => type;

    /// <summary>
    /// Everything but FireSystem falls into the second branch, so a new member of the enum would
    /// also come out as yellow.
    /// </summary>
    public string GetColorName() => type == EPlaceHoldConnectModuleType.FireSystem ? "orange" : "yellow";
}

public static class VehiclePlaceHold<T> where T : AbstractPlaceHoldVehicleModule, new()
{
    /// <summary>
    /// Each T has its own static instance, shared by all callers, so it must not hold the state of
    /// a single vehicle.
    /// </summary>
    public static T Instance { get; } = new();
}

/// <summary>
/// The empty parameter list makes the public parameterless constructor that the new() constraint of
/// VehiclePlaceHold demands.
/// </summary>
public sealed class PlaceHoldVehicleAmmoReloadModule() : AbstractPlaceHoldVehicleModule("AmmoReloadModule", EPlaceHoldConnectModuleType.FireSystem), IVehicleAmmoReloadModule
{
    public BuffProperty AmmoShellReloadDeltaTimeBuffedCoff { get; } = new();
}

public sealed class PlaceHoldVehicleAutoReloaderModule() : AbstractPlaceHoldVehicleModule("AutoReloaderModule", EPlaceHoldConnectModuleType.FireSystem), IVehicleAutoReloaderModule
{
    public BuffProperty AutoReloadReloadDeltaTimeBuffedCoff { get; } = new();
}

public sealed class PlaceHoldVehicleBreechModule() : AbstractPlaceHoldVehicleModule("VehicleBreechModule", EPlaceHoldConnectModuleType.FireSystem), IVehicleBreechModule
{
    public BuffProperty BreechDamagedBuffedCoff { get; } = new();
    public BuffProperty BreechDispersionBuffedCoff { get; } = new();
}

public sealed class PlaceHoldVehicleBarrelModule() : AbstractPlaceHoldVehicleModule("VehicleBarrelModule", EPlaceHoldConnectModuleType.FireSystem), IVehicleBarrelModule
{
    public BuffProperty BarrelDamagedBuffedCoff { get; } = new();
}

public sealed class PlaceHoldVehicleElevatorModule() : AbstractPlaceHoldVehicleModule("VehicleElevatorModule", EPlaceHoldConnectModuleType.TurretController), IVehicleElevatorModule
{
    public BuffProperty GunSpeedBuffedCoff { get; } = new();
}

public sealed class PlaceHoldVehicleTraversingModule() : AbstractPlaceHoldVehicleModule("VehicleTraversingModule", EPlaceHoldConnectModuleType.TurretController), IVehicleTraversingModule
{
    public BuffProperty TurretSpeedBuffedCoff { get; } = new();
}
