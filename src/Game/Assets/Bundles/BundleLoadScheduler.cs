using System.Diagnostics;
using System.Diagnostics.CodeAnalysis;

namespace Vantrel.Core.AssetSystem;

/// <summary>
/// Loads the bundles of packages. Finds the package that owns a bundle, loads its dependencies first, limits parallel loads, and unloads
/// bundles without references when their <see cref="Retention"/> says so. Scene's thread only, except for disposing of handles.
/// </summary>
public sealed partial class BundleLoadScheduler
{
    private static readonly HashSet<string> PerPackageFiles =
        new([ModPackageInfo.FileName, PackageFiles.ManifestMark, PackageFiles.ManifestBundle, PackageFiles.ContentList, "td", "Temp"], StringComparer.OrdinalIgnoreCase);

    private readonly SceneHost _host = SceneHost.Current;
    private readonly PackageRegistry _packages;
    private readonly PriorityLoadGate _gate;
    private readonly Dictionary<string, (ResolvedPackage Package, IPackageFile File)> _bundleIndex = new(StringComparer.OrdinalIgnoreCase);
    private readonly Dictionary<IPackageFile, BundleEntry> _entries = [];

    /// <summary>Names of files whose packages have been removed. <see cref="ReassignFreedNames"/> gives them to other packages.</summary>
    private readonly HashSet<string> _freedNames = new(StringComparer.OrdinalIgnoreCase);
    private readonly Func<ICustomLoadAssetProvider?>? _customProviderSupplier;

    public BundleLoadScheduler(PackageRegistry packages, SchedulerOptions? options = null, Func<ICustomLoadAssetProvider?>? customProviderSupplier = null)
    {
        _packages = packages;
        _customProviderSupplier = customProviderSupplier;
        Options = options ?? new SchedulerOptions();
        _gate = new PriorityLoadGate(Options.MaxConcurrentLoads);
        packages.PackageLoaded += OnPackageLoaded;
        packages.PackagePreRemoved += OnPackagePreRemoved;
        foreach (ResolvedPackage package in packages.Resolved)
            OnPackageLoaded(package);
        Metrics.EnabledChanged += OnMetricsEnabledChanged;
        _host.Service<DisplayService>().Display.LowMemory += RequestPressureFlush;
    }

    public SchedulerOptions Options { get; }
    public AssetSystemMetrics Metrics { get; } = new();
    public ICustomLoadAssetProvider? CustomLoadAssetProvider => _customProviderSupplier?.Invoke();

    /// <summary>Number of loaded bundles, in use or not, without exclusive copies.</summary>
    public int LoadedBundles => _entries.Values.Count(entry => entry.Bundle is not null);

    public bool TryFindBundle(string bundleName, [NotNullWhen(true)] out ResolvedPackage? package, [NotNullWhen(true)] out IPackageFile? file)
    {
        bool found = _bundleIndex.TryGetValue(bundleName, out (ResolvedPackage, IPackageFile) owner);
        (package, file) = owner;
        return found;
    }

    /// <summary>The path of the bundle or other file with this name; empty if there is none.</summary>
    public string GetAssetPath(string bundleName) => TryFindBundle(bundleName, out _, out IPackageFile? file) ? file.GetReadPath() : "";

    /// <summary>How many files may be read at once; at least one.</summary>
    public void SetMaxConcurrentLoads(int value)
    {
        _gate.Capacity = value;
        Options.MaxConcurrentLoads = _gate.Capacity;
    }

    /// <summary>
    /// Loads the main asset of a bundle. Null if the bundle is missing or cannot be read, which is logged, and if it has no main
    /// asset of this type.
    /// </summary>
    /// <param name="token">Ends this caller's wait. The load continues as long as other callers wait for it.</param>
    public async Task<IAssetHandle<T>?> LoadAssetAsync<T>(string bundleName, LoadOptions options = default, CancellationToken token = default)
        where T : EngineObject
    {
        if (CustomLoadAssetProvider is { } provider && provider.HasBundle(bundleName))
            return await provider.LoadMainAsset<T>(bundleName) is { } borrowed ? new AssetHandle<T>(bundleName, null, borrowed, options.DebugTag, Metrics) : null;
        if (TryFindBundle(bundleName, out ResolvedPackage? package, out IPackageFile? file))
            return await LoadAssetAsync<T>(package, file, options, token);

        ResourceLog.Error($"[AssetSystem] Bundle not found: {bundleName}");
        return null;
    }

    /// <summary>Loads the main asset of a bundle whose file is already known.</summary>
    public Task<IAssetHandle<T>?> LoadAssetAsync<T>(ResolvedPackage package, IPackageFile file, LoadOptions options = default, CancellationToken token = default)
        where T : EngineObject =>
        HoldAsync<IAssetHandle<T>>(package, file, options, token,
            entry => entry.Bundle!.Main<T>() is { } asset ? new AssetHandle<T>(entry.BundleName, entry, asset, options.DebugTag, Metrics) : null);

