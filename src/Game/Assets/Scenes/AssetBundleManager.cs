using System.Text;

namespace Vantrel.Core.AssetSystem;

/// <summary>Gives access to the installed packages, and changes maps. Without a running asset system, there are no packages.</summary>
[LuaApi]
public sealed partial class AssetBundleManager : IManager<AssetBundleManager>
{
    private static Task? _initialScanTask;

    private readonly ProgressLoadingDetail _loadingDetail = new();

    /// <summary>Raised when a package has been installed.</summary>
    [NotForLua]
    public event Action<IModPackageView>? OnPackageInstalled;
    [NotForLua]
    public event Action<IModPackageView>? OnPackageInstallFailed;

    /// <summary>Raised when all content has been registered, or that has failed.</summary>
    public static event Action? OnQueryed;

    /// <summary>Guids or folder names of packages that come with the game. The workshop does not download them.</summary>
    [NotForLua]
    public static List<string> BuiltInBundles { get; } = [];

    // Endings of bundle names.
    [NotForLua]
    public static string VehicleAbVariant { get; set; } = "clientextramesh";
    [NotForLua]
    public static string SceneAbVariant { get; set; } = "client";
    [NotForLua]
    public static string VehicleAddressableName { get; set; } = "_addressable.clientmesh";
    [NotForLua]
    public static string SceneAddressableName { get; set; } = "_addressable.clientscene";

    [NotForLua]
    public static bool HasGraphicCard { get; set; } = true;

    [NotForLua]
    public static DirectoryInfo GetModDir() => ResourceConsts.GetModDir();

    /// <summary>Folder for packages that the player makes from his designs. Created if it is missing.</summary>
    [NotForLua]
    public static DirectoryInfo GetExportPackageFolder() => GetModDir().CreateSubdirectory(ResourceConsts.EXPORT_PACKAGE_DIR);

    /// <summary>The folder with the packages for this operating system, inside a folder of scripts. Ends with a slash.</summary>
    [NotForLua]
    public static string GetResFolder(DirectoryInfo baseFolder)
    {
        if (OperatingSystem.IsWindows() || OperatingSystem.IsLinux())
            return $"{Path.TrimEndingDirectorySeparator(baseFolder.FullName)}/resources/{(OperatingSystem.IsWindows() ? "windows" : "linux")}/";

        ResourceLog.Error("The current platform is not added yet!");
        return "";
    }

    /// <summary>The packages in the game, or those that cannot be used.</summary>
    [NotForLua]
    public static IReadOnlyList<IModPackageView> GetPackageInfos(bool isResolvedPackage) =>
        (isResolvedPackage ? AssetSys.Packages?.GetResolvedViews() : AssetSys.Packages?.GetUnresolvedViews()) ?? [];

    [NotForLua]
    public static IReadOnlyList<IModPackageView> GetNewlyInstalledPackageInfo() => AssetSys.Packages?.GetNewlyInstalledViews() ?? [];

    /// <summary>Registers the configuration of the game's own packages.</summary>
    [NotForLua]
    public static void RegisterBuiltInPackagesWithConfig()
    {
        IModPackageView[] own = [.. GetPackageInfos(isResolvedPackage: true).Where(static package => package.Origin.Kind == PackageOriginKind.BuiltIn)];
        if (!ConfigManager.IsValid || own.Length == 0)
            return;

        foreach (IModPackageView package in own)
        {
            ConfigManager.Instance.AddPackage(package);
            BuiltInBundles.Add(package.Metadata.guid);
        }

        ConfigManager.Instance.Reload(isFullReload: false);
    }

    /// <summary>True while any bundle is being loaded.</summary>
    public static bool IsLoadingAB() => LoadingRefCnt() > 0;

    public static int LoadingRefCnt() => AssetSys.Metrics is { } metrics ? metrics.InFlightLoads + metrics.QueuedLoads : 0;

    /// <summary>Registers the content of all packages. Runs only once, however often it is called.</summary>
    [NotForLua]
    public static Task RunInitialScanAsync() => _initialScanTask ??= RunInitialScanCoreAsync();

    [NotForLua]
    public static Task RegisterExternalPackagesAsync(IEnumerable<DirectoryInfo>? dirs, IEnumerable<string>? newInstallGuids = null, CancellationToken ct = default) =>
        AssetSys.Entry?.RegisterExternalPackagesAsync(dirs, newInstallGuids, ct) ?? Task.CompletedTask;

    [NotForLua]
    public static Task RegisterNestedExternalPackagesAsync(IEnumerable<DirectoryInfo>? dirs, IEnumerable<string>? newInstallGuids = null, CancellationToken ct = default) =>
        AssetSys.Entry?.RegisterNestedExternalPackagesAsync(dirs, newInstallGuids, ct) ?? Task.CompletedTask;

    [NotForLua]
    public static Task UnregisterExternalPackagesAsync(IEnumerable<DirectoryInfo> dirs, CancellationToken ct = default) =>
        AssetSys.Entry?.UnregisterExternalPackagesAsync(dirs, ct) ?? Task.CompletedTask;

    [NotForLua]
    public static Task ForceResolvePackageAsync(CancellationToken ct = default) => AssetSys.Entry?.RescanAsync(ct) ?? Task.CompletedTask;

    [NotForLua]
    public static Task<ResolvedPackage?> InstallExtractedPackageAsync(DirectoryInfo? extractedRoot, CancellationToken ct = default) =>
        AssetSys.Entry?.InstallExtractedPackageAsync(extractedRoot, ct) ?? Task.FromResult<ResolvedPackage?>(null);

