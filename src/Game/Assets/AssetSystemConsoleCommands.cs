namespace Vantrel.Core.AssetSystem;

/// <summary>Console commands for the asset system. Single bundles are listed only while <see cref="AssetSystemMetrics.Enabled"/> is on.</summary>
public static class AssetSystemConsoleCommands
{
    private const int MaxRows = 200;
    private static readonly TimeSpan Forgotten = TimeSpan.FromMinutes(5);

    public static void Register()
    {
        GameLog.AddCommand(CommandScope.Everywhere, "asset.stats", "Asset system summary (bundle count, in-flight loads, latency)", Stats);
        GameLog.AddCommand(CommandScope.Everywhere, "asset.dump", "List every live bundle sorted by last access", Dump);
        GameLog.AddCommand(CommandScope.Everywhere, "asset.leaks", "List bundles with refcount > 0 and no recent access", Leaks);
        GameLog.AddCommand(CommandScope.Everywhere, "asset.flush", "Force-unload every refcount == 0 bundle", Flush);
        GameLog.AddCommand(CommandScope.Everywhere, "asset.pack", "Show detail for a single bundle <name>", Pack);
    }

    private static void Stats() => Print(AssetSys.Metrics is not { } metrics ? ["AssetSystem not initialized"] :
    [
        $"ActiveBundles     : {metrics.ActiveBundles}",
        $"ActiveHandles     : {metrics.ActiveAssetHandles}",
        $"InFlightLoads     : {metrics.InFlightLoads}",
        $"QueuedLoads       : {metrics.QueuedLoads}",
        $"TotalBundleBytes  : {metrics.TotalBundleBytes:N0}",
        $"Load p50/p95/p99  : {metrics.LoadLatency.Percentile(0.5):F1} / {metrics.LoadLatency.Percentile(0.95):F1} / {metrics.LoadLatency.Percentile(0.99):F1} ms"
    ]);

    private static void Dump()
    {
        if (AssetSys.Metrics is not { } metrics)
            return;

        Print(metrics.Snapshot().OrderByDescending(static stat => stat.LastAccessUtc).Take(MaxRows)
            .Select(static stat => $"{stat.BundleName}\t{stat.RefCount}\t{stat.BytesOnDisk:N0}\t{(DateTime.UtcNow - stat.LastAccessUtc).TotalSeconds:F0}\t{stat.Retention}")
            .Prepend("BundleName\tRefs\tBytes\tIdle(s)\tRetention"));
    }

    private static void Leaks()
    {
        if (AssetSys.Metrics is not { } metrics)
            return;

        Print(metrics.Snapshot().Where(static stat => stat.RefCount > 0 && stat.LastAccessUtc < DateTime.UtcNow - Forgotten)
            .Select(static stat => $"  {stat.BundleName} refs={stat.RefCount} pkg={stat.OwnerPackage}")
            .Prepend("Leaked bundles (held but untouched for 5+ minutes):"));
    }

    private static void Flush()
    {
        AssetSys.FlushIdle();
        ResourceLog.Log("AssetSys.FlushIdle() completed");
    }

    private static void Pack(string bundleName) => Print(AssetSys.Metrics is not { } metrics || !metrics.TryGet(bundleName, out BundleStat stat) ? [$"No stats for {bundleName}"] :
    [
        $"Bundle    : {stat.BundleName}",
        $"Package   : {stat.OwnerPackage}",
        $"RefCount  : {stat.RefCount}",
        $"Bytes     : {stat.BytesOnDisk:N0}",
        $"LoadedAt  : {stat.LoadedAtUtc:HH:mm:ss.fff}",
        $"LastAccess: {stat.LastAccessUtc:HH:mm:ss.fff}",
        $"LoadTime  : {stat.LoadDuration.TotalMilliseconds:F1} ms",
        $"Retention : {stat.Retention}",
        .. stat.Dependencies.Count == 0 ? [] : stat.Dependencies.Select(static name => $"  {name}").Prepend("Deps:")
    ]);

    private static void Print(IEnumerable<string> lines) => ResourceLog.Log(string.Join('\n', lines));
}
