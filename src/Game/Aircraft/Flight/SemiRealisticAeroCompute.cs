namespace Vantrel.Core;

/// <summary>Aerodynamic forces on an aeroplane of 8,000 kg, in newtons and newton metres. Offsets are in metres along the nose.</summary>
public struct SemiAeroResult
{
    public float dynamicPressure;

    /// <summary>Factor that scales the forces to the aircraft's real mass.</summary>
    public float massRatio;
    public float forwardDot;
    public float cl, cd;
    public float wingLift, wingDrag, wingAcOffsetFwd;
    public float hTailForce, vTailForce, tailOffsetFwd;
    public float rollMoment, rollDampingMoment;
    public bool isNearStall, isStall;
}

/// <summary>
/// Simple flight model: one wing and two tails, with the drag polar c_d = c_d0 + k c_l². Each tail
/// stabilises, steers and damps: its force follows from the sum of the flow's angle, its deflection,
/// and the angle added by the aircraft's rotation. The autopilot solves the same formulas backwards.
/// </summary>
public static class SemiRealisticAeroCompute
{
    public const float ReferenceMass = 8000;
    public const float AirDensity = 1.225f;
    public const float Gravity = 9.81f;

    /// <summary>Distance from the centre of mass back to the wing's lift, as a fraction of the span.</summary>
    public const float WingSetBack = 0.02f;

    /// <summary>Areas of the tailplane, fin and ailerons, as fractions of the wing's area.</summary>
    private const float TailplaneShare = 0.15f, FinShare = 0.1f, AileronShare = 0.01f;

    public static float ComputeDynPressure(float speed) => AirDensity / 2 * speed * speed;

    /// <summary>Dynamic pressure on tails and ailerons.</summary>
    public static float ComputeCsDynPressure(SemiRealisticData semi, float speed) =>
        ComputeDynPressure(semi.controlSurfaceSpeedCapKmh > 0 ? MathF.Min(speed, semi.controlSurfaceSpeedCapKmh / Conversions.KmhPerMetreASecond) : speed);

    /// <summary>Fraction of the flow that comes from ahead. It is never 0, so that the tails can still turn an aircraft that falls flat.</summary>
    public static float ComputeForwardDot(float aoaRad, float sideslipRad) => Math.Clamp(MathF.Cos(aoaRad) * MathF.Cos(sideslipRad), 0.2f, 1);

    public static float ComputeHTailForceScale(SemiRealisticData semi, float forwardDot) =>
        semi.wingArea * semi.liftCoefficient * semi.stabilityFactor * TailplaneShare * forwardDot;

    /// <summary>The angle of the flow at the tailplane that is caused by the rising nose, in radians.</summary>
    public static float ComputePitchRateTerm(SemiRealisticData semi, float pitchRateRad, float speed) =>
        MathF.Atan2(semi.tailArm * pitchRateRad * semi.pitchDamping, MathF.Max(speed, 1));

    public static float ComputeCl(SemiRealisticData semi, float aoaDeg, float forwardDot, float flapValue)
    {
        float stall = semi.StallAngleAt(flapValue);
        float cl = semi.liftCoefficient * MathF.Sin(aoaDeg * Turn.ToRadians);
        if (MathF.Abs(aoaDeg) > stall)
            cl /= 1 + semi.stallSharpness * (MathF.Abs(aoaDeg) - stall) / stall;
        return cl * forwardDot * (1 + semi.flapLiftBoost * flapValue);
    }

    public static SemiAeroResult Compute(SemiRealisticData semi, float mass, in Airflow flow, float pitchInput, float yawInput, float rollInput, float flapValue)
    {
        float pressure = ComputeDynPressure(flow.Speed), controlPressure = ComputeCsDynPressure(semi, flow.Speed);
        float aoaDeg = flow.AngleOfAttack * Turn.ToDegrees, stall = semi.StallAngleAt(flapValue);
        float forwardDot = ComputeForwardDot(flow.AngleOfAttack, flow.Sideslip);
        float cl = ComputeCl(semi, aoaDeg, forwardDot, flapValue);
        float cd = semi.cd0 + semi.flapDragBoost * flapValue + semi.inducedDragK * cl * cl;

        float speed = MathF.Max(flow.Speed, 1), authority = semi.controlAuthority * Turn.ToRadians;
        float tailplaneAngle = flow.AngleOfAttack + authority * pitchInput + ComputePitchRateTerm(semi, flow.PitchRate, flow.Speed);
        float finAngle = flow.Sideslip + authority * yawInput - MathF.Atan2(semi.tailArm * flow.YawRate * semi.yawDamping, speed);
        float onWing = controlPressure * semi.wingArea;
        return new SemiAeroResult
        {
            dynamicPressure = pressure,
            massRatio = mass / ReferenceMass,
            forwardDot = forwardDot,
            cl = cl,
            cd = cd,
            wingLift = cl * semi.wingArea * pressure,
            wingDrag = cd * semi.wingArea * pressure,
            wingAcOffsetFwd = -WingSetBack * semi.wingSpan,
            hTailForce = controlPressure * MathF.Sin(tailplaneAngle) * ComputeHTailForceScale(semi, forwardDot),
            vTailForce = onWing * forwardDot * semi.verticalStabilityFactor * semi.liftCoefficient * FinShare * MathF.Sin(finAngle),
            tailOffsetFwd = -semi.tailArm,
            rollMoment = -AileronShare * forwardDot * semi.wingSpan * onWing * semi.aileronEffectiveness * rollInput,
            rollDampingMoment = semi.wingSpan * semi.wingSpan * onWing * semi.rollDamping * -flow.RollRate / (2 * speed),
            isNearStall = MathF.Abs(aoaDeg) > stall * semi.stallWarningRatio,
            isStall = MathF.Abs(aoaDeg) > stall
        };
    }
}
