namespace Vantrel.Core;

/// <summary>A level sets the single options; "custom" leaves them to the player.</summary>
public enum EGraphicLevel { low = 0, middle = 1, high = 2, ultra = 3, custom = 4 }

public enum EAndroidGraphicAPI { OpenGL = 0, PreferVulkan = 1, ForceVulkan = 2 }

public enum EAnisotropicOption { closed = 0, half = 1, full = 2 }

public enum EVsyncOption { fps_20 = 0, fps_30 = 1, fps_45 = 2, fps_60 = 3, fps_90 = 4, fps_120 = 5, fps_144 = 6, unlimited = 7, v_sync = 8 }

public enum ESuspensionOption { closed = 0, player_only = 1, all_players = 2 }

public enum EDynamicDustEffect { closed = 0, player_only = 1, all_players = 2 }

public enum EOceanOption { low = 0, middle = 1, high = 2, ultra = 3 }

/// <summary>Graphics: the overall level, and options for models, textures and effects.</summary>
[LuaApi(IsCopied = true)]
public sealed partial class BaseGraphicSetting
{
    /// <summary>The pack of effects that is used instead of the game's own.</summary>
    public string poolOverrideGuid = "";
    public EGraphicLevel graphicLevel = EGraphicLevel.middle;
    public EAndroidGraphicAPI androidAPI_v4;
    public ELevelMoreOption textureQuality = ELevelMoreOption.ultra;
    public EAnisotropicOption anisotropic = EAnisotropicOption.half;
    public ELevelMoreOption lod = ELevelMoreOption.high;
    public EVsyncOption vsync = EVsyncOption.fps_60;
    public ELevelMoreOption viewDistance = ELevelMoreOption.middle;
    public ELevelMoreMoreOption moduleStatus = ELevelMoreMoreOption.middle;
    public ELevelMoreMoreOption moduleDamageReplay = ELevelMoreMoreOption.middle;

    public ESuspensionOption susptionOption_v2 = ESuspensionOption.player_only;
    public EToggleOption isTrackMark = EToggleOption.opened;
    public EToggleOption isTrackEffect = EToggleOption.opened;
    public EToggleOption isKeepWreckage;
    public EToggleOption isDamageStick = EToggleOption.opened;
    public EToggleOption isBotCamouflage;
    public EDynamicDustEffect isDynamicDustEffect_v2 = EDynamicDustEffect.player_only;
    [ValueRange(0, 5)] public float dynamicDustSpeed = 1;
    [ValueRange(0, 1)] public float maxDynamicDustIntensity_v2 = 0.5f;
    public EToggleOption isDynamicOcclusion = EToggleOption.opened;
    public EToggleOption isTerrainDeform;
    public EToggleOption isSoftParticle = EToggleOption.opened;
    public ELevelOption vfxQuality = ELevelOption.middle;
    public ELevelOption vfxCollisionQuality = ELevelOption.middle;
    public EOceanOption oceanQuality_v3;

    /// <summary>Whether the preset graphics levels draw less because frames took too long for some time.</summary>
    [NotStored] public bool isAdaptiveDegraded;
}
