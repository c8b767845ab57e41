using System.Diagnostics.CodeAnalysis;

namespace Frontend.Runtime.Impl.WorkshopImpl.Manager;

/// <summary>The player's subscriptions, which are stored in his profile.</summary>
public sealed class WorkshopSubscriptionStore
{
    private static CommonDataManager Profile => CommonDataManager.Instance;

    /// <summary>The live list: iterate over a copy if there is an await in the loop.</summary>
    public IReadOnlyList<WorkshopSubscribeInfo> All => Profile.GetSubscribeInfos();

    /// <summary>Subscriptions from the current server.</summary>
    public List<WorkshopSubscribeInfo> OfThisServer() => [.. All.Where(IsOfThisServer)];

    /// <summary>
    /// Whether the package comes from the current server, known by its address or certificate. Also true for old records that name no server.
    /// </summary>
    public static bool IsOfThisServer(WorkshopSubscribeInfo info) =>
        info.server is not { } mark || Servers.Current is { } server && (server.MatchesId(mark) || server.IsVerified && server.HasCertificateOf(mark));

    public bool TryGet(string guid, [NotNullWhen(true)] out WorkshopSubscribeInfo? info) => Profile.TryGetWorkshopSubscribeInfoFromGuid(guid, out info);

    public bool TryGetByFolder(string folder, [NotNullWhen(true)] out WorkshopSubscribeInfo? info) => Profile.TryGetWorkshopSubscribeInfoFromFolder(folder, out info);

    /// <summary>Adds or updates a subscription. An empty folder or name keeps the known one.</summary>
    public WorkshopSubscribeInfo Upsert(string guid, int version, string installFolder, string packageName) =>
        Profile.CreateOrUpdateWorkshopSubscribeInfo(guid, version, installFolder, packageName);

    public void Remove(string guid) => Profile.RemoveWorkshopSubscription(guid);

    public void Save() => Profile.SaveStorage();

    public void SaveAndNotify()
    {
        Save();
        VtrEventManager.FastDispatchEvent<RefreshWorkshopSubscriptionEvent>();
    }

    /// <summary>The subscriptions at this stage. The list is a copy, since the player may subscribe during an iteration.</summary>
    public List<WorkshopSubscribeInfo> OfStage(WorkshopSubscriptionStage stage) => [.. All.Where(info => info.subscriptionStage == stage)];

    public List<WorkshopSubscribeInfo> GetNotDownloaded() => Profile.GetNotDownloadedSubscribeInfos();

    public List<WorkshopSubscribeInfo> GetInstalled() => Profile.GetInstalledSubscribeInfos();

    /// <summary>
    /// Adds the current server, or its certificate, to old records that lack them. That is nearly always right, since most players use only one
    /// server.
    /// </summary>
    public void CompleteServers()
    {
        if (!AccountManager.IsConfigured || Servers.Current is not { } server)
            return;

        foreach (WorkshopSubscribeInfo info in All.Where(IsOfThisServer))
            info.server = server.ResolveId(info.server);
    }

    /// <summary>Removes duplicate records, except the first of each package.</summary>
    public void Dedup()
    {
        foreach (IGrouping<string, WorkshopSubscribeInfo> same in All.GroupBy(static info => info.guid).Where(static same => same.Count() > 1).ToArray())
        {
            foreach (WorkshopSubscribeInfo extra in same.Skip(1).ToArray())
            {
                ResourceLog.Error($"Duplicate info: {extra.guid} is found!");
                Profile.RemoveWorkshopSubscription(extra);
            }
        }
    }
}
