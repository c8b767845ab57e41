namespace Vantrel.Core;

/// <summary>A source of events, which calls its listeners until they are removed.</summary>
/// <typeparam name="TListener">The delegate type of the listeners.</typeparam>
public interface IEventSource<TListener> where TListener : System.Delegate
{
    void AddListener(TListener listener);
    void RemoveListener(TListener listener);
}

/// <summary>
/// Base class of objects that listen to events: tracks their subscriptions, so that all can be ended at once. A class with another base
/// class can own a listener, as <see cref="SceneListener"/> does.
/// </summary>
public class Listener
{
    /// <summary>Small, since most components have one or two subscriptions, and there are thousands of components.</summary>
    private const int InitialCapacity = 2;

    private List<(object Source, System.Delegate Listener, Action<object, System.Delegate> End)>? _subscriptions;

    /// <summary>Listens to an event, a value, a list or the back key. Does nothing if the source is null.</summary>
    protected internal void Listen<TListener>(IEventSource<TListener>? source, TListener listener) where TListener : System.Delegate
    {
        if (source is null)
            return;

        source.AddListener(listener);
        AddSubscription(source, listener, static (source, listener) => ((IEventSource<TListener>)source).RemoveListener((TListener)listener));
    }

    /// <summary>Listens to the event bus.</summary>
    protected internal void Listen<T>(EventDispatcherDelegate<T> listener) where T : IVtrEvent
    {
        VtrEventManager.AddListener(listener);
        AddSubscription(listener, listener, static (_, listener) => VtrEventManager.RemoveListener((EventDispatcherDelegate<T>)listener));
    }

    /// <summary>Listens to a key.</summary>
    protected void ListenToKey(InputAction key, Action<InputActionContext> listener) => Listen(() => key.Performed += listener, () => key.Performed -= listener);

    /// <summary>
    /// Subscribes to a C# event or another source: calls <paramref name="begin"/> at once, and <paramref name="end"/> when the subscription
    /// ends.
    /// </summary>
    protected internal void Listen(Action begin, Action end)
    {
        begin();
        AddSubscription(end, end, static (_, end) => ((Action)end)());
    }

    /// <summary>Ends the subscription to one source, before all of them end with the listener.</summary>
    protected void StopListening<TListener>(IEventSource<TListener>? source, TListener listener) where TListener : System.Delegate
    {
        if (_subscriptions?.FindLastIndex(heard => heard.Source == source && heard.Listener.Equals(listener)) is not (>= 0 and var at))
            return;

        _subscriptions.RemoveAt(at);
        source!.RemoveListener(listener);
    }

    /// <summary>Ends all subscriptions, the latest first. The listener can then be used again.</summary>
    protected internal void StopAllListening()
    {
        while (_subscriptions is [.., var (source, listener, end)])
        {
            _subscriptions.RemoveAt(_subscriptions.Count - 1);
            try
            {
                end(source, listener);
            }
            catch (Exception e)
            {
                GameLog.Error(LogModule.System, $"{listener.Method.DeclaringType} failed to stop listening", e);
            }
        }
    }

    private void AddSubscription(object source, System.Delegate listener, Action<object, System.Delegate> end) => (_subscriptions ??= new(InitialCapacity)).Add((source, listener, end));
}
