namespace Vantrel.Core;

/// <summary>Queries for the modules and crew of a unit.</summary>
public static class VehicleModuleUtil
{
    /// <summary>A substitute counts as this fraction of a crewman.</summary>
    private const float SubstituteShare = 0.5f;

    /// <summary>The modules of a unit, in the order of its model. Their places in this list are their indices.</summary>
    public static IReadOnlyList<InternalModule> GetModules(BaseInitSystem? vehicle) => vehicle switch
    {
        VehicleInitSystem { referenceManager: { } parts } => parts.InternalModules,
        FlightInitSystem { flightComponents.referenceManager: { } parts } => parts.internalModules,
        FPS.ArmyInitSystem { Container.referenceManager: { } parts } => parts.armyModules,
        _ => []
    };

    public static int GetCrewCount(IEnumerable<InternalModule> modules) => modules.Count(static module => module.IsCrew);
    public static int GetKilledCrewCount(IEnumerable<InternalModule> modules) => modules.Count(static module => module.IsCrew && IsDestroyed(module));
    public static int GetAliveCrewCount(IEnumerable<InternalModule> modules) => modules.Count(static module => module.IsCrew && !IsDestroyed(module));
    public static int GetDestroyedModuleCount(IEnumerable<InternalModule> modules) => modules.Count(static module => !module.IsCrew && IsDestroyed(module));

    /// <summary>Whether all modules of a type are destroyed. False if there is no module of that type.</summary>
    public static bool IsModuleXAllDestroyed(IReadOnlyList<InternalModule> modules, EInternalModuleType type) => CountByState(modules, type) is ( > 0, 0);

    public static bool IsModuleAnyDestroyed(IReadOnlyList<InternalModule> modules, EInternalModuleType type) => CountByState(modules, type).Destroyed > 0;

    /// <summary>Number of living crewmen in that role. Substitutes for dead ones count half.</summary>
    /// <param name="modules">The modules of one unit.</param>
    /// <param name="role">The role.</param>
    /// <param name="total">The number at the start.</param>
    public static float GetWorkingCrewCount(IReadOnlyList<InternalModule> modules, ECrewType role, out int total)
    {
        // A plain loop, since vehicles call this several times a second.
        float working = 0;
        total = 0;
        for (int i = 0; i < modules.Count; i++)
        {
            InternalModule man = modules[i];
            if (!man.HasCrewType(role))
                continue;

            total++;
            working += !IsDestroyed(man) ? 1 : man.Component?.SubstituteInternalModule is not null ? SubstituteShare : 0;
        }

        return working;
    }

    private static (int Destroyed, int Working) CountByState(IReadOnlyList<InternalModule> modules, EInternalModuleType type)
    {
        int destroyed = 0, all = 0;
        for (int i = 0; i < modules.Count; i++)
        {
            if (modules[i].moduleType == type)
                (destroyed, all) = (destroyed + (IsDestroyed(modules[i]) ? 1 : 0), all + 1);
        }

        return (destroyed, all - destroyed);
    }

    private static bool IsDestroyed(InternalModule module) => module.Component is { } component && component.IsModuleDestroyed();
}
