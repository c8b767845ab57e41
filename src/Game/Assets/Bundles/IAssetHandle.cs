namespace Vantrel.Core.AssetSystem;

/// <summary>
/// Keeps a bundle loaded until it is disposed of. Whoever gets one owns it. Disposing of it twice does no harm, and any
/// thread may do it.
/// </summary>
public interface IAssetHandle : IDisposable
{
    string BundleName { get; }

    /// <summary>Null if only the bundle was asked for.</summary>
    EngineObject? RawAsset { get; }
    bool IsDisposed { get; }

    /// <summary>Another handle on the same, which has to be disposed of as well. Only of one that is still held.</summary>
    IAssetHandle CloneUntyped();
}

public interface IAssetHandle<out T> : IAssetHandle where T : EngineObject
{
    /// <summary>What was asked for. It may be used as long as somebody refers to it, even when its bundle has gone.</summary>
    T Asset { get; }

    /// <inheritdoc cref="IAssetHandle.CloneUntyped"/>
    IAssetHandle<T> Clone();
}
