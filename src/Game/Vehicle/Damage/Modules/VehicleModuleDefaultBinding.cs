namespace Vantrel.Core;

/// <summary>Tells each module what fails with it: what its maker has named, or else what modules of its kind usually drive.</summary>
public static class VehicleModuleDefaultBinding
{
    public static void BindVehicle(VehicleInitSystem vehicle)
    {
        foreach (InternalModule module in VehicleModuleUtil.GetModules(vehicle))
        {
            if (module.Component is { ControlledVehicleModule.Length: 0 } component)
                component.ControlledVehicleModule = NamedSystem(vehicle, module) is { } named ? [named] : [.. UsualSystems(vehicle, module).Distinct()];
        }
    }

    /// <summary>The last one of the named systems that fits.</summary>
    private static IVehicleModule? NamedSystem(VehicleInitSystem vehicle, InternalModule module)
    {
        IVehicleModule? found = null;
        foreach (string guid in module.connectedModuleGuids)
        {
            if (vehicle.GetVehicleModuleByGuid(guid) is not { } system)
                continue;

            if (module.IsCompatible(system))
                found = system;
            else
                GameLog.Error(LogModule.Vehicle, $"Failed to bind: ({module.GetIndex()}) {module.GetDisplayName()} to {system.GetType().Name} because type is miss-match");
        }

        return found;
    }

    private static IEnumerable<IVehicleModule> UsualSystems(VehicleInitSystem vehicle, InternalModule module)
    {
        VehicleComponents parts = vehicle.vehicleComponents;

        // A vehicle that swims has one engine and one driver for both of its drives.
        IEnumerable<object?> drives = parts.multiInputWrapper!.GetInputWrappers().Select(static wrapper => wrapper.controller);
        IEnumerable<object?> systems = module.moduleType switch
        {
            EInternalModuleType.Transmission or EInternalModuleType.WheelOrTrack or EInternalModuleType.Engine => drives,
            EInternalModuleType.Traversing or EInternalModuleType.Elevator => [parts.mainTurretController],
            EInternalModuleType.Breech or EInternalModuleType.AmmoShell or EInternalModuleType.AutoReloader or EInternalModuleType.Barrel => [parts.mainTankFire],
            EInternalModuleType.Sighting or EInternalModuleType.Radiator => [vehicle.basePawn],
            EInternalModuleType.Crew =>
            [
                .. module.isDriver ? drives : [],
                module.isGunner || module.isReloader ? parts.mainTankFire : null,
                module.isGunner ? parts.mainTurretController : null,
                module.isCommander || module.isRadioer ? vehicle.basePawn : null
            ],
            _ => []
        };
        return systems.OfType<IVehicleModule>();
    }
}
