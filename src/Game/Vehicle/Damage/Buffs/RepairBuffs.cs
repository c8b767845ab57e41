/*
 * Runs the crew's timed work on a vehicle: module repairs, the preparation of a repair kit and the
 * takeover of a crewman's post. A caller sets the parameters with RefreshProperty, where there is
 * one, before the buff is applied, because applying it already reads them. While the buff runs,
 * the base class polls IsPointless on each quarter tick and interrupts the buff once it is true. A
 * removal that is no interruption leads to Complete, which applies the result. OnRecycled then
 * drops the references, so it must not run before the removal.
 */
namespace Vantrel.Core;

/// <summary>Base of the crew's repairs of a module.</summary>
public abstract class ModuleRepairBuff(EModuleRepairType kind, string titleKey) : TimedModuleBuff, IBuffIcon
{
    public InternalModule? InternalModule { get; private set; }
    public Texture? IconSprite => InternalModule?.GetModuleIcon();
    public Color IconColor => Color.White;
    /// <summary>
    /// Also true without a module or component, so Complete is not reached through a tick that
    /// finds nothing to repair.
    /// </summary>
    protected override bool IsPointless => InternalModule?.Component is not { } component || !component.CanRepair(kind);

    public void RefreshProperty(float duration, InternalModule internalModule)
    {
        Duration = MaxDuration = duration;
        InternalModule = internalModule;
    }

    public override void ApplyBuff(IBuffReceiver receiver)
    {
        base.ApplyBuff(receiver);
        // Announces the planned time in seconds; Complete sends -1 in its place to report the end.
        Tell(Duration);
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        InternalModule = null;
    }

    protected override void Complete(IBuffReceiver receiver)
    {
        InternalModule?.Repair(kind);
        Tell(-1);
    }

    private void Tell(float seconds) => InformationUtil.SendModuleInformation(LocalizationManager.Get(titleKey), InternalModule!, seconds);
}

public sealed class VehicleModuleAutoRepairBuff() : ModuleRepairBuff(EModuleRepairType.Auto, "AutoRepair");

/// <summary>Repairs the module completely with a kit. Meanwhile the engine stands still and the turret is slow.</summary>
public sealed class VehicleModuleManualRepairBuff() : ModuleRepairBuff(EModuleRepairType.Manual, "ManualRepair")
{
    /// <summary>
    /// Pairs each property with the very instance added to it, so that RemoveBuff can take back
    /// exactly that one.
    /// </summary>
    private readonly List<(BuffProperty Property, Slowdown Slowdown)> _slowdowns = [];

    /// <summary>
    /// Appends to the list, which RemoveBuff empties, so call this once for each application. A
    /// vehicle without a module manager gets no slowdowns, but the repair still runs.
    /// </summary>
    public void RefreshProperty(float duration, BaseInitSystem vehicle, InternalModule internalModule)
    {
        RefreshProperty(duration, internalModule);
        foreach (IVehicleModule system in vehicle.ModuleManager?.VehicleModules ?? [])
        {
            // These are separate checks, not alternatives: a system that implements several of the
            // interfaces gets one slowdown for each.
            if (system is IVehicleEngineModule engine)
                _slowdowns.Add((engine.EnginePowerBuffedCoff, new Slowdown(isStandstill: true)));
            if (system is IVehicleTraversingModule traversing)
                _slowdowns.Add((traversing.TurretSpeedBuffedCoff, new Slowdown(isStandstill: false)));
            if (system is IVehicleElevatorModule elevator)
                _slowdowns.Add((elevator.GunSpeedBuffedCoff, new Slowdown(isStandstill: false)));
        }
    }

    public override void ApplyBuff(IBuffReceiver receiver)
    {
        foreach ((BuffProperty property, Slowdown slowdown) in _slowdowns)
            property.AddBuff(slowdown);
        base.ApplyBuff(receiver);
    }

