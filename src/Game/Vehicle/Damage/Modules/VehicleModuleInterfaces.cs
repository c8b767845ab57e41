/*
 * Lets code that handles module damage reach the systems of a unit by what they can do: each
 * interface derived from IVehicleModule exposes the buffs that act on one kind of system.
 * VehicleModuleManager gathers the implementers from the components of its modules into a set, so
 * a system that several modules control is entered once, and builds its module groups from that
 * set.
 */
namespace Vantrel.Core;

/// <summary>A system of a unit that fails when its modules are destroyed.</summary>
public interface IVehicleModule;

public interface IVehicleEngineModule : IVehicleModule
{
    BuffProperty EnginePowerBuffedCoff { get; }
}

/// <summary>A drive with a limited speed.</summary>
public interface IVehicleSpeedModule : IVehicleModule
{
    /// <summary>Buffs of the top speed in reverse.</summary>
    BuffProperty MinSpeedBuffedCoff { get; }
    /// <summary>
    /// Separate from the reverse limit, so that a buff can change one direction and leave the
    /// other.
    /// </summary>
    BuffProperty MaxSpeedBuffedCoff { get; }
}

public interface IVehicleTransmissionModule : IVehicleModule
{
    BuffProperty TransmissionPowerBuffedCoff { get; }
}

public interface IVehicleTrackModule : IVehicleModule
{
    BuffProperty TrackDamagedBuffedCoff { get; }
}

public interface IVehicleTraversingModule : IVehicleModule
{
    BuffProperty TurretSpeedBuffedCoff { get; }
}

public interface IVehicleElevatorModule : IVehicleModule
{
    BuffProperty GunSpeedBuffedCoff { get; }
}

public interface IVehicleBreechModule : IVehicleModule
{
    BuffProperty BreechDamagedBuffedCoff { get; }
    /// <summary>
    /// Kept apart from BreechDamagedBuffedCoff, so that one breech can carry two different values.
    /// </summary>
    BuffProperty BreechDispersionBuffedCoff { get; }
}

public interface IVehicleBarrelModule : IVehicleModule
{
    BuffProperty BarrelDamagedBuffedCoff { get; }
}

public interface IVehicleAmmoReloadModule : IVehicleModule
{
    BuffProperty AmmoShellReloadDeltaTimeBuffedCoff { get; }
}

public interface IVehicleAutoReloaderModule : IVehicleModule
{
    BuffProperty AutoReloadReloadDeltaTimeBuffedCoff { get; }
}

public interface IVehicleSightingModule : IVehicleModule
{
    BuffProperty ViewRangeBuffedCoff { get; }
}

public interface IVehicleSurfaceControlModule : IVehicleModule
{
    BuffProperty SurfaceControlBuffedCoff { get; }
}
