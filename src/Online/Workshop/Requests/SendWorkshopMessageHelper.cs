using Frontend.Runtime.Impl.WorkshopImpl.Extension;
using Frontend.Runtime.Impl.WorkshopImpl.UI.WorkshopUdoc;
using Vantrel.Core.Delegate;
using WorkshopNetwork.Common;

namespace Frontend.Runtime.Impl.WorkshopImpl.Helper.Payload;

/// <summary>Sends queries to the workshop and processes their answers. Reports failures.</summary>
public static class SendWorkshopMessageHelper
{
    private const int MaxNamesShown = 5, MaxPackagesShown = 100;

    private static WorkshopService Service => WorkshopService.Instance;

    /// <summary>Fills the screen's list with a page. If several are requested, the last one to arrive is shown.</summary>
    /// <param name="onFailed">Called if the query fails.</param>
    public static void CmdQueryModPackage(int page, string keyword, Action? onFailed = null)
    {
        Ask().Forget(nameof(CmdQueryModPackage));

        async Task Ask()
        {
            WorkshopQueryResult<WorkshopModPackagePage> result = await Service.Query.QueryPackagesAsync(page, keyword);
            if (HandleFailure(result, nameof(CmdQueryModPackage)))
                RefreshModPackages(result.Value.MaxPage, result.Value.Items);
            else
                onFailed?.Invoke();
        }
    }

    /// <summary>
    /// Requests the address of a build and begins to download it. Completes when the download has begun, not when it has ended.
    /// </summary>
    /// <param name="fileMeta">The package to download.</param>
    /// <param name="neededBy">The name of the package that depends on it; null for none.</param>
    public static async Task CmdQueryModPackageUrl(ModPackageFileMeta fileMeta, string? neededBy = null)
    {
        IReadOnlyList<Platform> targets = ResolveAssetTargets(fileMeta.Guid);
        for (int i = 0; i < targets.Count; i++)
        {
            WorkshopQueryResult<WorkshopDownloadInfo> result =
                await Service.Query.QueryDownloadUrlAsync(new ModPackageFileMeta { Guid = fileMeta.Guid, Version = fileMeta.Version, Platform = targets[i] });
            bool isUnknown = result is { Status: WorkshopQueryStatus.LogicError, ErrorCode: ErrorCode.ErrorCodeFileNotFound };
            if (isUnknown && i + 1 < targets.Count)
                continue;

            if (isUnknown)
                Service.Remote.ForgetMissing(fileMeta.Guid);
            if (isUnknown && neededBy is not null)
                GameDialog.Tell(LocalizationManager.Format("PackageDependency", neededBy, NameOf(fileMeta.Guid)));
            else if (ReportFailure(result, nameof(CmdQueryModPackageUrl)))
                Service.Remote.StartDownloadingModPackage(result.Value.Url, result.Value.Hash, result.Value.FileMeta);
            return;
        }
    }

    /// <summary>Checks whether the packages from this server that the player has subscribed to have newer versions.</summary>
    public static void CmdQueryUpgrade()
    {
        Ask().Forget(nameof(CmdQueryUpgrade));

        async Task Ask()
        {
            List<ModPackageFileMeta> installed =
                [.. Service.Subs.OfThisServer().Select(static info => new ModPackageFileMeta { Guid = info.guid, Version = info.version, Platform = WorkshopRemoteCoordinator.PlatformOf(info) })];
            WorkshopQueryResult<List<ModPackageFileMeta>> result = await Service.Query.QueryUpgradesAsync(installed);
            if (HandleFailure(result, nameof(CmdQueryUpgrade)))
                Service.Remote.HandleUpgrade(result.Value);
        }
    }

