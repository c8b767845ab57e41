namespace Vantrel.Core;

/// <summary>Something that calls listeners back until they leave.</summary>
/// <typeparam name="TListener">The kind of delegate that it calls.</typeparam>
public interface IEventSource<TListener> where TListener : System.Delegate
{
    void AddListener(TListener listener);
    void RemoveListener(TListener listener);
}

/// <summary>All that one owner listens to. It ends in one call, so that nobody has to write the reverse of what they began.</summary>
public sealed class Subscriptions
{
    private readonly List<(object Source, System.Delegate Listener, Action<object, System.Delegate> End)> _open = [];

    /// <summary>Listens to a source, if there is one.</summary>
    public void Add<TListener>(IEventSource<TListener>? source, TListener listener) where TListener : System.Delegate
    {
        if (source is null)
            return;

        source.AddListener(listener);
        _open.Add((source, listener, static (source, listener) => ((IEventSource<TListener>)source).RemoveListener((TListener)listener)));
    }

    /// <summary>Listens to the event bus.</summary>
    public void Add<T>(EventDispatcherDelegate<T> listener) where T : IVtrEvent
    {
        VtrEventManager.AddListener(listener);
        _open.Add((listener, listener, static (_, listener) => VtrEventManager.RemoveListener((EventDispatcherDelegate<T>)listener)));
    }

    /// <summary>For everything else that can be begun and ended.</summary>
    public void Add(Action begin, Action end)
    {
        begin();
        _open.Add((end, end, static (_, end) => ((Action)end)()));
    }

    /// <summary>Ends listening to one source early.</summary>
    public void Remove<TListener>(IEventSource<TListener>? source, TListener listener) where TListener : System.Delegate
    {
        int at = _open.FindLastIndex(open => open.Source == source && open.Listener.Equals(listener));
        if (at < 0)
            return;

        _open.RemoveAt(at);
        source!.RemoveListener(listener);
    }

    /// <summary>Ends everything, the latest first. What is added from now on belongs to the next time.</summary>
    public void End()
    {
        while (_open.Count > 0)
        {
            (object source, System.Delegate listener, Action<object, System.Delegate> end) = _open[^1];
            _open.RemoveAt(_open.Count - 1);
            try
            {
                end(source, listener);
            }
            catch (Exception e)
            {
                GameLog.Error(LogModule.System, $"Failed to stop listening: {e.Message} at {e.StackTrace}");
            }
        }
    }
}
