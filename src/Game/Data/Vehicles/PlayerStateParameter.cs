using CustomAttributes;

namespace Vantrel.Core;

public enum EModuleCamFollowType { Default = 0, Turret = 1, CenterOfGravity = 2, AABBCenter = 3, CustomPoint = 4 }

/// <summary>How the sight measures the distance.</summary>
public enum ESightDistanceType { None = 1, Standard = 2, XRay = 3, Instant = 4, Custom = 99 }

/// <summary>Parameters of a vehicle apart from its controller and guns: hit points, class, cameras, vision, smoke.</summary>
public sealed class PlayerStateParameter
{
    public int Health = 1200;
    public bool isOverrideCameraDistance;
    public float overrideCameraDistance;
    public float overrideClassicCameraDistance;
    public bool isOverrideCameraHorizontalSmoothMoveMagnitude;
    public float overrideCameraHorizontalSmoothMoveMagnitude = 0.3f;
    public bool isOverrideModuleOrthographicSize;
    public float overrideModuleOrthographicSize = 5;

    /// <summary>What the module camera follows.</summary>
    public EModuleCamFollowType moduleCameraFollowType;
    public string customModuleCameraFollowPointPath = "";
    public bool isCustomSightPoint;
    [SceneNodeCreate("Sight")] public string customSightPointPath = "";
    public bool isCustomBinocularPoint;
    [SceneNodeCreate("Binocular")] public string customBinocularPointPath = "";
    public NationType nationType;
    public VehicleType vehicleType;

    /// <summary>Whether bots drive this vehicle like one of another class.</summary>
    public bool isOverrideBotVehicleTypeLogic;
    public VehicleType overrideBotTypeLogic;
    public int viewRange = 220;
    public bool isCustomExplodeParticle;

    /// <summary>Names of pooled effects.</summary>
    public string[] customExplodeParticles = [];

    /// <summary>Unused, but older files contain it: shells are sorted by their gun's order, or the player's.</summary>
    public bool ammunitionSortNameReversing;
    public bool hasThermalVision;
    public ThermalVisionProfile thermalVisionProfile = new();
    public ZoomProfileData? binocularZoomProfileData;
    public BinocularProfile binocularProfile = new();
    public VehicleFireCrossEffectData? overrideFireCrossData;
    public bool isOverrideSightDistanceType;
    public ESightDistanceType sightDistanceType = ESightDistanceType.None;
    public float customSightDistanceDuration = 2;
    public bool isAutoGunElevation;
    public bool isEnableSmoke = true;
    public SmokeProfile smokeProfile = new();
    public SmokeEmitProfile smokeEmitProfile = new();

    /// <summary>The vehicle's class for bots.</summary>
    public VehicleType botVehicleType => isOverrideBotVehicleTypeLogic ? overrideBotTypeLogic : vehicleType;
    public bool isCustomSightDistanceType => sightDistanceType == ESightDistanceType.Custom;
    public bool isCustomModuleCameraFollowType => moduleCameraFollowType == EModuleCamFollowType.CustomPoint;
}

/// <summary>A cloud of smoke.</summary>
public sealed class SmokeProfile
{
    /// <summary>Radius of a cloud at scale 1, in metres.</summary>
    public const float UnscaledRadius = 25;

    public float duration = 15;
    public float radius = 15;

    public float GetScale() => radius / UnscaledRadius;
}

public sealed class ThermalVisionProfile
{
    public bool isCustomize;

    /// <summary>As a fraction of the screen's resolution.</summary>
    public float resolution = 0.4f;
    public Color color = new(0.8f, 0.8f, 0.8f);
    public float noiseIntensity = 1;
}

public enum EBinocularType { Binocular = 0, Rectangle = 1 }

public sealed class BinocularProfile
{
    public EBinocularType binocularType;

    /// <summary>Whether the gun follows the binoculars.</summary>
    public bool isGunControllable;
}

/// <summary>The magnifications of a sight.</summary>
[StoredName("ZoomProfileData")]
[ObjectCreation(typeof(ZoomProfileData))]
public sealed class ZoomProfileData : ToolBarScriptableObject
{
    public LocalizedName zoomName = new();
    public float minRatio = 1.9f;
    public float maxRatio = 3.5f;

    /// <summary>Whether the value below replaces the vehicle's own.</summary>
    public bool isVisionOverride;
    public bool isThermalVision;
}

/// <summary>The smoke grenades of a vehicle.</summary>
public sealed class SmokeEmitProfile
{
    /// <summary>Number of times that the vehicle can throw grenades before a refill.</summary>
    public int size = 3;

    /// <summary>Seconds until the vehicle can throw grenades again.</summary>
    public float smokeInterval = 45;
    public float throwDistance = 12;

    /// <summary>Tubes that each throw one grenade at every use. Without tubes, a single grenade is thrown forwards.</summary>
    public List<SmokeLaunchTube> launchTubes = [];
}

public sealed class SmokeLaunchTube
{
    public float angle;
    public float distance = 12;
}
