/*
 * Keeps a short list of player ids in order of arrival, where a fourth id pushes out the oldest.
 */
namespace Vantrel.Core;

/// <summary>Remembers up to three players who have destroyed the local player's unit.</summary>
public sealed class RevengeManager : IManager<RevengeManager>
{
    private const int Remembered = 3;
    private readonly List<long> _revengeList = [];

    public void AddRevengeTarget(long playerUid)
    {
        // A repeated id keeps its place: after 1, 2, 3, adding 1 changes nothing, and adding 4
        // still drops 1.
        if (_revengeList.Contains(playerUid))
            return;

        _revengeList.Add(playerUid);
        // One removal is enough, since each call adds at most one id.
        if (_revengeList.Count > Remembered)
            _revengeList.RemoveAt(0);
    }

    public void RemoveRevengeTarget(long playerUid) => _revengeList.Remove(playerUid);

    public bool IsRevengeTarget(long playerUid) => _revengeList.Contains(playerUid);

    public void Clear() => _revengeList.Clear();
}
