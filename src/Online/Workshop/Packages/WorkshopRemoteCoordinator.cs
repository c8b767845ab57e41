using Frontend.Runtime.Impl.WorkshopImpl.Extension;
using Frontend.Runtime.Impl.WorkshopImpl.Helper;
using Frontend.Runtime.Impl.WorkshopImpl.Helper.Payload;
using WorkshopNetwork.Common;

namespace Frontend.Runtime.Impl.WorkshopImpl.Manager;

/// <summary>
/// Manages subscriptions, from the player's click to the installed package, and its removal. Has hardly any state: the records are in the
/// profile, the downloads in the download manager.
/// </summary>
public sealed class WorkshopRemoteCoordinator(WorkshopSubscriptionStore store, WorkshopPackageInstaller installer)
{
    private bool _upgradeChecked, _blockChecked;

    /// <summary>Upgrades that wait for the player's confirmation.</summary>
    private List<ModPackageFileMeta> _pendingUpgradeFileMetas = [];

    /// <summary>True if the workshop has answered the check for upgrades since the start of the game.</summary>
    public bool HasAnswered => _upgradeChecked;

    private static Platform OwnPlatform => LobbyExtension.AssetTargets[0];
    private static WorkshopHttpDownloadManager Downloads => WorkshopService.Instance.HttpDownloadMgr;

    /// <summary>Subscribes to a package and its dependencies, one after the other. Completes when all downloads have begun.</summary>
    public async Task SubscribeAsync(ModPackageQueryInfo queryInfo)
    {
        await EnsureSubscribedAsync(queryInfo.FileMeta!);
        await FetchNeededAsync(queryInfo);
    }

    /// <summary>Whether the package is to be downloaded, as a new one or as an upgrade.</summary>
    public bool NeedsDownload(ModPackageFileMeta meta) =>
        !store.TryGet(meta.Guid, out WorkshopSubscribeInfo? info) || info.subscriptionStage == WorkshopSubscriptionStage.Unknown || !IsAtLeast(info, meta);

    public void StartDownloadingModPackage(string url, uint hash, ModPackageFileMeta fileMeta)
    {
        if (!WorkshopService.IsFileInBuiltInBundle(fileMeta.Guid))
            return;

        if (!WorkshopPackageInstaller.IsSafeGuid(fileMeta.Guid))
        {
            GameLog.Error(LogModule.Network, $"Refused a package whose GUID cannot name a folder: '{fileMeta.Guid}'");
            return;
        }

        WorkshopService.Instance.ModPackageInfoMap.TryGetValue(fileMeta.Guid, out ModPackageQueryInfo? known);
        WorkshopSubscribeInfo info = store.Upsert(fileMeta.Guid, fileMeta.Version, "", known?.DisplayName ?? "");
        info.subscriptionStage = WorkshopSubscriptionStage.Downloading;
        info.platform = (int)fileMeta.Platform;
        info.server = Servers.Current?.Id;
        store.SaveAndNotify();
        Downloads.DownloadUrl(url, hash, fileMeta);
        GameLog.Info(LogModule.Network, $"Start downloading mod package {fileMeta.Guid}");
    }

    public void FailDownload(ModPackageFileMeta fileMeta, DownloadResult result)
    {
        string name = fileMeta.Guid;
        if (store.TryGet(fileMeta.Guid, out WorkshopSubscribeInfo? info))
        {
            name = info.GetDisplayName();
            if (info.subscriptionStage == WorkshopSubscriptionStage.Downloading)
            {
                info.subscriptionStage = WorkshopSubscriptionStage.Unknown;
                store.SaveAndNotify();
            }
        }

        string text = result switch { DownloadResult.HashMismatch => "CRCFailed", DownloadResult.DiskFull => "DownloadDiskFull", _ => "DownloadFailed" };
        GameDialog.ShowToast(LocalizationManager.Format(text, name));
        GameLog.Error(LogModule.Network, $"Download of {fileMeta.Guid} v{fileMeta.Version} failed: {result}");
    }

    public Task CompleteDownloadAsync(string archive, ModPackageFileMeta fileMeta) => installer.InstallFromDownloadAsync(archive, fileMeta);

