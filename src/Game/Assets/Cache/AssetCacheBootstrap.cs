/*
 * Switches the asset cache on and off. Install stores a delegate that registers the codecs; Init
 * runs it on a new file system provider and then puts that provider into AssetCache, so Install
 * has to come before Init. After Shutdown, a provider of the no-op class takes its place again and
 * the alive keys are cleared.
 */
namespace Vantrel.Core.AssetSystem;

public static class AssetCacheDelegateUtil
{
    /// <summary>Registers the codecs of all cached classes. While this is null, nothing is cached.</summary>
    public static Action<IAssetCacheProvider>? RegisterCodecsDelegate { get; set; }
}

/// <summary>Starts the cache, once for each run of the game.</summary>
public static class AssetCacheBootstrap
{
    private static bool _hasRun;

    public static void Init()
    {
        if (_hasRun)
            return;

        // Set before the delegate is checked, so a call without codecs counts too: later calls
        // return at once until Shutdown clears the flag.
        _hasRun = true;
        if (AssetCacheDelegateUtil.RegisterCodecsDelegate is not { } registerCodecs)
        {
            ResourceLog.Log("AssetCache disabled (no codec registered)");
            return;
        }

        string root = Path.Combine(GamePaths.Mods, ResourceConsts.ASSET_CACHE_DIR);
        var provider = new FileSystemAssetCacheProvider(root);
        registerCodecs(provider);
        // Published only after registration, so that no lookup meets this provider while codecs
        // are still missing.
        AssetCache.Provider = provider;
        ResourceLog.Log($"AssetCache initialized at {root}");
    }

    internal static void Shutdown()
    {
        _hasRun = false;
        AssetCache.Provider = new NoOpAssetCacheProvider();
        AssetCache.ClearAlive();
    }
}

/// <summary>The classes that the game caches.</summary>
public static class CacheCodecBootstrap
{
    public static void Install() => AssetCacheDelegateUtil.RegisterCodecsDelegate = static provider =>
    {
        provider.Register(new VehicleInfoProtoCacheCodec());
        provider.Register(new BundleManifestCacheCodec());
        provider.Register(new CamouflageDataCacheCodec());
        provider.Register(new PoolResourceCacheCodec());
        provider.Register(new CrewVoiceCacheCodec());
        provider.Register(new MapDataCacheCodec());
    };
}
