namespace Vantrel.Core;

/// <summary>
/// Paces garbage collection in game modes: many small collections in place of a few long ones. By default the runtime waits until
/// a collection delays a frame. That is cheaper while things load, so this is not a setting for the whole process.
/// </summary>
internal static class GarbageCollectionPacer
{
    /// <summary>
    /// Bytes allocated between two collections. Each collection takes about a millisecond even
    /// if there is little to do, so a smaller budget would cost more than it saves.
    /// </summary>
    private const long AllocationBudget = 1 << 19;

    /// <summary>
    /// Milliseconds between two full background collections. The runtime ends their thread after 20 s
    /// without work, and starting a new one may stop the game for a tenth of a second.
    /// </summary>
    private const long FullInterval = 8_000;

    private static long _allocated, _tidiedAt, _fullAt;
    private static int _collections;

    /// <summary>
    /// Starts a full background collection. The first one in a battle may stop the game for a moment, so start it behind a loading screen.
    /// </summary>
    public static void CollectFull()
    {
        GC.Collect(GC.MaxGeneration, GCCollectionMode.Forced, blocking: false);
        _fullAt = Environment.TickCount64;
    }

    /// <param name="isLong">True if this frame was long already. Collections then wait for a
    /// shorter frame, until twice the budget or interval has passed.</param>
    public static void CollectIncrement(bool isLong)
    {
        int patience = isLong ? 2 : 1;

        // The runtime collects by itself when much is allocated at once. Two collections in one frame would be noticed.
        if (_collections != GC.CollectionCount(0))
            (_collections, _tidiedAt) = (GC.CollectionCount(0), _allocated);
        else if (Environment.TickCount64 - _fullAt >= patience * FullInterval)
            CollectFull();
        else if (_allocated - _tidiedAt >= patience * AllocationBudget)
        {
            // Sometimes the runtime turns this into a full collection, which may then run in the background.
            GC.Collect(generation: 1, GCCollectionMode.Forced, blocking: false);
        }

        // Read the allocated bytes last, so that they count only in the next frame. A frame in which a vehicle respawns is long enough already.
        _allocated = GC.GetTotalAllocatedBytes();
    }
}
