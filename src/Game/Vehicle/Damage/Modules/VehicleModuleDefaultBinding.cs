namespace Vantrel.Core;

/// <summary>Tells each module what fails with it: what its maker has named, or else what modules of its kind usually drive.</summary>
public static class VehicleModuleDefaultBinding
{
    public static void BindVehicle(BaseInitSystem vehicle)
    {
        var taken = new HashSet<IVehicleModule>();
        foreach (InternalModule module in VehicleModuleUtil.GetModules(vehicle))
        {
            if (module.Component is not { ControlledVehicleModule.Length: 0 } component)
                continue;

            if (NamedSystem(vehicle, module) is { } named)
            {
                component.ControlledVehicleModule = [named];
                taken.Add(named);
                continue;
            }

            component.ControlledVehicleModule = vehicle switch
            {
                VehicleInitSystem ground => [.. UsualSystems(ground, module).Distinct()],
                FlightInitSystem aircraft => [.. UsualSystems(aircraft, module, taken)],
                _ => []
            };
        }
    }

    /// <param name="aircraft">Whose module it is.</param>
    /// <param name="module">One that names no system.</param>
    /// <param name="taken">What earlier modules have named: an engine with a module of its own needs no second one.</param>
    private static IEnumerable<IVehicleModule> UsualSystems(FlightInitSystem aircraft, InternalModule module, HashSet<IVehicleModule> taken) => module.moduleType switch
    {
        EInternalModuleType.Engine => aircraft.GetEngines().Except(taken),
        EInternalModuleType.Traversing or EInternalModuleType.Elevator => aircraft.flightComponents.turretControllers.Take(1),
        EInternalModuleType.Breech or EInternalModuleType.AmmoShell or EInternalModuleType.AutoReloader or EInternalModuleType.Barrel =>
            aircraft.flightComponents.fireSystems.Take(1),
        EInternalModuleType.Sighting or EInternalModuleType.Radiator => [(IVehicleModule)aircraft.basePawn!],
        _ => []
    };

    /// <summary>The last one of the named systems that fits.</summary>
    private static IVehicleModule? NamedSystem(BaseInitSystem vehicle, InternalModule module)
    {
        IVehicleModule? found = null;
        foreach (string guid in module.connectedModuleGuids)
        {
            if (vehicle.GetVehicleModuleByGuid(guid) is not { } system)
                GameLog.Error(LogModule.Vehicle, $"Failed to find connected module guid: {guid}");
            else if (module.IsCompatible(system))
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
