namespace Vantrel.Core.AssetSystem;

/// <summary>A reference to one object of the <see cref="BundlePoolManager"/>, with which the object is returned.</summary>
/// <param name="fileName">The name of the template's bundle.</param>
public readonly record struct BundlePoolRef(string? fileName, SceneObject? go)
{
    public static BundlePoolRef Empty => default;

    public bool IsValid() => go.Exists();
}

/// <summary>Pools copies of templates that are separate bundles, such as the effects of a buff. A change of map destroys them all.</summary>
public sealed class BundlePoolManager : IManager<BundlePoolManager>
{
    private readonly Dictionary<string, Pool> _pools = [];
    private readonly HashSet<SceneObject> _activeObjects = [];

    /// <summary>
    /// Takes an object from the pool and activates it. The reference is empty if the template cannot be loaded, or the caller cancels
    /// meanwhile.
    /// </summary>
    public async Task<BundlePoolRef> LoadAsset(string fileName, CancellationToken token = default)
    {
        if (!_pools.TryGetValue(fileName, out Pool? pool))
            _pools.Add(fileName, pool = new Pool());
        if (pool.Waiting.Rent() is { } used)
            return HandOut(fileName, used);

        // Callers share one load, and after a failure the next one tries again.
        if (pool.Template is null)
            await (pool.Loading = pool.Loading is { IsCompleted: false } running ? running : LoadTemplateAsync(fileName, pool));
        if (pool.Template is null)
            return BundlePoolRef.Empty;
        if (token.IsCancellationRequested)
        {
            ResourceLog.Log($"Load pool asset: {fileName} is canceled");
            return BundlePoolRef.Empty;
        }

        SceneObject fresh = Scene.Instantiate(pool.Template.Asset);
        fresh.KeepAcrossScenes();
        return HandOut(fileName, fresh);
    }

    public void ReleaseAsset(BundlePoolRef assetPoolRef)
    {
        if (!assetPoolRef.go.Exists())
        {
            ResourceLog.Error($"Can not release null object with name {assetPoolRef.fileName}");
            return;
        }

        // An object that is not among the active ones was returned before, or its pool has been cleared: only hide it.
        if (_activeObjects.Remove(assetPoolRef.go))
            _pools.GetValueOrDefault(assetPoolRef.fileName ?? "")?.Waiting.Return(assetPoolRef.go);
        else
            assetPoolRef.go.Active = false;
    }

    /// <summary>Destroys all objects, in use or not, and releases the templates.</summary>
    public void ClearPool()
    {
        foreach (SceneObject made in _pools.Values.SelectMany(static pool => pool.Waiting).Concat(_activeObjects))
            SceneNodeManager.ObjectDestroy(made);
        foreach (Pool pool in _pools.Values)
            pool.Template?.Dispose();
        _activeObjects.Clear();
        _pools.Clear();
    }

    private async Task LoadTemplateAsync(string fileName, Pool pool)
    {
        IAssetHandle<SceneObject>? template =
            await SimpleResourceManager.Instance.LoadAsyncWithHandle<SceneObject>(fileName, new LoadOptions { RetentionOverride = Retention.Immediate });
        if (template is null)
            ResourceLog.Error($"Failed to load pool asset {fileName}");
        else if (_pools.GetValueOrDefault(fileName) == pool)
            pool.Template = template;
        else
            template.Dispose();   // the map that needed it has been unloaded
    }

    private BundlePoolRef HandOut(string fileName, SceneObject made)
    {
        _activeObjects.Add(made);
        return new BundlePoolRef(fileName, made);
    }

    private sealed class Pool
    {
        public Stack<SceneObject> Waiting { get; } = [];
        public IAssetHandle<SceneObject>? Template { get; set; }
        public Task? Loading { get; set; }
    }
}
