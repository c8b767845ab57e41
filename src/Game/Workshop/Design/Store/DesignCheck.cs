using GServerCrossPlatformGameImplSharedLibs.Message;
using WorkshopNetwork.Lobby;

namespace Vantrel.Core.Data;

/// <summary>Finds what would send the assembly in circles or leave parts hanging in the air. Designs come from strangers, too.</summary>
public static class DesignCheck
{
    /// <summary>In metres, degrees and times its size. Beyond, numbers are too coarse to place anything.</summary>
    private const float Furthest = 10_000;

    private const int LongestDescription = 10_000;

    /// <summary>What is wrong with it, for the log; null for a sound design. Parts that are not installed are no fault.</summary>
    public static string? FindFault(DIYUserDefined design)
    {
        if (design.rules.Count > DesignLimits.VehicleParts)
            return $"it has {design.rules.Count} parts, more than {DesignLimits.VehicleParts}";
        if (design.extraInfos.Count > DesignLimits.VehicleParts)
            return $"it names {design.extraInfos.Count} parts, more than {DesignLimits.VehicleParts}";
        if (!AreNames([design.guid, design.definedName, .. design.rules.SelectMany(static rule => (string[])[rule.ruleGuid, rule.itemGuid, rule.parentRuleGuid]), .. design.extraInfos.SelectMany(static info => (string[])[info.itemGuid, info.itemName])])
            || !MessageBounds.IsWithin(design.description, LongestDescription))
            return "it has a text that is too long";

        string? excess = FindTooMany<DIYTurretData>(design, "turrets", DesignLimits.Turrets) ?? FindTooMany<DIYGunData>(design, "guns", DesignLimits.Guns)
            ?? FindTooMany<DIYTrailerData>(design, "trailers", DesignLimits.Trailers) ?? FindTooMany<DIYProceduralTrackData>(design, "running gears", DesignLimits.RunningGears);
        if (excess is not null)
            return excess;

        var byGuid = new Dictionary<string, DIYUserDefined.Rule>();
        foreach (DIYUserDefined.Rule rule in design.rules)
        {
            if (rule.ruleGuid.Length == 0 || rule.itemGuid.Length == 0)
                return "a part has no GUID";
            if (!byGuid.TryAdd(rule.ruleGuid, rule))
                return $"two parts have the GUID {rule.ruleGuid}";
            if (!IsPlace(rule.deltaPos) || !IsPlace(rule.localEulerAngles) || !IsPlace(rule.scaleSize))
                return $"the part {rule.ruleGuid} lies nowhere";
        }

        // A part that has lost slots in a newer version still carries what hung there.
        return design.rules.Find(rule => rule.parentRuleGuid.Length > 0 && !byGuid.ContainsKey(rule.parentRuleGuid)) is { } loose
            ? $"the part {loose.ruleGuid} hangs on {loose.parentRuleGuid}, which is not there"
            : FindEndlessWay(byGuid);
    }

    /// <summary>Whether they are as short as names and GUIDs are. They go on to lists, questions, logs and files.</summary>
    internal static bool AreNames(IEnumerable<string> texts) => texts.All(static text => MessageBounds.IsWithin(text, MessageBounds.DISPLAY_NAME));

    /// <summary>Gives a part the nearest place, turn and size that a sound design can have.</summary>
    public static void Hold(DIYUserDefined.Rule rule)
    {
        (rule.deltaPos, rule.localEulerAngles, rule.scaleSize) = (Within(rule.deltaPos), Within(rule.localEulerAngles), Within(rule.scaleSize));

        static SerializeVector3 Within(SerializeVector3 wanted) =>
            new(Math.Clamp(wanted.x, -Furthest, Furthest), Math.Clamp(wanted.y, -Furthest, Furthest), Math.Clamp(wanted.z, -Furthest, Furthest));
    }

    private static bool IsPlace(SerializeVector3 vector) => MathF.Abs(vector.x) <= Furthest && MathF.Abs(vector.y) <= Furthest && MathF.Abs(vector.z) <= Furthest;

    private static string? FindTooMany<T>(DIYUserDefined design, string name, int most) where T : DIYBaseData =>
        design.rules.Count(static rule => DIYDataManager.Instance.GetData(rule.itemGuid) is T) is var count && count > most ? $"it has {count} {name}, more than {most}" : null;

    private static string? FindEndlessWay(Dictionary<string, DIYUserDefined.Rule> byGuid)
    {
        var turretsBelow = new Dictionary<string, int> { [""] = 0 };
        var way = new Stack<string>();
        foreach (string start in byGuid.Keys)
        {
            for (string at = start; !turretsBelow.ContainsKey(at); at = byGuid[at].parentRuleGuid)
            {
                // No sound way is as long as all parts together.
                if (way.Count == byGuid.Count)
                    return $"the part {at} hangs on itself";
                way.Push(at);
            }

            while (way.TryPop(out string? part))
            {
                DIYUserDefined.Rule rule = byGuid[part];
                turretsBelow[part] = turretsBelow[rule.parentRuleGuid] + (DIYDataManager.Instance.GetData(rule.itemGuid) is DIYTurretData ? 1 : 0);
                if (turretsBelow[part] > DesignLimits.TurretsInRow)
                    return $"more than {DesignLimits.TurretsInRow} turrets stand on each other";
            }
        }

        return null;
    }
}
