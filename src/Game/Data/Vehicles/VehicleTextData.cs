using CustomAttributes;

namespace Vantrel.Core;

public enum EMainZoomPointType { FirePoint = 0, GunnerPoint = 1, CustomPoint = 2 }

public enum ESubZoomPointType { FirePoint = 0, CustomPoint = 1 }

public enum EZoomObjectVisibilityType { Default = 0, ForceHidden = 1, ForceShown = 2 }

/// <summary>
/// The parameters of a ground vehicle, ship or mech. Guns, turrets and engines may be shared with other vehicles; the setters of this class
/// copy shared ones before they change them.
/// </summary>
[StoredName("VehicleTextData")]
public partial class VehicleTextData : RecordAsset, ITankFireParamProvider, ITurretParamProvider
{
    /// <summary>The record's name for authors.</summary>
    public string AssetName = "VehicleNameTextData";
    public string editorAssetGuid = "";
    public PlayerStateParameter PSParameter = new();
    public TankControllerParameter PTCParameter = new();
    public MechParameter MechParameter = new();
    public CarControllerParameter CarControllerParameter = new();
    public LuaVehicleControllerParameter LuaVehicleControllerParameter = new();
    public ShipControllerParameter ShipControllerParameter = new();
    public PassiveWaterInteractParameter PassiveWaterInteractParameter = new();

    /// <summary>The gunner's viewpoint.</summary>
    public EMainZoomPointType zoomPointType;
    [SceneNodeCreate("GunSight")] public string customZoomPointPath = "";
    public bool isZoomPointVerticalUnconnected;
    public List<SubZoomPointParameter> subZoomPointParameters = [];

    /// <summary>Whether the gunner sees his own vehicle.</summary>
    public EZoomObjectVisibilityType zoomObjectVisibilityType;
    public SharedGunData? sharedGunData;
    public TankFireParameter TFParameter = new();
    public bool isTurretWrapper = true;
    public SharedTurretData? sharedTurretData;
    public TurretParameter MTParameter = new();

    /// <summary>Additional turrets and guns, in two formats.</summary>
    public List<FireSystemData> MultiFireSystemData = [];
    public List<SimpleVehicleFireSystemParameter> simpleVehicleFireSystemParameters = [];
    public List<TankFireTransformParameter> tankFireTransformParameters = [];
    public bool isEngineSmokeHidden;
    public EngineSmokeParam[] engineSmokeParams = [];

    /// <summary>The points of the vehicle at which bots aim.</summary>
    public BotPointParam[] botPointParams = [];
    public InstanceLuaBehaviorConfig[] vehicleLuaBehaviors = [];
    public SerializableBuffCasterRef[] buffRefs = [];
    public VehicleSelfExplosionTextParameter[] vehicleSelfExplosionParams = [];
    public GroundAARadarData groundAARadarData = new();

    /// <summary>The vehicle's name in the encyclopedia from which its figures were taken.</summary>
    public string tanksGGName = "";
    public TankModuleGuid tankModuleGuid = new();

    /// <summary>The colour of the vehicle's paint in linear light, for attached objects. 0 if unknown.</summary>
    public Vector3 paint;

    /// <summary>The guns in this record, the main one first.</summary>
    public IEnumerable<ITankFireParamProvider> Guns => [this, .. MultiFireSystemData, .. simpleVehicleFireSystemParameters];

    public bool isCustomZoomPoint => zoomPointType == EMainZoomPointType.CustomPoint;

    /// <summary>Whether the record has the parameters of a ship, even if the vehicle is none.</summary>
    public bool isShipConfigured => ShipControllerParameter.isShip || ShipControllerParameter.isShipControllerEnabled;

    public EGroundControlType GetGroundType() => GroundTypeOf(MechParameter, LuaVehicleControllerParameter, ShipControllerParameter);

    public bool IsTrackController() => GetGroundType() == EGroundControlType.TrackController;

    /// <summary>In kilograms.</summary>
    public int GetMass() => GetGroundType() == EGroundControlType.Ship ? ShipControllerParameter.massInTon * 1000 : PTCParameter.Mass;

    public float GetDrag() =>
        GetGroundType() == EGroundControlType.Ship && ShipControllerParameter.isOverrideDrag ? ShipControllerParameter.overrideDrag : 0.1f;

    public float GetAngularDrag() => GetGroundType() switch
    {
        EGroundControlType.TrackController => 0.85f,
        EGroundControlType.Ship when ShipControllerParameter.isOverrideAngularDrag => ShipControllerParameter.overrideAngularDrag,
        _ => 2.5f
    };

    /// <summary>Finds the type of controller. A vehicle that is not a mech, a ship or controlled by a script has tracks or wheels.</summary>
    public static EGroundControlType GroundTypeOf(MechParameter mech, LuaVehicleControllerParameter script, ShipControllerParameter ship) =>
        mech.isMech ? EGroundControlType.MechController :
        script.isLua ? EGroundControlType.Lua :
        ship.isShip ? EGroundControlType.Ship :
        EGroundControlType.TrackController;

    /// <summary>The controls on a touch screen.</summary>
    public MobileControllerType GetControlType() =>
        GetGroundType() is EGroundControlType.TrackController or EGroundControlType.MechController or EGroundControlType.Ship
            ? CommonDataManager.Instance.GetControlSetting().ControlType
            : MobileControllerType.JoyStick;
}

/// <summary>The gunner's viewpoint for an additional gun.</summary>
public sealed class SubZoomPointParameter
{
    public string connectedGunGuid = "";
    public ESubZoomPointType zoomPointType;
    [SceneNodeCreate("SubGunSight")] public string customZoomPointPath = "";
}

public sealed class EngineSmokeParam
{
    [SceneNodePick] public string engineSmokePath = "";
}

public sealed class BotPointParam
{
    [SceneNodePick] public string botPointPath = "";
}

/// <summary>Identifies the guns and turrets of a vehicle, for its modules and attachments.</summary>
public sealed class TankModuleGuid
{
    public VehicleModuleGuid mainFireGunGuid = new();
    public VehicleModuleGuid mainTurretGuid = new();

    /// <summary>Guids of the additional guns and turrets, in the order of the vehicle's lists.</summary>
    public VehicleModuleGuid[] multiFireGunGuids = [];
    public VehicleModuleGuid[] multiFireTurretGuids = [];
    public VehicleModuleGuid[] simpleFireGunGuids = [];
    public VehicleModuleGuid[] simpleFireTurretGuids = [];
}

/// <summary>Identifies the guns and turrets of an aircraft, for its modules and attachments.</summary>
public sealed class FlightModuleGuid
{
    public VehicleModuleGuid[] gunGuids = [];
    public VehicleModuleGuid[] turretGuids = [];
}

public sealed class VehicleModuleGuid
{
    public string guid = "";
}
