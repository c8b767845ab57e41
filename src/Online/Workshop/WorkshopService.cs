using Frontend.Runtime.Impl.WorkshopImpl.Helper.Payload;
using GServerSharedLibs.Interface;
using WorkshopNetwork.Common;

namespace Frontend.Runtime.Impl.WorkshopImpl;

/// <summary>
/// The workshop's packages: finding, fetching, installing and keeping them. Without a server it still looks after those that are installed.
/// It exists from the loading of the game on. Main thread only.
/// </summary>
public sealed class WorkshopService : IService<WorkshopService>
{
    public WorkshopService()
    {
        HttpDownloadMgr = new WorkshopHttpDownloadManager();
        UgcMgr = new WorkshopUgcManager();
        Subs = new WorkshopSubscriptionStore();
        Installer = new WorkshopPackageInstaller(Subs);
        Discovery = new WorkshopLocalDiscovery(Subs);
        Remote = new WorkshopRemoteCoordinator(Subs, Installer);
        GServerQuery = new GServerWorkshopQueryProvider();
        HttpQuery = new HttpWorkshopQueryProvider();
        Query = new FallbackWorkshopQueryProvider(HttpQuery, GServerQuery);
        GameLog.Info(LogModule.Network, "Workshop service is registered");
    }

    /// <summary>The packages that every player must have.</summary>
    public static List<string> ForceInstallPackageGuids { get; } = [];

    /// <summary>There is a workshop to ask.</summary>
    public static bool IsOnline => AccountManager.IsConfigured && !GameDataManager.isNonMultiPlayerLib;

    public WorkshopHttpDownloadManager HttpDownloadMgr { get; }
    public WorkshopUgcManager UgcMgr { get; }
    public WorkshopSubscriptionStore Subs { get; }
    public WorkshopPackageInstaller Installer { get; }
    public WorkshopLocalDiscovery Discovery { get; }
    public WorkshopRemoteCoordinator Remote { get; }
    public GServerWorkshopQueryProvider GServerQuery { get; }
    public HttpWorkshopQueryProvider HttpQuery { get; }

    /// <summary>The one to ask: over the web, and over the link if that fails.</summary>
    public WorkshopQueryProvider Query { get; }

    /// <summary>Every package that any answer has described, by its GUID.</summary>
    public Dictionary<string, ModPackageQueryInfo> ModPackageInfoMap { get; } = [];

    /// <summary>The page that the screen shows.</summary>
    public List<ModPackageQueryInfo> ModPackageList { get; } = [];

    /// <summary>The last page, counted from 0.</summary>
    public int MaxPage { get; set; }

    /// <summary>Covers, tags and ratings by GUID.</summary>
    public Dictionary<string, ShowcaseBatchItem> ShowcaseOverlay { get; } = [];

    /// <summary>Starts the service: what was downloaded before gets installed, and what is installed gets registered.</summary>
    public static async Task AsyncInitialize()
    {
        // Whoever could not enter the game tries again, and the service is there already.
        if (Registered is not null)
            return;

        WorkshopService service = AddService<WorkshopService>();
        await ForceInstallConfigResolver.WaitUntilResolved();
        try
        {
            await service.Initialize();
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            GameLog.Error(LogModule.Network, $"Failed to process installs of the workshop: {e.Message}");
        }

        // It asks at once whether to fetch what is missing. Until now, that was not known.
        if (IsOnline)
            UDocUIManager.Instance.ShowGameComponentUI(UDocUIEnum.NET_WORKSHOP);
    }

    /// <summary>The game ends.</summary>
    public static void ShutDown()
    {
        if (Registered is not { } service)
            return;

        service.RemoveListeners();
        service.Installer.Dispose();
        service.HttpDownloadMgr.Dispose();
        Instance = null!;
        ForceInstallPackageGuids.Clear();
    }

    /// <summary>False for packages that come with the game: the workshop's copies of them stay out. (The name promises the opposite.)</summary>
    public static bool IsFileInBuiltInBundle(string guid)
    {
        if (!AssetBundleManager.BuiltInBundles.Contains(guid))
            return true;

        GameLog.Info(LogModule.Network, $"Ignore file: {guid} because local file exists");
        return false;
    }

    private async Task Initialize()
    {
        VtrEventManager.AddListener<WorkshopBridgeQuerySharedContent>(HandleWorkshopBridgeQuerySharedContent);
        Subs.Dedup();
        Subs.CompleteServers();

        // Another running game may be at work in these folders.
        if (SceneHost.Current.Service<SaveLock>().CanWrite)
            await InstallPendingAsync();
        await Discovery.RecoverOrphanInstallsAsync();
        await Discovery.RegisterInstalledDirsAsync();
    }

    private async Task InstallPendingAsync()
    {
        if (!GameDataManager.isSupervisedVersion)
            await Discovery.ImportLocalModpacksAsync();
        WorkshopDownloadCache.AdoptCompleted(Subs);
        await Work.Run(static () => FolderReplacement.RecoverAll(WorkshopPackageInstaller.InstallRoot));
        await Installer.InstallAllPendingAsync(fireInstallEvent: false);
        WorkshopDownloadCache.Sweep(Subs);
    }

    private void RemoveListeners() => VtrEventManager.RemoveListener<WorkshopBridgeQuerySharedContent>(HandleWorkshopBridgeQuerySharedContent);

    /// <summary>Somewhere content is missing, or there in another version: shows the packages that bring it.</summary>
    private void HandleWorkshopBridgeQuerySharedContent(WorkshopBridgeQuerySharedContent query) =>
        SendWorkshopMessageHelper.CmdQuerySharedContent([.. query.SharedContents.Select(static wanted => new SharedContent { Guid = wanted.Guid, Version = wanted.Version })]);
}