    /// <summary>Shows the packages that contain the given content.</summary>
    public static void CmdQuerySharedContent(List<SharedContent> sharedContents)
    {
        if (WorkshopService.IsOnline)
            Ask().Forget(nameof(CmdQuerySharedContent));

        async Task Ask()
        {
            WorkshopQueryResult<List<ModPackageQueryInfo>> result = await Service.Query.QuerySharedContentAsync(sharedContents);

            // Show nothing if the player has entered a battle meanwhile.
            if (GameModeManager.HasActiveBattle || !ReportFailure(result, nameof(CmdQuerySharedContent)))
                return;

            if (result.Value.Count == 0)
            {
                await ReportOtherVersions(sharedContents);
                return;
            }

            // Leave out packages that are downloaded already: the workshop could only offer to remove them.
            List<WorkshopSubscribeInfo> waiting = [.. result.Value.Select(static info => FindPendingInstall(info.FileMeta)).OfType<WorkshopSubscribeInfo>()];
            if (waiting.Count > 0)
                GameDialog.Tell(LocalizationManager.Format("NewContentPendingInstall", LocalizationManager.List(waiting.Select(static info => info.GetDisplayName()))));
            if (waiting.Count == result.Value.Count)
                return;

            RefreshModPackages(maxPage: 0, result.Value.FindAll(static info => FindPendingInstall(info.FileMeta) is null));
            UDocUIManager.Instance.ShowGameComponentUI<NetWorkshopXmlCtrl>(UDocUIEnum.NET_WORKSHOP, static screen => screen.IsSharedContentQuery = true);
        }
    }

    /// <summary>
    /// Tells the player why no package contains the missing content. The workshop keeps only the newest versions, and the host of a room may
    /// have an older one: then he has to update, not this player.
    /// </summary>
    private static async Task ReportOtherVersions(List<SharedContent> missing)
    {
        WorkshopQueryResult<List<(string Package, int Wanted, int Here)>> others = await Service.HttpQuery.QueryOtherVersionsAsync(missing);
        IEnumerable<string> lines = others is { Ok: true, Value.Count: > 0 }
            ? others.Value.Take(MaxNamesShown).Select(static other => LocalizationManager.Format("HostHasOtherVersion", other.Package, other.Wanted, other.Here))
            : [LocalizationManager.Get("QueryNoHubContent"), LocalizationManager.Get("MayNeedNewerGame")];
        GameDialog.Tell(string.Join('\n', lines));
    }

    /// <summary>
    /// Checks for blocked packages. Does not use the KCP connection, on which anybody could forge the answer: blocked packages are deleted.
    /// </summary>
    public static void CmdQueryBlockModPackage()
    {
        Ask().Forget(nameof(CmdQueryBlockModPackage));

        async Task Ask()
        {
            WorkshopQueryResult<List<string>> result = await Service.HttpQuery.QueryBlockedGuidsAsync();
            if (HandleFailure(result, nameof(CmdQueryBlockModPackage)))
                Service.Remote.HandleBlocks(result.Value);
        }
    }

    /// <summary>Requests the descriptions of the given builds.</summary>
    public static async Task CmdQueryModPackageFromMetas(List<ModPackageFileMeta> fileMetas)
    {
        WorkshopQueryResult<List<ModPackageQueryInfo>> result = await Service.Query.QueryFromMetasAsync(fileMetas);
        if (HandleFailure(result, nameof(CmdQueryModPackageFromMetas)))
            result.Value.ForEach(CacheInfo);
    }

    /// <summary>Requests the names of packages that are not known yet, for <see cref="NameOf"/>.</summary>
    public static Task FetchNamesAsync(IEnumerable<string> guids)
    {
        List<ModPackageFileMeta> unknown = [.. guids.Where(static guid => !Service.ModPackageInfoMap.ContainsKey(guid))
            .Select(static guid => new ModPackageFileMeta { Guid = guid, Platform = LobbyExtension.AssetTargets[0] })];
        return unknown.Count == 0 ? Task.CompletedTask : CmdQueryModPackageFromMetas(unknown);
    }

    /// <summary>The package's name for players; its GUID if unknown.</summary>
    public static string NameOf(string guid) =>
        Service.ModPackageInfoMap.TryGetValue(guid, out ModPackageQueryInfo? known) && known.DisplayName.Length > 0 ? known.DisplayName : guid;

