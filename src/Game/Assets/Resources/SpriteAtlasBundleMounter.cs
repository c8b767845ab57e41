namespace Vantrel.Core.AssetSystem;

/// <summary>
/// Keeps the sprite atlases of all packages loaded, so that their images are ready when a screen opens. An image requested before its atlas
/// is an error: it is logged and counted, but still loaded.
/// </summary>
public static class SpriteAtlasBundleMounter
{
    public const string AtlasBundlePattern = "*.atlas";
    public const int LateBindLogCapacity = 16;

    private static readonly LoadOptions Urgent = new() { Priority = LoadPriority.High, RetentionOverride = Retention.Pinned, BypassFrameBudget = true };

    private static readonly OrderedDictionary<string, IAssetHandle<SpriteAtlas>> Mounted = new(StringComparer.OrdinalIgnoreCase);
    private static readonly HashSet<string> Mounting = new(StringComparer.OrdinalIgnoreCase);
    private static readonly Dictionary<string, Task<IAssetHandle<SpriteAtlas>?>> LateBound = [];
    private static readonly Queue<string> LateBindLog = [];
    private static IDisposable? _subscription;
    private static int _lateBindRequests, _mountFailures;

    private static SpriteAtlases Atlases => SceneHost.Current.Service<SpriteAtlases>();

    /// <summary>Makes sure that atlases are loaded when they are requested. Call it before the first screen opens.</summary>
    public static void AttachLateBindHandler() => Atlases.AtlasRequested += OnAtlasRequested;

    /// <summary>Completes when the atlases of the present packages are loaded. Those of later packages follow automatically.</summary>
    public static async Task MountAllAsync()
    {
        if (_subscription is not null)
            return;

        _subscription = AssetSys.Packages!.Subscribe(AtlasBundlePattern, static (_, file) => MountAsync(file.Name).Forget("Mounting an atlas"), OnAtlasFileRemoved);
        await Frame.Until(static () => Mounting.Count == 0);
        ResourceLog.Log($"Sprite atlas bundles mounted: {Mounted.Count} (failed: {_mountFailures})");
    }

    public static async Task MountAsync(string bundleName)
    {
        if (Mounted.ContainsKey(bundleName) || !Mounting.Add(bundleName))
            return;

        try
        {
            if (await AssetSys.LoadAsync<SpriteAtlas>(bundleName, Urgent with { DebugTag = "atlas" }) is not { } handle)
            {
                _mountFailures++;
                ResourceLog.Error($"Sprite atlas bundle failed to mount: {bundleName}");
                return;
            }

            Mounted.Add(bundleName, handle);
            Atlases.Add(handle.Asset);
            Atlases.Refresh(handle.Asset);
        }
        finally
        {
            Mounting.Remove(bundleName);
        }
    }

    public static string DescribeStatus() => string.Concat(((string[])
    [
        $"Mounted atlas bundles: {Mounted.Count} (mount failures: {_mountFailures})",
        .. Mounted.Keys.Select(static name => $"  {name}"),
        $"Late-bind requests: {_lateBindRequests}",
        .. LateBindLog.Select(static entry => $"  {entry}")
    ]).Select(static line => line + '\n'));

    internal static void Shutdown()
    {
        Mounted.Clear();
        Mounting.Clear();
        LateBound.Clear();
        LateBindLog.Clear();
        (_subscription, _lateBindRequests, _mountFailures) = (null, 0, 0);
    }

    private static void OnAtlasFileRemoved(ResolvedPackage package, IPackageFile file)
    {
        // Keep the atlas if its name belongs to another package now.
        if (AssetSys.Scheduler!.TryFindBundle(file.Name, out _, out _) || !Mounted.Remove(file.Name, out IAssetHandle<SpriteAtlas>? handle))
            return;

        Atlases.Remove(handle.Asset);
        handle.Dispose();
    }

    private static void OnAtlasRequested(string tag, Action<SpriteAtlas> callback)
    {
        _lateBindRequests++;
        RecordLateBind($"{tag} requested at {GameTime.RealNow:F1}s");
        ResourceLog.Error($"Sprite atlas '{tag}' requested via late binding: a sprite loaded before its atlas bundle was mounted");
        ServeLateBindAsync(tag, callback).Forget($"The atlas '{tag}'");
    }

    private static async Task ServeLateBindAsync(string tag, Action<SpriteAtlas> callback)
    {
        if (await LoadAtlasAsync(tag) is not { Asset: var atlas })
        {
            RecordLateBind($"{tag} not served");
            ResourceLog.Error($"Sprite atlas '{tag}' could not be served; its sprites stay blank");
            return;
        }

        RecordLateBind($"{tag} served");
        callback(atlas);
        if (Atlases.Refresh(atlas) is > 0 and var count)
            RecordLateBind($"{atlas.tag}: re-dirtied {count} Image(s)");
    }

    /// <summary>
    /// Loads an atlas for images that were requested before it. Callers share one load, whose handle is never released. After a failure the
    /// next caller tries again.
    /// </summary>
    private static async Task<IAssetHandle<SpriteAtlas>?> LoadAtlasAsync(string tag)
    {
        IAssetHandle<SpriteAtlas>? handle = null;
        try
        {
            if (!LateBound.TryGetValue(tag, out Task<IAssetHandle<SpriteAtlas>?>? load))
                LateBound.Add(tag, load = AssetSys.LoadAsync<SpriteAtlas>($"{tag.ToLowerInvariant()}.atlas", Urgent with { DebugTag = "atlas-late" }));
            handle = await load;
        }
        catch (Exception e) when (e is not OperationCanceledException)
        {
            ResourceLog.ErrorWithCause($"Sprite atlas '{tag}' late-bind load threw: {e.Message}", e);
        }

        if (handle is null)
            LateBound.Remove(tag);
        return handle;
    }

    private static void RecordLateBind(string entry)
    {
        if (LateBindLog.Count == LateBindLogCapacity)
            LateBindLog.Dequeue();
        LateBindLog.Enqueue(entry);
    }
}