    /// <summary>Removes a package that the workshop does not know. An installed one stays: it may have been unlisted by mistake.</summary>
    public void ForgetMissing(string guid)
    {
        if (!store.TryGet(guid, out WorkshopSubscribeInfo? info) || !Directory.Exists(info.installFolder))
            UnsubscribeGuid(guid);
    }

    /// <summary>Removes the package, its files and its download.</summary>
    public void UnsubscribeGuid(string guid)
    {
        Downloads.StopDownloadUrl(guid, isAborted: true);
        if (store.TryGet(guid, out WorkshopSubscribeInfo? info))
            UnsubscribeAsync(info).Forget("Removing a package");
    }

    public void UnsubscribeFolder(string folder)
    {
        if (store.TryGetByFolder(folder, out WorkshopSubscribeInfo? info))
            UnsubscribeAsync(info).Forget("Removing a package");
    }

    /// <summary>Checks for upgrades, unless the workshop has already answered since the start of the game.</summary>
    public void CheckUpgrades()
    {
        if (!_upgradeChecked)
            SendWorkshopMessageHelper.CmdQueryUpgrade();
    }

    public void HandleUpgrade(List<ModPackageFileMeta> fileMetas)
    {
        _upgradeChecked = true;
        List<ModPackageFileMeta> newer = fileMetas.FindAll(meta => WorkshopService.IsFileInBuiltInBundle(meta.Guid) && IsOfThisServer(meta.Guid));
        if (newer.Count == 0)
            return;

        _pendingUpgradeFileMetas = newer;
        VtrEventManager.DispatchEvent(new WorkshopUpgradeAvailableEvent { FileMetas = newer });
    }

    /// <summary>Downloads the upgrades that the player has confirmed.</summary>
    public void ApplyUpgrades()
    {
        List<ModPackageFileMeta> upgrades = _pendingUpgradeFileMetas;
        _pendingUpgradeFileMetas = [];
        upgrades.ForEach(static meta => GameLog.Info(LogModule.Network, $"Upgrade {meta.Guid} to version {meta.Version}"));
        DownloadAll(upgrades).Forget("Fetching upgrades");
    }

    /// <summary>Checks for blocked packages, unless the workshop has already answered since the start of the game.</summary>
    public void CheckBlocks()
    {
        if (!_blockChecked)
            SendWorkshopMessageHelper.CmdQueryBlockModPackage();
    }

    public void HandleBlocks(List<string> guids)
    {
        ResourceLog.Log($"Handle blocked mod packages: {guids.Count}");
        guids.FindAll(IsOfThisServer).ForEach(UnsubscribeGuid);
        _blockChecked = true;
    }

    /// <summary>Required packages without a subscription. Those whose download was interrupted are among the pending downloads.</summary>
    public List<string> FindForcedPackages() =>
        WorkshopService.ForceInstallPackageGuids.FindAll(guid => WorkshopService.IsFileInBuiltInBundle(guid) && !store.TryGet(guid, out _));

    /// <summary>Downloads the missing required packages.</summary>
    public void CheckForceInstall() =>
        DownloadAll(FindForcedPackages().ConvertAll(static guid => new ModPackageFileMeta { Guid = guid, Platform = OwnPlatform })).Forget("Fetching the packages that everybody must have");

    public bool CheckAllForceFilesInstalled() => WorkshopService.ForceInstallPackageGuids.TrueForAll(guid =>
        store.TryGet(guid, out WorkshopSubscribeInfo? info) && info.subscriptionStage == WorkshopSubscriptionStage.Installed && Directory.Exists(info.installFolder));

    /// <summary>Whether subscribed packages have still to be downloaded from this server.</summary>
    public bool HasPendingDownloads() => store.OfThisServer().Exists(IsMissing);

    /// <summary>Downloads missing subscribed packages.</summary>
    public void StartPendingDownloads()
    {
        List<WorkshopSubscribeInfo> missing = store.OfThisServer().FindAll(IsMissing);
        missing.ForEach(static info => GameLog.Info(LogModule.Network, IsNotDownloaded(info) ? $"Restart to download {info.guid} {info.version}"
            : $"Install folder {info.installFolder} is deleted. Restart to download {info.guid} {info.version}"));
        DownloadAll(missing.ConvertAll(static info => new ModPackageFileMeta { Guid = info.guid, Version = info.version, Platform = PlatformOf(info) })).Forget("Fetching packages again");
    }

