namespace Vantrel.Core.AssetSystem;

/// <summary>
/// Registers content that is the main asset of a bundle. Where the cache knows the file, the bundle stays closed and a stub
/// stands in, with only what lists need.
/// </summary>
/// <param name="onAssetLoaded">Hands it to whoever collects such content.</param>
/// <param name="onRemoved">Takes it back when its package goes. Without this, content stays until the game ends.</param>
public sealed class BundleAssetRegistrar<T>(string filePattern, string displayKey, Action<RegistrarContext, T> onAssetLoaded, Action<T>? onRemoved = null)
    : IAssetRegistrar where T : EngineObject
{
    private readonly Dictionary<string, (T? Asset, AssetCacheKey Key)> _added = [];
    private Task _lastFile = Task.CompletedTask;

    public string FilePattern => filePattern;
    public string DisplayKey => displayKey;
    public string Name => $"{typeof(T).Name}Registrar";
    public int LoadOrder { get; init; }

    /// <summary>How long the bundle stays. What only describes a resource lets it go; the resource itself is soon asked for again.</summary>
    public LoadOptions Options { get; init; } = new() { RetentionOverride = Retention.Immediate };

    public Task OnFileAddedAsync(RegistrarContext context, CancellationToken token) => _lastFile = AddAsync(context, _lastFile, token);

    public void OnFileRemoved(RegistrarContext context)
    {
        if (!_added.Remove(context.FileKey, out (T? Asset, AssetCacheKey Key) added))
            return;

        AssetCache.ForgetAlive(added.Key);
        if (added.Asset is not null)
            onRemoved!(added.Asset);
    }

    private async Task AddAsync(RegistrarContext context, Task fileBefore, CancellationToken token)
    {
        (AssetCacheKey key, T? cached) = await AssetCache.LookUpAsync<T>(context.File, Name, context.OwnerPackage.PackageName, token);
        using IAssetHandle<T>? handle = cached is null ? await LoadAsync(context, token) : null;

        // Files load side by side, but lists must not depend on which one was faster, or in the cache.
        await fileBefore.ConfigureAwait(ConfigureAwaitOptions.ContinueOnCapturedContext | ConfigureAwaitOptions.SuppressThrowing);
        if ((cached ?? handle?.Asset) is not { } asset)
            return;

        HandOver(context, asset, isCached: cached is not null);
        _added[context.FileKey] = (onRemoved is null ? null : asset, key);
        AssetCache.RecordAlive(key);
        if (cached is null)
            AssetCache.Provider.WriteAsync(key, asset, token).Forget($"Caching {context.File.Name}");
    }

    private async Task<IAssetHandle<T>?> LoadAsync(RegistrarContext context, CancellationToken token)
    {
        (ResolvedPackage package, IPackageFile file) = (context.OwnerPackage, context.File);
        Task<IAssetHandle<T>?> loading = context.Scheduler.LoadAssetAsync<T>(package, file, Options with { DebugTag = Name }, token);
        if (!await loading.EndsInTimeAsync())
        {
            ResourceLog.Error($"[AssetSystem] {Name} TIMEOUT on {package.PackageName}/{file.Name} — likely corrupt bundle");
            ModErrors.Report(new AssetRegistrarError(package.Metadata.guid, package.PackageName, Name, file.Name, "Load timed out (corrupt bundle?)"));
            return null;
        }

        IAssetHandle<T>? handle = await loading;
        if (handle is null)
            ResourceLog.Error($"[AssetSystem] {Name} failed to load {package.PackageName}/{file.Name}");
        return handle;
    }

    private void HandOver(RegistrarContext context, T asset, bool isCached)
    {
        try
        {
            if (asset is IHandleLoadedBundleInfo item)
                context.ApplyBundleInfoTo(item);
            onAssetLoaded(context, asset);
        }
        catch (Exception e)
        {
            ResourceLog.Error($"[AssetSystem] {Name} handler threw on {(isCached ? "cached " : "")}{context.File.Name}: {e}");
        }
    }
}
