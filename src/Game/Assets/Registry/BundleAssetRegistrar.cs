namespace Vantrel.Core.AssetSystem;

/// <summary>
/// Registers content that is the main asset of a bundle. If the file is cached, its bundle is not opened, and a stub with the data for
/// lists is registered instead.
/// </summary>
/// <param name="onAssetLoaded">Passes the asset to the manager of such content.</param>
/// <param name="onRemoved">Unregisters the asset when its package is removed. If null, the asset stays until the game ends.</param>
public sealed class BundleAssetRegistrar<T>(string filePattern, string displayKey, Action<RegistrarContext, T> onAssetLoaded, Action<T>? onRemoved = null)
    : IAssetRegistrar where T : EngineObject
{
    private readonly Dictionary<string, (T? Asset, AssetCacheKey Key)> _added = [];

    /// <summary>Files to register, in their order. They load in parallel, but lists must not depend on which was loaded first, or cached.</summary>
    private readonly Queue<(Func<Task> Add, TaskCompletionSource Added)> _line = [];

    public string FilePattern => filePattern;
    public string DisplayKey => displayKey;
    public string Name => $"{typeof(T).Name}Registrar";
    public int LoadOrder { get; init; }

    /// <summary>
    /// How long the bundle stays loaded after registration. By default it is released at once; content that is soon requested again
    /// stays longer.
    /// </summary>
    public LoadOptions Options { get; init; } = new() { RetentionOverride = Retention.Immediate };

    public Task OnFileAddedAsync(RegistrarContext context, CancellationToken token)
    {
        Task<Found> finding = FindAsync(context, token);
        var added = new TaskCompletionSource();
        _line.Enqueue((() => AddAsync(context, finding, token), added));
        if (_line.Count == 1)
            ProcessQueueAsync().Forget($"Registering {filePattern}");
        return added.Task;
    }

    public void OnFileRemoved(RegistrarContext context)
    {
        if (!_added.Remove(context.FileKey, out (T? Asset, AssetCacheKey Key) added))
            return;

        AssetCache.ForgetAlive(added.Key);
        if (added.Asset is not null)
            onRemoved!(added.Asset);
    }

    /// <summary>Adds the files in their order.</summary>
    private async Task ProcessQueueAsync()
    {
        for (; _line.TryPeek(out (Func<Task> Add, TaskCompletionSource Added) next); _line.Dequeue())
        {
            Task adding = next.Add();
            await adding.ConfigureAwait(ConfigureAwaitOptions.ContinueOnCapturedContext | ConfigureAwaitOptions.SuppressThrowing);
            next.Added.SetFromTask(adding);
        }
    }

    private async Task<Found> FindAsync(RegistrarContext context, CancellationToken token)
    {
        (AssetCacheKey key, T? cached) = await AssetCache.LookUpAsync<T>(context.File, Name, context.OwnerPackage.PackageName, token);
        return new Found(key, cached, cached is null ? await LoadAsync(context, token) : null);
    }

    private async Task AddAsync(RegistrarContext context, Task<Found> finding, CancellationToken token)
    {
        (AssetCacheKey key, T? cached, IAssetHandle<T>? loaded) = await finding;
        using IAssetHandle<T>? handle = loaded;
        if ((cached ?? handle?.Asset) is not { } asset)
            return;

        InvokeOnLoaded(context, asset, isCached: cached is not null);
        _added[context.FileKey] = (onRemoved is null ? null : asset, key);
        AssetCache.RecordAlive(key);
        if (cached is null)
            AssetCache.Provider.WriteAsync(key, asset, token).Forget($"Caching {context.File.Name}");
    }

    private async Task<IAssetHandle<T>?> LoadAsync(RegistrarContext context, CancellationToken token)
    {
        (ResolvedPackage package, IPackageFile file) = (context.OwnerPackage, context.File);
        IAssetHandle<T>? handle = await context.Scheduler.LoadAssetAsync<T>(package, file, Options with { DebugTag = Name, HasTimeout = true }, token);
        if (handle is null)
            ResourceLog.Error($"[AssetSystem] {Name} failed to load {package.PackageName}/{file.Name}");
        return handle;
    }

    private void InvokeOnLoaded(RegistrarContext context, T asset, bool isCached)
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
            context.Refuse(this, e.Message);
        }
    }

    private readonly record struct Found(AssetCacheKey Key, T? Stub, IAssetHandle<T>? Handle);
}
