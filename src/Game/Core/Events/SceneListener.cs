namespace Vantrel.Core;

/// <summary>
/// A scene component with subscriptions. Subscribe in <see cref="SceneComponent.OnCreated"/> or in the first frame; all end automatically
/// when the component is removed.
/// </summary>
public abstract class SceneListener : SceneComponent
{
    private readonly Listener _listener = new();

    /// <inheritdoc cref="Listener.Listen{TListener}(IEventSource{TListener}, TListener)"/>
    protected void Listen<TListener>(IEventSource<TListener>? source, TListener listener) where TListener : System.Delegate => _listener.Listen(source, listener);

    /// <inheritdoc cref="Listener.Listen{T}(EventDispatcherDelegate{T})"/>
    protected void Listen<T>(EventDispatcherDelegate<T> listener) where T : IVtrEvent => _listener.Listen(listener);

    /// <inheritdoc cref="Listener.Listen(Action, Action)"/>
    protected void Listen(Action begin, Action end) => _listener.Listen(begin, end);

    /// <summary>Ends all subscriptions. Overrides must call the base method.</summary>
    protected override void OnRemoved() => _listener.StopAllListening();
}
