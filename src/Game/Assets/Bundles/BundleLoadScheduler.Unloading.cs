namespace Vantrel.Core.AssetSystem;

/// <summary>
/// How bundles leave. Letting one go costs nothing: its assets are dropped, and whoever still uses one keeps it. What nobody
/// uses is found by the collector, and the graphics device frees its part.
/// </summary>
public sealed partial class BundleLoadScheduler
{
    private const float IdleCheckSeconds = 0.25f;
    private const int Megabyte = 1 << 20;

    private bool _isWatching;

    /// <summary>Unloads every bundle that nobody holds, now and whatever its retention.</summary>
    public void FlushIdle()
    {
        // Letting one go may leave others without anybody.
        while (_entries.Values.Where(entry => entry.RefCount == 0).ToArray() is { Length: > 0 } unused)
        {
            foreach (BundleEntry entry in unused)
                Unload(entry);
        }
    }

    /// <summary>Memory is short. Letting go takes no time, so there is nothing to spread over frames.</summary>
    public void RequestPressureFlush() => FlushIdle();

    /// <summary>How many bytes of bundle files may be loaded before unused ones have to go; 0 for any number.</summary>
    public void SetResidentByteBudget(long bytes)
    {
        Options.ResidentByteBudget = Math.Max(0, bytes);
        TrimToBudget();
    }

    /// <summary>Nobody needs the bundle any more. On any thread.</summary>
    internal void OnEntryIdle(BundleEntry entry)
    {
        if (SceneHost.OnThisThread == _host)
            Retire(entry);
        else
            _host.Post(_ => Retire(entry), null);
    }

    private void Retire(BundleEntry entry)
    {
        if (entry.RefCount > 0)
            return;

        entry.IdleSince = _host.RealNow;
        if (entry.Retention == Retention.Immediate || entry.Bundle is null)
            Unload(entry);
        else if (entry.Retention == Retention.Idle && !_isWatching)
            WatchIdleAsync().Forget("Unloading unused bundles");
    }

    /// <summary>Runs while there are bundles whose time may come.</summary>
    private async Task WatchIdleAsync()
    {
        _isWatching = true;
        while (_entries.Values.Any(static entry => entry is { RefCount: 0, Retention: Retention.Idle }))
        {
            await Frame.DelayReal(IdleCheckSeconds);
            foreach (BundleEntry entry in _entries.Values.Where(IsOverdue).ToArray())
                Unload(entry);
        }

        _isWatching = false;
    }

    private bool IsOverdue(BundleEntry entry) =>
        entry is { RefCount: 0, Retention: Retention.Idle } && _host.RealNow - entry.IdleSince >= entry.IdleDelay.TotalSeconds;

    /// <summary>Lets unused bundles go, the longest unused first, until the others fit the budget.</summary>
    private void TrimToBudget()
    {
        if (Options.ResidentByteBudget <= 0)
            return;

        long resident = _entries.Values.Sum(static entry => entry.Bundle is null ? 0 : entry.File.Length), before = resident;
        int dropped = 0;
        foreach (BundleEntry entry in _entries.Values.Where(static entry => entry is { RefCount: 0, Retention: not Retention.Pinned }).OrderBy(static entry => entry.IdleSince).ToArray())
        {
            if (resident <= Options.ResidentByteBudget)
                break;
            resident -= entry.File.Length;
            dropped++;
            Unload(entry);
        }

        if (dropped > 0)
            EngineLog.Info($"[AssetSystem] Bundle budget trim: {before / Megabyte} MB over {Options.ResidentByteBudget / Megabyte} MB, dropping {dropped} idle bundles ({(before - resident) / Megabyte} MB)");
    }

    private void Unload(BundleEntry entry)
    {
        // Somebody may have loaded the file anew since this entry was let go, or beside it.
        if (_entries.GetValueOrDefault(entry.File) == entry)
            _entries.Remove(entry.File);
        if (entry.Bundle is not null && !_entries.ContainsKey(entry.File))
            Metrics.ReportBundleUnloaded(entry.BundleName);

        entry.Bundle = null;
        entry.Loading = null;
        entry.Cancellation.Cancel();
        ReleaseDependencies(entry);
    }

    private static void ReleaseDependencies(BundleEntry entry)
    {
        BundleEntry[] needs = entry.Dependencies;
        entry.Dependencies = [];
        foreach (BundleEntry need in needs)
            need.Release();
    }
}
