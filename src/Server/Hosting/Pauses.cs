namespace Vantrel.Server;

/// <summary>
/// Each address, account or vehicle may do something a few times at once, and after that only with a pause before each further time. What is
/// large counts as many.
/// </summary>
internal sealed class Pauses<T>(TimeProvider time, double atOnce, TimeSpan pause) where T : notnull
{
    private const int FewestToSweep = 1000;

    /// <summary>When all pauses of each are over, by <see cref="SteadyClock"/>.</summary>
    private readonly Dictionary<T, TimeSpan> _ends = [];
    private int _sweepAt = FewestToSweep;

    /// <summary>Before each further time. With none, they may do it as often as they like.</summary>
    public TimeSpan Pause { get; set; } = pause;

    public bool IsOver(T who, double amount = 1)
    {
        TimeSpan now = time.SteadyNow();
        lock (_ends)
            return _ends.GetValueOrDefault(who, now) - now <= (atOnce - amount) * Pause;
    }

    public void Add(T who, double amount = 1)
    {
        TimeSpan now = time.SteadyNow();
        lock (_ends)
        {
            if (_ends.Count >= _sweepAt)
                Sweep(now);
            TimeSpan end = _ends.GetValueOrDefault(who, now);
            _ends[who] = (end > now ? end : now) + amount * Pause;
        }
    }

    /// <returns>Whether they may do it now. Then it is counted.</returns>
    public bool TryAdd(T who, double amount = 1)
    {
        lock (_ends)
        {
            if (!IsOver(who, amount))
                return false;
            Add(who, amount);
            return true;
        }
    }

    private void Sweep(TimeSpan now)
    {
        foreach ((T who, TimeSpan end) in _ends)
        {
            if (end <= now)
                _ends.Remove(who);
        }

        _sweepAt = Math.Max(FewestToSweep, 2 * _ends.Count);
    }
}
