namespace Vantrel.Core;

/// <summary>
/// Carries events between areas that do not know each other. The newest listener is called first; one that fails is logged
/// and the others still run. Main thread only.
/// </summary>
public static class VtrEventManager
{
    /// <summary>Listeners of all classes. Back to the same number after a battle, or somebody forgot to leave.</summary>
    public static int ListenerCount { get; private set; }

    public static void AddListener<T>(EventDispatcherDelegate<T> listener) where T : IVtrEvent
    {
        Channel<T>.Listeners.Add(listener);
        ListenerCount++;
    }

    /// <summary>Removes the registration of this handler that was added first.</summary>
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

        // Somebody is walking the list: leave a gap, so that nobody is skipped or called twice.
        listeners[at] = null;
        Channel<T>.HasGaps = true;
    }

    /// <summary>Delivers the payload and takes it back into its pool: the caller must not touch it afterwards.</summary>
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

    /// <summary>Dispatches a payload without fields, or whose fields nobody reads.</summary>
    public static void FastDispatchEvent<T>() where T : IVtrEvent, new() => DispatchEvent(RecyclableVtrEvent.Get<T>());

    private static class Channel<T> where T : IVtrEvent
    {
        public static readonly List<EventDispatcherDelegate<T>?> Listeners = [];
        public static int Depth;
        public static bool HasGaps;
    }
}
