namespace Vantrel.Core.AssetSystem;

/// <summary>Holds one reference to a bundle, which it takes over from whoever makes it.</summary>
internal sealed class AssetHandle<T> : IAssetHandle<T> where T : EngineObject
{
    private readonly BundleEntry _entry;
    private readonly AssetSystemMetrics _metrics;
    private int _isDisposed;

    public AssetHandle(BundleEntry entry, T asset, AssetSystemMetrics metrics)
    {
        _entry = entry;
        _metrics = metrics;
        Asset = asset;
        metrics.IncHandles();
    }

    public T Asset { get; }
    public EngineObject RawAsset => Asset;
    public string BundleName => _entry.BundleName;
    public bool IsDisposed => _isDisposed != 0;

    public void Dispose()
    {
        if (Interlocked.Exchange(ref _isDisposed, 1) != 0)
            return;

        _metrics.DecHandles();
        _entry.Release();
    }
}
