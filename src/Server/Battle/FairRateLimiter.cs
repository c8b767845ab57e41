namespace Vantrel.Server;

/// <summary>
/// Token buckets for the players of a room, with a common reserve. Each player has an equal share, and anybody may use what others leave of
/// theirs: a flood takes nothing from players who stay within their share.
/// </summary>
internal sealed class FairRateLimiter(double perSecond, double burstSeconds)
{
    /// <summary>In seconds.</summary>
    private const double RefillInterval = 0.05;

    private readonly double _most = perSecond * burstSeconds / 2;
    private readonly Dictionary<uint, double> _own = [];
    private double _common = perSecond * burstSeconds / 2, _refilledAt;

    public bool TryConsume(uint person, int amount, double now)
    {
        if (now - _refilledAt >= RefillInterval)
            Refill(now);

        double own = _own[person], beyond = Math.Max(0, amount - own);
        bool isWithin = beyond <= _common;
        if (isWithin)
            (own, _common) = (own - amount + beyond, _common - beyond);
        _own[person] = own;
        return isWithin;
    }

    /// <summary>Newcomers begin with an empty bucket: otherwise leaving and coming back would bring a full one each time.</summary>
    public void Add(uint person) => _own.Add(person, 0);

    public void Remove(uint person) => _own.Remove(person);

    private void Refill(double now)
    {
        double part = perSecond * (now - _refilledAt) / Math.Max(_own.Count, 1), mostOfPart = _most / Math.Max(_own.Count, 1);
        _refilledAt = now;
        foreach ((uint person, double own) in _own)
        {
            _own[person] = Math.Min(own + part, mostOfPart);
            _common += own + part - _own[person];
        }

        _common = Math.Min(_common, _most);
    }
}
