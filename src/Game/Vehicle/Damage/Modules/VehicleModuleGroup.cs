/*
 * Turns the state of a system's modules into buffs on that system's properties. For picks the
 * modules that control the system, sorts them by crew role and by module type, and creates a group
 * wherever the system offers the matching property. Each group listens to its modules and, on a
 * change of state or substitute, recalculates the loss over all of them, then adds, updates or
 * removes its one buff. Damage events take a separate path, which can set off an ammunition
 * explosion. The modules must be bound to their systems before For runs, and Cleanup ends the
 * listening.
 */
namespace Vantrel.Core;

/// <summary>The modules or crewmen on which one ability of a unit depends. Damage to them lowers the ability through a buff.</summary>
public sealed class VehicleModuleGroup
{
    /// <summary>Smaller changes do not update the buff.</summary>
    private const float ChangeEpsilon = 0.01f;

    /// <summary>
    /// The cast yields null for a system that lacks the interface, which is how For learns that the
    /// ability does not apply to it. Abilities that ByCrew shares with ByModule have a field of
    /// their own.
    /// </summary>
    private static readonly Ability Engine = new("VehicleEngineModuleDamagedBuff", static system => (system as IVehicleEngineModule)?.EnginePowerBuffedCoff);
    private static readonly Ability Breech = new("VehicleBreechModuleDamagedBuff", static system => (system as IVehicleBreechModule)?.BreechDamagedBuffedCoff);
    private static readonly Ability AmmoReload = new("VehicleAmmoShellModuleDamagedBuff", static system => (system as IVehicleAmmoReloadModule)?.AmmoShellReloadDeltaTimeBuffedCoff);
    private static readonly Ability Traversing = new("VehicleTraversingModuleDamagedBuff", static system => (system as IVehicleTraversingModule)?.TurretSpeedBuffedCoff);
    private static readonly Ability Elevator = new("VehicleElevatorModuleDamagedBuff", static system => (system as IVehicleElevatorModule)?.GunSpeedBuffedCoff);
    private static readonly Ability Sighting = new("VehicleSightModuleDamagedBuff", static system => (system as IVehicleSightingModule)?.ViewRangeBuffedCoff);

    /// <summary>
    /// Static initializers run from top to bottom, so this table and ByCrew must stay below the
    /// Ability fields, or they would store nulls. Sighting parts and radiators share an ability but
    /// still form separate groups, since For groups by type.
    /// </summary>
    private static readonly Dictionary<EInternalModuleType, Ability> ByModule = new()
    {
        [EInternalModuleType.Engine] = Engine,
        [EInternalModuleType.Breech] = Breech,
        [EInternalModuleType.AmmoShell] = AmmoReload,
        [EInternalModuleType.Traversing] = Traversing,
        [EInternalModuleType.Elevator] = Elevator,
        [EInternalModuleType.Sighting] = Sighting,
        [EInternalModuleType.Radiator] = Sighting,
        [EInternalModuleType.Transmission] = new("VehicleTransmissionModuleDamagedBuff", static system => (system as IVehicleTransmissionModule)?.TransmissionPowerBuffedCoff),
        [EInternalModuleType.AutoReloader] = new("VehicleAutoReloaderModuleDamagedBuff", static system => (system as IVehicleAutoReloaderModule)?.AutoReloadReloadDeltaTimeBuffedCoff),
        [EInternalModuleType.SurfaceControlRope] = new("VehicleSurfaceControlModuleDamagedBuff", static system => (system as IVehicleSurfaceControlModule)?.SurfaceControlBuffedCoff),
        [EInternalModuleType.Barrel] = new("VehicleBarrelModuleDamagedBuff", static system => (system as IVehicleBarrelModule)?.BarrelDamagedBuffedCoff),
        [EInternalModuleType.WheelOrTrack] = new("VehicleTrackModuleDamagedBuff", static system => (system as IVehicleTrackModule)?.TrackDamagedBuffedCoff)
    };

    /// <summary>
    /// One man can serve in several groups: a gunner counts for Breech, Traversing and Elevator, as
    /// far as the system has their properties. Crew and parts with the same ability form separate
    /// groups, each with its own buff on the same property.
    /// </summary>
    private static readonly (Ability Ability, ECrewType[] Men)[] ByCrew =
    [
        (Engine, [ECrewType.Driver]),
        (Breech, [ECrewType.Gunner]),
        (AmmoReload, [ECrewType.Reloader]),
        (Traversing, [ECrewType.Gunner]),
        (Elevator, [ECrewType.Gunner]),
        (Sighting, [ECrewType.Radioman, ECrewType.Commander])
    ];

    private readonly BaseInitSystem _vehicle;
    private readonly Ability _ability;
    private readonly BuffProperty _property;
    private readonly List<InternalModule> _modules;

    /// <summary>Whether the modules are tracks or wheels: to lose one is to lose all, and lighter damage has no effect.</summary>
    private readonly bool _isChain;
    /// <summary>
    /// Null until the first damage. It can also hold a buff that is no longer applied, so Refresh
    /// checks IsApplied and not just for null.
    /// </summary>
    private VehicleModuleBuff? _buff;

