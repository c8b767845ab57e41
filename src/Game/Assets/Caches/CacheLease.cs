namespace Vantrel.Core.AssetSystem;

/// <summary>Keeps something in a cache until it is disposed of.</summary>
public sealed class CacheLease<U> : IDisposable
{
    private readonly CachedItem<U> _item;
    private bool _isDisposed;

    internal CacheLease(CachedItem<U> item)
    {
        _item = item;
        item.Holders++;
    }

    public U Data => _item.Data;

    public void Dispose()
    {
        if (_isDisposed)
            return;

        _isDisposed = true;
        _item.Holders--;
        _item.IdleTime = 0;
    }
}

internal sealed class CachedItem<U>(U data)
{
    public U Data => data;
    public int Holders { get; set; }

    /// <summary>Seconds without anybody.</summary>
    public float IdleTime { get; set; }
}
