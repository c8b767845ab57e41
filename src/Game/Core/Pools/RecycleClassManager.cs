namespace Vantrel.Core;

/// <summary>
/// For classes that are made so seldom that no pool pays: <see cref="RecycleClassManager"/> makes each object anew and drops it
/// afterwards. They need not put anything back.
/// </summary>
public interface INotPooled;

/// <summary>The pools of all classes that are made and dropped at a high rate. Main thread only.</summary>
public static class RecycleClassManager
{
    /// <summary>Null for a class that has none.</summary>
    private static readonly Dictionary<Type, GenericClassPool<IRecyable>?> Pools = [];

    public static T Get<T>() where T : class, IRecyable, new()
    {
        if (!Pools.TryGetValue(typeof(T), out GenericClassPool<IRecyable>? pool))
            Pools.Add(typeof(T), pool = typeof(T).IsAssignableTo(typeof(INotPooled)) ? null : new GenericClassPool<IRecyable>(static () => new T()));
        return pool is null ? new T() : (T)pool.Get();
    }

    /// <summary>Hands an object back, once per use. One whose class nobody ever asked for is simply dropped.</summary>
    public static void Return(IRecyable? item)
    {
        if (item is null || !Pools.TryGetValue(item.GetType(), out GenericClassPool<IRecyable>? pool) || pool is null)
            return;

        pool.Return(item);
        PoolResetChecker.Check(item);
    }
}