    private VehicleModuleGroup(BaseInitSystem vehicle, Ability ability, BuffProperty property, List<InternalModule> modules)
    {
        _vehicle = vehicle;
        _ability = ability;
        _property = property;
        _modules = modules;
        // The first module can speak for all, because For groups parts by type and never passes an
        // empty list.
        _isChain = modules[0].moduleType == EInternalModuleType.WheelOrTrack;

        // One delegate for all modules: each use of a method's name would create another.
        Action<InternalModule, IBaseFireSystem?, float> explode = Explode;
        Action<InternalModule> refresh = Refresh;
        foreach (InternalModule module in modules)
        {
            module.Component!.OnStateChanged.AddListener(refresh);
            module.Component.OnDamaged.AddListener(explode);
            module.Component.OnSubstituted.AddListener(refresh);
        }
    }

    /// <summary>All groups on which a system of the unit depends.</summary>
    public static IEnumerable<VehicleModuleGroup> For(BaseInitSystem vehicle, IVehicleModule system, IReadOnlyList<InternalModule> modules)
    {
        // For is an iterator: nothing happens until the caller enumerates it, and enumerating it
        // twice would create the groups and their listeners twice. Modules without a component
        // drop out here, which the constructor relies on.
        InternalModule[] own = [.. modules.Where(module => module.Component is { } component && component.ControlledVehicleModule.Contains(system))];
        foreach ((Ability ability, ECrewType[] men) in ByCrew)
        {
            // A man who is both commander and radioman passes the filter once, so he does not
            // weigh double in the average.
            List<InternalModule> crew = [.. own.Where(module => men.Any(module.HasCrewType))];
            if (crew.Count > 0 && ability.PropertyOf(system) is { } property)
                yield return new VehicleModuleGroup(vehicle, ability, property, crew);
        }

        foreach (IGrouping<EInternalModuleType, InternalModule> parts in own.Where(static module => !module.IsCrew).GroupBy(static module => module.moduleType))
        {
            // Unlike a crewman, whose missing property is skipped silently, a part bound to a
            // system that it cannot affect is logged as an error.
            if (ByModule.TryGetValue(parts.Key, out Ability? ability) && ability.PropertyOf(system) is { } property)
                yield return new VehicleModuleGroup(vehicle, ability, property, [.. parts]);
            else
                GameLog.Error(LogModule.Vehicle, $"Failed to find handler for {parts.Key} of {system}");
        }
    }

    public void Cleanup()
    {
        foreach (InternalModule module in _modules)
        {
            module.Component?.OnStateChanged.RemoveListener(Refresh);
            module.Component?.OnDamaged.RemoveListener(Explode);
            module.Component?.OnSubstituted.RemoveListener(Refresh);
        }
    }

    /// <summary>
    /// A rack can be in the groups of several systems, and several racks can be destroyed, so the
    /// check for an existing buff keeps the explosion single. TankModuleKnockManager reads this
    /// buff as its ammo_shell verdict.
    /// </summary>
    private void Explode(InternalModule module, IBaseFireSystem? attacker, float damage)
    {
        if (module is { _isAmmoShell: true, ammoShellDestroyedBuffType: EAmmoShellBuffType.ExplosionBuff } && module.Component!.IsModuleDestroyed() &&
            _vehicle.VehicleBuffContainer is { } buffs && !buffs.ContainsBuff<VehicleModuleAmmoExplodeBuff>())
            buffs.AddBuff(RecycleClassManager.Get<VehicleModuleAmmoExplodeBuff>());
    }

    private void Refresh(InternalModule _)
    {
        // The module that changed does not matter, as the result depends on the whole group. With
        // two engines, one destroyed is only a loss of power; with two tracks, one destroyed is a
        // total loss.
        bool isLost = _isChain ? _modules.Any(IsLost) : _modules.TrueForAll(IsLost);
        // A dead crewman with a substitute is not lost, but not Good either, so the buff stays and
        // the average below applies.
        if (!isLost && (_isChain || _modules.TrueForAll(static module => module.Component!.GetModuleState() == InternalModuleState.Good)))
        {
            if (_buff is { IsApplied: true })
                _vehicle.VehicleBuffContainer?.RemoveBuff(_buff, interrupted: false);
            return;
        }

        // The loss is the average factor less one: factors of 1 and 0.5 average 0.75, which gives
        // -0.25. Tracks need no such value, since they get this far only when lost.
        float loss = _isChain ? 0 : _modules.Average(static module => module.Component!.GetDecayFactor()) - 1;
        if (_buff is not { IsApplied: true })
        {
            _buff = new VehicleModuleBuff(_ability.BuffName, _property);
            // The values are set before AddBuff, so that the container receives a buff that is
            // already complete.
            _buff.RefreshBuffValues(isLost, loss);
            _vehicle.VehicleBuffContainer?.AddBuff(_buff);
        }
        else if (isLost != _buff.IsZeroBuff || MathF.Abs(loss - _buff.CoffValue) >= ChangeEpsilon)
        {
            // The comparison is with the value in the buff, not with the previous event, so small
            // changes add up: while the buff holds -0.25, a loss of -0.255 is ignored, but -0.262
            // is written. Becoming lost, or ceasing to be, is written whatever the difference.
            _buff.RefreshBuffValues(isLost, loss);
        }
    }

    /// <summary>Whether the module is destroyed and nothing replaces it. In hybrid mode, dead crewmen still count as working, but badly.</summary>
    internal static bool IsLost(InternalModule module) => module.Component!.IsModuleDestroyed() &&
        !(module.IsCrew && (module.Component.SubstituteInternalModule is not null || GameDataManager.IsHybridMode));

    /// <summary>An ability of a unit, and the property that holds its level.</summary>
    private sealed record Ability(string BuffName, Func<IVehicleModule, BuffProperty?> PropertyOf);
}
