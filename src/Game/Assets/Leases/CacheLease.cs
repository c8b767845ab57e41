namespace Vantrel.Core.AssetSystem;

/// <summary>Marks an item of a cache as used until the lease is disposed of.</summary>
public sealed class CacheLease<U> : IDisposable
{
    private readonly CachedItem<U> _item;
    private bool _isDisposed;

    internal CacheLease(CachedItem<U> item)
    {
        _item = item;
        item.Leases.Add(this);
    }

    public U Data => _item.Data;

    /// <summary>Called when the cache forgets the item, since it is outdated. The holder should acquire a new lease.</summary>
    public Action? OnForgotten { get; set; }

    public void Dispose()
    {
        if (_isDisposed)
            return;

        _isDisposed = true;
        _item.Leases.Remove(this);
        _item.IdleTime = 0;
    }
}

internal sealed class CachedItem<U>(U data)
{
    public U Data => data;
    public List<CacheLease<U>> Leases { get; } = [];

    /// <summary>Seconds since the item was added, or a lease on it was last disposed of.</summary>
    public float IdleTime { get; set; }
}