    /// <summary>The system for which the package was built.</summary>
    internal static Platform PlatformOf(WorkshopSubscribeInfo info) => info.platform != 0 ? (Platform)info.platform : OwnPlatform;

    private bool IsOfThisServer(string guid) => store.TryGet(guid, out WorkshopSubscribeInfo? info) && WorkshopSubscriptionStore.IsOfThisServer(info);

    private static bool IsNotDownloaded(WorkshopSubscribeInfo info) =>
        info.subscriptionStage is not (WorkshopSubscriptionStage.Installed or WorkshopSubscriptionStage.PendingInstall);

    /// <summary>Whether the package has to be downloaded, for the first time or again. One that waits for its installation does not count.</summary>
    private static bool IsMissing(WorkshopSubscribeInfo info) => (IsNotDownloaded(info)
            || info.subscriptionStage == WorkshopSubscriptionStage.Installed && info.installFolder.Length > 0 && !Directory.Exists(info.installFolder))
        && WorkshopService.IsFileInBuiltInBundle(info.guid);

    /// <summary>Whether the subscribed build is at least as new as the given one. A build for another system counts as up to date.</summary>
    private static bool IsAtLeast(WorkshopSubscribeInfo info, ModPackageFileMeta meta) => PlatformOf(info) != meta.Platform || info.version >= meta.Version;

    /// <summary>Downloads the newest versions of packages, with their dependencies.</summary>
    internal async Task DownloadAll(List<ModPackageFileMeta> packages)
    {
        if (packages.Count == 0)
            return;

        await SendWorkshopMessageHelper.CmdQueryModPackageFromMetas(packages);   // needed for the names of the downloads, and for their dependencies
        foreach (ModPackageFileMeta meta in packages)
            await SendWorkshopMessageHelper.CmdQueryModPackageUrl(meta);
        foreach (ModPackageFileMeta meta in packages)
        {
            if (WorkshopService.Instance.ModPackageInfoMap.TryGetValue(meta.Guid, out ModPackageQueryInfo? known))
                await FetchNeededAsync(known);
        }
    }

    private async Task FetchNeededAsync(ModPackageQueryInfo package)
    {
        List<SharedContent> missing = [.. package.Dependencies.Where(static needed => WorkshopService.IsFileInBuiltInBundle(needed.Guid) && !IsInGame(needed))];
        await SendWorkshopMessageHelper.FetchNamesAsync(missing.Select(static needed => needed.Guid));
        foreach (SharedContent needed in missing)
            await EnsureSubscribedAsync(new ModPackageFileMeta { Guid = needed.Guid, Version = needed.Version, Platform = OwnPlatform }, package.DisplayName);
    }

    /// <summary>
    /// Whether a dependency is installed. Also true if the player has installed it himself, in which case the workshop may not know it.
    /// </summary>
    private static bool IsInGame(SharedContent needed) =>
        AssetBundleManager.GetPackageInfos(isResolvedPackage: true).Any(known => known.Metadata.guid == needed.Guid && known.Metadata.modVersion >= needed.Version);

    /// <summary>Subscribes to a package. A dependency does not replace a subscription from another source.</summary>
    private Task EnsureSubscribedAsync(ModPackageFileMeta meta, string? neededBy = null)
    {
        if (!NeedsDownload(meta))
            return Task.CompletedTask;
        if (neededBy is null || IsOfThisServer(meta.Guid) || !store.TryGet(meta.Guid, out _))
            return SendWorkshopMessageHelper.CmdQueryModPackageUrl(meta, neededBy);

        GameDialog.Tell(LocalizationManager.Format("PackageDependencyVersion", neededBy, SendWorkshopMessageHelper.NameOf(meta.Guid)));
        return Task.CompletedTask;
    }

    private async Task UnsubscribeAsync(WorkshopSubscribeInfo info)
    {
        Downloads.StopDownloadUrl(info.guid, isAborted: true);
        if (!await installer.UnregisterAsync(info))
            return;

        store.Remove(info.guid);
        GameLog.Info(LogModule.Network, $"Unsubscribe {info.guid}");
        VtrEventManager.FastDispatchEvent<RefreshWorkshopSubscriptionEvent>();
        ModInstalledXmlCtrl.ShowNews();
    }
}
