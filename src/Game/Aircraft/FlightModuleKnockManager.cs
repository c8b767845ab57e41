namespace Vantrel.Core;

/// <summary>The rule for aircraft. They are knocked out when all pilots, all engines or half of the parts are lost, when the frame breaks, or when ammunition explodes.</summary>
public sealed class FlightModuleKnockManager(BaseInitSystem vehicle, IReadOnlyList<InternalModule> modules) : AbstractKnockManager
{
    /// <summary>An aircraft survives only while more than this fraction of its parts, and more than this number, are left.</summary>
    private const float MinPartsFraction = 0.5f;
    private const int MinCount = 2;

    /// <summary>The frame breaks at this fraction of its hit points.</summary>
    private const float MainStructureCriticalThreshold = 0.25f;

    public override ModuleKnockdownType GetKnockdownType()
    {
        if (vehicle.VehicleBuffContainer is { } buffs && buffs.ContainsBuff<VehicleModuleAmmoExplodeBuff>())
            return ModuleKnockdownType.ammo_shell;
        if (VehicleModuleUtil.GetWorkingCrewCount(modules, ECrewType.Driver, out _) == 0)
            return ModuleKnockdownType.crew_number;

        int parts = modules.Count - VehicleModuleUtil.GetCrewCount(modules);
        if (VehicleModuleUtil.IsModuleXAllDestroyed(modules, EInternalModuleType.Engine) ||
            parts - VehicleModuleUtil.GetDestroyedModuleCount(modules) <= Math.Max((int)(parts * MinPartsFraction), MinCount))
            return ModuleKnockdownType.main_part;

        return VehicleModuleUtil.IsModuleAnyDestroyed(modules, EInternalModuleType.MainStructure) || IsFrameCritical()
            ? ModuleKnockdownType.main_structure
            : ModuleKnockdownType.none;
    }

    private bool IsFrameCritical()
    {
        int left = 0, full = 0;
        foreach (InternalModule module in modules)
        {
            if (module is { moduleType: EInternalModuleType.MainStructure, Component: { } state })
                (left, full) = (left + state.CurrentHitPoint, full + state.MaxHitPoint);
        }

        return full > 0 && left <= full * MainStructureCriticalThreshold;
    }
}
