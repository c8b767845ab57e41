namespace Vantrel.Core.AssetSystem;

/// <summary>Provides assets that replace bundles of the same names. The scheduler never disposes of them.</summary>
public interface ICustomLoadAssetProvider
{
    bool HasBundle(string bundleName);
    Task<T?> LoadMainAsset<T>(string bundleName) where T : EngineObject;
}

public sealed class BundleDirectLoadInfo
{
    public string bundleName = "";
    public EngineObject? asset;
}

/// <summary>Provides assets from a list.</summary>
public sealed class BundleDirectLoadAssetProvider : ICustomLoadAssetProvider
{
    public List<BundleDirectLoadInfo> infos = [];

    public bool HasBundle(string bundleName) => Find(bundleName) is not null;

    public async Task<T?> LoadMainAsset<T>(string bundleName) where T : EngineObject
    {
        // Do not complete at once: loads from files do not either.
        await Frame.Next();
        return Find(bundleName)?.asset as T;
    }

    private BundleDirectLoadInfo? Find(string bundleName) => infos.Find(info => info.bundleName.Equals(bundleName, StringComparison.OrdinalIgnoreCase));
}
