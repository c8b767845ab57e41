namespace Vantrel.Core;

/// <summary>An object that a pool can reuse.</summary>
public interface IRecyable
{
    /// <summary>Resets the state of the last use.</summary>
    void OnRecycled();
}

/// <summary>Object pool of one class. It has no limit and never shrinks.</summary>
public sealed class GenericClassPool<T>(Func<T> factory) where T : class, IRecyable
{
    private readonly Stack<T> _pool = new();
    private readonly HashSet<T> _waiting = new(ReferenceEqualityComparer.Instance);

    public int Count => _pool.Count;

    public T Get()
    {
        if (!_pool.TryPop(out T? item))
            return factory();

        _waiting.Remove(item);
        return item;
    }

    public void Return(T item)
    {
        if (!_waiting.Add(item))
        {
            GameLog.Error(LogModule.System, $"A {item.GetType().Name} was handed back twice; two owners would have shared it.");
            return;
        }

        item.OnRecycled();
        LuaHost.Forget(item);
        _pool.Push(item);
    }
}
