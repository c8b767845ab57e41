namespace Vantrel.Core;

/// <summary>
/// A scene component that listens, as managers do. It begins in <see cref="SceneComponent.OnCreated"/> or in its first frame; all that
/// it hears ends by itself when it is removed.
/// </summary>
public abstract class SceneListener : SceneComponent
{
    private readonly Listener _listener = new();

    /// <inheritdoc cref="Listener.Hear{TListener}(IEventSource{TListener}, TListener)"/>
    protected void Hear<TListener>(IEventSource<TListener>? source, TListener listener) where TListener : System.Delegate => _listener.Hear(source, listener);

    /// <inheritdoc cref="Listener.Hear{T}(EventDispatcherDelegate{T})"/>
    protected void Hear<T>(EventDispatcherDelegate<T> listener) where T : IVtrEvent => _listener.Hear(listener);

    /// <inheritdoc cref="Listener.Hear(Action, Action)"/>
    protected void Hear(Action begin, Action end) => _listener.Hear(begin, end);

    /// <summary>Overrides call this one too.</summary>
    protected override void OnRemoved() => _listener.EndHearing();
}
