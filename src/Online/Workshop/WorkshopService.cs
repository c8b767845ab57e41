using Frontend.Runtime.Impl.WorkshopImpl.Helper.Payload;
using GServerSharedLibs.Interface;
using WorkshopNetwork.Common;

namespace Frontend.Runtime.Impl.WorkshopImpl;

/// <summary>
/// Manages the workshop's packages: search, download, installation and updates. Without a server it still manages the installed ones.
/// Created when the game is loaded. Main thread only.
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

    /// <summary>The GUIDs of packages that every player must have.</summary>
    public static List<string> ForceInstallPackageGuids { get; } = [];

    /// <summary>Whether the game uses a workshop server.</summary>
    public static bool IsOnline => AccountManager.IsConfigured && !GameDataManager.isNonMultiPlayerLib;

    public WorkshopHttpDownloadManager HttpDownloadMgr { get; }
    public WorkshopUgcManager UgcMgr { get; }
    public WorkshopSubscriptionStore Subs { get; }
    public WorkshopPackageInstaller Installer { get; }
    public WorkshopLocalDiscovery Discovery { get; }
    public WorkshopRemoteCoordinator Remote { get; }
    public GServerWorkshopQueryProvider GServerQuery { get; }
    public HttpWorkshopQueryProvider HttpQuery { get; }

    /// <summary>The provider to use: HTTP, and the KCP connection if that fails.</summary>
    public WorkshopQueryProvider Query { get; }

    /// <summary>Package descriptions received so far, by GUID.</summary>
    public Dictionary<string, ModPackageQueryInfo> ModPackageInfoMap { get; } = [];

    /// <summary>The page shown on the screen.</summary>
    public List<ModPackageQueryInfo> ModPackageList { get; } = [];

    /// <summary>The last page, counted from 0.</summary>
    public int MaxPage { get; set; }

    /// <summary>Covers, tags and ratings by GUID.</summary>
    public Dictionary<string, ShowcaseBatchItem> ShowcaseOverlay { get; } = [];

    /// <summary>Starts the service: installs downloaded packages, and registers the installed ones.</summary>
    public static async Task AsyncInitialize()
    {
        // After a failed start the player tries again, and the service exists already.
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

        // Create the screen now: it asks at once whether to download missing packages, which were not known before.
        if (IsOnline)
            UDocUIManager.Instance.ShowGameComponentUI(UDocUIEnum.NET_WORKSHOP);
    }

    /// <summary>Stops downloads, and removes the service.</summary>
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

    /// <summary>False for packages that come with the game: the workshop's versions of them are ignored. (The name says the opposite.)</summary>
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

        // Install only if this game may write: otherwise another running game may be changing these folders.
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

    /// <summary>Shows the packages that contain content which is missing, or installed in another version.</summary>
    private void HandleWorkshopBridgeQuerySharedContent(WorkshopBridgeQuerySharedContent query) =>
        SendWorkshopMessageHelper.CmdQuerySharedContent([.. query.SharedContents.Select(static wanted => new SharedContent { Guid = wanted.Guid, Version = wanted.Version })]);
}
