namespace Vantrel.Core.AssetSystem;

/// <summary>Holds one reference to a bundle, and is counted in the metrics until disposed of.</summary>
internal class BundleOnlyHandle : IAssetHandle
{
    private int _isDisposed;

    /// <param name="entry">Null for an asset from an <see cref="ICustomLoadAssetProvider"/>, which has no bundle.</param>
    public BundleOnlyHandle(string bundleName, BundleEntry? entry, AssetSystemMetrics metrics)
    {
        BundleName = bundleName;
        Entry = entry;
        Metrics = metrics;
        entry?.Retain();
        metrics.IncHandles();
    }

    public string BundleName { get; }
    public virtual EngineObject? RawAsset => null;
    public bool IsDisposed => _isDisposed != 0;

    protected BundleEntry? Entry { get; }
    protected AssetSystemMetrics Metrics { get; }

    public virtual IAssetHandle CloneUntyped() => new BundleOnlyHandle(BundleName, Entry, Metrics);

    public void Dispose()
    {
        if (Interlocked.Exchange(ref _isDisposed, 1) != 0)
            return;

        Metrics.DecHandles();
        Entry?.Release();
    }
}

/// <summary>Holds an asset, and with it one reference to its bundle.</summary>
internal sealed class AssetHandle<T>(string bundleName, BundleEntry? entry, T asset, string? debugTag, AssetSystemMetrics metrics)
    : BundleOnlyHandle(bundleName, entry, metrics), IAssetHandle<T> where T : EngineObject
{
    public T Asset => asset;
    public override EngineObject RawAsset => asset;
    public string? DebugTag => debugTag;

    public IAssetHandle<T> Clone() => new AssetHandle<T>(BundleName, Entry, asset, debugTag, Metrics);
    public override IAssetHandle CloneUntyped() => Clone();
}
