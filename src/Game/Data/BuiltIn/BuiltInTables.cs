/*
 * Defines the common base of the built-in tables and those tables that are plain lists or arrays.
 * The getters hand out the field's own list, not a copy, so a change made by one caller reaches
 * all the others. Collections start empty rather than null, so a reader that runs before loading,
 * or after a failed load, can loop over them without a check.
 */
namespace Vantrel.Core;

/// <summary>A table of built-in content. Callers must not change it.</summary>
public abstract class BaseBuiltInConfig;

public sealed class BuiltInBuffConfig : BaseBuiltInConfig
{
    public List<EquipmentBuffData> equipmentBuffList = [];

    public List<EquipmentBuffData> GetEquipmentBuffList() => equipmentBuffList;
}

public sealed class BuiltInCamouflageConfig : BaseBuiltInConfig
{
    public List<CamouflageData> camouflageDataList = [];

    public List<CamouflageData> GetCamouflageDataList() => camouflageDataList;
}

public sealed class BuiltInCrewVoiceConfig : BaseBuiltInConfig
{
    public List<BaseCrewVoiceData> crewVoiceList = [];

    public List<BaseCrewVoiceData> GetCrewVoiceList() => crewVoiceList;
}

/// <summary>The marks that hits leave on armour.</summary>
public sealed class BuiltInDamageStickConfig : BaseBuiltInConfig
{
    /// <summary>
    /// Each array may be empty, so check its length before picking a mark by index.
    /// </summary>
    public Texture[] commonDamageSticks = [];
    public Texture[] notPenetrateSticks = [];
    public Texture[] ricochetDamageSticks = [];
}

public sealed class BuiltInGunMarkConfig : BaseBuiltInConfig
{
    public List<GunMarkData> gunMarkDataList = [];

    public List<GunMarkData> GetGunMarkDataList() => gunMarkDataList;
}

public sealed class BuiltInMaskTextureConfig : BaseBuiltInConfig
{
    public List<MaskTexture> maskTextureList = [];

    public List<MaskTexture> GetMaskTextureList() => maskTextureList;
}

public sealed class BuiltInTechTreeConfig : BaseBuiltInConfig
{
    public List<TechTreeData> techTreeList = [];

    public List<TechTreeData> GetTechTreeList() => techTreeList;
}

public sealed class BuiltInUserSightDataConfig : BaseBuiltInConfig
{
    public List<UserSightData> userSightList = [];

    public List<UserSightData> GetUserSightList() => userSightList;
}

/// <summary>
/// Hangs on GameVariantConfig, unlike the other tables here, so it can fail to load while those in
/// GameCoreConfig succeed.
/// </summary>
public sealed class BuiltInMapInfoConfig : BaseBuiltInConfig
{
    /// <summary>The map on which the player sees the rewards of a battle.</summary>
    public string battleRewardMapGuid = "";
    public List<MapData> mapList = [];

    public List<MapData> GetMapList() => mapList;
}
