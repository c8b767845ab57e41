using System.Collections.Concurrent;

namespace GServerSharedLibs.Message.Recycle;

/// <summary>Object pool for messages, as many are sent every second. Thread-safe.</summary>
public sealed class RecycleMessageManager
{
    public static readonly RecycleMessageManager Instance = new();

    private static readonly ConcurrentDictionary<Type, GenericClassPool<IRecyclableMessage>> Pools = new();

    public static T Get<T>() where T : IRecyclableMessage, new() =>
        (T)Pools.GetOrAdd(typeof(T), static _ => new GenericClassPool<IRecyclableMessage>(static () => new T())).Get();

    /// <summary>Returns a message to its pool. The caller must not use it any more, nor return it twice.</summary>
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

            // Count first: then the pool never keeps more than the limit, however many threads return messages at once.
            if (Interlocked.Increment(ref _count) > MAX_POOL_SIZE)
                Interlocked.Decrement(ref _count);
            else
                _pool.Enqueue(item);
        }
    }
}
