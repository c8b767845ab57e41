namespace Vantrel.Core;

/// <summary>
/// The game's event bus. The newest listener is called first; if one throws, that is logged and the others still run. Main thread only.
/// </summary>
public static class VtrEventManager
{
    /// <summary>
    /// Number of listeners for all classes of events. After a battle it must be the same as before it; otherwise there is a leak.
    /// </summary>
    public static int ListenerCount { get; private set; }

    public static void AddListener<T>(EventDispatcherDelegate<T> listener) where T : IVtrEvent
    {
        Channel<T>.Listeners.Add(listener);
        ListenerCount++;
    }

    /// <summary>Removes the oldest registration of this listener.</summary>
    public static void RemoveListener<T>(EventDispatcherDelegate<T> listener) where T : IVtrEvent
    {
        List<EventDispatcherDelegate<T>?> listeners = Channel<T>.Listeners;
        int at = listeners.IndexOf(listener);
        if (at < 0)
            return;

        ListenerCount--;
        if (Channel<T>.Depth == 0)
        {
            listeners.RemoveAt(at);
            return;
        }

        // The list is being iterated: leave a gap, so that no listener is skipped or called twice.
        listeners[at] = null;
        Channel<T>.HasGaps = true;
    }

    /// <summary>Delivers the payload and returns it to its pool: the caller must not use it afterwards.</summary>
    public static void DispatchEvent<T>(T payload) where T : IVtrEvent
    {
        List<EventDispatcherDelegate<T>?> listeners = Channel<T>.Listeners;
        Channel<T>.Depth++;
        for (int i = listeners.Count - 1; i >= 0; i--)
        {
            try
            {
                listeners[i]?.Invoke(payload);
            }
            catch (Exception e)
            {
                GameLog.ErrorWithCause(LogModule.System, $"Dispatch Event with Exception: {e.Message} StackTrace: {e.StackTrace}", e);
            }
        }

        if (--Channel<T>.Depth == 0 && Channel<T>.HasGaps)
        {
            listeners.RemoveAll(static l => l is null);
            Channel<T>.HasGaps = false;
        }

        RecyclableVtrEvent.Return(payload);
    }

    /// <summary>Dispatches a payload that has no fields, or whose fields no listener reads.</summary>
    public static void FastDispatchEvent<T>() where T : IVtrEvent, new() => DispatchEvent(RecyclableVtrEvent.Get<T>());

    private static class Channel<T> where T : IVtrEvent
    {
        public static readonly List<EventDispatcherDelegate<T>?> Listeners = [];
        public static int Depth;
        public static bool HasGaps;
    }
}
