/*
 * Starts and ends package subscriptions through WorkshopService, records both as events, and
 * derives the visibility and caption of a package's buttons from its subscription record.
 */
using Avalonia.Controls;
using WorkshopNetwork.Common;

namespace Frontend.Runtime.Impl.WorkshopImpl.UI.WorkshopUdoc;

/// <summary>The actions on a package, for the workshop's screens.</summary>
internal static class PackageActions
{
    public static void Subscribe(ModPackageQueryInfo info)
    {
        // The task is not awaited, so the event records the request, even if subscribing fails
        // later.
        WorkshopService.Instance.Remote.SubscribeAsync(info).Forget("Subscribing");
        Track("subscribe_workshop", info);
    }

    /// <summary>
    /// FileMeta must not be null: it is read before the dialog opens and again when the event is
    /// built.
    /// </summary>
    public static void AskUnsubscribe(ModPackageQueryInfo info, CancellationToken alive) =>
        AskDelete(info.FileMeta!.Guid, info.DisplayName, () => Track("unsubscribe_workshop", info), alive);

    /// <param name="agreed">Called after the player has confirmed.</param>
    /// <param name="alive">Cancelled when the screen that asks is removed.</param>
    public static void AskDelete(string guid, string name, Action? agreed, CancellationToken alive) =>
        GameDialog.Ask(LocalizationManager.Format("ModDeleteConfirm", name), () =>
        {
            // Unsubscribing comes first: if it throws, agreed is not called and no event is
            // recorded.
            WorkshopService.Instance.Remote.UnsubscribeGuid(guid);
            agreed?.Invoke();
        }, alive);

    /// <summary>
    /// Reads the state once, so call it again after the subscription changes.
    /// </summary>
    public static void BindButtons(ModPackageFileMeta meta, Button subscribe, Control unsubscribe, Control downloading)
    {
        WorkshopService.Instance.Subs.TryGet(meta.Guid, out WorkshopSubscribeInfo? record);
        subscribe.IsVisible = WorkshopService.Instance.Remote.NeedsDownload(meta);
        // A record alone is not enough for the update caption: if its install folder is missing,
        // the button still says "Subscribe".
        subscribe.Content = LocalizationManager.Get(record is not null && Directory.Exists(record.installFolder) ? "UpdatePackage" : "Subscribe");
        unsubscribe.IsVisible = record is not null;
        downloading.IsVisible = record is { subscriptionStage: WorkshopSubscriptionStage.Downloading };
    }

    private static void Track(string name, ModPackageQueryInfo info) => DBManager.Instance.TrackEvent(name, new Dictionary<string, object>
    {
        ["guid"] = info.FileMeta!.Guid,
        ["platform"] = info.FileMeta.Platform.ToString(),
        ["display_name"] = info.DisplayName
    });
}
