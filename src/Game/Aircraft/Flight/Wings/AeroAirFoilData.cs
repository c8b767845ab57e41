namespace Vantrel.Core;

/// <summary>
/// Airfoil of a wing, for every angle of attack: a linear lift curve up to the stall, a flat plate beyond it, and
/// a blend in between. After Khan and Nahon, "Real-time modeling of agile fixed-wing UAV aerodynamics", 2015.
/// </summary>
[StoredName("AeroAirFoilData")]
public sealed class AeroAirFoilData : RecordAsset
{
    private const float QuarterTurn = MathF.PI / 2;

    /// <summary>Per radian, for a wing of infinite span.</summary>
    public float liftSlope = 6.28f;

    /// <summary>In degrees.</summary>
    public float zeroLiftAoA;
    public float stallAngleHigh = 15;
    public float stallAngleLow = -15;
    public float skinFriction = 0.02f;

    /// <summary>Whether to use the aspect ratio of each panel instead of <see cref="aspectRatio"/>.</summary>
    public bool autoAspectRatio = true;
    public float aspectRatio = 6;

    /// <summary>Chord of the flap, as a fraction of the whole chord.</summary>
    public float flapFraction;

    /// <summary>Effectiveness of a flap, which falls with its deflection. Angles in this and the next three methods are in radians.</summary>
    public static float FlapEffectivenessCorrection(float flapAngle) => 0.8f - 0.4f * Share((MathF.Abs(flapAngle) * Turn.ToDegrees - 10) / 50);

    public static float LiftCoefficientMaxFraction(float flapFraction) => Share(1 - 0.5f * (flapFraction - 0.1f) / 0.3f);

    public static float TorqueProportionFromAngle(float effectiveAngle) => 0.25f - 0.175f * (1 - MathF.Abs(effectiveAngle) / QuarterTurn);

    public static float FrictionAt90Degrees(float flapAngle) => 1.98f - 0.0426f * flapAngle * flapAngle + 0.21f * flapAngle;

    /// <summary>Per radian, for a wing of finite span.</summary>
    public float GetCorrectedLiftSlope(float? panelRatio = null)
    {
        float ratio = panelRatio ?? aspectRatio;
        return ratio * liftSlope / (ratio + 2 * (ratio + 4) / (ratio + 2));
    }

    /// <summary>The coefficients of lift, drag and pitching moment, as X, Y and Z.</summary>
    /// <param name="angleOfAttackDeg">Positive when the air comes from below.</param>
    /// <param name="flapAngle">In radians.</param>
    /// <param name="panelRatio">In place of <see cref="aspectRatio"/>.</param>
    public Vector3 CalculateCoefficients(float angleOfAttackDeg, float flapAngle, float? panelRatio = null)
    {
        float theta = MathF.Acos(2 * Share(flapFraction) - 1);
        float flapShift = (1 - (theta - MathF.Sin(theta)) / MathF.PI) * FlapEffectivenessCorrection(flapAngle) * flapAngle;
        float stallShift = flapShift * (LiftCoefficientMaxFraction(flapFraction) - 1);
        var curve = new LiftCurve(panelRatio ?? aspectRatio, GetCorrectedLiftSlope(panelRatio), zeroLiftAoA * Turn.ToRadians - flapShift);
        float stallHigh = MathF.Max(stallAngleHigh, 0) * Turn.ToRadians + stallShift;
        float stallLow = MathF.Min(stallAngleLow, 0) * Turn.ToRadians + stallShift;

        float aoa = angleOfAttackDeg * Turn.ToRadians;
        if (aoa > stallLow && aoa < stallHigh)
            return CoefficientsAtLowAoA(aoa, curve);

        (float side, float stall) = aoa >= stallHigh ? (1, stallHigh) : (-1, stallLow);
        float band = side * float.Lerp(15, 5, Share((50 + side * flapAngle * Turn.ToDegrees) / 100)) * Turn.ToRadians;
        float stalled = (aoa - stall) / band;
        return stalled > 1
            ? CoefficientsAtStall(aoa, curve, stall, side, flapAngle)
            : Vector3.Lerp(CoefficientsAtLowAoA(stall, curve), CoefficientsAtStall(stall + band, curve, stall, side, flapAngle), stalled);
    }

    private static float Share(float value) => Math.Clamp(value, 0, 1);

    private Vector3 CoefficientsAtLowAoA(float aoa, LiftCurve curve)
    {
        float effective = aoa - curve.ZeroLift - curve.InducedAngle(aoa);
        (float sin, float cos) = MathF.SinCos(effective);
        float tangential = skinFriction * cos, normal = (curve.Lift(aoa) + sin * tangential) / cos;
        return new Vector3(curve.Lift(aoa), normal * sin + tangential * cos, -normal * TorqueProportionFromAngle(effective));
    }

    /// <param name="side">1 above the upper stall angle, -1 below the lower one.</param>
    private Vector3 CoefficientsAtStall(float aoa, LiftCurve curve, float stall, float side, float flapAngle)
    {
        // The effect of the downwash is greatest at the stall, and fades to 0 at an angle of attack of 90 degrees.
        float fade = Share((side * QuarterTurn - Math.Clamp(aoa, -QuarterTurn, QuarterTurn)) / (side * QuarterTurn - stall));
        float effective = aoa - curve.ZeroLift - fade * curve.InducedAngle(stall);
        (float sin, float cos) = MathF.SinCos(effective);
        float normal = FrictionAt90Degrees(flapAngle) * sin * (1 / (0.56f + 0.44f * MathF.Abs(sin)) - 0.41f * (1 - MathF.Exp(-17 / curve.AspectRatio)));
        float tangential = 0.5f * skinFriction * cos;
        return new Vector3(normal * cos - tangential * sin, normal * sin + tangential * cos, -normal * TorqueProportionFromAngle(effective));
    }

    private readonly record struct LiftCurve(float AspectRatio, float Slope, float ZeroLift)
    {
        public float Lift(float aoa) => Slope * (aoa - ZeroLift);
        public float InducedAngle(float aoa) => Lift(aoa) / (MathF.PI * AspectRatio);
    }
}
