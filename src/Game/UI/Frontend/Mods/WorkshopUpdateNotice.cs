namespace Vantrel.Core;

/// <summary>Notice that a package is still being updated. Shown once per package in each run of the game.</summary>
public static class WorkshopUpdateNotice
{
    private static readonly HashSet<string> NotifiedGuids = [];

    public static bool IsUpdateInFlight(WorkshopSubscribeInfo info) =>
        info.subscriptionStage is WorkshopSubscriptionStage.Downloading or WorkshopSubscriptionStage.PendingInstall;

    public static void Show(IHandleLoadedBundleInfo? asset)
    {
        if (asset?.GetLoadedBundleInfo() is { guid.Length: > 0 } package
            && CommonDataManager.Instance.TryGetWorkshopSubscribeInfoFromGuid(package.guid, out WorkshopSubscribeInfo? subscription)
            && IsUpdateInFlight(subscription) && NotifiedGuids.Add(package.guid))
        {
            GameDialog.Tell(LocalizationManager.Format("WorkshopContentUpdating", package.GetModName()));
        }
    }
}
