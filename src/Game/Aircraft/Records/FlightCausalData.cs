namespace Vantrel.Core;

public enum eFlightCausualType { Fighter = 0, Helicopter = 1 }

/// <summary>How an aircraft flies, and how its autopilot handles it.</summary>
public sealed class FlightCausalData
{
    /// <summary>Every aeroplane counts as a fighter here.</summary>
    public eFlightCausualType flightCausualType;

    /// <summary>From so many degrees off its aim it banks into the turn as far as it can.</summary>
    public float aggressiveTurnAngle = 15;
    public float aimSensitive = 5;

    /// <summary>The player's autopilot aims at least so many degrees higher than it is told.</summary>
    public float noseUpAngle = 1.5f;

    /// <summary>The autopilot pulls no faster, in degrees per second, and no nearer to the stall than this share of its angle.</summary>
    public float instructorMaxPitchRate = 60;
    public float instructorAoALimit = 0.9f;

    /// <summary>Seconds in which it rolls to a stop with the throttle closed.</summary>
    public float landingDuration = 10;

    /// <summary>Files hold it; the drag of flaps is <see cref="SemiRealisticData.flapDragBoost"/>.</summary>
    public float flapDrag = 0.75f;

    /// <summary>With the gear down it counts as on the ground so much earlier.</summary>
    public float landingGearExtraRadius = 0.75f;
    public SemiRealisticData semiRealisticData = new();

    public bool isFighter => flightCausualType == eFlightCausualType.Fighter;
}

/// <summary>An aeroplane as a few coefficients. They hold for one of 8,000 kg; forces grow and shrink with its real mass.</summary>
public sealed class SemiRealisticData
{
    public float wingArea = 35;

    /// <summary>Times the sine of the angle of attack.</summary>
    public float liftCoefficient = 8;
    public float stallAngle = 18;

    /// <summary>How fast lift is lost beyond the stall.</summary>
    public float stallSharpness = 2;

    /// <summary>Drag without lift, and what the square of lift adds.</summary>
    public float cd0 = 0.02f;
    public float inducedDragK = 0.04f;

    /// <summary>How strong tailplane and fin are, 0 to 2, and how far behind the centre of mass.</summary>
    public float stabilityFactor = 0.8f;
    public float verticalStabilityFactor = 0.8f;
    public float tailArm = 7;

    /// <summary>Degrees of elevator and rudder at full input.</summary>
    public float controlAuthority = 16;
    public float aileronEffectiveness = 12;
    public float wingSpan = 11;

    /// <summary>The warning begins at this share of the stall angle.</summary>
    public float stallWarningRatio = 0.85f;

    /// <summary>The share of its weight that the fuselage carries when the wings stand upright.</summary>
    public float bodySideLift = 0.9f;

    /// <summary>More lift during the take-off run, as a share.</summary>
    public float groundEffectLiftBoost = 0.4f;

    /// <summary>How soon it stops sliding sideways, per second.</summary>
    public float velocityAlignment = 3;

    /// <summary>Above this speed its controls get no stronger; 0 for no limit.</summary>
    public float controlSurfaceSpeedCapKmh = 300;

    /// <summary>What full flaps add.</summary>
    public float flapLiftBoost = 0.15f;
    public float flapDragBoost = 0.08f;
    public float flapStallAngleBoost = 4;
    public float pitchDamping = 1;
    public float yawDamping = 1;
    public float rollDamping = 0.4f;

    /// <summary>In degrees, with the flaps so far out.</summary>
    public float StallAngleAt(float flapValue) => stallAngle + flapStallAngleBoost * flapValue;
}
