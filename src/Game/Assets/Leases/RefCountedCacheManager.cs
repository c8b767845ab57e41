namespace Vantrel.Core.AssetSystem;

/// <summary>Cache that keeps loaded items while there are leases on them, and for some time longer, so that a new request costs nothing.</summary>
/// <typeparam name="T">The derived class itself.</typeparam>
/// <typeparam name="U">The class of the items.</typeparam>
public abstract class RefCountedCacheManager<T, U> : IManager<T> where T : RefCountedCacheManager<T, U>
{
    private readonly Dictionary<string, CachedItem<U>> _items = [];

    public int ResidentCount => _items.Count;

    /// <summary>Seconds that an item stays in the cache without a lease. The value may change at any time.</summary>
    protected abstract float UnloadDelay { get; }

    public virtual bool IsResident(string key) => _items.ContainsKey(key);

    /// <summary>Immediately drops all items without a lease.</summary>
    public void UnloadAllPending() => UnloadWhere(static item => item.Leases.Count == 0);

    /// <summary>Drops all items. Earlier leases stay harmless: they do not count for new items under the same key.</summary>
    public void Clear() => UnloadWhere(static _ => true);

    /// <summary>Drops the items under these keys, since they are outdated. The holders of leases are told.</summary>
    public void Forget(IEnumerable<string> keys)
    {
        foreach (string key in keys)
        {
            if (!_items.Remove(key, out CachedItem<U>? item))
                continue;

            Unload(item.Data);
            foreach (CacheLease<U> lease in item.Leases.ToArray())
                lease.OnForgotten?.Invoke();
        }
    }

    /// <summary>A lease on the item if it is in the cache, else null. Never loads anything.</summary>
    public CacheLease<U>? TryAcquire(string key) => _items.TryGetValue(key, out CachedItem<U>? item) ? new CacheLease<U>(item) : null;

    /// <summary>Adds an item without a lease. Its key must not be in the cache.</summary>
    protected void Add(string key, U data) => _items.Add(key, new CachedItem<U>(data));

    protected abstract void Unload(U data);

    protected override void OnFirstFrame() => Listen(QuarterTickManager.Instance.OnRealTickEvent, OnTick);

    private void OnTick(float interval)
    {
        foreach (CachedItem<U> item in _items.Values)
            item.IdleTime += interval;
        UnloadWhere(item => item.Leases.Count == 0 && item.IdleTime >= UnloadDelay);
    }

    private void UnloadWhere(Func<CachedItem<U>, bool> isDue)
    {
        foreach ((string key, CachedItem<U> item) in _items.Where(pair => isDue(pair.Value)).ToArray())
        {
            // Remove the item before unloading it, so that its key is free even if unloading throws.
            _items.Remove(key);
            Unload(item.Data);
        }
    }
}
