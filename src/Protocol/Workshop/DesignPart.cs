using GServerCrossPlatformGameImplSharedLibs.Message;
using WorkshopNetwork.Lobby;

namespace Vantrel.Protocol;

/// <summary>What server and games judge alike of a part of a design, without knowing which parts there are.</summary>
/// <param name="Guid">Its own.</param>
/// <param name="ItemGuid">Which part it is.</param>
/// <param name="ParentGuid">Of the part that it hangs on; empty for one that stands by itself.</param>
public readonly record struct DesignPart(string Guid, string ItemGuid, string ParentGuid)
{
    /// <summary>The only fault that an honest builder can make.</summary>
    public static readonly string TooManyInRow = $"more than {DesignLimits.MaxPartDepth} parts are chained together";

    /// <summary>What would send the assembly in circles, leave parts hanging in the air or have no end, for the log; null if they can be built.</summary>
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

        // Up from those that stand by themselves.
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
