namespace Vantrel.Core;

/// <summary>The catalogue of maps, and the one that is loaded.</summary>
public sealed partial class MapDataManager : IManager<MapDataManager>
{
    internal const string DisabledMapsGroup = "map";
    private const string DisabledMapsKey = "disabledMaps";
    private const string GarageName = "garage", BattleRewardName = "BattleReward";

    private readonly List<MapData> _modMaps = [];
    private IAssetHandle<MapData>? _miniMapHandle;
    private MapData? _miniMapOwner;

    /// <summary>The map of the loaded scene. Set before the scene is loaded.</summary>
    public MapData? currentMap { get; set; }

    /// <summary>The map on which players see the result of a battle.</summary>
    public MapData? BattleRewardMapData =>
        GetMapDataByGuid(GameRoot.GlobalVariantConfig.builtInMapInfoConfig.battleRewardMapGuid) ?? GetMapData(BattleRewardName);

    /// <summary>Adds a map, unless there already is one with the same GUID.</summary>
    public void AddPersistentMapData(MapData mapData)
    {
        if (!_modMaps.Exists(known => known.GetGuid() == mapData.GetGuid()))
            _modMaps.Add(mapData);
    }

    /// <summary>Removes a map whose package or file is gone.</summary>
    public void RemovePersistentMapData(MapData mapData) => _modMaps.Remove(mapData);

    /// <summary>
    /// Every map, in a list of the caller's own. Maps built by players come last, so that a search for the garage by name never
    /// finds a player's map of that name.
    /// </summary>
    public List<MapData> GetMapList() => [.. _modMaps, .. GetDIYMaps()];

    /// <summary>The maps for a kind of game: the most demanding ones first, those for practice last. Bare scenes from files are not among them.</summary>
    public List<MapData> GetMapList(MapData.Mode gameMode) =>
    [
        .. GetMapList().Where(map => map is not RvlMapData && map.GetSupportModes().Contains(gameMode))
            .OrderBy(static map => map.isForPractice).ThenByDescending(static map => map.mapQuality).ThenBy(static map => map.GetDisplayName(), StringComparer.Ordinal)
    ];

    /// <summary>
    /// Finds a map by its GUID, or by what older saved data contains instead: for built maps of packages the name; for the
    /// player's own ones the name in another spelling, or the design's GUID.
    /// </summary>
    public MapData? GetMapDataByGuid(string guid)
    {
        List<MapData> maps = GetMapList();
        return maps.Find(map => map.GetGuid() == guid) ?? Find(guid.Equals)
            ?? (guid.Length == 0 ? null : Find(name => UserDIYMapDataManager.AreNamesakes(name, guid)) ?? maps.Find(map => map is DIYMapData built && built.Head.guid == guid));

        MapData? Find(Predicate<string> isMeant) => maps.Find(map => map is DIYMapData built && isMeant(built.Head.definedName));
    }

    /// <summary>
    /// The configurations whose map is available, in the order of forms: the most demanding first, then through the year,
    /// so that a new player begins in spring. Those for practice come last.
    /// </summary>
    public T[] WithMaps<T>(IEnumerable<T> configs) where T : Vantrel.Data.LuaGameConfig =>
    [
        .. from config in configs
           let map = GetMapDataByGuid(config.mapGuid)
           where map is not null
           orderby map.isForPractice, map.mapQuality descending, map.GetMapSeason()
           select config
    ];

    /// <summary>Whether a map that was not built by a player has this GUID.</summary>
    internal bool IsGuidTaken(string guid) => _modMaps.Exists(map => map.GetGuid() == guid);

    /// <summary>Whether a saved GUID stands for this map.</summary>
    internal bool Matches(string guid, MapData map) => guid == map.GetGuid() || GetMapDataByGuid(guid) == map;

    public MapData? GetMapData(string mapName) => GetMapList().Find(map => map.GetMapName().Equals(mapName, StringComparison.OrdinalIgnoreCase));

    /// <summary>A random map for a kind of game. Maps for practice, and those that the player has switched off, are chosen only if there are no others.</summary>
    public MapData? GetRandomEnabledMap(MapData.Mode gameMode)
    {
        List<MapData> maps = GetMapList(gameMode);
        List<MapData> enabled = maps.FindAll(map => !map.isForPractice && !IsMapDisabled(map));
        if (enabled.Count > 0)
            maps = enabled;
        return maps.Count == 0 ? null : Rand.Game.Pick(maps);
    }

    public bool IsMapDisabled(MapData mapData) => Array.Exists(GetDisabledMaps(), guid => Matches(guid, mapData));

