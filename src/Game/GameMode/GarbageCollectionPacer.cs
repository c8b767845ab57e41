namespace Vantrel.Core;

/// <summary>
/// Has the runtime tidy up a little at a time while a battle runs. Left to itself it waits until there is so much to move that a
/// picture comes late. While things load that is the cheaper way, so this is no setting of the whole process.
/// </summary>
internal static class GarbageCollectionPacer
{
    /// <summary>Bytes between two collections. Each of them takes about a millisecond, however little there is, so that less would cost more than it spares.</summary>
    private const long AllocationBudget = 1 << 19;

    /// <summary>
    /// Milliseconds between two full collections, which run beside the game. The runtime ends their thread after twenty seconds
    /// without work, and where it has to start a new one, the game may stand still for a tenth of a second.
    /// </summary>
    private const long FullInterval = 8_000;

    private static long _allocated, _tidiedAt, _fullAt;
    private static int _collections;

    /// <summary>A full collection beside the game. Behind a loading screen nobody sees it if the first one stops the game.</summary>
    public static void CollectFull()
    {
        GC.Collect(GC.MaxGeneration, GCCollectionMode.Forced, blocking: false);
        _fullAt = Environment.TickCount64;
    }

    /// <param name="isLong">This frame had much to do already. It tidies up only if the next ones have no better moment either.</param>
    public static void CollectIncrement(bool isLong)
    {
        int patience = isLong ? 2 : 1;

        // Where much is read at once, the runtime collects by itself. Two collections in one frame would be seen.
        if (_collections != GC.CollectionCount(0))
            (_collections, _tidiedAt) = (GC.CollectionCount(0), _allocated);
        else if (Environment.TickCount64 - _fullAt >= patience * FullInterval)
            CollectFull();
        else if (_allocated - _tidiedAt >= patience * AllocationBudget)
        {
            // Now and then the runtime makes a full one of it, which may then run beside the game.
            GC.Collect(generation: 1, GCCollectionMode.Forced, blocking: false);
        }

        // After a frame in which a vehicle came back, the next one tidies up.
        _allocated = GC.GetTotalAllocatedBytes();
    }
}
