namespace Vantrel.Core;

/// <summary>
/// For classes that are made so seldom that no pool pays: <see cref="RecycleClassManager"/> makes each object anew and drops it
/// afterwards. They need not put anything back.
/// </summary>
public interface IMadeAnew;

/// <summary>The pools of all classes that are made and dropped at a high rate. Main thread only.</summary>
public static class RecycleClassManager
{
    /// <summary>Null for a class that has none.</summary>
    private static readonly Dictionary<Type, GenericClassPool<IRecyable>?> Pools = [];

    public static T Get<T>() where T : class, IRecyable, new()
    {
        if (!Pools.TryGetValue(typeof(T), out GenericClassPool<IRecyable>? pool))
            Pools.Add(typeof(T), pool = MakePool(typeof(T), static () => new T()));
        return pool is null ? new T() : (T)pool.Get();
    }

    /// <summary>The same for a class that is known only at run time.</summary>
    public static IRecyable Get(Type type)
    {
        if (!Pools.TryGetValue(type, out GenericClassPool<IRecyable>? pool))
            Pools.Add(type, pool = MakePool(type, () => (IRecyable)Activator.CreateInstance(type)!));
        return pool?.Get() ?? (IRecyable)Activator.CreateInstance(type)!;
    }

    /// <summary>Hands an object back, once per use. One whose class nobody ever asked for is simply dropped.</summary>
    public static void Return(IRecyable? item)
    {
        if (item is not null && Pools.TryGetValue(item.GetType(), out GenericClassPool<IRecyable>? pool))
            pool?.Return(item);
    }

    private static GenericClassPool<IRecyable>? MakePool(Type type, Func<IRecyable> factory) =>
        type.IsAssignableTo(typeof(IMadeAnew)) ? null : new GenericClassPool<IRecyable>(factory);
}
