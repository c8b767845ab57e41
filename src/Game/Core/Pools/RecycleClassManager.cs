namespace Vantrel.Core;

/// <summary>The pools of all classes that are made and dropped at a high rate. Main thread only.</summary>
public static class RecycleClassManager
{
    private static readonly Dictionary<Type, GenericClassPool<IRecyable>> Pools = [];

    public static T Get<T>() where T : class, IRecyable, new()
    {
        if (!Pools.TryGetValue(typeof(T), out GenericClassPool<IRecyable>? pool))
            Pools.Add(typeof(T), pool = new GenericClassPool<IRecyable>(static () => new T()));
        return (T)pool.Get();
    }

    /// <summary>The same for a class that is known only at run time.</summary>
    public static IRecyable Get(Type type)
    {
        if (!Pools.TryGetValue(type, out GenericClassPool<IRecyable>? pool))
            Pools.Add(type, pool = new GenericClassPool<IRecyable>(() => (IRecyable)Activator.CreateInstance(type)!));
        return pool.Get();
    }

    /// <summary>Hands an object back, once per use. One whose class nobody ever asked for is simply dropped.</summary>
    public static void Return(IRecyable? item)
    {
        if (item is not null && Pools.TryGetValue(item.GetType(), out GenericClassPool<IRecyable>? pool))
            pool.Return(item);
    }
}
