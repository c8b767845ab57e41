namespace Vantrel.Server;

/// <summary>
/// What each home, account or the like has in use at the moment, as bytes in memory or on the disk. <see cref="KeyedRateLimiter{T}"/> counts what is
/// used up, and comes again with time.
/// </summary>
internal sealed class KeyedCounter<TKey> where TKey : notnull
{
    private readonly Dictionary<TKey, long> _amounts = [];

    public long Of(TKey who)
    {
        lock (_amounts)
            return _amounts.GetValueOrDefault(who);
    }

    public KeyValuePair<TKey, long>[] All
    {
        get
        {
            lock (_amounts)
                return [.. _amounts];
        }
    }

    /// <param name="amount">Less than 0 for what they give back.</param>
    /// <returns>What they have now.</returns>
    public long Add(TKey who, long amount)
    {
        lock (_amounts)
        {
            long sum = _amounts.GetValueOrDefault(who) + amount;
            if (sum > 0)
                _amounts[who] = sum;
            else
                _amounts.Remove(who);
            return sum;
        }
    }
}
