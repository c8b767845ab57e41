namespace Vantrel.Core;

/// <summary>What the scripts of each mod have put into the scene and nobody has removed yet. Their own memory is counted elsewhere; this is the game's.</summary>
internal static class ScriptObjectQuota
{
    /// <summary>How many empty objects a unit counts for, and something with a model.</summary>
    public const int Unit = 40, Model = 10;

    /// <summary>In empty objects, of which each takes some 20 KB.</summary>
    private const int MaxPerMod = 10_000;

    private static readonly Dictionary<string, int> ObjectCounts = [];

    /// <param name="thing">What was just made. It goes again if the mod has too much already.</param>
    /// <param name="owner">Whose script has asked for it; null for the game itself.</param>
    /// <param name="weight">How many empty objects it counts for.</param>
    /// <exception cref="LuaException">There are too many.</exception>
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

    /// <summary>The same for a copy, which counts for all objects that it has.</summary>
    public static void AddCopy(SceneObject copy, LuaOwner? owner, int minWeight = 1) => Add(copy, owner, owner is null ? 0 : Math.Max(minWeight, CountObjects(copy.Transform)));

    private static int CountObjects(Transform top) => 1 + top.Children.Sum(CountObjects);
}
