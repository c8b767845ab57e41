/*
 * Hands out the player's profile record and changes parts of it. The getters read from the record
 * that _file holds at the moment of the call and return its own objects, so a change made through
 * them is at once visible to other callers. The setters write into the same record and then call
 * SaveStorage themselves. Equipment and camouflage are not in this record; those two calls go on
 * to AchievementManager.
 */
using Vantrel.Core.GameMode.Campaign;

namespace Vantrel.Core;

// Access to the profile. Lists and records are not copies: if you change one, save it.
public sealed partial class CommonDataManager
{
    private const int MaxMottoLength = 20;

    public CommonData GetCommonData() => _file.Record;

    public BaseGraphicSetting GetBaseGraphic() => _file.Record.baseGraphicSetting_v2;
    public RPNGraphicSetting GetRPNGraphic() => _file.Record.rpnGraphicSetting_v2;
    public SoundSetting GetSoundSetting() => _file.Record.soundSetting_v2;
    public ControlSetting GetControlSetting() => _file.Record.controlSetting_v2;
    public GameModeSetting GetGameModeSetting() => _file.Record.gameModeSetting;
    public MiscSetting GetMiscSetting() => _file.Record.miscSetting_v2;

    public List<CommonData.CameraConfigure> GetCameraConfigure() => _file.Record.cameraHeightList_v3;
    public List<string> GetBPVehicleList() => _file.Record.bpVehicleList;
    public List<CommonData.BanPickSaveInfo> GetBpSaveInfoList() => _file.Record.bpSaveInfoList;
    public List<string> GetPinnedVehicles() => _file.Record.pinnedVehicles;
    public List<CommonData.CommanderPreset> GetCommanderPresets() => _file.Record.commanderPresets;

    /// <summary>The player's campaigns: initially the game's own, in his language. He can delete these for good.</summary>
    [NotForLua]
    public List<CommonData.HistoricalPreset> GetHistoricalPresets()
    {
        // Only null loads the examples, and the result is kept in the record. A list that the
        // player has emptied is not null, so deleted examples do not return. Nothing is saved
        // here: the loaded list reaches the file with the next save.
        List<CommonData.HistoricalPreset> presets = _file.Record.historicalPresets ??= ExampleCampaigns.Load();
        // Runs at each call and works on the stored presets themselves, not on copies.
        presets.ForEach(ExampleCampaigns.Translate);
        return presets;
    }

    /// <summary>Unsaved campaigns, one for each map.</summary>
    [NotForLua]
    public List<CommonData.HistoricalPreset> GetHistoricalDrafts()
    {
        // Drafts start as an empty list instead of null, so there is nothing to load first.
        _file.Record.historicalDrafts.ForEach(ExampleCampaigns.Translate);
        return _file.Record.historicalDrafts;
    }

    public DynamicWeatherConfig GetDynamicWeatherConfig() => _file.Record.dynamicWeatherConfig;
    public List<DynamicWeatherConfig> GetDynamicWeatherPresets() => _file.Record.dynamicWeatherPresets;
    public List<CommonData.AmmunitionConfigure> GetAmmunitions() => _file.Record.ammunitionConfigures;
    [NotForLua]
    public List<CommonData.LocalCustomTexture> GetLocalCustomTextures() => _file.Record.localCustomTextures;
    public List<ClientUserVehicleQueue> GetVehicleCollections() => _file.Record.vehicleCollections;
    public ClientAvatarInfo GetAvatarInfo() => _file.Record.avatarInfo;
    public bool GetEnterTutorial() => _file.Record.hasEnterTutorial;

    // These records are stored with the player's progress, but scripts expect the methods in this class.
    public List<EquipmentStorageData> GetEquipmentStorageDataList() => AchievementManager.Instance.GetEquipmentStorageDataList();
    public VehicleCamoData GetVehicleCamoData(string vehicleName) => AchievementManager.Instance.GetVehicleCamoData(vehicleName);

    [AsksPlayer("Progress")]
    public void SetEnterTutorial()
    {
        _file.Record.hasEnterTutorial = true;
        SaveStorage();
    }

    [AsksPlayer("Avatar")]
    public void SetAvatar(string avatarGuid, int skinIndex)
    {
        // Avatar and skin index belong together: both are set before the single save, so the file
        // never pairs a new avatar with the old index.
        _file.Record.avatarInfo.avatar = avatarGuid;
        _file.Record.avatarInfo.avatarSkinIndex = skinIndex;
        SaveStorage();
    }

    [AsksPlayer("Title")]
    public void SetAvatarTitle(string titleGuid)
    {
        _file.Record.avatarInfo.avatarTitle = titleGuid;
        SaveStorage();
    }

    /// <summary>Keeps the first 20 characters.</summary>
    [AsksPlayer("Motto")]
    public void SetAvatarMotto(string motto)
    {
        // Length counts UTF-16 units, so many emoji take two. A motto of exactly 20 stays whole;
        // one of 25 keeps indices 0 to 19.
        _file.Record.avatarInfo.motto = motto.Length > MaxMottoLength ? motto[..MaxMottoLength] : motto;
        SaveStorage();
    }

    [AsksPlayer("Flag")]
    public void SetFlag(string flagGuid)
    {
        _file.Record.avatarInfo.nationFlag = flagGuid;
        SaveStorage();
    }
}
