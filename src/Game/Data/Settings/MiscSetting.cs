/*
 * Gathers the options without a page of their own into one record of public fields, whose
 * initializers are the defaults. Most are plain data, but two steer code in this namespace:
 * GetLang turns langOption into the language to use, and DownloadSourceConfig reads downloadSource
 * to pick addresses. Profiles store enum members as numbers, so an existing member has to keep its
 * number. A field without an initializer starts at the member numbered 0, which for a toggle means
 * closed.
 */
namespace Vantrel.Core;

public enum EServerOption { SG = 0, HK = 1 }

public enum EServerEnvOption { ProdServer = 0, SandServer = 1 }

public enum ECameraControlOption { Classic = 0, DirectionIndicator = 1, SimplifiedDirectionIndicator = 2 }

public enum EViewLockType { ViewDirection = 0, GunDirection = 1 }

public enum EShakeCameraOnFireFilter { MainAndSecondaryWeapon = 0, MainWeaponOnly = 1 }

public enum ECrosshairOption { Circle = 0, Triangle = 1, Cross = 2 }

public enum EMuzzleFireOption { Default = 0, On = 1, Off = 2 }

public enum EZoomPointOption { Default = 0, PeriscopePoint = 1, BarrelPoint = 2 }

public enum EToggleGunTypeOption { PieMenu = 0, Sequential = 1 }

public enum ECrosshairDisplayMode { MainCrosshairOnly = 0, MainAndSecondaryCrosshair = 1, AllCrosshair = 2 }

public enum EReloadInfoOption { Off = 0, Caliber = 1, BulletName = 2 }

public enum EVehicleLight { closed = 0, player_only = 1, all_players = 2 }

public enum EHPThicknessOption { closed = 0, thin = 1, blod = 2 }

/// <summary>The display of a radar: direction and range as axes, or a map around the vehicle.</summary>
public enum ERadarDisplayType { BScope = 0, PPI = 1 }

public enum EReplayOption { replay_none = 0, replay_performance = 1, replay_quality = 2 }

public enum EGarageDefaultVehicleType { LastPicked = 0, Random = 1 }

public enum EVehicleBrowseType { Auto = 0, Simple = 1, Full = 2 }

/// <summary>
/// Both number and name matter to DownloadSourceConfig. The number is an index into the server
/// followed by its mirrors: 0 is the server, 1 the first mirror, 2 the second. With a single mirror
/// there are two places, so 2 is out of range and falls back to 0. The name completes the build
/// setting's key, as in "InstallerUrlDefault", so renaming a member requires renaming its key.
/// </summary>
public enum EDownloadSource { Default = 0, Cloudflare = 1, Tencent = 2 }

