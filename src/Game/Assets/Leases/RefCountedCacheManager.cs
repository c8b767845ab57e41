namespace Vantrel.Core.AssetSystem;

/// <summary>
/// Keeps loaded things by a key as long as somebody holds a lease, and a while longer: whoever asks again in time gets them
/// back at no cost.
/// </summary>
/// <typeparam name="T">The class itself.</typeparam>
/// <typeparam name="U">What it keeps.</typeparam>
public abstract class RefCountedCacheManager<T, U> : IManager<T> where T : RefCountedCacheManager<T, U>
{
    private readonly Dictionary<string, CachedItem<U>> _items = [];

    public int ResidentCount => _items.Count;

    /// <summary>Seconds that a thing stays without anybody. It may change at any time.</summary>
    protected abstract float UnloadDelay { get; }

    public virtual bool IsResident(string key) => _items.ContainsKey(key);

    /// <summary>Drops what nobody holds, now.</summary>
    public void UnloadAllPending() => UnloadWhere(static item => item.Leases.Count == 0);

    /// <summary>Drops everything. Leases from before stay harmless: they no longer count for what comes under the same key.</summary>
    public void Clear() => UnloadWhere(static _ => true);

    /// <summary>Drops what is under these keys, in the same way. There is something newer, and whoever holds a lease hears of it.</summary>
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

    /// <summary>A lease on something that is there; null, and nothing is loaded, if it is not.</summary>
    public CacheLease<U>? TryAcquire(string key) => _items.TryGetValue(key, out CachedItem<U>? item) ? new CacheLease<U>(item) : null;

    /// <summary>Puts something under a key that is free. Nobody holds it yet.</summary>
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
            // Removed first: whatever happens now, the key is free.
            _items.Remove(key);
            Unload(item.Data);
        }
    }
}
