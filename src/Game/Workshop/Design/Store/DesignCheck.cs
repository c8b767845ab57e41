using GServerCrossPlatformGameImplSharedLibs.Message;
using WorkshopNetwork.Lobby;

namespace Vantrel.Core.Data;

/// <summary>Finds out whether a design can be a vehicle, wherever it comes in and before it is saved.</summary>
public static class DesignCheck
{
    /// <summary>In metres, degrees and times its size. Beyond, numbers are too coarse to place anything.</summary>
    private const float Furthest = 10_000;

    /// <summary>What is wrong with it, for the log and the player; null for a sound design. Parts that are not installed are no fault.</summary>
    public static string? FindFault(DIYUserDefined design)
    {
        if (design.rules.Count > DesignLimits.VehicleParts)
            return $"it has {design.rules.Count} parts, more than {DesignLimits.VehicleParts}";
        if (design.extraInfos.Count > DesignLimits.VehicleParts)
            return $"it names {design.extraInfos.Count} parts, more than {DesignLimits.VehicleParts}";
        if (!AreNames([design.guid, design.definedName, .. design.extraInfos.SelectMany(static info => (string[])[info.itemGuid, info.itemName])])
            || !MessageBounds.IsWithin(design.description, DesignLimits.Description))
            return "it has a text that is too long";
        if (DesignPart.FindFault(design.rules.Select(static rule => new DesignPart(rule.ruleGuid, rule.itemGuid, rule.parentRuleGuid))) is { } fault)
            return fault;
        if (design.rules.Find(static rule => !IsPlace(rule.deltaPos) || !IsPlace(rule.localEulerAngles) || !IsPlace(rule.scaleSize)) is { } lost)
            return $"the part {lost.ruleGuid} lies nowhere";

        // A part that has lost slots in a newer version still carries what hung there.
        return FindTooMany<DIYTurretData>(design, "turrets", DesignLimits.Turrets) ?? FindTooMany<DIYGunData>(design, "guns", DesignLimits.Guns)
            ?? FindTooMany<DIYTrailerData>(design, "trailers", DesignLimits.Trailers) ?? FindTooMany<DIYProceduralTrackData>(design, "running gears", DesignLimits.RunningGears)
            ?? FindTower(design.rules);
    }

    /// <summary>False for a sound design. Otherwise the player has been told what is wrong with it.</summary>
    public static bool TellFault(DIYUserDefined design)
    {
        if (FindFault(design) is not { } fault)
            return false;

        GameLog.Error(LogModule.DIY, $"The design '{design.definedName}' cannot be built: {fault}");
        GameDialog.ShowConfirm(LocalizationManager.Format("DesignIsBroken", fault), null, hasCancel: false);
        return true;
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
        design.rules.Count(Is<T>) is var count && count > most ? $"it has {count} {name}, more than {most}" : null;

    /// <summary>Of the parts of a sound tree, with no more turrets than a design may have.</summary>
    private static string? FindTower(List<DIYUserDefined.Rule> rules)
    {
        Dictionary<string, DIYUserDefined.Rule> byGuid = rules.ToDictionary(static rule => rule.ruleGuid);
        foreach (DIYUserDefined.Rule top in rules.Where(Is<DIYTurretData>))
        {
            int turrets = 0;
            for (DIYUserDefined.Rule? at = top; at is not null; at = byGuid.GetValueOrDefault(at.parentRuleGuid))
            {
                if (Is<DIYTurretData>(at) && ++turrets > DesignLimits.TurretsInRow)
                    return $"more than {DesignLimits.TurretsInRow} turrets stand on each other";
            }
        }

        return null;
    }

    private static bool Is<T>(DIYUserDefined.Rule rule) where T : DIYBaseData => DIYDataManager.Instance.GetData(rule.itemGuid) is T;
}
