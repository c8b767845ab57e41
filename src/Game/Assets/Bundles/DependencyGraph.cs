namespace Vantrel.Core.AssetSystem;

/// <summary>The dependencies between a package's bundles, from its metadata or else its manifest bundle.</summary>
public sealed class DependencyGraph
{
    /// <summary>Limit for chains of dependencies, far above those of real packages. A malicious one could otherwise overflow the stack.</summary>
    private const int MaxChainLength = 500;

    private readonly Dictionary<string, string[]> _dependencies = new(StringComparer.OrdinalIgnoreCase);
    private readonly IPackageFile? _manifestBundle;
    private Task? _building;

    public DependencyGraph(IEnumerable<ModFileManifest> manifests, IPackageFile? manifestBundle = null)
    {
        Fill(SnapshotOf(manifests));
        _manifestBundle = _dependencies.Count == 0 ? manifestBundle : null;
    }

    /// <summary>Cache key of the manifest bundle, if there is one.</summary>
    public AssetCacheKey CacheKey { get; private set; }

    /// <summary>Completes when the graph is ready. Simultaneous callers share one read.</summary>
    public Task EnsureBuiltAsync(CancellationToken token = default)
    {
        if (_manifestBundle is null)
            return Task.CompletedTask;
        if (_building is null or { IsFaulted: true } or { IsCanceled: true })
            _building = BuildFromManifestBundleAsync(_manifestBundle);
        return _building.WaitAsync(token);
    }

    /// <summary>Names of the bundles that this one refers to. They have to be loaded before it.</summary>
    public IReadOnlyList<string> GetAllDependencies(string bundleName) => _dependencies.GetValueOrDefault(bundleName) ?? [];

    public bool Contains(string bundleName) => _dependencies.ContainsKey(bundleName);

    private static BundleManifestSnapshot SnapshotOf(IEnumerable<ModFileManifest> manifests)
    {
        var snapshot = new BundleManifestSnapshot();
        foreach (ModFileManifest manifest in manifests.Where(static manifest => manifest.n.Length > 0))
            snapshot.Dependencies[manifest.n.ToLowerInvariant()] = manifest.d;
        return snapshot;
    }

    /// <summary>Reads the manifest. If that fails, the package's bundles count as having no dependencies.</summary>
    private static async Task<BundleManifestSnapshot?> ReadAsync(IPackageFile file)
    {
        try
        {
            string path = file.GetReadPath();
            Bundle bundle = await (await SceneHost.Current.Service<SaveLock>().StartReadingAsync(path, () => new AssetReader().ReadAsync(path))).WithTimeoutAsync();
            return bundle.Main<AssetBundleManifest>() is { } manifest ? SnapshotOf(manifest.bundles) : null;
        }
        catch (Exception e) when (e is BadDataException or IOException or UnauthorizedAccessException)
        {
            ResourceLog.Error($"[AssetSystem] LoadBundle failed: {file.Name} ({file.GetReadPath()}): {e.Message}");
        }

        return null;
    }

    private async Task BuildFromManifestBundleAsync(IPackageFile file)
    {
        (CacheKey, BundleManifestSnapshot? cached) = await AssetCache.LookUpAsync<BundleManifestSnapshot>(file, nameof(DependencyGraph), Path.GetDirectoryName(file.GetReadPath())!);
        if ((cached ?? await ReadAsync(file)) is not { } snapshot)
            return;

        Fill(snapshot);
        AssetCache.RecordAlive(CacheKey);
        if (cached is null)
            AssetCache.Provider.WriteAsync(CacheKey, snapshot).Forget("Caching a manifest");
    }

    private void Fill(BundleManifestSnapshot snapshot)
    {
        foreach ((string bundle, string[] needs) in snapshot.Dependencies)
            _dependencies[bundle] = needs;

        var open = new HashSet<string>(StringComparer.OrdinalIgnoreCase);
        var done = new HashSet<string>(StringComparer.OrdinalIgnoreCase);
        foreach (string bundle in snapshot.Dependencies.Keys)
            RemoveCycles(bundle, open, done);
    }

    /// <summary>Removes cycles by depth-first search: bundles that wait for each other would never load.</summary>
    private void RemoveCycles(string bundle, HashSet<string> open, HashSet<string> done)
    {
        if (done.Contains(bundle) || !_dependencies.TryGetValue(bundle, out string[]? needs))
            return;

        open.Add(bundle);
        _dependencies[bundle] = needs = open.Count > MaxChainLength ? [] : [.. needs.Where(need => !open.Contains(need))];
        foreach (string need in needs)
            RemoveCycles(need, open, done);
        open.Remove(bundle);
        done.Add(bundle);
    }
}
