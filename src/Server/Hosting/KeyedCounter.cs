namespace Vantrel.Server;

/// <summary>
/// Keeps an amount for each key, such as a subnet's bytes in memory or on the disk. For use over time, such as requests per minute, see
/// <see cref="KeyedRateLimiter{T}"/>.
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

    /// <param name="amount">Negative to release it.</param>
    /// <returns>The new total of the key.</returns>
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
