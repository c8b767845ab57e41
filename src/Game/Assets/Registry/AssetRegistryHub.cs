namespace Vantrel.Core.AssetSystem;

/// <summary>Passes the files of packages to the registrars that match them, and tells them when a file is removed.</summary>
public sealed class AssetRegistryHub
{
    private readonly BundleLoadScheduler _scheduler;
    private readonly PackageRegistry _packages;
    private readonly IAssetRegistrar[] _registrars;

    /// <summary>The files that each registrar has received.</summary>
    private readonly Dictionary<IAssetRegistrar, HashSet<IPackageFile>> _notified;
    private Action<QueryProgress>? _progress;

    public AssetRegistryHub(BundleLoadScheduler scheduler, PackageRegistry packages, IEnumerable<IAssetRegistrar> registrars)
    {
        _scheduler = scheduler;
        _packages = packages;
        _registrars = [.. registrars.OrderBy(registrar => registrar.LoadOrder)];
        _notified = _registrars.ToDictionary(registrar => registrar, _ => new HashSet<IPackageFile>());
        packages.PackagePreRemoved += OnPackagePreRemoved;
    }

    /// <summary>Registers the content of all packages, one type after the other.</summary>
    /// <param name="progress">Receives the progress of this and all later runs.</param>
    public async Task RunInitialScanAsync(Action<QueryProgress>? progress = null, CancellationToken token = default)
    {
        _progress = progress ?? _progress;
        AssetCache.ClearAlive();
        for (int i = 0; i < _registrars.Length; i++)
        {
            IAssetRegistrar registrar = _registrars[i];
            List<(ResolvedPackage Package, IPackageFile File)> files = FilesFor(registrar, _packages.Resolved);
            Task run = RunAsync(registrar, files, i, _registrars.Length, token);

            // Wait a frame for each type with content, so that the loading screen shows it, unless loading has already taken a frame.
            if (run.IsCompleted && files.Count > 0)
                await Frame.Next(token);
            await run;
        }

        await CleanCacheAsync(token);
        _progress?.Invoke(new QueryProgress("complete", "", _registrars.Length, _registrars.Length));
    }

    /// <summary>Registers those files of the packages that are not registered yet.</summary>
    public async Task OnPackagesAddedAsync(IReadOnlyCollection<ResolvedPackage> added, CancellationToken token = default)
    {
        var runs = _registrars.Select(registrar => (Registrar: registrar, Files: FilesFor(registrar, added))).Where(run => run.Files.Count > 0).ToList();
        for (int i = 0; i < runs.Count; i++)
            await RunAsync(runs[i].Registrar, runs[i].Files, i, runs.Count, token);
    }

    private static List<(ResolvedPackage Package, IPackageFile File)> FilesFor(IAssetRegistrar registrar, IEnumerable<ResolvedPackage> packages) =>
    [
        .. packages.SelectMany(package => package.Raw.Files
            .Where(file => PackageFiles.Matches(registrar.FilePattern, file.Name))
            .Select(file => (package, file)))
    ];

    private Task RunAsync(IAssetRegistrar registrar, List<(ResolvedPackage Package, IPackageFile File)> files, int done, int total, CancellationToken token)
    {
        _progress?.Invoke(new QueryProgress(registrar.DisplayKey, "", done, total));
        return Task.WhenAll(files.Select(found => AddAsync(registrar, found.Package, found.File, done, total, token)).ToArray());
    }

    private async Task AddAsync(IAssetRegistrar registrar, ResolvedPackage package, IPackageFile file, int done, int total, CancellationToken token)
    {
        // If two packages have a bundle of the same name, register only the one that the scheduler loads.
        if (_scheduler.IsShadowed(package, file) || !_notified[registrar].Add(file))
            return;

        _progress?.Invoke(new QueryProgress(registrar.DisplayKey, file.Name, done, total));
        await FrameBudget.ThrottleAsync(token);
        try
        {
            await registrar.OnFileAddedAsync(new RegistrarContext(_scheduler, _packages, package, file), token);
        }
        catch (Exception e) when (e is not OperationCanceledException)
        {
            ResourceLog.Error($"Registrar {registrar.Name} failed for {package.PackageName}/{file.Name}: {e}");
            ModErrors.Report(package, file, registrar.Name, e.Message);
        }
    }

    /// <summary>Deletes the cache entries that are no longer used.</summary>
    private async Task CleanCacheAsync(CancellationToken token)
    {
        try
        {
            // Read the manifests first: if all content was cached, nothing has read them yet, and their cache entries would count as unused.
            foreach (ResolvedPackage package in _packages.Resolved.ToArray())
            {
                await package.Graph.EnsureBuiltAsync(token);
                AssetCache.RecordAlive(package.Graph.CacheKey);
            }

            await AssetCache.Provider.GcAsync(AssetCache.AliveKeys, token);
        }
        catch (Exception e) when (e is not OperationCanceledException)
        {
            ResourceLog.Error($"AssetCache GC failed: {e}");
        }
    }

    private void OnPackagePreRemoved(ResolvedPackage package)
    {
        if (ModErrorMgr.IsValid)
            ModErrorMgr.Instance.ForgetFiles(package);
        foreach (IAssetRegistrar registrar in _registrars)
        {
            foreach (IPackageFile file in package.Raw.Files.Where(_notified[registrar].Remove))
            {
                try
                {
                    registrar.OnFileRemoved(new RegistrarContext(_scheduler, _packages, package, file));
                }
                catch (Exception e)
                {
                    ResourceLog.Error($"Registrar {registrar.Name} remove failed for {package.PackageName}/{file.Name}: {e}");
                }
            }
        }
    }
}