    public void SetMapDisabled(MapData mapData, bool disabled)
    {
        List<string> maps = [.. GetDisabledMaps().Where(guid => !Matches(guid, mapData))];
        if (disabled)
            maps.Add(mapData.GetGuid());

        CommonDataManager.Instance.SetPropertyValue<string[]>(DisabledMapsGroup, DisabledMapsKey, [.. maps]);
        CommonDataManager.Instance.SaveStorage();
    }

    /// <summary>The map that the player has chosen for the garage, or any that can be one.</summary>
    public MapData? GetGarageMap()
    {
        CommonData.GarageMapInfo? chosen = CommonDataManager.Instance.GetGarageMapInfoList().Find(static info => info.isSelected);
        return (chosen is null ? null : GetMapDataByGuid(chosen.mapGuid)) ?? GetMapData(GarageName) ?? GetMapList(MapData.Mode.Garage).FirstOrDefault();
    }

    /// <summary>Moves the garage back to the game's own map. False if the player had chosen none.</summary>
    public bool ForgetGarageMap()
    {
        if (CommonDataManager.Instance.GetGarageMapInfoList().Find(static info => info.isSelected) is not { } chosen)
            return false;

        chosen.isSelected = false;
        return true;
    }

    /// <summary>Requests what the map needs from the renderer.</summary>
    public void SetMapQuality()
    {
        if (currentMap is not null)
            SceneDepth.Request(ESceneDepthReader.Map, currentMap.isDepth);
    }

    /// <summary>Display name of the loaded map.</summary>
    public string GetMapName() => currentMap?.GetDisplayName() ?? "";

    public IReadOnlyList<EMapSupportVehicleType> GetMapSupportVehicleTypes() => currentMap?.GetMapSupportVehicleTypes() ?? MapData.DefaultVehicles;

    /// <summary>Loads the minimap pictures of the map that is about to be loaded.</summary>
    public async Task AsyncAttachMiniMap(MapData mapData)
    {
        if (mapData.miniMapData is not null || mapData.SourceBundleName.Length == 0)
            return;

        IAssetHandle<MapData>? handle = await AssetSys.Scheduler!.LoadAssetAsync<MapData>(mapData.SourceBundleName,
            new LoadOptions { RetentionOverride = Retention.Immediate });
        if (handle?.Asset.miniMapData is not { } pictures)
        {
            handle?.Dispose();
            return;
        }

        AttachMiniMap(mapData, pictures);
        _miniMapHandle = handle;
    }

    /// <summary>Attaches the pictures to the map for as long as it is loaded.</summary>
    public void AttachMiniMap(MapData mapData, MiniMapData pictures)
    {
        DetachMiniMap();
        _miniMapOwner = mapData;
        mapData.miniMapData = pictures;
    }

    /// <summary>Detaches the pictures.</summary>
    public void DetachMiniMap()
    {
        if (_miniMapOwner is not null)
            _miniMapOwner.miniMapData = null;
        _miniMapOwner = null;
        _miniMapHandle?.Dispose();
        _miniMapHandle = null;
    }

    /// <summary>A small picture of the map for lists. The caller disposes of it; null if there is none.</summary>
    public async Task<CacheLease<UiSprite>?> AsyncLoadMapSprite(MapData? mapData)
    {
        if (mapData is DIYMapData built)
            return await LoadPictureOf(built);
        if (mapData is null || mapData.streamingThumbnail.assetGUID.Length == 0)
            return null;

        // The picture must not wait for background loading: the player is looking at its empty slot.
        return await ThumbnailCacheManager.Instance.AcquireAsync(PictureKeyOf(mapData), () => AssetSys.Scheduler!.LoadAssetAsync<Texture>(
            $"{mapData.GetGuid()}_thumbnail.sprite", new LoadOptions { RetentionOverride = Retention.Immediate, BypassFrameBudget = true }));
    }

    internal static string PictureKeyOf(MapData map) => $"map_{map.GetGuid()}";

    protected override void OnCreated()
    {
        base.OnCreated();
        foreach (MapData map in GameRoot.GlobalVariantConfig.builtInMapInfoConfig.GetMapList())
        {
            if (!GameDataManager.isIgnoreBuiltInMaps || map.GetSupportModes().Contains(MapData.Mode.Garage))
                AddPersistentMapData(map);
        }

        FollowDesigns();
    }

    private static string[] GetDisabledMaps() => CommonDataManager.Instance.GetPropertyValue<string[]>(DisabledMapsGroup, DisabledMapsKey, []);
}
