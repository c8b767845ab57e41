namespace Vantrel.Core.AssetSystem;

/// <summary>What most of the game sees of the asset system: its packages, and the way from one map to the next.</summary>
public sealed partial class AssetBundleManager : IManager<AssetBundleManager>
{
    private static Task? _initialScanTask;

    private readonly ProgressLoadingDetail _loadingDetail = new();

    /// <summary>Raised when the player has installed a package.</summary>
    public event Action<IModPackageView>? OnPackageInstalled;
    public event Action<IModPackageView>? OnPackageInstallFailed;

    /// <summary>Raised when all content has been registered, or could not be.</summary>
    public static event Action? OnQueryed;

    public static DirectoryInfo GetModDir() => ResourceConsts.GetModDir();

    /// <summary>The packages that are in the game, or those that lack something.</summary>
    public static IReadOnlyList<IModPackageView> GetPackageInfos(bool isResolvedPackage) =>
        (isResolvedPackage ? AssetSys.Packages?.GetResolvedViews() : AssetSys.Packages?.GetUnresolvedViews()) ?? [];

    public static IReadOnlyList<IModPackageView> GetNewlyInstalledPackageInfo() => AssetSys.Packages?.GetNewlyInstalledViews() ?? [];

    /// <summary>True while any bundle is being loaded.</summary>
    public static bool IsLoadingAB() => AssetSys.Metrics is { } metrics && metrics.InFlightLoads + metrics.QueuedLoads > 0;

    /// <summary>Registers the content of all packages, once, however often it is asked for.</summary>
    public static Task RunInitialScanAsync() => _initialScanTask ??= ScanAsync();

    protected override void OnCreated()
    {
        base.OnCreated();
        _initialScanTask = null;
        IsLoadingScene = false;
        if (AssetSys.Packages is not { } packages)
            return;

        packages.PackageInstalled += package => OnPackageInstalled?.Invoke(package);
        packages.PackageInstallFailed += package => OnPackageInstallFailed?.Invoke(package);
    }

    private static async Task ScanAsync()
    {
        try
        {
            await AssetSys.Entry!.RunInitialScanAsync(Instance.DispatchProgress);
        }
        catch (Exception e) when (e is not OperationCanceledException)
        {
            ResourceLog.Error($"AssetSystem initial scan failed: {e.Message}\n{e.StackTrace}");
        }

        OnQueryed?.Invoke();
    }

    /// <summary>The loading screen shows it.</summary>
    private void DispatchProgress(QueryProgress progress)
    {
        _loadingDetail.Detail = progress.CurrentFile;
        ProgressLoadingEvent report = RecyclableVtrEvent.Get<ProgressLoadingEvent>();
        (report.CurrentLoadIndex, report.MaxLoadCount, report.Information, report.Detail) = (progress.Done, progress.Total, progress.CurrentPattern, _loadingDetail);
        VtrEventManager.DispatchEvent(report);
    }
}
