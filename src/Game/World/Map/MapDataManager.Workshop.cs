namespace Vantrel.Core;

// Maps that players have built.
public sealed partial class MapDataManager
{
    private const string EmptySceneName = "Empty-Scene";

    private readonly Dictionary<string, DIYMapData> _persistentDiyMapList = [], _temporaryDiyMapList = [];
    private readonly List<DIYMapData> _packedDiyMaps = [];
    private bool _areDesignsListed;

    public bool IsDIYMap => currentMap is DIYMapData;

    /// <summary>
    /// Whether the list has every map that the player owns. Only then is a missing map really gone, and not just waiting for its
    /// package or for the repair of its file.
    /// </summary>
    public bool KnowsAllMaps => _areDesignsListed && !SceneHost.Current.Service<SaveLock>().HasSkippedFiles && !ModErrorMgr.Instance.HasRefusedFiles
        && AssetSys.Entry is { IsInitialized: true } content && content.Packages.Unresolved.Count == 0;

    /// <summary>Adds a map of the player's own, in place of one with the same name.</summary>
    [NotForLua]
    public void AddPersistentDIYMap(DIYMapUserDefined design) => _persistentDiyMapList[design.definedName] = Wrap(design);

    /// <summary>Adds a temporary map of the player's own, in place of another temporary one with the same name.</summary>
    [NotForLua]
    public void AddTemporaryDIYMap(DIYMapUserDefined design) => _temporaryDiyMapList[design.definedName] = Wrap(design);

    public void RemovePersistentDIYMap(string definedName) => _persistentDiyMapList.Remove(definedName);

    /// <summary>Offers a map that a package has brought.</summary>
    [NotForLua]
    public void AddPackedDIYMap(DIYMapData map) => _packedDiyMaps.Add(map);

    [NotForLua]
    public void RemovePackedDIYMap(DIYMapData map) => _packedDiyMaps.Remove(map);

    /// <summary>Removes the maps that were only added until the game ends.</summary>
    public void CleanAllTemporaryDIYap() => _temporaryDiyMapList.Clear();

    /// <summary>The scene in which players build maps, and into which their maps are loaded.</summary>
    public MapData? GetDIYEmptyScene() => GetMapData(EmptySceneName);

    /// <summary>Loads the scene for players' maps: light and sky, but nothing solid.</summary>
    [NotForLua]
    public async Task<bool> LoadDIYEmptySceneAsync(LoadMode sceneMode, Action<float>? onProgress = null)
    {
        if (GetDIYEmptyScene() is not { } empty || !await empty.AsyncLoadScene(sceneMode, onProgress))
            return false;

        await AddWeatherRigAsync();
        return true;
    }

    /// <summary>Adds weather to the loaded scene. Until the weather is active, its sun does not shine.</summary>
    internal static async Task AddWeatherRigAsync()
    {
        SceneObject? rig = await SimpleResourceManager.Instance.InstantiateSceneScopedAsync(DynamicWeatherManager.RigName);
        rig?.Get<WeatherRigBootstrap>()?.celestialLight?.Enabled = false;
    }

    /// <summary>
    /// Maps built by players: temporary ones first, then saved ones, then those of packages. A package may
    /// contain a map that the player has.
    /// </summary>
    private List<DIYMapData> GetDIYMaps()
    {
        List<DIYMapData> maps = [.. _temporaryDiyMapList.Values.Concat(_persistentDiyMapList.Values).DistinctBy(static map => map.GetMapName())
            .Concat(_packedDiyMaps).DistinctBy(static map => (map.Head.guid, map.Head.definedName))];
        foreach (IGrouping<string, DIYMapData> namesakes in maps.GroupBy(static map => map.GetMapName()))
        {
            bool isShared = namesakes.Skip(1).Any();
            foreach (DIYMapData map in namesakes)
                map.IsNameTaken = isShared;
        }

        return maps;
    }

    /// <summary>Follows changes in the player's saved designs.</summary>
    private void FollowDesigns()
    {
        UserDIYMapDataManager designs = UserDIYMapDataManager.Instance;
        designs.OnAddDIYUserDefined.AddListener(design => Offer(designs.FindSaved(design.definedName)!));
        designs.OnRemoveDIYUserDefined.AddListener(RemovePersistentDIYMap);
        AddSavedDesignsAsync(designs).Forget("Listing the player's maps");
    }

    private async Task AddSavedDesignsAsync(UserDIYMapDataManager designs)
    {
        await Frame.Until(() => designs.isThreadComplete, Object.Token);
        foreach (SavedMap map in designs.Saved)
            Offer(map);
        _areDesignsListed = true;
    }

    private void Offer(SavedMap map) => _persistentDiyMapList[map.Name] = new DIYMapData(map);

    /// <summary>Loads the picture of a player's map. A map without ground of its own has that of the landscape on which it is built.</summary>
    private async Task<CacheLease<UiSprite>?> LoadPictureOf(DIYMapData map)
    {
        DIYMapUserDefined? design = null;
        return await ThumbnailCacheManager.Instance.AcquireAsync(PictureKeyOf(map), () => (design = map.Read()) is null ? null : MapThumbnailRenderer.Draw(design))
            ?? (design is null ? null : await AsyncLoadMapSprite(MapThumbnailRenderer.FindLandscape(design)));
    }

    private static DIYMapData Wrap(DIYMapUserDefined design) => new() { Name = design.definedName, userDefined = design };
}
