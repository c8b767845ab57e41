namespace Vantrel.Core;

/// <summary>The mirrors of one transfer. Chooses the one that serves the next fetch. Any thread.</summary>
public sealed class SegmentHostSet(IReadOnlyList<string> urls, TimeProvider time)
{
    private const int BusyPollMs = 100;

    private readonly SegmentHost[] _hosts = [.. urls.Select(static url => new SegmentHost(url))];
    private readonly Lock _gate = new();

    public int Count => _hosts.Length;
    public SegmentHost this[int index] => _hosts[index];

    /// <summary>
    /// Reserves a mirror with a free slot, if possible not the one to avoid. Waits while all are busy; null if none is usable any more. The
    /// caller gives it back with <see cref="Release"/>.
    /// </summary>
    public async Task<SegmentHost?> PickAsync(SegmentHost? avoid, int maxParallel, CancellationToken token)
    {
        while (true)
        {
            bool anyAlive;
            lock (_gate)
            {
                double bestRate = BestRateLocked();
                if ((ChooseLocked(avoid, maxParallel, bestRate, out anyAlive) ?? ChooseLocked(null, maxParallel, bestRate, out anyAlive)) is { } host)
                {
                    host.Active++;
                    return host;
                }
            }

            if (!anyAlive)
                return null;

            await Task.Delay(TimeSpan.FromMilliseconds(BusyPollMs), time, token).ConfigureAwait(false);
        }
    }

    /// <summary>Reserves the fastest measured mirror with a free slot.</summary>
    public SegmentHost? TryReserveFastest(int maxParallel)
    {
        lock (_gate)
        {
            double bestRate = BestRateLocked();
            SegmentHost? fastest = null;
            foreach (SegmentHost host in _hosts)
            {
                if (host.Rate > (fastest?.Rate ?? 0) && host.Active < host.Capacity(maxParallel, bestRate))
                    fastest = host;
            }

            if (fastest is not null)
                fastest.Active++;
            return fastest;
        }
    }

    public void Release(SegmentHost host)
    {
        lock (_gate)
            host.Active--;
    }

    private double BestRateLocked() => _hosts.Where(static host => !host.Disabled).Select(static host => host.Rate).DefaultIfEmpty().Max();

    private SegmentHost? ChooseLocked(SegmentHost? avoid, int maxParallel, double bestRate, out bool anyAlive)
    {
        anyAlive = false;
        SegmentHost? untried = null, best = null;
        foreach (SegmentHost host in _hosts)
        {
            if (host.Disabled)
                continue;

            anyAlive = true;
            if (host == avoid || host.Active >= host.Capacity(maxParallel, bestRate))
                continue;

            if (host is { Rate: <= 0, Active: 0 })
                untried ??= host;
            else if (best is null || host.Rate > best.Rate || (host.Rate == best.Rate && host.Active < best.Active))
                best = host;
        }

        return untried ?? best;
    }
}
