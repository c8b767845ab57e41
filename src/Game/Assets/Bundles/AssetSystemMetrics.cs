namespace Vantrel.Core.AssetSystem;

/// <summary>Statistics of a loaded bundle, for the developer tools.</summary>
/// <param name="LastAccessUtc">When a reference to the bundle was last taken, or when its statistics began.</param>
/// <param name="LoadDuration">Zero for bundles that were loaded before the statistics were enabled.</param>
public readonly record struct BundleStat(
    string BundleName, string OwnerPackage, int RefCount, long BytesOnDisk, DateTime LoadedAtUtc, DateTime LastAccessUtc,
    TimeSpan LoadDuration, Retention Retention, IReadOnlyList<string> Dependencies);

/// <summary>
/// Statistics of the asset system. Handles and loads are always counted, single bundles only after <see cref="SetEnabled"/>. Handles
/// may be disposed of on any thread.
/// </summary>
public sealed class AssetSystemMetrics
{
    private readonly Lock _statsLock = new();
    private readonly Dictionary<string, BundleStat> _stats = [];
    private int _activeAssetHandles;
    private volatile bool _enabled;

    public event Action<bool>? EnabledChanged;
    public event Action<BundleStat>? OnBundleLoaded;
    public event Action<BundleStat>? OnBundleUnloaded;

    public bool Enabled => _enabled;

    /// <summary>Handles that have not been disposed of. If the number rises with every battle, there is a leak.</summary>
    public int ActiveAssetHandles => Volatile.Read(ref _activeAssetHandles);

    /// <summary>Bundle files that are being read.</summary>
    public int InFlightLoads { get; internal set; }

    /// <summary>Bundle files that wait in the queue.</summary>
    public int QueuedLoads { get; internal set; }

    public int ActiveBundles => Snapshot().Count;
    public long TotalBundleBytes => Snapshot().Sum(static stat => stat.BytesOnDisk);
    public LatencyHistogram LoadLatency { get; } = new();

    /// <summary>Enables or disables the statistics of single bundles. Disabling deletes them.</summary>
    public void SetEnabled(bool value)
    {
        if (_enabled == value)
            return;

        _enabled = value;
        if (!value)
        {
            lock (_statsLock)
                _stats.Clear();
            LoadLatency.Reset();
        }

        EnabledChanged?.Invoke(value);
    }

    public List<BundleStat> Snapshot()
    {
        lock (_statsLock)
            return [.. _stats.Values];
    }

    public bool TryGet(string bundleName, out BundleStat stat)
    {
        lock (_statsLock)
            return _stats.TryGetValue(bundleName, out stat);
    }

    internal void IncHandles() => Interlocked.Increment(ref _activeAssetHandles);
    internal void DecHandles() => Interlocked.Decrement(ref _activeAssetHandles);

    internal void RecordLoadLatencyMs(double ms)
    {
        if (_enabled)
            LoadLatency.RecordMs(ms);
    }

    internal void ReportBundleLoaded(BundleStat stat)
    {
        if (!_enabled)
            return;

        lock (_statsLock)
            _stats[stat.BundleName] = stat;
        OnBundleLoaded?.Invoke(stat);
    }

    internal void ReportBundleUnloaded(string bundleName)
    {
        BundleStat stat;
        lock (_statsLock)
        {
            if (!_stats.Remove(bundleName, out stat))
                return;
        }

        OnBundleUnloaded?.Invoke(stat);
    }

    /// <param name="isAccess">True if a reference was taken, false if it was released.</param>
    internal void UpdateRefCount(string bundleName, int refCount, bool isAccess)
    {
        if (!_enabled)
            return;

        lock (_statsLock)
        {
            if (_stats.TryGetValue(bundleName, out BundleStat stat))
                _stats[bundleName] = stat with { RefCount = refCount, LastAccessUtc = isAccess ? DateTime.UtcNow : stat.LastAccessUtc };
        }
    }
}