    /// <summary>Recommended packages that the player does not have yet, for the garage.</summary>
    public static async Task<List<FeaturedModPackageInfo>> CmdQueryFeaturedModPackage(int limit)
    {
        var featured = new List<FeaturedModPackageInfo>();
        WorkshopQueryResult<List<WorkshopFeaturedPack>> result = await Service.HttpQuery.QueryFeaturedAsync();
        if (!result.Ok)
        {
            GameLog.Error(LogModule.Network, $"[Workshop] CmdQueryFeaturedModPackage failed: {result.Error}");
            return featured;
        }

        foreach (WorkshopFeaturedPack pack in result.Value)
        {
            CacheInfo(pack.Info);
            if (Service.Subs.TryGet(pack.Info.FileMeta!.Guid, out _))
                continue;

            featured.Add(new FeaturedModPackageInfo
            {
                Guid = pack.Info.FileMeta.Guid,
                DisplayName = pack.Info.DisplayName,
                Author = pack.Info.Author,
                CoverUrl = AccountManager.FileUrl(pack.CoverImageId),
                RecommendationRate = pack.RecommendationRate,
                TotalReviews = pack.TotalReviews
            });
            if (featured.Count == limit)
                break;
        }

        return featured;
    }

    /// <summary>Whether the query has succeeded. A refusal is shown to the player, a lost connection is only logged.</summary>
    internal static bool HandleFailure<T>(WorkshopQueryResult<T> result, string operation)
    {
        if (result.Status == WorkshopQueryStatus.LogicError)
            WorkshopErrorCodeHelper.Handle(result.ErrorCode);
        else if (result.Status == WorkshopQueryStatus.TransportError)
            GameLog.Error(LogModule.Network, $"[Workshop] {operation} transport failed: {result.Error}");
        return result.Ok;
    }

    /// <summary>Like <c>HandleFailure</c>, for a request that the player waits for: a lost connection is shown to him, too.</summary>
    private static bool ReportFailure<T>(WorkshopQueryResult<T> result, string operation)
    {
        if (result.Status == WorkshopQueryStatus.TransportError)
            GameDialog.ShowToast(LocalizationManager.Get("NetworkError"));
        return HandleFailure(result, operation);
    }

    /// <summary>The player's subscription, if this build or a newer one has been downloaded and waits for its installation.</summary>
    private static WorkshopSubscribeInfo? FindPendingInstall(ModPackageFileMeta? build) =>
        build is not null && Service.Subs.TryGet(build.Guid, out WorkshopSubscribeInfo? info) && info.subscriptionStage == WorkshopSubscriptionStage.PendingInstall && info.version >= build.Version ? info : null;

    /// <summary>The platforms whose builds of a package to try. That of the subscribed build comes first.</summary>
    private static IReadOnlyList<Platform> ResolveAssetTargets(string guid)
    {
        IReadOnlyList<Platform> targets = LobbyExtension.AssetTargets;
        return targets.Count > 1 && Service.Subs.TryGet(guid, out WorkshopSubscribeInfo? info) && info.platform != 0
            ? [(Platform)info.platform, .. targets.Where(target => target != (Platform)info.platform)]
            : targets;
    }

    private static void RefreshModPackages(int maxPage, List<ModPackageQueryInfo> packages)
    {
        packages.ForEach(CacheInfo);
        Service.ModPackageList.Clear();
        Service.ModPackageList.AddRange(packages.Where(static info => info.FileMeta is not null).Take(MaxPackagesShown));
        Service.MaxPage = maxPage;
        VtrEventManager.FastDispatchEvent<RefreshWorkshopMainListEvent>();
    }

    private static void CacheInfo(ModPackageQueryInfo info)
    {
        if (info.FileMeta is { } meta)
            Service.ModPackageInfoMap[meta.Guid] = info;
    }
}
