namespace Vantrel.Core;

/// <summary>
/// A scene component that listens, as managers do. It begins in <see cref="SceneComponent.OnCreated"/> or in its first frame; all that
/// it hears ends by itself when it is removed.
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

    /// <summary>Overrides call this one too.</summary>
    protected override void OnRemoved() => _listener.StopAllListening();
}