    /// <summary>Loads a bundle without looking for its main asset. Null if the bundle is unknown or cannot be read.</summary>
    public async Task<IAssetHandle?> LoadBundleOnlyAsync(string bundleName, LoadOptions options = default, CancellationToken token = default) =>
        TryFindBundle(bundleName, out ResolvedPackage? package, out IPackageFile? file)
            ? await HoldAsync<IAssetHandle>(package, file, options, token, entry => new BundleOnlyHandle(entry.BundleName, entry, Metrics))
            : null;

    /// <summary>
    /// Whether this bundle cannot be loaded by its name, since that belongs to another package. False for other files: they are found
    /// through their package.
    /// </summary>
    internal bool IsShadowed(ResolvedPackage package, IPackageFile file) =>
        TryFindBundle(file.Name, out ResolvedPackage? owner, out _) && owner != package && BundleFile.IsBundle(file.GetReadPath());

    /// <summary>
    /// Gives the file names of removed packages to other packages with files of these names. Call it when all expected packages have been
    /// added.
    /// </summary>
    /// <returns>The files that now own these names.</returns>
    internal List<(ResolvedPackage Package, IPackageFile File)> ReassignFreedNames()
    {
        var heirs = new List<(ResolvedPackage Package, IPackageFile File)>();
        foreach (string name in _freedNames.Where(name => !_bundleIndex.ContainsKey(name)))
        {
            // In packages of the same rank, prefer bundles to loose files, which can also be found through their package.
            (ResolvedPackage Package, IPackageFile File)[] others = [.. _packages.Resolved.Where(package => package.Files.ContainsKey(name)).Select(package => (package, package.Files[name]))];
            if (others.Length == 0)
                continue;

            (ResolvedPackage Package, IPackageFile File) heir = others.MaxBy(static other => (PackageOverride.Rank(other.Package.PackageName), BundleFile.IsBundle(other.File.GetReadPath())));
            _bundleIndex.Add(name, heir);
            heirs.Add(heir);
        }

        _freedNames.Clear();
        return heirs;
    }

    private static BundleStat StatOf(BundleEntry entry, TimeSpan duration) => new(entry.BundleName, entry.Package.PackageName, entry.RefCount,
        entry.File.Length, DateTime.UtcNow, DateTime.UtcNow, duration, entry.Retention, [.. entry.Dependencies.Select(static need => need.BundleName)]);

    /// <summary>Loads a bundle and passes it to <paramref name="handOver"/>. Keeps a reference until that has taken its own.</summary>
    private async Task<H?> HoldAsync<H>(ResolvedPackage package, IPackageFile file, LoadOptions options, CancellationToken token, Func<BundleEntry, H?> handOver)
        where H : class
    {
        token.ThrowIfCancellationRequested();
        BundleEntry entry = EntryOf(package, file, options);
        entry.Retain();
        try
        {
            await package.Graph.EnsureBuiltAsync(token);
            if (await LoadBundleAsync(entry, options).WaitAsync(token) is not { } bundle)
                return null;
            if (options.WarmupShaders)
                await _host.Service<RenderPipeline>().WarmAsync([.. bundle.Paths.Select(path => MaterialOf(bundle, path)).OfType<Material>()], null, token);
            return handOver(entry);
        }
        finally
        {
            entry.Release();
        }
    }

    private static Material? MaterialOf(Bundle bundle, string path) => bundle.Find<Shader>(path) is { } shader ? new Material(shader) : bundle.Find<Material>(path);

    private BundleEntry EntryOf(ResolvedPackage package, IPackageFile file, LoadOptions options)
    {
        if (options.IsExclusive)
            return new BundleEntry(this, package, file, Retention.Immediate, TimeSpan.Zero);

        if (!_entries.TryGetValue(file, out BundleEntry? entry))
        {
            TimeSpan delay = options.IdleSecOverride is { } seconds ? TimeSpan.FromSeconds(seconds) : Options.DefaultIdleDelay;
            _entries.Add(file, entry = new BundleEntry(this, package, file, options.RetentionOverride ?? Options.DefaultRetention, delay));
        }

        return entry;
    }

    private Task<Bundle?> LoadBundleAsync(BundleEntry entry, LoadOptions options) => entry.Loading ??= ReadBundleAsync(entry, options);

    private async Task<Bundle?> ReadBundleAsync(BundleEntry entry, LoadOptions options)
    {
        CancellationToken life = entry.Cancellation.Token;
        try
        {
            // The dependencies have loaded and left the gate before this bundle enters it, so a chain cannot deadlock.
            await LoadDependenciesAsync(entry, options);
            await PassGateAsync(options.Priority, life);
            Metrics.InFlightLoads++;
            try
            {
                long start = Stopwatch.GetTimestamp();
                string path = entry.File.GetReadPath();
                Task<Bundle> reading = await _host.Service<SaveLock>().StartReadingAsync(path, () => ReaderFor(entry, options).ReadAsync(path), life);
                Bundle bundle = await (options.HasTimeout ? reading.WithTimeoutAsync() : reading);
                life.ThrowIfCancellationRequested();
                entry.Bundle = bundle;
                ReportLoaded(entry, Stopwatch.GetElapsedTime(start));
            }
            finally
            {
                Metrics.InFlightLoads--;
                _gate.Release();
            }

            TrimToBudget();
        }
        catch (OperationCanceledException) when (life.IsCancellationRequested)
        {
            // All callers have cancelled, so nobody needs the bundle or an error.
        }
        catch (Exception e) when (e is not OperationCanceledException)
        {
            // Bundles may come from strangers: stop every exception of a broken one here.
            ResourceLog.ErrorWithCause($"[AssetSystem] LoadBundle failed: {entry.BundleName} ({entry.File.GetReadPath()}): {e.Message}", e);
            ModErrors.Report(entry.Package, entry.File, nameof(BundleLoadScheduler), e.Message);
        }
        finally
        {
            if (entry.Bundle is null)
            {
                entry.Loading = null;
                ReleaseDependencies(entry);
            }
        }

        return entry.Bundle;
    }

