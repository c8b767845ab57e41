namespace Vantrel.Core;

/// <summary>What the scripts of each mod have put into the scene and nobody has removed yet. Their own memory is counted elsewhere; this is the game's.</summary>
internal sealed class ScriptedThings
{
    /// <summary>In empty objects, of which each takes some 20 KB.</summary>
    private const int MostOfOneMod = 10_000;

    private static readonly Dictionary<string, ScriptedThings> OfMods = [];

    private readonly List<(SceneObject Thing, int Weight)> _things = [];
    private int _weight;

    /// <param name="thing">What was just made. It goes again if the mod has too much already.</param>
    /// <param name="owner">Whose script has asked for it; null for the game itself.</param>
    /// <param name="weight">How many empty objects it counts for.</param>
    /// <exception cref="LuaException">There are too many.</exception>
    public static void Add(SceneObject thing, LuaOwner? owner, int weight = 1)
    {
        if (owner is null)
            return;

        if (!OfMods.TryGetValue(owner.Mod, out ScriptedThings? own))
            OfMods.Add(owner.Mod, own = new ScriptedThings());
        if (own._weight + weight > MostOfOneMod)
            own.ForgetGone();
        if (own._weight + weight > MostOfOneMod)
        {
            thing.DestroyNow();
            throw new LuaException($"{owner.Mod} has put too much into the scene");
        }

        own._things.Add((thing, weight));
        own._weight += weight;
    }

    private void ForgetGone()
    {
        _things.RemoveAll(static known => !known.Thing.Exists());
        _weight = _things.Sum(static known => known.Weight);
    }
}
