namespace Vantrel.Core.AssetSystem;

/// <summary>Caches records from packages, so that the next start need not open their bundles. The folder may be deleted at any time.</summary>
public static class AssetCache
{
    private static readonly HashSet<AssetCacheKey> Alive = [];

    public static IAssetCacheProvider Provider { get; internal set; } = new NoOpAssetCacheProvider();

    /// <summary>The entries used in this run. All others are deleted after the first scan (mark and sweep).</summary>
    public static IReadOnlyCollection<AssetCacheKey> AliveKeys => Alive;

    public static void RecordAlive(AssetCacheKey key)
    {
        if (!key.IsValid)
            return;

        lock (Alive)
            Alive.Add(key);
    }

    public static void ForgetAlive(AssetCacheKey key)
    {
        lock (Alive)
            Alive.Remove(key);
    }

    public static void ClearAlive()
    {
        lock (Alive)
            Alive.Clear();
    }

    /// <summary>Computes a file's cache key, and reads its cached stub if there is one. Returns neither for unreadable files and uncached classes.</summary>
    /// <param name="user">The caller's name in the log.</param>
    public static async Task<(AssetCacheKey Key, T? Stub)> LookUpAsync<T>(IPackageFile file, string user, string package, CancellationToken token = default)
        where T : class
    {
        IAssetCacheProvider provider = Provider;
        if (!provider.TryGetCodec(out IAssetCacheCodec<T>? codec))
            return default;

        try
        {
            AssetCacheKey key = await codec.ComputeKeyAsync(file, token);
            return (key, await provider.TryLoadAsync<T>(key, token));
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            ResourceLog.Error($"[AssetSystem] {user} cache key computation failed for {package}/{file.Name}: {e.Message}");
            return default;
        }
    }
}

/// <summary>Paths of the files that store vehicles' embedded thumbnails, since the cached stubs contain no pictures.</summary>
public static class ExtractedThumbnailPaths
{
    public static string Root => Path.Combine(GamePaths.Mods, ResourceConsts.ASSET_CACHE_DIR, "extracted-thumbnails");

    /// <summary>Null if the guid is not a plain file name: it comes from a package, and must not lead to another folder.</summary>
    public static string? GetPathForLoadGuid(string loadGuid) => IOHelper.IsPlainFileName(loadGuid) ? Path.Combine(Root, $"{loadGuid}_thumb.png") : null;
}
