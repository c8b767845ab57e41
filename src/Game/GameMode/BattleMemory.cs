namespace Vantrel.Core;

/// <summary>
/// Has the runtime tidy up a little at a time while a battle runs. Left to itself it waits until there is so much to move that a
/// picture comes late. While things load that is the cheaper way, so this is no setting of the whole process.
/// </summary>
internal sealed class BattleMemory
{
    /// <summary>Bytes between two collections. Each of them takes about a millisecond, however little there is, so that less would cost more than it spares.</summary>
    private const long Portion = 1 << 19;

    private long _tidiedAt;
    private int _collections;

    public void Tidy()
    {
        // Where much is read at once, the runtime collects by itself. Two collections in one frame would be seen.
        bool hasCollected = _collections != GC.CollectionCount(0);
        if (!hasCollected && GC.GetTotalAllocatedBytes() - _tidiedAt >= Portion)
        {
            // Now and then the runtime makes a full one of it. That one may then run beside the game.
            GC.Collect(generation: 1, GCCollectionMode.Forced, blocking: false);
            _tidiedAt = GC.GetTotalAllocatedBytes();
        }

        _collections = GC.CollectionCount(0);
    }
}
