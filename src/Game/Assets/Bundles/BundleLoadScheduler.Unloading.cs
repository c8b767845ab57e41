namespace Vantrel.Core.AssetSystem;

/// <summary>
/// Unloads bundles. That only drops references: assets still in use live on, and the garbage collector frees the rest, also on the GPU.
/// </summary>
public sealed partial class BundleLoadScheduler
{
    private const float IdleCheckSeconds = 0.25f;
    private const int Megabyte = 1 << 20;

    private bool _isWatching;

    /// <summary>Immediately unloads all bundles without references, whatever their retention.</summary>
    public void FlushIdle()
    {
        // Repeat, since unloading a bundle may release the last reference to others.
        while (_entries.Values.Where(entry => entry.RefCount == 0).ToArray() is { Length: > 0 } unused)
        {
            foreach (BundleEntry entry in unused)
                Unload(entry);
        }
    }

    /// <summary>Unloads all unused bundles, since memory is short. This takes no time, so it is not spread over frames.</summary>
    public void RequestPressureFlush() => FlushIdle();

    /// <summary>Sets how many bytes of bundle files may be loaded before unused ones are unloaded; 0 for no limit.</summary>
    public void SetResidentByteBudget(long bytes)
    {
        Options.ResidentByteBudget = Math.Max(0, bytes);
        TrimToBudget();
    }

    /// <summary>Unloads a bundle without references when its retention says so. Can be called on any thread.</summary>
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

    /// <summary>Unloads unused bundles when their time is over. Runs as long as there are unused bundles with a time limit.</summary>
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

    /// <summary>Unloads unused bundles that are not pinned, the least recently used first, until the others fit the budget.</summary>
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
        // Remove only this entry: the table may have another one for the same file by now.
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
