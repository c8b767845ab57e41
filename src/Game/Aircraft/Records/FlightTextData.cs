namespace Vantrel.Core;

/// <summary>All parameters of an aeroplane or helicopter. Each aircraft in the scene has its own copy.</summary>
[StoredName("FlightTextData")]
public sealed class FlightTextData : RecordAsset
{
    private const int DefaultCrossingDistance = 800;

    public string assetName = "";
    public string editorAssetGuid = "";
    public FlightCausalData causalData = new();

    /// <summary>In kilograms.</summary>
    public int mass = 3600;

    /// <summary>Drag of a helicopter's body. An aeroplane has the drag of its wings instead.</summary>
    public float drag = 0.0125f;
    public float angularDrag = 1;

    /// <summary>Speed in knots above which the aircraft is slowed down, even in a dive.</summary>
    public int maxKnot = 240;

    /// <summary>Top speed in level flight, in knots; 0 if it is <see cref="maxKnot"/>.</summary>
    public int levelKnot;

    /// <summary>Extension of the flaps in each setting, from 0 to 1, and its maximum change in a second.</summary>
    public float combatFlap = 0.4f;
    public float landingFlap = 1;
    public float takeOffFlap = 1;
    public float flapMoveSpeed = 0.5f;

    /// <summary>Groups of weapons, and turrets, in the order of the model's lists.</summary>
    public List<FlightFireData> flightFireDatas = [];
    public List<FlightTurretData> flightTurretDatas = [];

    /// <summary>Convergence distance of the aircraft's guns, unless the player has chosen another one.</summary>
    public int weaponCrossingDistance = DefaultCrossingDistance;

    /// <summary>Distance in metres ahead of the rails at which the sight for rockets, a circle, is drawn.</summary>
    public int rocketCricleDistance = 200;
    public bool requireRocketCircle;
    public int HP = 320;

    /// <summary>
    /// For spawning in the air: height above the spawn point, speed (the
    /// aircraft starts with four fifths of it), and animation state of the gear.
    /// </summary>
    public int defaultHeight = 300;
    public int defaultAirSpeed = 120;
    public string flyingAnimationName = "Flying";

    /// <summary>Distance of the camera behind the aircraft, in metres.</summary>
    public float maxCameraDistance = 15;

    /// <summary>In metres per second. If it is not above 0, there is no limit, and a helicopter cannot hover.</summary>
    public float climbRateLimit = -1;

    /// <summary>Selects the crew's voices, and sounds for guns without their own.</summary>
    public NationType nationType = NationType.US;
    public bool hasThermalVision;
    public ThermalVisionProfile thermalVisionProfile = new();
    public FlightModuleGuid flightModuleGuid = new();
    public InstanceLuaBehaviorConfig[] vehicleLuaBehaviors = [];
    public FlightRadarData radarData = new();

    /// <summary>Whether to override the height of the aircraft's module picture, and half of that height in metres.</summary>
    public bool isOverrideModuleOrthographicSize;
    public float overrideModuleOrthographicSize = 5;

    /// <summary>In level flight, in knots.</summary>
    public int TopKnots => levelKnot > 0 ? levelKnot : maxKnot;

    public int CrossingDistance => weaponCrossingDistance < 1 ? DefaultCrossingDistance : weaponCrossingDistance;

    /// <summary>The rounds of all the aircraft's weapons, belt by belt.</summary>
    public IEnumerable<BulletData> Bullets => flightFireDatas.SelectMany(static group => group.Bullets);
}

public sealed class FlightTurretData : ITurretParamProvider
{
    /// <summary>Paths of the turret's parts, for authoring tools. The game finds the parts through <see cref="FlightReferenceManager"/>.</summary>
    public string turretPath = "";
    public string gunPath = "";
    public string dymPath = "";

    /// <summary>Whether each part gets a parent node with the axes of the aircraft, since it is not modelled along them.</summary>
    public bool isWrapper = true;
    public TurretParameter parameter = new();

    public TurretParameter GetTurretParam() => parameter.Clone();
}
