using GServerCrossPlatformGameImplSharedLibs.Message;

namespace Vantrel.Core;

/// <param name="UserDefined">Null if there is no design, or if it cannot be built here.</param>
/// <param name="MismatchContents">Contents that are not installed, if the design cannot be built without them.</param>
/// <param name="ErrorReason">Why there is no design, in the player's language; null if there is nothing to tell.</param>
public readonly record struct ImportUserDefineCallback(DIYUserDefined? UserDefined, List<BridgeSharedContent>? MismatchContents, string? ErrorReason);

// Checks designs and maps from elsewhere: from a room, a share code or the workshop.
public sealed partial class AccountManager
{
    private const int MaxNamesShown = 10;

    /// <summary>Maximum number of missing contents to ask the workshop for.</summary>
    private const int MaxSearchedContents = 5000;

    /// <summary>Checks whether the design can be built with the content that is installed here.</summary>
    /// <exception cref="BadDataException">The design is invalid.</exception>
    public ImportUserDefineCallback CheckUserDefine(DIYUserDefined design)
    {
        if (DesignValidator.FindFault(design) is { } fault)
            throw new BadDataException($"the design '{MessageBounds.Clamp(design.definedName, MessageBounds.DISPLAY_NAME)}' cannot be built: {fault}");

        ILookup<string, string> names = design.extraInfos.ToLookup(static info => info.itemGuid, static info => info.itemName);
        List<BridgeSharedContent> missing = [.. design.rules.DistinctBy(static rule => rule.itemGuid).Where(static rule => DIYDataManager.Instance.GetData(rule.itemGuid) is null).Select(rule =>
            Missing("DIYItemNotInstalled", rule.itemGuid, names[rule.itemGuid].FirstOrDefault(), rule.ruleGuid))];
        return missing.Count == 0 ? new ImportUserDefineCallback(design, null, null) : new ImportUserDefineCallback(null, missing, LocalizationManager.Get("MismatchContent"));
    }

    /// <inheritdoc cref="CheckUserDefine"/>
    /// <param name="isCheckItems">False skips the check for missing items: an editor shows what is missing.</param>
    public ImportMapUserDefineCallback CheckMapUserDefine(bool isCheckItems, DIYMapUserDefined design)
    {
        if (MapDesignValidator.FindFault(design) is { } fault)
            throw new BadDataException($"the map '{MessageBounds.Clamp(design.definedName, MessageBounds.DISPLAY_NAME)}' cannot be built: {fault}");

        ILookup<string, string> names = design.extraInfos.ToLookup(static info => info.itemGuid, static info => info.itemName);
        List<BridgeSharedContent> missing = [.. design.rules.DistinctBy(static rule => rule.itemGuid).Where(rule => isCheckItems && DIYMapDataManager.Instance.GetData(rule.itemGuid) is null).Select(rule =>
            Missing("DIYItemMapNotInstalled", rule.itemGuid, names[rule.itemGuid].FirstOrDefault(), rule.ruleGuid))];
        return missing.Count == 0 ? new ImportMapUserDefineCallback(design, null, "") : new ImportMapUserDefineCallback(null, missing, LocalizationManager.Get("MismatchContent"));
    }

    /// <summary>
    /// Tells the player which contents a design or a room needs and he lacks. Except in the regulated edition, the workshop looks for the
    /// packages that contain them.
    /// </summary>
    public static void OfferMissingPackages(List<BridgeSharedContent> missing)
    {
        List<string> lines = [LocalizationManager.Get("MismatchContent"), .. missing.Take(MaxNamesShown).Select(static content => content.Comment)];
        if (missing.Count > MaxNamesShown)
            lines.Add($"… + {missing.Count - MaxNamesShown}");

        if (!GameDataManager.isSupervisedVersion)
            VtrEventManager.DispatchEvent(new WorkshopBridgeQuerySharedContent { SharedContents = [.. missing.DistinctBy(static content => content.Guid).Take(MaxSearchedContents)] });
        GameDialog.Tell(string.Join('\n', lines));
    }

    private static BridgeSharedContent Missing(string textKey, string itemGuid, string? name, string ruleGuid) =>
        new() { Guid = itemGuid, Comment = LocalizationManager.Format(textKey, string.IsNullOrEmpty(name) ? itemGuid : name, ruleGuid) };
}
