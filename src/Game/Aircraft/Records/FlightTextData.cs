namespace Vantrel.Core;

/// <summary>All numbers of an aeroplane or helicopter. Each aircraft in the scene works on a copy of its own.</summary>
[StoredName("FlightTextData")]
public sealed class FlightTextData : RecordAsset
{
    private const int DefaultCrossingDistance = 800;

    public string assetName = "";
    public string editorAssetGuid = "";
    public FlightCausalData causalData = new();

    /// <summary>In kilograms.</summary>
    public int mass = 3600;

    /// <summary>Of the body of a helicopter. An aeroplane has the drag of its wings instead.</summary>
    public float drag = 0.0125f;
    public float angularDrag = 1;

    /// <summary>Faster than this it is braked, even in a dive.</summary>
    public int maxKnot = 240;

    /// <summary>What its engines reach in level flight; 0 if that is <see cref="maxKnot"/>.</summary>
    public int levelKnot;

    /// <summary>How far the flaps are out in each setting, 0 to 1, and how much of that they travel in a second.</summary>
    public float combatFlap = 0.4f;
    public float landingFlap = 1;
    public float takeOffFlap = 1;
    public float flapMoveSpeed = 0.5f;

    /// <summary>Groups of weapons, and turrets, in the order of the model's lists.</summary>
    public List<FlightFireData> flightFireDatas = [];
    public List<FlightTurretData> flightTurretDatas = [];

    /// <summary>Where the lines of fire cross, unless the player has chosen otherwise.</summary>
    public int weaponCrossingDistance = DefaultCrossingDistance;

    /// <summary>How far ahead the circle for rockets is drawn.</summary>
    public int rocketCricleDistance = 200;
    public bool requireRocketCircle;
    public int HP = 320;

    /// <summary>A start in the air is so far above the spawn point, at four fifths of this speed, with the gear in this state.</summary>
    public int defaultHeight = 300;
    public int defaultAirSpeed = 120;
    public string flyingAnimationName = "Flying";

    /// <summary>How far behind it the camera flies.</summary>
    public float maxCameraDistance = 15;

    /// <summary>In metres per second. Only above 0 does it limit anything, and only then can the aircraft hover.</summary>
    public float climbRateLimit = -1;

    /// <summary>Chooses the crew's voices, and sounds for guns without their own.</summary>
    public NationType nationType = NationType.US;
    public bool hasThermalVision;
    public ThermalVisionProfile thermalVisionProfile = new();
    public FlightModuleGuid flightModuleGuid = new();
    public InstanceLuaBehaviorConfig[] vehicleLuaBehaviors = [];
    public FlightRadarData radarData = new();

    /// <summary>Half the height of what the picture of its modules shows.</summary>
    public bool isOverrideModuleOrthographicSize;
    public float overrideModuleOrthographicSize = 5;

    /// <summary>In level flight, in knots.</summary>
    public int TopKnots => levelKnot > 0 ? levelKnot : maxKnot;

    public int CrossingDistance => weaponCrossingDistance < 1 ? DefaultCrossingDistance : weaponCrossingDistance;

    /// <summary>What all its weapons fire, belt after belt.</summary>
    public IEnumerable<BulletData> Bullets => flightFireDatas.SelectMany(static group => group.Bullets);
}

public sealed class FlightTurretData : ITurretParamProvider
{
    /// <summary>For authoring tools; the game finds the parts through <see cref="FlightReferenceManager"/>.</summary>
    public string turretPath = "";
    public string gunPath = "";
    public string dymPath = "";

    /// <summary>Its parts are not modelled along the axes of the aircraft, so each gets a pivot that is.</summary>
    public bool isWrapper = true;
    public TurretParameter parameter = new();

    public TurretParameter GetTurretParam() => parameter.Clone();
}
