using System.Diagnostics.CodeAnalysis;

namespace Vantrel.Core;

// The player's subscriptions to packages, and the handler for HTTP connections.
public sealed partial class CommonDataManager
{
    private List<WorkshopSubscribeInfo> Subscriptions => _file.Record.workshopSubscribeInfos;

    /// <summary>
    /// A new handler for an HTTP client or a socket. Disposing of it does not close its connections, which all handlers share.
    /// </summary>
    [NotForLua]
    public static HttpMessageHandler GetHttpHandler() => new ServerHttpHandler();

    /// <summary>Updates a subscription, or adds a new one. If the folder or name is empty, the stored one stays.</summary>
    [NotForLua]
    public WorkshopSubscribeInfo CreateOrUpdateWorkshopSubscribeInfo(string guid, int version, string? installFolder, string? packageName)
    {
        if (!TryGetWorkshopSubscribeInfoFromGuid(guid, out WorkshopSubscribeInfo? info))
            Subscriptions.Add(info = new WorkshopSubscribeInfo { guid = guid });
        info.version = version;
        if (!string.IsNullOrEmpty(installFolder))
            info.installFolder = installFolder;
        if (!string.IsNullOrEmpty(packageName))
            info.packageName = packageName;
        SaveStorage();
        return info;
    }

    [NotForLua]
    public IReadOnlyList<WorkshopSubscribeInfo> GetSubscribeInfos() => Subscriptions;

    [NotForLua]
    public List<WorkshopSubscribeInfo> GetNotDownloadedSubscribeInfos() =>
        Subscriptions.FindAll(static info => info.subscriptionStage is not (WorkshopSubscriptionStage.Installed or WorkshopSubscriptionStage.PendingInstall));

    [NotForLua]
    public List<WorkshopSubscribeInfo> GetInstalledSubscribeInfos() => Subscriptions.FindAll(static info => info.subscriptionStage == WorkshopSubscriptionStage.Installed);

    [NotForLua]
    public bool TryGetWorkshopSubscribeInfoFromGuid(string guid, [NotNullWhen(true)] out WorkshopSubscribeInfo? info) =>
        (info = Subscriptions.Find(other => other.guid == guid)) is not null;

    [NotForLua]
    public bool TryGetWorkshopSubscribeInfoFromFolder(string folder, [NotNullWhen(true)] out WorkshopSubscribeInfo? info) =>
        (info = Subscriptions.Find(other => other.installFolder == folder)) is not null;

    [NotForLua]
    public void RemoveWorkshopSubscription(string guid)
    {
        Subscriptions.RemoveAll(info => info.guid == guid);
        SaveStorage();
    }

    /// <summary>Removes this subscription, but no other one with the same GUID.</summary>
    [NotForLua]
    public void RemoveWorkshopSubscription(WorkshopSubscribeInfo info)
    {
        Subscriptions.Remove(info);
        SaveStorage();
    }
}
