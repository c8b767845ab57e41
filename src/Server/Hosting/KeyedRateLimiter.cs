namespace Vantrel.Server;

/// <summary>
/// Each address, account or vehicle may do something a few times at once, and after that only with a pause before each further time. What is
/// large counts as many.
/// </summary>
internal sealed class KeyedRateLimiter<TKey>(TimeProvider time, double burst, TimeSpan pause) where TKey : notnull
{
    private const int SweepThreshold = 1000;

    /// <summary>When all pauses of each are over, by <see cref="MonotonicClock"/>.</summary>
    private readonly Dictionary<TKey, TimeSpan> _drainedAt = [];
    private int _sweepAt = SweepThreshold;

    /// <summary>Before each further time. With none, they may do it as often as they like.</summary>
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

    /// <returns>Whether they may do it now. Then it is counted.</returns>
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
