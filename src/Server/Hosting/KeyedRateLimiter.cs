namespace Vantrel.Server;

/// <summary>
/// Rate limiter for each address, account or the like (GCRA, a leaky bucket as a meter): a burst at once, and after that one request in each
/// interval. Large requests cost more.
/// </summary>
internal sealed class KeyedRateLimiter<TKey>(TimeProvider time, double burst, TimeSpan pause) where TKey : notnull
{
    private const int SweepThreshold = 1000;

    /// <summary>When the bucket of each key is empty again, by <see cref="MonotonicClock"/>.</summary>
    private readonly Dictionary<TKey, TimeSpan> _drainedAt = [];
    private int _sweepAt = SweepThreshold;

    /// <summary>Time that each request beyond the burst has to wait. Zero for no limit.</summary>
    public TimeSpan Interval { get; set; } = pause;

    public bool CanConsume(TKey who, double amount = 1)
    {
        TimeSpan now = time.MonotonicNow();
        lock (_drainedAt)
            return _drainedAt.GetValueOrDefault(who, now) - now <= (burst - amount) * Interval;
    }

    public void Consume(TKey who, double amount = 1)
    {
        TimeSpan now = time.MonotonicNow();
        lock (_drainedAt)
        {
            if (_drainedAt.Count >= _sweepAt)
                Sweep(now);
            TimeSpan end = _drainedAt.GetValueOrDefault(who, now);
            _drainedAt[who] = (end > now ? end : now) + amount * Interval;
        }
    }

    /// <returns>True if the request is within the limit. Then it is counted.</returns>
    public bool TryConsume(TKey who, double amount = 1)
    {
        lock (_drainedAt)
        {
            if (!CanConsume(who, amount))
                return false;
            Consume(who, amount);
            return true;
        }
    }

    private void Sweep(TimeSpan now)
    {
        foreach ((TKey who, TimeSpan end) in _drainedAt)
        {
            if (end <= now)
                _drainedAt.Remove(who);
        }

        _sweepAt = Math.Max(SweepThreshold, 2 * _drainedAt.Count);
    }
}
