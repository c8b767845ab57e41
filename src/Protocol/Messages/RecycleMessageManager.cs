using System.Collections.Concurrent;

namespace GServerSharedLibs.Message.Recycle;

/// <summary>Idle messages by type, for any thread: what is sent many times a second is not allocated each time.</summary>
public sealed class RecycleMessageManager
{
    public static readonly RecycleMessageManager Instance = new();

    private static readonly ConcurrentDictionary<Type, GenericClassPool<IRecyclableMessage>> Pools = new();

    public static T Get<T>() where T : IRecyclableMessage, new() =>
        (T)Pools.GetOrAdd(typeof(T), static _ => new GenericClassPool<IRecyclableMessage>(static () => new T())).Get();

    /// <summary>The giver must not touch the message any more, nor give it back twice.</summary>
    public static void Return(IRecyclableMessage message, bool isNested)
    {
        if (Pools.TryGetValue(message.GetType(), out GenericClassPool<IRecyclableMessage>? pool))
            pool.Return(message, isNested);
        else
            message.OnRecycled(isNested);
    }

    public sealed class GenericClassPool<T>(Func<T> factoryMethod) where T : class, IRecyclableMessage
    {
        public const int MAX_POOL_SIZE = 256;

        private readonly ConcurrentQueue<T> _pool = new();
        private int _count;

        public T Get()
        {
            if (!_pool.TryDequeue(out T? item))
                return factoryMethod();
            Interlocked.Decrement(ref _count);
            return item;
        }

        public void Return(T item, bool isNested)
        {
            item.OnRecycled(isNested);

            // Counted before it is kept: however many threads return at once, no more than the limit stay.
            if (Interlocked.Increment(ref _count) > MAX_POOL_SIZE)
                Interlocked.Decrement(ref _count);
            else
                _pool.Enqueue(item);
        }
    }
}
