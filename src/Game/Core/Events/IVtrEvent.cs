namespace Vantrel.Core;

/// <summary>
/// Base class of the event bus's payloads. The class identifies the event. Listeners must copy the data and not keep the payload, since
/// frequent ones are pooled. Reset fields that must not survive into the next use in <see cref="OnRecycled"/>.
/// </summary>
public abstract class IVtrEvent : IRecyable
{
    public virtual void OnRecycled() { }
}

public delegate void EventDispatcherDelegate<in T>(T payload) where T : IVtrEvent;

/// <summary>
/// Pools of payloads, one for each class. Either all senders of a class take payloads from its pool, or none: a pool to which others
/// return new payloads would only grow. Rare payloads need no pool.
/// </summary>
public static class RecyclableVtrEvent
{
    private static readonly Dictionary<Type, GenericClassPool<IVtrEvent>> EventPools = [];

    /// <summary>A payload from the pool. Its fields may still have old values: set each one that listeners read.</summary>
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

    /// <summary>Empties the pools, since old payloads may still refer to units and screens.</summary>
    internal static void Clear() => EventPools.Clear();
}
