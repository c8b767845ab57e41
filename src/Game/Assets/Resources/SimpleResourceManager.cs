namespace Vantrel.Core.AssetSystem;

/// <summary>
/// Loads assets by the name of their bundle, mostly without a handle to dispose of. Most of the game uses it. The methods differ in how long
/// the bundle stays loaded: for the whole session, until the next map, or not at all (its asset lives on). They return null if loading fails,
/// which is logged, and if the asset has another type.
/// </summary>
public sealed class SimpleResourceManager(BundleLoadScheduler scheduler)
{
    private readonly Scope _session = new(Retention.Pinned), _scene = new(Retention.Idle);

    /// <summary>The manager that the whole game uses. Set before the game looks for packages.</summary>
    public static SimpleResourceManager Instance { get; set; } = null!;

    /// <summary>Loads an asset, and keeps its bundle loaded for the whole session.</summary>
    public Task<T?> LoadAssetAsync<T>(string path) where T : EngineObject => LoadAsync<T>(path, _session);

    /// <summary>Loads an asset, and keeps its bundle loaded until the next map.</summary>
    public Task<T?> LoadSceneScopedAssetAsync<T>(string path) where T : EngineObject => LoadAsync<T>(path, _scene);

    /// <summary>Loads an asset, and then releases its bundle at once. The asset lives as long as it is referenced.</summary>
    public async Task<T?> LoadPersistentAssetAsync<T>(string path) where T : EngineObject
    {
        using IAssetHandle<T>? handle = await scheduler.LoadAssetAsync<T>(path, new LoadOptions { RetentionOverride = Retention.Immediate });
        return handle?.Asset;
    }

    /// <summary>Loads an asset with a handle, which the caller has to dispose of.</summary>
    public Task<IAssetHandle<T>?> LoadAsyncWithHandle<T>(string bundleName, LoadOptions options) where T : EngineObject =>
        scheduler.LoadAssetAsync<T>(bundleName, options);

    public void LoadAsset<T>(string path, Action<T?> callBack) where T : EngineObject => Then(LoadAssetAsync<T>(path), callBack, path);
    public void LoadSceneScopedAsset<T>(string path, Action<T?> callBack) where T : EngineObject => Then(LoadSceneScopedAssetAsync<T>(path), callBack, path);
    public void LoadPersistentAsset<T>(string path, Action<T?> callBack) where T : EngineObject => Then(LoadPersistentAssetAsync<T>(path), callBack, path);

    public async Task<SceneObject?> InstantiateAsync(string path, Vector3 position, Quaternion rotation) =>
        await LoadAssetAsync<SceneObject>(path) is { } template ? Scene.Instantiate(template, position, rotation) : null;

    public async Task<SceneObject?> InstantiateSceneScopedAsync(string path, Vector3 position, Quaternion rotation) =>
        await LoadSceneScopedAssetAsync<SceneObject>(path) is { } template ? Scene.Instantiate(template, position, rotation) : null;

    public async Task<SceneObject?> InstantiateSceneScopedAsync(string path) => Copy(await LoadSceneScopedAssetAsync<SceneObject>(path));
    public async Task<SceneObject?> InstantiatePersistentAsync(string path) => Copy(await LoadPersistentAssetAsync<SceneObject>(path));

    public void Instantiate(string path, Action<SceneObject?> callBack) => LoadAsset<SceneObject>(path, template => callBack(Copy(template)));
    public void InstantiateSceneScoped(string path, Action<SceneObject?> callBack) => Then(InstantiateSceneScopedAsync(path), callBack, path);
    public void InstantiatePersistent(string path, Action<SceneObject?> callBack) => Then(InstantiatePersistentAsync(path), callBack, path);

    /// <summary>The path of the bundle or other file with this name; empty if there is none.</summary>
    public string GetAssetPath(string bundleName) => scheduler.GetAssetPath(bundleName);

    public bool TryGetAssetPath(string bundleName, out string assetPath) => (assetPath = GetAssetPath(bundleName)).Length > 0;

    /// <summary>Releases the bundles that were kept until the next map.</summary>
    public void ClearSceneScoped() => _scene.Clear();

    private async Task<T?> LoadAsync<T>(string path, Scope scope) where T : EngineObject
    {
        if (scope.Find<T>(path) is { } known)
            return known;

        IAssetHandle<T>? handle = await scheduler.LoadAssetAsync<T>(path, new LoadOptions { RetentionOverride = scope.Retention });
        if (handle is not null)
            scope.Track(path, handle);
        return handle?.Asset;
    }

    private static SceneObject? Copy(SceneObject? template) => template is null ? null : Scene.Instantiate(template);

    private static void Then<T>(Task<T?> load, Action<T?> callBack, string path) where T : class
    {
        Call().Forget($"Loading {path}");
        async Task Call() => callBack(await load);
    }

    /// <summary>Handles that are released at the same moment, one for each name and type of asset.</summary>
    private sealed class Scope(Retention retention)
    {
        private readonly Dictionary<(string Path, Type Kind), IAssetHandle> _handles = [];

        public Retention Retention => retention;

        public T? Find<T>(string path) where T : EngineObject => (T?)_handles.GetValueOrDefault(Key<T>(path))?.RawAsset;

        public void Track<T>(string path, IAssetHandle<T> handle) where T : EngineObject
        {
            // Two callers may have requested the asset at the same time; one handle is enough.
            if (!_handles.TryAdd(Key<T>(path), handle))
                handle.Dispose();
        }

        public void Clear()
        {
            foreach (IAssetHandle handle in _handles.Values)
                handle.Dispose();
            _handles.Clear();
        }

        private static (string, Type) Key<T>(string path) => (path.ToLowerInvariant(), typeof(T));
    }
}
