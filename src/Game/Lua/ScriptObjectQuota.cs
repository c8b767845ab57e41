namespace Vantrel.Core;

/// <summary>
/// Quota for objects that the scripts of each mod have created in the scene. Limits the game's memory; that of the scripts themselves is
/// counted separately.
/// </summary>
internal static class ScriptObjectQuota
{
    /// <summary>Weight of a unit, and minimum weight of an object with a model, in empty objects.</summary>
    public const int Unit = 40, Model = 10;

    /// <summary>The quota of a mod, in empty objects. Each takes some 20 KB.</summary>
    private const int MaxPerMod = 10_000;

    private static readonly Dictionary<string, int> ObjectCounts = [];

    /// <param name="thing">The new object. It is destroyed again if the mod has reached its quota.</param>
    /// <param name="owner">The script that has created it; null for the game itself.</param>
    /// <param name="weight">Its weight in empty objects.</param>
    /// <exception cref="LuaException">The mod has reached its quota.</exception>
    public static void Add(SceneObject thing, LuaOwner? owner, int weight = 1)
    {
        if (owner is not { Mod: var mod })
            return;

        int known = ObjectCounts.GetValueOrDefault(mod);
        if (known + weight > MaxPerMod)
        {
            thing.DestroyNow();
            throw new LuaException($"{mod} has put too much into the scene");
        }

        ObjectCounts[mod] = known + weight;
        thing.Token.Register(() => ObjectCounts[mod] -= weight);
    }

    /// <summary>Counts a copy of an object. Its weight is the number of objects in it, but at least the minimum.</summary>
    public static void AddCopy(SceneObject copy, LuaOwner? owner, int minWeight = 1) => Add(copy, owner, owner is null ? 0 : Math.Max(minWeight, CountObjects(copy.Transform)));

    private static int CountObjects(Transform top) => 1 + top.Children.Sum(CountObjects);
}
