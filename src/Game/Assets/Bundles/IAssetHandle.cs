namespace Vantrel.Core.AssetSystem;

/// <summary>
/// Keeps a bundle loaded until it is disposed of. Whoever gets one owns it. Disposing of it twice does no harm, and any
/// thread may do it.
/// </summary>
public interface IAssetHandle : IDisposable
{
    string BundleName { get; }
    EngineObject RawAsset { get; }
    bool IsDisposed { get; }
}

public interface IAssetHandle<out T> : IAssetHandle where T : EngineObject
{
    /// <summary>What was asked for. It may be used as long as somebody refers to it, even when its bundle has gone.</summary>
    T Asset { get; }
}