/// <summary>Language, cameras, what the battle shows and tells, and everything else that has no page of its own.</summary>
[LuaApi(IsCopied = true)]
public sealed partial class MiscSetting
{
    /// <summary>
    /// Read it through GetLang, which may overrule it: a supervised edition yields cn and a Sorrel
    /// one en, whatever is stored here. The value system_lang is resolved there from the display's
    /// locale.
    /// </summary>
    public ELangOption langOption;
    [NotForLua]
    public EServerOption serverType;
    [NotForLua]
    public EServerEnvOption envType;
    public EToggleOption commanderSystem = EToggleOption.opened;
    public EToggleOption commanderFriendship = EToggleOption.opened;
    public EToggleOption display3DCommander = EToggleOption.opened;
    public EToggleOption commanderCrewBuff = EToggleOption.opened;
    public EToggleOption enableGameOverlap = EToggleOption.opened;
    public EToggleOption isVehicleBlockCamera_v2;
    public ECameraControlOption dispersionModeCameraControlType;
    /// <summary>
    /// Starts at the direction indicator, whereas the dispersion mode's field above starts at
    /// Classic. Each mode keeps its own choice.
    /// </summary>
    public ECameraControlOption realisticModeCameraControlType = ECameraControlOption.DirectionIndicator;
    public EToggleOption isClassicCameraSmoothMove;
    public EToggleOption isDirectionalIndicatorCameraSmoothMove = EToggleOption.opened;
    public EViewLockType directionalViewLockType;
    /// <summary>
    /// The classic camera starts locked to the gun and the directional one to the view, so one
    /// default cannot serve both.
    /// </summary>
    public EViewLockType classicViewLockType = EViewLockType.GunDirection;
    public EToggleOption isIntroCameraEnabled = EToggleOption.opened;
    public EToggleOption shakeCameraOnFire = EToggleOption.opened;
    /// <summary>
    /// Zero lies within the range and survives Clamp, while a stored 3 becomes 2.
    /// </summary>
    [ValueRange(0, 2)] public float shakeCameraOnFireIntensity = 1;
    public EShakeCameraOnFireFilter shakeCameraOnFireFilter = EShakeCameraOnFireFilter.MainWeaponOnly;
    public EToggleOption shakeCameraOnHit = EToggleOption.opened;
    [ValueRange(0, 2)] public float shakeCameraOnHitIntensity = 1;
    public ECrosshairOption crosshairType;
    /// <summary>
    /// Default is a third state beside On and Off, so this cannot be reduced to a bool as ToBool
    /// does for a toggle.
    /// </summary>
    public EMuzzleFireOption zoomMuzzleFireType;
    public EZoomPointOption zoomPointType_v2;
    public EToggleGunTypeOption toggleGunType;
    public ECrosshairDisplayMode crosshairDisplayMode;
    public EReloadInfoOption reloadInfoType = EReloadInfoOption.BulletName;
    public EToggleOption reloadInfoDisplay;
    public EToggleOption isCamoMaskIgnoreSeason;
    public EToggleOption isWheelOnCamo;
    public EVehicleLight vehicleLight = EVehicleLight.player_only;
    public EToggleOption isAutoBlinker = EToggleOption.opened;
    public EToggleOption isShowName = EToggleOption.opened;
    public EHPThicknessOption hpThickness = EHPThicknessOption.blod;
    public EToggleOption isDamageIndicator = EToggleOption.opened;
    public EToggleOption isDamageScreenEffect = EToggleOption.opened;
    public EToggleOption isDeathReplay = EToggleOption.opened;
    /// <summary>
    /// The lower bound keeps the ratio above zero: a stored 0 becomes 0.1.
    /// </summary>
    [ValueRange(0.1f, 1)] public float deathReplaySpeedRatio = 0.2f;
    public EToggleOption isAutoSubstituteCrew_v2;
    public EToggleOption isModuleReplay = EToggleOption.opened;
    public EToggleOption isModuleDamagedDetails = EToggleOption.opened;
    public EToggleOption isHitPointHighlight = EToggleOption.opened;
    [ValueRange(0, 1)] public float hitBoxTransparency = 0.2f;
    public EToggleOption isSkipBattleResult;
    public EToggleOption isATGMIcon = EToggleOption.opened;
    public EToggleOption newBulletIcon = EToggleOption.opened;
    public string bulletIconDataGuid = "";
    public EToggleOption isMinimap = EToggleOption.opened;
    public EToggleOption isRotationIndicator = EToggleOption.opened;
    public ERadarDisplayType radarDisplayType;
    public EToggleOption autoRadarOnSpawn = EToggleOption.opened;
    public EToggleOption radarCycleTarget = EToggleOption.opened;
    public EToggleOption isDisplayDamagedModule;
    public EReplayOption replay_v2;
    [NotForLua]
    public EToggleOption httpProxyEnable;

    /// <summary>May contain a name and a password.</summary>
    [NotForLua, Hidden]
    public string httpProxyUrl = "";

    /// <summary>
    /// Closed unless the player opens it, since it has no initializer.
    /// </summary>
    [NotForLua]
    public EToggleOption mcpDebugServer;
    public EGarageDefaultVehicleType garageDefaultVehicleType;
    public EVehicleBrowseType vehicleBrowseType;
    public EToggleOption isAimOutline = EToggleOption.opened;
    /// <summary>
    /// DownloadSourceConfig reads this anew on each call, so a change counts from the next lookup
    /// without an apply step.
    /// </summary>
    [NotForLua]
    public EDownloadSource downloadSource;
    /// <summary>
    /// Clamp raises a stored 0 to 0.5, so a gizmo's scale does not vanish.
    /// </summary>
    [ValueRange(0.5f, 2)] public float gizmoScale = 1;
    [ValueRange(0.5f, 2)] public float gizmoHandleLength = 1;
    public EToggleOption isBattlePresetEnabled;
}
