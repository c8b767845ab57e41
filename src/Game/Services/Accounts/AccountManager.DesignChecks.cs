namespace Vantrel.Core;

/// <param name="UserDefined">Null if it did not come, or cannot be built here.</param>
/// <param name="MismatchContents">What it needs and the player lacks, if that is why.</param>
/// <param name="ErrorReason">For the player.</param>
public readonly record struct ImportUserDefineCallback(DIYUserDefined? UserDefined, List<BridgeSharedContent>? MismatchContents, string? ErrorReason);

// Whether what others have built can be built here.
public sealed partial class AccountManager
{
    public ImportUserDefineCallback CheckUserDefine(DIYUserDefined design)
    {
        List<BridgeSharedContent> missing = [.. design.rules.Where(static rule => DIYDataManager.Instance.GetData(rule.itemGuid) is null).DistinctBy(static rule => rule.itemGuid).Select(rule =>
            Missing("DIYItemNotInstalled", rule.itemGuid, design.extraInfos.Find(info => info.itemGuid == rule.itemGuid)?.itemName, rule.ruleGuid))];
        return missing.Count == 0 ? new ImportUserDefineCallback(design, null, null) : new ImportUserDefineCallback(null, missing, LocalizationManager.Get("MismatchContent"));
    }

    /// <param name="isCheckItems">False takes it as it is: an editor shows what is missing.</param>
    public ImportMapUserDefineCallback CheckMapUserDefine(bool isCheckItems, DIYMapUserDefined design)
    {
        List<BridgeSharedContent> missing = [.. design.rules.Where(rule => isCheckItems && DIYMapDataManager.Instance.GetData(rule.itemGuid) is null).DistinctBy(static rule => rule.itemGuid).Select(rule =>
            Missing("DIYItemMapNotInstalled", rule.itemGuid, design.extraInfos.Find(info => info.itemGuid == rule.itemGuid)?.itemName, rule.ruleGuid))];
        return missing.Count == 0 ? new ImportMapUserDefineCallback(design, null, "") : new ImportMapUserDefineCallback(null, missing, LocalizationManager.Get("MismatchContent"));
    }

    /// <summary>Tells the player what a design or a room needs and he lacks. The workshop looks for the packages that bring it.</summary>
    public static void AskForMissing(List<BridgeSharedContent> missing)
    {
        if (!GameDataManager.isSupervisedVersion)
            VtrEventManager.DispatchEvent(new WorkshopBridgeQuerySharedContent { SharedContents = missing });
        GameDialog.ShowConfirm(string.Join('\n', missing.Select(static content => content.Comment).Prepend(LocalizationManager.Get("MismatchContent"))), onCompleted: null, hasCancel: false);
    }

    private static BridgeSharedContent Missing(string textKey, string itemGuid, string? name, string ruleGuid) =>
        new() { Guid = itemGuid, Comment = LocalizationManager.Format(textKey, string.IsNullOrEmpty(name) ? itemGuid : name, ruleGuid) };
}
