namespace Vantrel.Core.AssetSystem;

/// <summary>A reference to one object of the <see cref="AssetPoolManager"/>, with which the object is given back.</summary>
/// <param name="id">The guid of the configuration record that brought the template.</param>
[LuaApi]
public readonly record struct AssetPoolRef(string? id, string? fileName, SceneObject? go)
{
    public static AssetPoolRef Empty => default;

    public bool IsValid() => go.Exists();
}

/// <summary>Pools copies of the templates that come with configuration records. A change of map empties the pools.</summary>
public sealed class AssetPoolManager : IManager<AssetPoolManager>
{
    private readonly Dictionary<(string? Id, string? FileName), Stack<SceneObject>> _pools = [];

    /// <summary>
    /// Takes an object from the pool and activates it. The reference is empty if the caller cancels while the template is being loaded. Throws
    /// if the object cannot be created.
    /// </summary>
    public async Task<AssetPoolRef> LoadAsset(string id, string fileName, CancellationToken token = default)
    {
        LuaOwner? owner = LuaOwner.Current;
        if (!_pools.TryGetValue((id, fileName), out Stack<SceneObject>? pool))
            _pools.Add((id, fileName), pool = []);
        if (pool.Rent() is { } used)
            return new AssetPoolRef(id, fileName, used);

        SceneObject template = await LoadTemplateAsync(id, fileName);
        if (token.IsCancellationRequested)
        {
            ResourceLog.Log("Load pool asset is canceled");
            return AssetPoolRef.Empty;
        }

        SceneObject fresh = Scene.Instantiate(template);
        ScriptObjectQuota.AddCopy(fresh, owner, ScriptObjectQuota.Model);
        fresh.KeepAcrossScenes();
        return new AssetPoolRef(id, fileName, fresh);
    }

    /// <summary>Returns an object to its pool. If the pool no longer exists, the object is destroyed.</summary>
    public void ReleaseAsset(AssetPoolRef assetPoolRef)
    {
        if (assetPoolRef.go.Exists())
            _pools.GetValueOrDefault((assetPoolRef.id, assetPoolRef.fileName)).Return(assetPoolRef.go);
        else
            ResourceLog.Error($"Can not release null object with id {assetPoolRef.id} name {assetPoolRef.fileName}");
    }

    /// <summary>Creates a copy that belongs to the caller, and is destroyed with the map.</summary>
    public async Task<SceneObject> InstantiateNonPoolObject(string id, string fileName, CancellationToken token = default)
    {
        SceneObject template = await LoadTemplateAsync(id, fileName);
        token.ThrowIfCancellationRequested();
        return Scene.Instantiate(template);
    }

    /// <summary>Destroys the unused objects. Objects in use stay with their holders.</summary>
    public void Clear()
    {
        foreach (SceneObject waiting in _pools.Values.SelectMany(static pool => pool))
            SceneNodeManager.ObjectDestroy(waiting);
        _pools.Clear();
    }

    private static async Task<SceneObject> LoadTemplateAsync(string id, string fileName)
    {
        ConfigMemoryData config = ConfigManager.Instance.GetMemoryData(id, "") ?? throw new KeyNotFoundException($"There is no configuration '{id}'.");
        return await config.LoadAssetAsync<SceneObject>(fileName, CancellationToken.None) ?? throw new KeyNotFoundException($"The configuration '{id}' has no template '{fileName}'.");
    }
}