    private async Task PassGateAsync(LoadPriority priority, CancellationToken token)
    {
        Metrics.QueuedLoads++;
        try
        {
            await _gate.WaitAsync(priority >= LoadPriority.High, token);
        }
        finally
        {
            Metrics.QueuedLoads--;
        }
    }

    private void ReportLoaded(BundleEntry entry, TimeSpan duration)
    {
        if (!Metrics.Enabled)
            return;

        Metrics.RecordLoadLatencyMs(duration.TotalMilliseconds);
        Metrics.ReportBundleLoaded(StatOf(entry, duration));
    }

    private void OnMetricsEnabledChanged(bool isEnabled)
    {
        foreach (BundleEntry entry in _entries.Values.Where(entry => isEnabled && entry.Bundle is not null))
            Metrics.ReportBundleLoaded(StatOf(entry, TimeSpan.Zero));
    }

    private AssetReader ReaderFor(BundleEntry entry, LoadOptions options) =>
        new(name => Array.Find(entry.Dependencies, need => need.BundleName.Equals(name, StringComparison.OrdinalIgnoreCase))?.Bundle)
        {
            SkipsPixels = !_host.Service<RenderPipeline>().Device.NeedsPixels,
            WaitForTurn = options.BypassFrameBudget ? null : () => FrameBudget.ThrottleAsync()
        };

    /// <summary>Loads all dependencies of a bundle in parallel. If one is missing, the bundle still works in part.</summary>
    private async Task LoadDependenciesAsync(BundleEntry entry, LoadOptions options)
    {
        var needs = new List<BundleEntry>();
        foreach (string name in entry.Package.Graph.GetAllDependencies(entry.BundleName))
        {
            if (entry.Package.Files.TryGetValue(name, out IPackageFile? file))
                needs.Add(EntryOf(entry.Package, file, default));
            else
                EngineLog.Warning($"[AssetSystem] Missing intra-package dependency {name} in {entry.Package.PackageName}");
        }

        foreach (BundleEntry need in needs)
            need.Retain();
        entry.Dependencies = [.. needs];
        await Task.WhenAll(needs.Select(need => LoadBundleAsync(need, new LoadOptions { Priority = options.Priority, HasTimeout = options.HasTimeout })));
    }

    private void OnPackageLoaded(ResolvedPackage package)
    {
        int skipped = 0;
        string skippedFor = "";
        foreach (IPackageFile file in package.Files.Values)
        {
            if (_bundleIndex.TryAdd(file.Name, (package, file)))
                continue;

            (ResolvedPackage owner, IPackageFile known) = _bundleIndex[file.Name];
            if (PackageOverride.Prefer(package.PackageName, owner.PackageName))
            {
                _bundleIndex[file.Name] = (package, file);
            }
            else if (!IsExpectedPerPackageMetadata(file.Name) && BundleFile.IsBundle(file.GetReadPath()))
            {
                if (!BundleFile.IsBundle(known.GetReadPath()))
                {
                    _bundleIndex[file.Name] = (package, file);
                    continue;
                }

                if (PackageOverride.Prefer(owner.PackageName, package.PackageName) && owner.Origin.Kind != PackageOriginKind.BuiltIn)
                    (skipped, skippedFor) = (skipped + 1, owner.PackageName);
                else
                    ModErrors.Report(new BundleNameCollisionError(package.Metadata.guid, package.PackageName, owner.Metadata.guid, owner.PackageName, file.Name));
            }
        }

        if (skipped > 0)
            ResourceLog.Log($"{skipped} bundles in [{package.PackageName}] skipped, owned by [{skippedFor}]");
    }

    private void OnPackagePreRemoved(ResolvedPackage package)
    {
        foreach (IPackageFile file in package.Files.Values)
        {
            if (!_bundleIndex.TryGetValue(file.Name, out (ResolvedPackage Package, IPackageFile) owner) || owner.Package != package)
                continue;

            _bundleIndex.Remove(file.Name);
            if (!IsExpectedPerPackageMetadata(file.Name))
                _freedNames.Add(file.Name);
        }
    }

    /// <summary>Whether every package may have a file of this name, so that it is no conflict.</summary>
    private static bool IsExpectedPerPackageMetadata(string name) =>
        PerPackageFiles.Contains(name) || name.EndsWith(".manifest", StringComparison.OrdinalIgnoreCase);
}
