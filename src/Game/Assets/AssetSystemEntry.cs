namespace Vantrel.Core.AssetSystem;

/// <summary>The asset system of the running game: its packages, the scheduler that loads from them, and what registers their content.</summary>
public sealed partial class AssetSystemEntry
{
    private readonly IReadOnlyList<IAssetRegistrar> _registrars;

    private AssetSystemEntry(AssetSystemConfig config, IReadOnlyList<IAssetRegistrar> registrars)
    {
        _config = config;
        _registrars = registrars;
        Scheduler = new BundleLoadScheduler(Packages, config.Scheduler);
    }

    public static AssetSystemEntry? Instance { get; private set; }

    public PackageRegistry Packages { get; } = new();
    public BundleLoadScheduler Scheduler { get; }

    /// <summary>Null until the first scan begins.</summary>
    public AssetRegistryHub? Registry { get; private set; }

    /// <summary>True once all content has been registered.</summary>
    public bool IsInitialized { get; private set; }

    public static AssetSystemEntry Bootstrap(AssetSystemConfig config, IEnumerable<IAssetRegistrar> registrars)
    {
        if (Instance is not null)
            throw new InvalidOperationException("AssetSystemEntry already bootstrapped");
        return Instance = new AssetSystemEntry(config, [.. registrars]);
    }

    /// <summary>The game ends. Another one of this process may begin with a system of its own.</summary>
    public static void Shutdown()
    {
        Instance = null;
        ModErrors.Forget();
    }

    /// <summary>Hands the files of all packages to whoever registers such content. Does nothing once that has been done.</summary>
    public async Task RunInitialScanAsync(Action<QueryProgress>? progress = null)
    {
        if (IsInitialized)
            return;

        Registry = new AssetRegistryHub(Scheduler, Packages, _registrars, progress);
        await Registry.RunInitialScanAsync();
        IsInitialized = true;
    }
}
