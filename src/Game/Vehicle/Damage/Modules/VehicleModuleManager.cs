using System.Diagnostics.CodeAnalysis;

namespace Vantrel.Core;

public struct VehicleModuleManagerConfig
{
    public BaseInitSystem? Vehicle;
}

/// <summary>Manages the modules and crew of a unit: damage, its effects on the unit, and repairs.</summary>
public sealed class VehicleModuleManager : GameComponent<VehicleModuleManagerConfig>
{
    /// <summary>Number of kits at the start, and the maximum.</summary>
    public const int MaxRepairKitCount = 3;

    // In seconds.
    private const float KitRecoveryTime = 60;
    private const float FireTime = 10;
    private const float SubstitutionTime = 2;
    private const float SubstitutionTimeOfBots = 15;

    private readonly List<VehicleModuleGroup> _moduleGroups = [];
    private AbstractKnockManager? _knockManager;
    private VehicleModuleRepairManager? _repairManager;
    private VehicleModuleCrewManager? _crewManager;
    private VehicleModuleAmmoManager? _ammoManager;

    public PropValue<int> RepairKitCount { get; } = new(MaxRepairKitCount);

    /// <summary>The index of a module in this list is its id in messages, replays and commands.</summary>
    public List<InternalModule> InternalModules { get; } = [];

    /// <summary>All systems that can fail through the modules: drive, guns, turrets, the crew's view.</summary>
    public HashSet<IVehicleModule> VehicleModules { get; } = [];

    private BaseInitSystem Vehicle => Config.Vehicle!;

    /// <summary>The reason why the unit is knocked out, or none.</summary>
    public ModuleKnockdownType GetKnockdownType() => _knockManager?.GetKnockdownType() ?? ModuleKnockdownType.none;

    /// <summary>Switches the colliders of the modules on, or off if the game may save physics work.</summary>
    public void ToggleModuleCollider(bool enableCollider)
    {
        if (!enableCollider && !GameDataManager.GetIsEnablePhysicsOpts(Vehicle.IsLocalPlayer()))
            return;

        foreach (InternalModule module in InternalModules)
            module.TogglePhysics(enableCollider);
    }

    public bool TryGetInternalModule(int moduleId, [NotNullWhen(true)] out InternalModule? module)
    {
        module = moduleId >= 0 && moduleId < InternalModules.Count ? InternalModules[moduleId] : null;
        return module is not null;
    }

    public bool TryGetCrewManager([NotNullWhen(true)] out VehicleModuleCrewManager? crewManager) => (crewManager = _crewManager) is not null;
    public bool TryGetAmmoManager([NotNullWhen(true)] out VehicleModuleAmmoManager? ammoManager) => (ammoManager = _ammoManager) is not null;

    /// <summary>The modules that a repair kit could repair now.</summary>
    public IEnumerable<InternalModule> GetRepairable() => InternalModules.Where(static module => module.Component?.CanRepair(EModuleRepairType.Manual) == true);

    /// <summary>Starts a repair with a kit, if one is left and the module needs it.</summary>
    public void AddManualRepairModuleBuff(InternalModule module)
    {
        if (RepairKitCount.Get() <= 0 || _repairManager is null || module.Component is not { } component || !component.CanRepair(EModuleRepairType.Manual))
            return;

        // A second kit for the same part would be wasted.
        if (IsUnderWay<VehicleModuleManualRepairBuff>(repair => repair.InternalModule == module))
            return;

        _repairManager.AddManualRepairModuleBuff(module);
        RepairKitCount.Set(RepairKitCount.Get() - 1);
    }

