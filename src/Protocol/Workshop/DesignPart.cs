using GServerCrossPlatformGameImplSharedLibs.Message;
using WorkshopNetwork.Lobby;

namespace Vantrel.Protocol;

/// <summary>A part of a design, for checks that the server and the games make without knowing which parts exist.</summary>
/// <param name="Guid">GUID in the design.</param>
/// <param name="ItemGuid">GUID of the part's type.</param>
/// <param name="ParentGuid">GUID of the part to which it is attached; empty for a root.</param>
public readonly record struct DesignPart(string Guid, string ItemGuid, string ParentGuid)
{
    /// <summary>The only fault of GUIDs or hierarchy that a design can have without being manipulated.</summary>
    public static readonly string TooManyInRow = $"more than {DesignLimits.MaxPartDepth} parts are chained together";

    /// <summary>
    /// Finds a fault in the GUIDs or the hierarchy of the parts, which the game could not assemble. Returns a message; null if
    /// there is no fault.
    /// </summary>
    public static string? FindFault(IEnumerable<DesignPart> parts)
    {
        var parents = new Dictionary<string, string>();
        foreach ((string guid, string itemGuid, string parentGuid) in parts)
        {
            if (guid.Length == 0 || itemGuid.Length == 0)
                return "a part has no GUID";
            if (guid.Length > MessageBounds.GUID || itemGuid.Length > MessageBounds.GUID || parentGuid.Length > MessageBounds.GUID)
                return "a part has a GUID that is too long";
            if (!parents.TryAdd(guid, parentGuid))
                return $"two parts have the GUID {guid}";
        }

        // Breadth-first search from the roots. What it does not reach is a cycle or an orphan.
        ILookup<string, string> above = parents.ToLookup(static part => part.Value, static part => part.Key);
        var standing = new HashSet<string>();
        List<string> level = [.. above[""]];
        for (int height = 1; level.Count > 0; height++)
        {
            if (height > DesignLimits.MaxPartDepth)
                return TooManyInRow;
            standing.UnionWith(level);
            level = [.. level.SelectMany(guid => above[guid])];
        }

        return parents.Keys.FirstOrDefault(guid => !standing.Contains(guid)) is { } loose ? $"the part {loose} hangs on {parents[loose]}, which stands nowhere" : null;
    }
}
