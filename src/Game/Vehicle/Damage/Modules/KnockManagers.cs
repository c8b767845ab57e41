namespace Vantrel.Core;

/// <summary>Decides when damage to its modules knocks out a unit.</summary>
public abstract class AbstractKnockManager
{
    public abstract ModuleKnockdownType GetKnockdownType();
}

/// <summary>
/// The rule for ground vehicles and ships: they are knocked out by an explosion
/// of their ammunition, the loss of vital or too many parts, or too few living crewmen.
/// </summary>
public sealed class TankModuleKnockManager(VehicleInitSystem vehicle, IReadOnlyList<InternalModule> modules) : AbstractKnockManager
{
    /// <summary>Limits for the parts and crewmen that are left: a fraction of all, and a number.</summary>
    private const float MinPartsFraction = 0.25f;
    private const int MinCount = 2;

    private readonly int _totalCrew = VehicleModuleUtil.GetCrewCount(modules);

    private int TotalParts => modules.Count - _totalCrew;

    public override ModuleKnockdownType GetKnockdownType()
    {
        ModuleKnockdownType verdict = EvaluateKnockdown();
        return verdict != ModuleKnockdownType.none && IsOilFireBurned() ? ModuleKnockdownType.fire_burned : verdict;
    }

    private ModuleKnockdownType EvaluateKnockdown()
    {
        if (vehicle.VehicleBuffContainer is { } buffs && buffs.ContainsBuff<VehicleModuleAmmoExplodeBuff>())
            return ModuleKnockdownType.ammo_shell;
        if (VehicleModuleUtil.IsModuleAnyDestroyed(modules, EInternalModuleType.MainStructure))
            return ModuleKnockdownType.main_structure;

        int partsLeft = TotalParts - VehicleModuleUtil.GetDestroyedModuleCount(modules);
        if (partsLeft <= Math.Max((int)(TotalParts * MinPartsFraction), MinCount) || CannotDoAnything())
            return ModuleKnockdownType.main_part;

        int crewNeeded = Math.Max((int)(_totalCrew * MinPartsFraction), Math.Min(_totalCrew, MinCount));
        return VehicleModuleUtil.GetAliveCrewCount(modules) < crewNeeded ? ModuleKnockdownType.crew_number : ModuleKnockdownType.none;
    }

    /// <summary>Whether the vehicle can neither move, nor aim, nor fire.</summary>
    private bool CannotDoAnything() =>
        HasLost(EInternalModuleType.Engine, EInternalModuleType.Transmission) &&
        HasLost(EInternalModuleType.Traversing, EInternalModuleType.Elevator) &&
        HasLost(EInternalModuleType.Breech, EInternalModuleType.Barrel, EInternalModuleType.AmmoShell);

    private bool HasLost(params ReadOnlySpan<EInternalModuleType> types)
    {
        foreach (EInternalModuleType type in types)
        {
            if (VehicleModuleUtil.IsModuleXAllDestroyed(modules, type))
                return true;
        }

        return false;
    }

    /// <summary>Whether a fire that still burns has destroyed any module. If so, the fire counts as the cause.</summary>
    private bool IsOilFireBurned() => vehicle.VehicleBuffContainer is { } buffs && buffs.GetBuffs<VehicleOilFireBuff>().Any(static fire => fire.DestroyedModules.Count > 0);
}