    /// <summary>Sends a crewman to the post of a dead one, or back to his own.</summary>
    public void AddSubstituteCrewBuff(InternalModule crew, ECrewSubstituteType type)
    {
        if (_crewManager is null || IsUnderWay<VehicleModuleCrewSubstituteBuff>(climb => climb.Crew == crew))
            return;

        VehicleModuleCrewSubstituteBuff buff = RecycleClassManager.Get<VehicleModuleCrewSubstituteBuff>();
        buff.RefreshProperty(InRepairTime(Vehicle.IsOfflineBot() ? SubstitutionTimeOfBots : SubstitutionTime), crew, _crewManager, type);
        Vehicle.VehicleBuffContainer?.AddBuff(buff);
    }

    public override void OnActivate()
    {
        base.OnActivate();
        InternalModules.AddRange(VehicleModuleUtil.GetModules(Vehicle));
        foreach (InternalModule module in InternalModules)
            VehicleModules.UnionWith(module.Component?.ControlledVehicleModule ?? []);
        foreach (IVehicleModule system in VehicleModules)
            _moduleGroups.AddRange(VehicleModuleGroup.For(Vehicle, system, InternalModules));

        if (Vehicle is VehicleInitSystem tank)
        {
            _knockManager = new TankModuleKnockManager(tank, InternalModules);
            _repairManager = AddChild<VehicleModuleRepairManager, VehicleModuleRepairManagerConfig>(new() { Vehicle = tank, InternalModules = InternalModules });
            _crewManager = AddChild<VehicleModuleCrewManager, VehicleModuleCrewManagerConfig>(new() { CrewModules = InternalModules });
            _ammoManager = AddChild<VehicleModuleAmmoManager, VehicleModuleAmmoManagerConfig>(new() { Vehicle = tank, Modules = InternalModules });
        }
        else if (Vehicle is FlightInitSystem aircraft)
        {
            _knockManager = new FlightModuleKnockManager(aircraft, InternalModules);
        }
        else if (Vehicle is FPS.ArmyInitSystem)
        {
            _knockManager = new FPS.ArmyModuleKnockManager(InternalModules);
        }

        ToggleModuleCollider(false);
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen(RepairKitCount, RecoverKits);
        Action<InternalModule, IBaseFireSystem?, float> catchFire = CatchFire;
        foreach (InternalModule module in InternalModules)
            Listen(module.Component?.OnDamaged, catchFire);
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        foreach (VehicleModuleGroup group in _moduleGroups)
            group.Cleanup();
        _moduleGroups.Clear();
        VehicleModules.Clear();
        InternalModules.Clear();
        RepairKitCount.Reset();
        _knockManager = null;
        _repairManager = null;
        _crewManager = null;
        _ammoManager = null;
    }

    /// <summary>Applies the unit's repair buffs to a duration.</summary>
    private float InRepairTime(float seconds) => Vehicle.basePawn?.RepairSpeedBuffedCoff.GetBuffValue(seconds) ?? seconds;

    private void RecoverKits(int before, int now)
    {
        if (now >= before || Vehicle.VehicleBuffContainer is not { } buffs || buffs.ContainsBuff<VehicleModuleRepairKitRecoverBuff>())
            return;

        VehicleModuleRepairKitRecoverBuff buff = RecycleClassManager.Get<VehicleModuleRepairKitRecoverBuff>();
        buff.Duration = buff.MaxDuration = InRepairTime(KitRecoveryTime);
        buffs.AddBuff(buff);
    }

    private void CatchFire(InternalModule module, IBaseFireSystem? attacker, float damage)
    {
        if (Vehicle.IsReplayed || !module._isOilTank || !module.isOilCatchFire || !module.Component!.IsModuleDestroyed())
            return;

        VehicleOilFireBuff fire = RecycleClassManager.Get<VehicleOilFireBuff>();
        fire.RefreshProperty(FireTime, module, attacker);
        Vehicle.VehicleBuffContainer?.AddBuff(fire);
    }

    private bool IsUnderWay<T>(Func<T, bool> isTheSame) => Vehicle.VehicleBuffContainer?.GetAllBuffs().OfType<T>().Any(isTheSame) == true;
}
