using GServerCrossPlatformGameImplSharedLibs.Message;
using WorkshopNetwork.Lobby;

namespace Vantrel.Core.Data;

/// <summary>Checks whether a design can be a vehicle.</summary>
public static class DesignValidator
{
    /// <summary>Limit for positions in metres, angles in degrees, and scales. Larger numbers are too imprecise for positions.</summary>
    private const float MaxCoordinate = 10_000;

    /// <summary>The design's error, for the log and the player; null if it is valid. Parts that are not installed are no error.</summary>
    public static string? FindFault(DIYUserDefined design)
    {
        if (design.rules.Count > DesignLimits.VehicleParts)
            return LocalizationManager.Format("TooManyParts", DesignLimits.VehicleParts);
        if (design.extraInfos.Count > DesignLimits.VehicleParts)
            return $"it names {design.extraInfos.Count} parts, more than {DesignLimits.VehicleParts}";
        if (!AreNames([design.guid, design.definedName, .. design.extraInfos.SelectMany(static info => (string[])[info.itemGuid, info.itemName])])
            || !MessageBounds.IsWithin(design.description, DesignLimits.Description))
            return "it has a text that is too long";
        if (DesignPart.FindFault(design.rules.Select(static rule => new DesignPart(rule.ruleGuid, rule.itemGuid, rule.parentRuleGuid))) is { } fault)
            return fault == DesignPart.TooManyInRow ? LocalizationManager.Format("TooManyPartsInRow", DesignLimits.MaxPartDepth) : fault;
        if (design.rules.Find(static rule => !IsWithinBounds(rule.deltaPos) || !IsWithinBounds(rule.localEulerAngles) || !IsWithinBounds(rule.scaleSize)) is { } lost)
            return $"the part {lost.ruleGuid} lies nowhere";

        return design.isTooMuch ? LocalizationManager.Get("DesignIsTooMuch") : null;
    }

    /// <summary>Returns false for a valid design. Otherwise it tells the player what is wrong, and returns true.</summary>
    public static bool ReportIfInvalid(DIYUserDefined design)
    {
        if (FindFault(design) is not { } fault)
            return false;

        GameLog.Error(LogModule.DIY, $"The design '{design.definedName}' cannot be built: {fault}");
        GameDialog.Tell(LocalizationManager.Format("DesignIsBroken", fault));
        return true;
    }

    /// <summary>Whether texts are short enough for names and GUIDs. They appear in lists, questions, logs and files.</summary>
    internal static bool AreNames(IEnumerable<string> texts) => texts.All(static text => MessageBounds.IsWithin(text, MessageBounds.DISPLAY_NAME));

    /// <summary>Clamps position, rotation and scale of a part to the limits of a valid design.</summary>
    public static void Clamp(DIYUserDefined.Rule rule)
    {
        (rule.deltaPos, rule.localEulerAngles, rule.scaleSize) = (Within(rule.deltaPos), Within(rule.localEulerAngles), Within(rule.scaleSize));

        static SerializeVector3 Within(SerializeVector3 wanted) =>
            new(Math.Clamp(wanted.x, -MaxCoordinate, MaxCoordinate), Math.Clamp(wanted.y, -MaxCoordinate, MaxCoordinate), Math.Clamp(wanted.z, -MaxCoordinate, MaxCoordinate));
    }

    private static bool IsWithinBounds(SerializeVector3 vector) => MathF.Abs(vector.x) <= MaxCoordinate && MathF.Abs(vector.y) <= MaxCoordinate && MathF.Abs(vector.z) <= MaxCoordinate;
}
