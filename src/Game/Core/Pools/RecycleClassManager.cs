namespace Vantrel.Core;

/// <summary>
/// Marks classes that are created so rarely that pooling does not pay: <see cref="RecycleClassManager"/> creates each object anew and drops it
/// after use. They need not reset anything.
/// </summary>
public interface INotPooled;

/// <summary>Object pools of classes that are created and dropped at a high rate. Main thread only.</summary>
public static class RecycleClassManager
{
    /// <summary>The pool of each class; null for a class that is <see cref="INotPooled"/>.</summary>
    private static readonly Dictionary<Type, GenericClassPool<IRecyable>?> Pools = [];

    public static T Get<T>() where T : class, IRecyable, new()
    {
        if (!Pools.TryGetValue(typeof(T), out GenericClassPool<IRecyable>? pool))
            Pools.Add(typeof(T), pool = typeof(T).IsAssignableTo(typeof(INotPooled)) ? null : new GenericClassPool<IRecyable>(static () => new T()));
        return pool is null ? new T() : (T)pool.Get();
    }

    /// <summary>Returns an object to its pool. Must be called only once for each use. If the class has no pool, the object is dropped.</summary>
    public static void Return(IRecyable? item)
    {
        if (item is null || !Pools.TryGetValue(item.GetType(), out GenericClassPool<IRecyable>? pool) || pool is null)
            return;

        pool.Return(item);
        PoolResetChecker.Check(item);
    }
}
