namespace Vantrel.Core;

/// <summary>Questions about the modules and crew of a unit.</summary>
public static class VehicleModuleUtil
{
    /// <summary>A man at the post of another does half the work.</summary>
    private const float SubstituteShare = 0.5f;

    /// <summary>In the order of the model, which numbers them.</summary>
    public static IReadOnlyList<InternalModule> GetModules(BaseInitSystem? vehicle) =>
        vehicle is VehicleInitSystem { referenceManager: { } parts } ? parts.InternalModules : [];

    public static int GetCrewCount(IEnumerable<InternalModule> modules) => modules.Count(static module => module.IsCrew);
    public static int GetKilledCrewCount(IEnumerable<InternalModule> modules) => modules.Count(static module => module.IsCrew && IsDestroyed(module));
    public static int GetAliveCrewCount(IEnumerable<InternalModule> modules) => modules.Count(static module => module.IsCrew && !IsDestroyed(module));
    public static int GetDestroyedModuleCount(IEnumerable<InternalModule> modules) => modules.Count(static module => !module.IsCrew && IsDestroyed(module));

    /// <summary>False if there is none of that type.</summary>
    public static bool IsModuleXAllDestroyed(IEnumerable<InternalModule> modules, EInternalModuleType type)
    {
        InternalModule[] all = [.. modules.Where(module => module.moduleType == type)];
        return all.Length > 0 && all.All(IsDestroyed);
    }

    public static bool IsModuleAnyDestroyed(IEnumerable<InternalModule> modules, EInternalModuleType type) =>
        modules.Any(module => module.moduleType == type && IsDestroyed(module));

    /// <summary>How many men do that work; those who have taken it over from a dead one count half.</summary>
    /// <param name="modules">Of one unit.</param>
    /// <param name="role">The work.</param>
    /// <param name="total">How many there were at first.</param>
    public static float GetWorkingCrewCount(IReadOnlyList<InternalModule> modules, ECrewType role, out int total)
    {
        // Every vehicle asks several times a second: a plain loop.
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

    private static bool IsDestroyed(InternalModule module) => module.Component is { } component && component.IsModuleDestroyed();
}