    public override void RemoveBuff(IBuffReceiver receiver, bool isInterrupt)
    {
        // The base call comes first: at a regular end it repairs the module while the slowdowns
        // still hold. After an interruption it repairs nothing, but the slowdowns must go all the
        // same.
        base.RemoveBuff(receiver, isInterrupt);
        foreach ((BuffProperty property, Slowdown slowdown) in _slowdowns)
            property.RemoveBuff(slowdown);
        // The instance is reused; entries left here would slow the systems of an earlier vehicle
        // at the next repair.
        _slowdowns.Clear();
    }

    /// <summary>Halves an ability, or removes it. The player sees only the repair, not this buff.</summary>
    private sealed class Slowdown(bool isStandstill) : IBuffCaster
    {
        public bool IsMultipleCoff => false;
        public bool IsZeroBuff => isStandstill;
        /// <summary>
        /// The value is a change, not a factor: -0.5 takes away half. A standstill is expressed by
        /// IsZeroBuff, so its coefficient stays 0.
        /// </summary>
        public float CoffValue => isStandstill ? 0 : -0.5f;
        public float ConstValue => 0;

        public string GetBuffDisplayName() => "";
        public void ApplyBuff(IBuffReceiver receiver) { }
        public void RemoveBuff(IBuffReceiver receiver, bool isInterrupt) { }
    }
}

/// <summary>The crew prepares another repair kit.</summary>
public sealed class VehicleModuleRepairKitRecoverBuff : TimedModuleBuff
{
    protected override void Complete(IBuffReceiver receiver)
    {
        // The limit is checked at the end of the work, not at its start: one kit below the maximum
        // is filled up, a full stock stays as it is.
        if (receiver is BaseInitSystem { ModuleManager.RepairKitCount: { } kits } && kits.Get() < VehicleModuleManager.MaxRepairKitCount)
            kits.Set(kits.Get() + 1);
    }
}

/// <summary>A crewman takes over the post of a dead one, or returns to his own.</summary>
public sealed class VehicleModuleCrewSubstituteBuff : TimedModuleBuff, IBuffIcon
{
    private VehicleModuleCrewManager? _crewManager;
    private ECrewSubstituteType _crewSubstituteType;

    /// <summary>The dead crewman.</summary>
    public InternalModule? Crew { get; private set; }
    public Texture? IconSprite => Crew?.GetModuleIcon();
    public Color IconColor => Crew?.Component?.GetModuleColor() ?? Color.White;

    /// <summary>Whether the dead man has been healed meanwhile: then nobody takes over his post.</summary>
    protected override bool IsPointless => _crewSubstituteType == ECrewSubstituteType.Substitute && !Crew!.Component!.IsModuleDestroyed();

    public void RefreshProperty(float duration, InternalModule crew, VehicleModuleCrewManager crewManager, ECrewSubstituteType crewSubstituteType)
    {
        // All four values are set together, since IsPointless and Complete use them without null
        // checks.
        Duration = MaxDuration = duration;
        Crew = crew;
        _crewManager = crewManager;
        _crewSubstituteType = crewSubstituteType;
    }

    public override void ApplyBuff(IBuffReceiver receiver)
    {
        base.ApplyBuff(receiver);
        Tell(Duration);
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        Crew = null;
        _crewManager = null;
    }

    protected override void Complete(IBuffReceiver receiver)
    {
        InternalModule crew = Crew!;
        // Returning to the own post needs no candidate. A takeover picks the nearest one; squared
        // distances suffice, as 1 m and 3 m compare as 1 and 9. Without candidates MinBy yields
        // null and the post stays empty, but the end is still reported.
        if (_crewSubstituteType == ECrewSubstituteType.RevertSubstitute)
            _crewManager!.RevertSubstituteCrew(crew);
        else if (_crewManager!.GetCandidateCrewList(crew).MinBy(man => Vector3.DistanceSquared(man.GetCenterPosition(), crew.GetCenterPosition())) is { } nearest)
            _crewManager.SubstituteCrew(crew, nearest);
        Tell(-1);
    }

    private void Tell(float seconds) => InformationUtil.SendModuleInformation(LocalizationManager.Get("CrewSubstitute"), Crew!, seconds);
}
