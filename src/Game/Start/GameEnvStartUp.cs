using Vantrel.Core.Delegate;

namespace Vantrel.Core;

/// <summary>
/// Entry point for content developers: loads packages from additional folders, skips the start screen and opens the garage. It is in the
/// scene "Editor", with which <c>--editor</c> begins.
/// </summary>
public class GameEnvStartUp : GamePreLoadRoot
{
    private const string SupportBundle = "5deb8-30216def39f61bd43b202f002d69b2df.quelt3d";
    private const float SecondsToSettle = 0.1f;

    private static readonly string[] Pipelines = ["RuntimeSupport", "RuntimeSupport-Scene", "Official-SoundBank", "VFX-AdvancedEdition", "Atlas"];

    /// <summary>Assets that replace bundles.</summary>
    public BundleDirectLoadAssetProvider customLoadAssetProvider = new();

    /// <summary>A folder of packages in the game's own working copy.</summary>
    public string builtInResPath = "";

    /// <summary>Folders that are searched for packages, including all subfolders.</summary>
    public List<string> externalResFolders = [];
    public bool isSourceProject;
    public bool isOfflineModule = true;

    /// <summary>Folder for content that the author has just built, beside the game's data.</summary>
    public static string BuildFolder => Path.GetFullPath(Path.Combine(GamePaths.GameData, "..", "Build"));

    /// <summary>Folder of packages that have priority over all but the game's own.</summary>
    public static string FreshPackages => Path.Combine(BuildFolder, "TemporarilyBuild");

    protected override async Task EnterGame()
    {
        AssetSys.Entry?.EditorLoadOverride = customLoadAssetProvider;
        AttachComponent<PlaceHoldPopMessageManager>();
        GameDataManager.isNonMultiPlayerLib = isOfflineModule;
        AbstractStartUp.IsRuntimeLoaded = false;
        Scene.Create(entryName).Add<GameRoot>().AttachComponent<AssetShaderManager>();
        AssetCacheBootstrap.Init();

        await AssetSys.RegisterExternalPackagesAsync(isSourceProject ? PackagesIn(builtInResPath) : BuiltPackages());
        foreach (string folder in externalResFolders)
            await AssetSys.RegisterNestedExternalPackagesAsync(PackagesIn(folder));
        await SpriteAtlasBundleMounter.MountAllAsync();
        await AbstractStartUp.CreateRuntimeSupportAsync();
        if (NetworkDelegateUtil.WorkshopInitializeDelegate is { } startWorkshop)
            await startWorkshop();
        InitializeAsync().Forget("Entering the game");
    }

    protected virtual Task PostInitialize() => GarageManager.Instance.AsyncEnterGarage();

    private static IEnumerable<DirectoryInfo> PackagesIn(string folder) => Directory.Exists(folder) ? DirectoryPackageSource.ExpandRoot(new DirectoryInfo(folder)) : [];

    private static IEnumerable<DirectoryInfo> BuiltPackages() => Pipelines
        .Select(static name => $"Packages/com.vantrel.middlelayer/RuntimeRes/BuildPipline-{name}/packages")
        .Append(FreshPackages)
        .Select(static path => new DirectoryInfo(path));

    private async Task InitializeAsync()
    {
        await AssetBundleManager.RunInitialScanAsync();
        if (!isSourceProject && SimpleResourceManager.Instance.TryGetAssetPath(SupportBundle, out _))
            (await SimpleResourceManager.Instance.InstantiatePersistentAsync(SupportBundle))?.KeepAcrossScenes();
        await AssetBundleManager.AsyncHotFix();
        await AssetBundleManager.LoadLuaEnvResources();
        await Frame.Delay(SecondsToSettle, Object.Token);
        await Frame.Until(static () => ConfManager.Instance.isThreadComplete && UserDIYMapDataManager.Instance.isThreadComplete && !AssetBundleManager.IsLoadingAB(), Object.Token);
        AssetBundleManager.RunLuaEnvs();
        await UserDIYDataManager.Instance.LoadFiles();
        SceneHost.Current.Service<SaveLock>().ShowSkippedFiles();
        CommonDataManager.Instance.MigrateDesignSettings();
        CommonDataManager.Instance.ApplySettings();
        AbstractStartUp.IsRuntimeLoaded = true;

        foreach (IModPackageView package in AssetSys.GetResolvedViews())
            ResourceLog.Log($"{package.PackageName} is added to package manager.");
        GameLog.Info(LogModule.System, "<color=green>Enter game completed. 游戏加载已完毕</color>");
        await PostInitialize();
        ModInstalledXmlCtrl.ShowNews();
    }
}
