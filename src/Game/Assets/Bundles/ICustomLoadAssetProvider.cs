namespace Vantrel.Core.AssetSystem;

/// <summary>Has assets at hand under the names of bundles. The scheduler asks it before any package, and only borrows them.</summary>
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

/// <summary>Answers from a list.</summary>
public sealed class BundleDirectLoadAssetProvider : ICustomLoadAssetProvider
{
    public List<BundleDirectLoadInfo> infos = [];

    public bool HasBundle(string bundleName) => Find(bundleName) is not null;

    public async Task<T?> LoadMainAsset<T>(string bundleName) where T : EngineObject
    {
        // No real load ends at once, and callers count on that.
        await Frame.Next();
        return Find(bundleName)?.asset as T;
    }

    private BundleDirectLoadInfo? Find(string bundleName) => infos.Find(info => info.bundleName.Equals(bundleName, StringComparison.OrdinalIgnoreCase));
}
