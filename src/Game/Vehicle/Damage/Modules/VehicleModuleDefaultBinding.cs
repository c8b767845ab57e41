namespace Vantrel.Core;

/// <summary>Connects each module to the systems that fail with it: those that it names, or else the usual ones for its type.</summary>
public static class VehicleModuleDefaultBinding
{
    public static void BindVehicle(BaseInitSystem vehicle)
    {
        // In the garage, aircraft have no weapons to connect.
        if (vehicle is FlightInitSystem { InstanceNetType: InstanceNetType.Garage })
            return;

        var taken = new HashSet<IVehicleModule>();
        foreach (InternalModule module in VehicleModuleUtil.GetModules(vehicle))
        {
            if (module.Component is not { ControlledVehicleModule.Length: 0 } component)
                continue;

            // Of the systems in connectedModuleGuids, only the last one counts. Those in chosenModuleGuids all count.
            IVehicleModule[] named = [.. FindFitting(vehicle, module, module.connectedModuleGuids).TakeLast(1).Union(FindFitting(vehicle, module, module.chosenModuleGuids))];
            if (named.Length > 0)
            {
                component.ControlledVehicleModule = named;
                taken.UnionWith(named);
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

    /// <param name="aircraft">The owner of the module.</param>
    /// <param name="module">A module that names no system.</param>
    /// <param name="taken">Systems that earlier modules have named: an engine with a module of its own needs no second one.</param>
    private static IEnumerable<IVehicleModule> UsualSystems(FlightInitSystem aircraft, InternalModule module, HashSet<IVehicleModule> taken) => module.moduleType switch
    {
        EInternalModuleType.Engine => aircraft.GetEngines().Except(taken),
        EInternalModuleType.Traversing or EInternalModuleType.Elevator => aircraft.flightComponents.turretControllers.Take(1),
        EInternalModuleType.Breech or EInternalModuleType.AmmoShell or EInternalModuleType.AutoReloader or EInternalModuleType.Barrel =>
            aircraft.flightComponents.fireSystems.Take(1),
        EInternalModuleType.Sighting or EInternalModuleType.Radiator => [(IVehicleModule)aircraft.basePawn!],
        _ => []
    };

    private static IEnumerable<IVehicleModule> FindFitting(BaseInitSystem vehicle, InternalModule module, List<string> guids)
    {
        foreach (string guid in guids)
        {
            if (vehicle.GetVehicleModuleByGuid(guid) is not { } system)
                GameLog.Error(LogModule.Vehicle, $"Failed to find connected module guid: {guid}");
            else if (module.IsCompatible(system))
                yield return system;
            else
                GameLog.Error(LogModule.Vehicle, $"Failed to bind: ({module.GetIndex()}) {module.GetDisplayName()} to {system.GetType().Name} because type is miss-match");
        }
    }

    private static IEnumerable<IVehicleModule> UsualSystems(VehicleInitSystem vehicle, InternalModule module)
    {
        VehicleComponents parts = vehicle.vehicleComponents;

        // An amphibious vehicle has one engine and one driver for both of its drives.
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
