namespace Vantrel.Core;

public enum eFlightCausualType { Fighter = 0, Helicopter = 1 }

/// <summary>Parameters of an aircraft's flight and of its autopilot.</summary>
public sealed class FlightCausalData
{
    /// <summary>All aeroplanes count as fighters.</summary>
    public eFlightCausualType flightCausualType;

    /// <summary>In degrees. The greater it is, the farther from the nose the aim has to be for a full bank.</summary>
    public float aggressiveTurnAngle = 15;
    public float aimSensitive = 5;

    /// <summary>Degrees by which the player's autopilot holds the nose above the aim. It adjusts this angle in flight.</summary>
    public float noseUpAngle = 1.5f;

    /// <summary>
    /// Limits of the autopilot in the simple flight model: pitch rate in degrees per second, and angle of attack as a fraction of the stall
    /// angle.
    /// </summary>
    public float instructorMaxPitchRate = 60;
    public float instructorAoALimit = 0.9f;

    /// <summary>In the simple flight model: maximum seconds from landing to a stop, with a low throttle.</summary>
    public float landingDuration = 10;

    /// <summary>Stored in files, but not used: the drag of flaps is <see cref="SemiRealisticData.flapDragBoost"/>.</summary>
    public float flapDrag = 0.75f;

    /// <summary>Additional distance in metres at which an aircraft with its gear down already counts as on the ground.</summary>
    public float landingGearExtraRadius = 0.75f;
    public SemiRealisticData semiRealisticData = new();

    public bool isFighter => flightCausualType == eFlightCausualType.Fighter;
}

/// <summary>Coefficients of the simple flight model. They are for an aeroplane of 8,000 kg; forces scale with its real mass.</summary>
public sealed class SemiRealisticData
{
    public float wingArea = 35;

    /// <summary>Slope of the lift curve at small angles of attack, per radian.</summary>
    public float liftCoefficient = 8;
    public float stallAngle = 18;

    /// <summary>How fast lift is lost beyond the stall.</summary>
    public float stallSharpness = 2;

    /// <summary>Zero-lift drag c_d0, and the factor k of the induced drag k c_l².</summary>
    public float cd0 = 0.02f;
    public float inducedDragK = 0.04f;

    /// <summary>Strength of tailplane and fin, and their distance behind the centre of mass in metres.</summary>
    public float stabilityFactor = 0.8f;
    public float verticalStabilityFactor = 0.8f;
    public float tailArm = 7;

    /// <summary>Degrees of elevator and rudder at full input.</summary>
    public float controlAuthority = 16;
    public float aileronEffectiveness = 12;
    public float wingSpan = 11;

    /// <summary>The fraction of the stall angle at which the warning begins.</summary>
    public float stallWarningRatio = 0.85f;

    /// <summary>The fraction of the aircraft's weight that the fuselage carries at a bank of 90 degrees.</summary>
    public float bodySideLift = 0.9f;

    /// <summary>Additional lift during the take-off run, as a fraction.</summary>
    public float groundEffectLiftBoost = 0.4f;

    /// <summary>Damping rate of sideways movement (1/s).</summary>
    public float velocityAlignment = 3;

    /// <summary>Speed above which the controls become no stronger; 0 for no limit.</summary>
    public float controlSurfaceSpeedCapKmh = 300;

    /// <summary>Added by fully extended flaps: a fraction of the lift, drag coefficient, and degrees of the stall angle.</summary>
    public float flapLiftBoost = 0.15f;
    public float flapDragBoost = 0.08f;
    public float flapStallAngleBoost = 4;
    public float pitchDamping = 1;
    public float yawDamping = 1;
    public float rollDamping = 0.4f;

    /// <summary>In degrees, with the flaps extended by this fraction.</summary>
    public float StallAngleAt(float flapValue) => stallAngle + flapStallAngleBoost * flapValue;
}
