namespace Vantrel.Core.AssetSystem;

/// <summary>
/// The asset system of the running game: its packages, the scheduler that loads bundles from them, and the registrars of their content.
/// </summary>
public sealed partial class AssetSystemEntry
{
    private readonly AssetSystemConfig _config;
    private readonly List<IAssetRegistrar> _registrars;

    private AssetSystemEntry(AssetSystemConfig config, IEnumerable<IAssetRegistrar> registrars)
    {
        ArgumentNullException.ThrowIfNull(config);
        _config = config;
        _registrars = [.. registrars];
        _externalPackageDirs = [.. config.ExternalPackageDirs];
        Scheduler = new BundleLoadScheduler(Packages, config.Scheduler, () => EditorLoadOverride);
    }

    public event Action? OnInitialScanCompleted;

    public static AssetSystemEntry? Instance { get; private set; }

    public PackageRegistry Packages { get; } = new();
    public BundleLoadScheduler Scheduler { get; }
    public AssetSystemMetrics Metrics => Scheduler.Metrics;

    /// <summary>The registrars of content. Null until the first scan begins.</summary>
    public AssetRegistryHub? Registry { get; private set; }

    /// <summary>Source of assets that replace bundles of the same names, so that a developer can try an asset without building it.</summary>
    public ICustomLoadAssetProvider? EditorLoadOverride { get; set; }

    /// <summary>Whether the first scan has completed.</summary>
    public bool IsInitialized { get; private set; }

    public static AssetSystemEntry Bootstrap(AssetSystemConfig config, IEnumerable<IAssetRegistrar> registrars)
    {
        if (Instance is not null)
            throw new InvalidOperationException("AssetSystemEntry already bootstrapped");
        return Instance = new AssetSystemEntry(config, registrars);
    }

    /// <summary>Ends the asset system when the game ends. Another game in the same process may then create its own.</summary>
    public static void Shutdown()
    {
        Instance = null;
        ModErrors.Forget();
        InstallReports.Clear();
        AssetCacheBootstrap.Shutdown();
        SpriteAtlasBundleMounter.Shutdown();
    }

    /// <summary>Adds registrars, which is possible only before the first scan.</summary>
    public void RegisterRegistrars(IEnumerable<IAssetRegistrar>? registrars)
    {
        if (Registry is null)
            _registrars.AddRange(registrars ?? []);
        else
            ResourceLog.Error("Cannot register registrars after the initial scan has run");
    }

    /// <summary>Finds the packages, and then registers their content.</summary>
    public async Task InitializeAsync(Action<QueryProgress>? progress = null, CancellationToken ct = default)
    {
        await InitializePackagesAsync(ct);
        await RunInitialScanAsync(progress, ct);
    }

    /// <summary>Finds the packages. Before that, installs waiting archives if the configuration allows it.</summary>
    public async Task InitializePackagesAsync(CancellationToken ct = default)
    {
        if (_config.AutoInstallModPacks)
            await InstallModPacksAsync(ct);
        await ResolveAndApplyAsync(null, ct);
    }

    /// <summary>Registers the files of all packages, unless this has already been done.</summary>
    public async Task RunInitialScanAsync(Action<QueryProgress>? progress = null, CancellationToken ct = default)
    {
        if (IsInitialized)
            return;

        Registry ??= new AssetRegistryHub(Scheduler, Packages, _registrars);
        await Registry.RunInitialScanAsync(progress, ct);
        IsInitialized = true;
        OnInitialScanCompleted?.Invoke();
    }
}
