namespace Vantrel.Core.AssetSystem;

/// <summary>Stores the custom shaders of packages, and keeps the target materials of conversions until the next map.</summary>
public sealed class ShaderMaterialManager : IManager<ShaderMaterialManager>
{
    /// <summary>The game's own cartoon look for vehicles.</summary>
    public const string ToonGuid = "toon";

    private readonly Dictionary<string, CustomShaderData> _customShaderMap = [];
    private readonly List<CustomShaderData> _vehicleShaderData = [];
    private readonly Dictionary<string, IAssetHandle<Material>> _materialHandles = [];

    /// <summary>Registers a shader. If two have the same guid, the first one counts.</summary>
    public void AddCustomShaderData(CustomShaderData data)
    {
        _customShaderMap.TryAdd(data.guid, data);
        if (data.isShowCustomChannel)
            _vehicleShaderData.Add(data);
    }

    public void RemoveCustomShaderData(CustomShaderData data)
    {
        if (_customShaderMap.GetValueOrDefault(data.guid) == data)
            _customShaderMap.Remove(data.guid);
        _vehicleShaderData.Remove(data);
    }

    /// <summary>The shaders that are made for all vehicles.</summary>
    public List<CustomShaderData> GetVehicleShaderDataList() => _vehicleShaderData;

    public CustomShaderData? GetCustomShaderData(string guid) => _customShaderMap.GetValueOrDefault(guid);

    /// <summary>A custom shader. Null if it is unknown, does not support this machine's graphics API, or was made for an older renderer.</summary>
    public CustomShaderData? GetVerifiedCustomShaderData(string guid) =>
        GetCustomShaderData(guid) is { renderVersion: >= GameDataManager.RenderVersion } data &&
        data.graphicsDeviceTypes.Contains((int)SceneHost.Current.Service<RenderPipeline>().Device.Api) ? data : null;

    public async Task<Material?> AsyncLoadCustomShaderMaterial(string guid) =>
        GetVerifiedCustomShaderData(guid) is { } data ? await AsyncLoadCacheMaterial(data.MatABLoadUri) : null;

    public async Task<Material?> AsyncLoadCacheMaterial(string path)
    {
        if (_materialHandles.TryGetValue(path, out IAssetHandle<Material>? known))
            return known.Asset;
        if (await SimpleResourceManager.Instance.LoadAsyncWithHandle<Material>(path, new LoadOptions()) is not { } handle)
            return null;

        // Two callers may have requested the material at the same time; one handle is enough.
        if (!_materialHandles.TryAdd(path, handle))
            handle.Dispose();
        return _materialHandles[path].Asset;
    }

    public void Clear()
    {
        foreach (IAssetHandle<Material> handle in _materialHandles.Values)
            handle.Dispose();
        _materialHandles.Clear();
    }
}
