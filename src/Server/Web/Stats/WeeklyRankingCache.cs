namespace Vantrel.Server;

/// <summary>Caches how long each player has fought this week, as that sum takes seconds where many play.</summary>
public sealed class WeeklyRankingCache(TimeProvider time)
{
    private static readonly TimeSpan Lifetime = TimeSpan.FromMinutes(10);

    private readonly SemaphoreSlim _reading = new(1);
    private List<long> _times = [];
    private long _monday = -1;
    private TimeSpan _readAt;

    /// <param name="monday">Start of the week.</param>
    public async Task<List<long>> GetAsync(long monday, Func<Task<List<long>>> read)
    {
        await _reading.WaitAsync();
        try
        {
            if (_monday == monday && time.MonotonicNow() < _readAt + Lifetime)
                return _times;
            _times = await read();
            (_monday, _readAt) = (monday, time.MonotonicNow());
            return _times;
        }
        finally
        {
            _reading.Release();
        }
    }
}
