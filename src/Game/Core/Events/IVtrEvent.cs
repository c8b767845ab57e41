namespace Vantrel.Core;

/// <summary>
/// What the event bus carries. Its class is the event's identity. Listeners copy what they need and never keep one: what comes
/// with each frame or shot is pooled. A field that must not survive into the next use is reset in <see cref="OnRecycled"/>.
/// </summary>
public abstract class IVtrEvent : IRecyable
{
    public virtual void OnRecycled() { }
}

public delegate void EventDispatcherDelegate<in T>(T payload) where T : IVtrEvent;

/// <summary>
/// The pools of payloads, one for each class that comes often. All its senders take theirs from here, or the pool only grows;
/// what comes now and then is simply new.
/// </summary>
public static class RecyclableVtrEvent
{
    private static readonly Dictionary<Type, GenericClassPool<IVtrEvent>> EventPools = [];

    /// <summary>A payload whose fields may still hold what the last sender wrote: set each one that listeners read.</summary>
    public static T Get<T>() where T : IVtrEvent, new()
    {
        if (!EventPools.TryGetValue(typeof(T), out GenericClassPool<IVtrEvent>? pool))
            EventPools.Add(typeof(T), pool = new GenericClassPool<IVtrEvent>(static () => new T()));
        return (T)pool.Get();
    }

    internal static void Return(IVtrEvent payload)
    {
        if (EventPools.TryGetValue(payload.GetType(), out GenericClassPool<IVtrEvent>? pool))
            pool.Return(payload);
    }

    /// <summary>Forgets all payloads, and with them the units and screens that they were about.</summary>
    internal static void Clear() => EventPools.Clear();
}