    [NotForLua]
    public static Task<ResolvedPackage?> InstallPackageArchiveAsync(
        DirectoryInfo modRoot, FileInfo? archive, string folderPrefix, string installedMarkerExt, CancellationToken ct = default) =>
        AssetSys.Entry?.InstallPackageArchiveAsync(modRoot, archive, folderPrefix, installedMarkerExt, ct) ?? Task.FromResult<ResolvedPackage?>(null);

    [NotForLua]
    public static Task ImplAsyncUncompressFromZip(string archivePath, string outFolder) =>
        AssetSys.Entry is null ? Task.CompletedTask : AssetSys.UncompressFromZipAsync(archivePath, outFolder);

    /// <summary>Reads a file of the game's data as text. Null if it is missing, cannot be read, or is outside that folder.</summary>
    [NotForLua]
    public static async Task<string?> ReadStreamingAssetTextStatic(string uri) =>
        await ReadStreamingAssetBytesStatic(uri) is { } bytes ? Encoding.UTF8.GetString(bytes).TrimStart('\uFEFF') : null;

    /// <summary>Reads a file of the game's data. Null if it is missing, cannot be read, or is outside that folder.</summary>
    [NotForLua]
    public static async Task<byte[]?> ReadStreamingAssetBytesStatic(string uri)
    {
        try
        {
            string path = Path.GetFullPath(Uri.TryCreate(uri, UriKind.Absolute, out Uri? address) && uri.StartsWith("file:", StringComparison.Ordinal) ? address.LocalPath : uri);
            return IOHelper.IsStreamingAssetsPath(path) ? await IOHelper.ReadAssetBytesAsync(path) : null;
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException or ArgumentException)
        {
            return null;
        }
    }

    /// <summary>
    /// Loads a template from the loose files of the game's data and passes it to the callback; null if there is none of that name.
    /// </summary>
    [NotForLua]
    public static async Task LoadAssetFromResources(Action<SceneObject?> ReturnObject, string AssetName)
    {
        SceneFolder folder = SceneHost.Current.Scenes;
        SceneFile? file = await Work.Run(() => folder.Read(AssetName));
        ReturnObject(file?.Build(folder));
    }

    /// <summary>Builds the programs of all shaders, the game's and those of packages, so that none stutters when it is first seen.</summary>
    /// <param name="onProgress">Gets the next shader, as in "(3/40) lit".</param>
    public async Task CompileShaderVariants(Action<string>? onProgress)
    {
        if (AssetSys.Packages is not { } packages)
            return;

        RenderPipeline pipeline = SceneHost.Current.Service<RenderPipeline>();
        (string Name, Func<Task> Compile)[] steps =
        [
            .. Shaders.All.Select(shader => (shader.Name, (Func<Task>)(() => pipeline.WarmAsync([new Material(shader)], null, Object.Token)))),
            .. packages.QueryFiles("*.shader").Select(found => (found.File.Name, (Func<Task>)(async () =>
                (await AssetSys.LoadAsync<EngineObject>(found.File.Name, new LoadOptions { WarmupShaders = true }, Object.Token))?.Dispose())))
        ];
        for (int i = 0; i < steps.Length; i++)
        {
            onProgress?.Invoke($"({i + 1}/{steps.Length}) {steps[i].Name}");
            await steps[i].Compile();
        }
    }

    protected override void OnCreated()
    {
        base.OnCreated();

        // Reset what an earlier game of this process has left.
        _initialScanTask = null;
        IsLoadingScene = _hasTriedCleanHotFix = _legacyFolderCleanupAttempted = false;
        BuiltInBundles.Clear();
        EndScripts();
        LuaEnvInfos.Clear();
        ExecuteLuaEnvInfos.Clear();
        if (AssetSys.Packages is not { } packages)
            return;

        packages.PackageInstalled += SkinSchemaFilesLoader.Load;
        packages.PackageInstalled += package => OnPackageInstalled?.Invoke(package);
        packages.PackageInstallFailed += package => OnPackageInstallFailed?.Invoke(package);
        packages.PackageRemoved += ForgetUnusedContent;
    }

    /// <summary>Clears caches that would still return the content of the removed package.</summary>
    private static void ForgetUnusedContent(ResolvedPackage package)
    {
        ThumbnailCacheManager.Instance.Clear();
        VehicleModelManager.Instance.Forget(package.Files.Keys);
        VehicleCustomTextureManager.Instance.ForgetDeletedSkins();
    }

    private static async Task RunInitialScanCoreAsync()
    {
        try
        {
            UserModFilesLoader.LoadAll();
            await AssetSystemStartup.RunRegistrarScanAsync(IsValid ? Instance.DispatchProgress : null);
        }
        catch (Exception e) when (e is not OperationCanceledException)
        {
            ResourceLog.ErrorWithCause($"AssetSystem initial scan failed: {e.Message}\n{e.StackTrace}", e);
        }

        OnQueryed?.Invoke();
    }

    /// <summary>Reports the progress to the loading screen.</summary>
    private void DispatchProgress(QueryProgress progress)
    {
        _loadingDetail.Detail = progress.CurrentFile;
        ProgressLoadingEvent report = RecyclableVtrEvent.Get<ProgressLoadingEvent>();
        (report.CurrentLoadIndex, report.MaxLoadCount, report.Information, report.Detail) = (progress.Done, progress.Total, progress.CurrentPattern, _loadingDetail);
        VtrEventManager.DispatchEvent(report);
    }
}
