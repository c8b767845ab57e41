namespace Vantrel.Core;

/// <summary>
/// What the game keeps for its player: settings, presets, choices for single vehicles. The names and their order are those of
/// the profile file.
/// </summary>
[LuaApi(IsCopied = true)]
public sealed partial class CommonData
{
    public ClientAvatarInfo avatarInfo = new();
    public List<CameraConfigure> cameraHeightList_v3 = [];

    /// <summary>Vehicles that bots must not use. (Old profiles have their names, newer ones their load GUIDs.)</summary>
    public List<string> bpVehicleList = [];
    public List<BanPickSaveInfo> bpSaveInfoList = [];
    public List<GarageMapInfo> garageMapInfoList_v2 = [];
    public List<CommanderPreset> commanderPresets = [];

    /// <summary>The player's campaigns. Null until they are first needed; then they begin with the game's own.</summary>
    [NotForLua]
    [LeftOutIfNull]
    public List<HistoricalPreset>? historicalPresets;

    /// <summary>Unsaved campaigns: one for each map, the newest last.</summary>
    [NotForLua]
    public List<HistoricalPreset> historicalDrafts = [];
    public DynamicWeatherConfig dynamicWeatherConfig = new();
    public List<DynamicWeatherConfig> dynamicWeatherPresets = [];
    public List<AmmunitionConfigure> ammunitionConfigures = [];
    [NotForLua]
    public List<LocalCustomTexture> localCustomTextures = [];
    public List<string> pinnedVehicles = [];

    /// <summary>Whether choices for players' designs are stored under their GUIDs. Old profiles use names.</summary>
    [NotForLua]
    public bool areDesignsKnownByGuid;
    public List<SightOverrideConfigure> sightOverrideConfigures = [];
    public bool hasEnterTutorial;
    public string lastSaveSyncTime = "";
    public List<CustomProperty<float>> customNumberProperties = [];
    public List<CustomProperty<int>> customIntProperties = [];
    public List<CustomProperty<string>> customStringProperties = [];
    public List<CustomProperty<bool>> customBooleanProperties = [];
    public List<CustomProperty<string[]>> customStringArrayProperties = [];
    public ControlSetting controlSetting_v2 = new();
    public MiscSetting miscSetting_v2 = new();
    public SoundSetting soundSetting_v2 = new();
    public GameModeSetting gameModeSetting = new();
    public BaseGraphicSetting baseGraphicSetting_v2 = new();
    public RPNGraphicSetting rpnGraphicSetting_v2 = new();
    public List<ClientUserVehicleQueue> roomPresetQueues = [];
    public List<ClientUserVehicleQueue> warZoneQueues = [];
    public List<ClientUserVehicleQueue> vehicleCollections = [];
    public List<VehicleOverrideConfigure> vehicleOverrideConfigures = [];
    [NotForLua]
    public List<WorkshopSubscribeInfo> workshopSubscribeInfos = [];
}

/// <summary>How the player appears to others. All texts but the motto are GUIDs.</summary>
[LuaApi(IsCopied = true)]
public sealed class ClientAvatarInfo
{
    public string avatar = "";
    public int avatarSkinIndex;
    public string avatarFrame = "";
    public string avatarBackground = "";
    public string avatarTitle = "";
    public string motto = "";
    public string nationFlag = "";
}
