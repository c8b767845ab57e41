namespace Vantrel.Server;

/// <summary>
/// Each address or account may do something a few times at once, and after that only with a pause before each further time. What is large
/// counts as many. All times are those of <see cref="SteadyClock"/>.
/// </summary>
internal sealed class Pauses<T>(double atOnce) where T : notnull
{
    private const int FewestToSweep = 1000;

    /// <summary>When all pauses of each are over.</summary>
    private readonly Dictionary<T, TimeSpan> _ends = [];
    private int _sweepAt = FewestToSweep;

    public bool IsOver(T who, TimeSpan now, TimeSpan pause, double amount = 1)
    {
        lock (_ends)
            return _ends.GetValueOrDefault(who, now) - now <= (atOnce - amount) * pause;
    }

    public void Add(T who, TimeSpan now, TimeSpan pause, double amount = 1)
    {
        lock (_ends)
        {
            if (_ends.Count >= _sweepAt)
                Sweep(now);
            TimeSpan end = _ends.GetValueOrDefault(who, now);
            _ends[who] = (end > now ? end : now) + amount * pause;
        }
    }

    /// <returns>Whether they may do it now. Then it is counted.</returns>
    public bool TryAdd(T who, TimeSpan now, TimeSpan pause, double amount = 1)
    {
        lock (_ends)
        {
            if (!IsOver(who, now, pause, amount))
                return false;
            Add(who, now, pause, amount);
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
