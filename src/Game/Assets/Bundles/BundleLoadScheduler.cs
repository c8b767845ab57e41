using System.Diagnostics.CodeAnalysis;

namespace Vantrel.Core.AssetSystem;

/// <summary>
/// The one place that loads bundles. It knows which package owns which bundle, loads what a bundle needs before it, lets only
/// so many load at once, and drops a bundle when nobody holds it any more. Everything but giving handles back belongs to the
/// scene's thread.
/// </summary>
public sealed partial class BundleLoadScheduler
{
    private static readonly HashSet<string> PerPackageFiles =
        new(["package.json", "manifest.mark", "td", "packages", "Temp"], StringComparer.OrdinalIgnoreCase);

    private readonly SceneHost _host = SceneHost.Current;
    private readonly PriorityLoadGate _gate;
    private readonly Dictionary<string, (ResolvedPackage Package, IPackageFile File)> _bundleIndex = new(StringComparer.OrdinalIgnoreCase);
    private readonly Dictionary<IPackageFile, BundleEntry> _entries = [];

    public BundleLoadScheduler(PackageRegistry packages, SchedulerOptions? options = null)
    {
        Options = options ?? new SchedulerOptions();
        _gate = new PriorityLoadGate(Options.MaxConcurrentLoads);
        packages.PackageLoaded += OnPackageLoaded;
        packages.PackagePreRemoved += OnPackagePreRemoved;
        foreach (ResolvedPackage package in packages.Resolved)
            OnPackageLoaded(package);
    }

    public SchedulerOptions Options { get; }
    public AssetSystemMetrics Metrics { get; } = new();

    /// <summary>Number of bundles that are loaded, in use or not.</summary>
    public int LoadedBundles => _entries.Values.Count(entry => entry.Bundle is not null);

    public bool TryFindBundle(string bundleName, [NotNullWhen(true)] out ResolvedPackage? package, [NotNullWhen(true)] out IPackageFile? file)
    {
        bool found = _bundleIndex.TryGetValue(bundleName, out (ResolvedPackage, IPackageFile) owner);
        (package, file) = owner;
        return found;
    }

    /// <summary>Where a bundle's file lies; empty for an unknown one.</summary>
    public string GetAssetPath(string bundleName) => TryFindBundle(bundleName, out _, out IPackageFile? file) ? file.GetReadPath() : "";

    /// <summary>How many files may be read at once; at least one.</summary>
    public void SetMaxConcurrentLoads(int value)
    {
        _gate.Capacity = value;
        Options.MaxConcurrentLoads = _gate.Capacity;
    }

    /// <summary>
    /// Loads the main asset of a bundle. Null, with a line in the log, if there is no such bundle or it cannot be read;
    /// null as well if its main asset is something else.
    /// </summary>
    public async Task<IAssetHandle<T>?> LoadAssetAsync<T>(string bundleName, LoadOptions options = default)
        where T : EngineObject
    {
        if (TryFindBundle(bundleName, out ResolvedPackage? package, out IPackageFile? file))
            return await LoadAssetAsync<T>(package, file, options);

        ResourceLog.Error($"[AssetSystem] Bundle not found: {bundleName}");
        return null;
    }

    /// <summary>The same for a file that is known already.</summary>
    public async Task<IAssetHandle<T>?> LoadAssetAsync<T>(ResolvedPackage package, IPackageFile file, LoadOptions options = default)
        where T : EngineObject
    {
        BundleEntry entry = EntryOf(package, file, options);
        entry.Retain();
        bool isHandedOver = false;
        try
        {
            Bundle? bundle = await LoadBundleAsync(entry, options);
            if (bundle?.Main<T>() is not { } asset)
                return null;

            isHandedOver = true;
            return new AssetHandle<T>(entry, asset, Metrics);
        }
        finally
        {
            if (!isHandedOver)
                entry.Release();
        }
    }

    private BundleEntry EntryOf(ResolvedPackage package, IPackageFile file, LoadOptions options)
    {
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
        try
        {
            // What it needs has loaded and left the gate before it asks for a place itself, so a chain cannot block it.
            await LoadNeedsAsync(entry, options);
            Metrics.QueuedLoads++;
            await _gate.WaitAsync(options.Priority >= LoadPriority.High);
            Metrics.QueuedLoads--;
            Metrics.InFlightLoads++;
            try
            {
                entry.Bundle = await ReaderFor(entry, options).ReadAsync(entry.File.GetReadPath());
            }
            finally
            {
                Metrics.InFlightLoads--;
                _gate.Release();
            }

            TrimToBudget();
        }
        catch (Exception e) when (e is not OperationCanceledException)
        {
            // Bundles come from strangers too: whatever a broken one causes ends here.
            ResourceLog.Error($"[AssetSystem] LoadBundle failed: {entry.BundleName} ({entry.File.GetReadPath()}): {e.Message}");
        }
        finally
        {
            if (entry.Bundle is null)
            {
                entry.Loading = null;
                LetGoOfNeeds(entry);
            }
        }

        return entry.Bundle;
    }

    private AssetReader ReaderFor(BundleEntry entry, LoadOptions options) =>
        new(name => Array.Find(entry.Needs, need => need.BundleName.Equals(name, StringComparison.OrdinalIgnoreCase))?.Bundle)
        {
            SkipsPixels = _host.Service<RenderPipeline>().Device.Api == GraphicsApi.None,
            WaitForTurn = options.BypassFrameBudget ? null : () => FrameBudget.ThrottleAsync()
        };

    /// <summary>Loads what a bundle refers to, all at once. Without one of them it still works, more or less.</summary>
    private async Task LoadNeedsAsync(BundleEntry entry, LoadOptions options)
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
        entry.Needs = [.. needs];
        await Task.WhenAll(needs.Select(need => LoadBundleAsync(need, new LoadOptions { Priority = options.Priority })));
    }

    private void OnPackageLoaded(ResolvedPackage package)
    {
        int skipped = 0;
        string skippedFor = "";
        foreach (IPackageFile file in package.Files.Values)
        {
            if (_bundleIndex.TryAdd(file.Name, (package, file)))
                continue;

            ResolvedPackage owner = _bundleIndex[file.Name].Package;
            if (PackageOverride.Prefer(package.PackageName, owner.PackageName))
            {
                _bundleIndex[file.Name] = (package, file);
            }
            else if (!IsExpectedPerPackageMetadata(file.Name))
            {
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
            if (_bundleIndex.TryGetValue(file.Name, out (ResolvedPackage Package, IPackageFile) owner) && owner.Package == package)
                _bundleIndex.Remove(file.Name);
        }
    }

    /// <summary>Files that every package has under the same name.</summary>
    private static bool IsExpectedPerPackageMetadata(string name) =>
        PerPackageFiles.Contains(name) || name.EndsWith(".manifest", StringComparison.OrdinalIgnoreCase);
}
