namespace Vantrel.Server;

/// <summary>Each address may do something a few times at once, and after that only with a pause before each further time.</summary>
internal sealed class Pauses(int atOnce)
{
    /// <summary>When all pauses of an address are over.</summary>
    private readonly Dictionary<ulong, DateTimeOffset> _ends = [];

    public bool IsOver(ulong home, DateTimeOffset now, TimeSpan pause) => _ends.GetValueOrDefault(home, now) - now <= (atOnce - 1) * pause;

    public void Add(ulong home, DateTimeOffset now, TimeSpan pause)
    {
        DateTimeOffset end = _ends.GetValueOrDefault(home, now);
        _ends[home] = (end > now ? end : now) + pause;
    }
}
