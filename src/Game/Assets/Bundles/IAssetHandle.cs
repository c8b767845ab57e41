namespace Vantrel.Core.AssetSystem;

/// <summary>
/// A reference that keeps a bundle loaded. The caller that requested it must dispose of it. Doing so twice is harmless, and any thread may do
/// it.
/// </summary>
public interface IAssetHandle : IDisposable
{
    string BundleName { get; }

    /// <summary>The loaded asset; null if only the bundle was requested.</summary>
    EngineObject? RawAsset { get; }
    bool IsDisposed { get; }

    /// <summary>
    /// Creates another handle for the same asset, which has to be disposed of as well. Do not call this on a handle that is already disposed
    /// of.
    /// </summary>
    IAssetHandle CloneUntyped();
}

public interface IAssetHandle<out T> : IAssetHandle where T : EngineObject
{
    /// <summary>The loaded asset. It stays usable as long as it is referenced, even after its bundle is unloaded.</summary>
    T Asset { get; }

    /// <inheritdoc cref="IAssetHandle.CloneUntyped"/>
    IAssetHandle<T> Clone();
}
