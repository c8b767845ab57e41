using System.Diagnostics.CodeAnalysis;

namespace Frontend.Runtime.Impl.WorkshopImpl.Manager;

/// <summary>The player's subscriptions. They lie in his profile; this is the workshop's way to them.</summary>
public sealed class WorkshopSubscriptionStore
{
    private static CommonDataManager Profile => CommonDataManager.Instance;

    /// <summary>The living list: whoever waits while walking it walks a copy.</summary>
    public IReadOnlyList<WorkshopSubscribeInfo> All => Profile.GetSubscribeInfos();

    /// <summary>Those that came from the server with which the game speaks now.</summary>
    public List<WorkshopSubscribeInfo> OfThisServer() => [.. All.Where(IsOfThisServer)];

    /// <summary>Also if that server has had another address.</summary>
    public static bool IsOfThisServer(WorkshopSubscribeInfo info) =>
        info.server is not { } mark || Servers.Current is { } server && (server.MatchesId(mark) || server.IsVerified && server.HasCertificateOf(mark));

    public bool TryGet(string guid, [NotNullWhen(true)] out WorkshopSubscribeInfo? info) => Profile.TryGetWorkshopSubscribeInfoFromGuid(guid, out info);

    public bool TryGetByFolder(string folder, [NotNullWhen(true)] out WorkshopSubscribeInfo? info) => Profile.TryGetWorkshopSubscribeInfoFromFolder(folder, out info);

    /// <summary>An empty folder or name leaves the known one as it is.</summary>
    public WorkshopSubscribeInfo Upsert(string guid, int version, string installFolder, string packageName) =>
        Profile.CreateOrUpdateWorkshopSubscribeInfo(guid, version, installFolder, packageName);

    public void Remove(string guid) => Profile.RemoveWorkshopSubscription(guid);

    public void Save() => Profile.SaveStorage();

    public void SaveAndNotify()
    {
        Save();
        VtrEventManager.FastDispatchEvent<RefreshWorkshopSubscriptionEvent>();
    }

    /// <summary>A copy, since the player may subscribe while somebody works through it.</summary>
    public List<WorkshopSubscribeInfo> OfStage(WorkshopSubscriptionStage stage) => [.. All.Where(info => info.subscriptionStage == stage)];

    public List<WorkshopSubscribeInfo> GetNotDownloaded() => Profile.GetNotDownloadedSubscribeInfos();

    public List<WorkshopSubscribeInfo> GetInstalled() => Profile.GetInstalledSubscribeInfos();

    /// <summary>Records did not always say where a package came from, or not with its certificate. Most players have one server.</summary>
    public void CompleteServers()
    {
        if (!AccountManager.IsConfigured || Servers.Current is not { } server)
            return;

        foreach (WorkshopSubscribeInfo info in All.Where(IsOfThisServer))
            info.server = server.ResolveId(info.server);
    }

    /// <summary>Keeps the first record of each package.</summary>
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
