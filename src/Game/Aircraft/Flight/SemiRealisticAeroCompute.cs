namespace Vantrel.Core;

/// <summary>What the air does to an aeroplane of 8,000 kg, in newtons and newton metres. Offsets are along its nose.</summary>
public struct SemiAeroResult
{
    public float dynamicPressure;

    /// <summary>What to multiply the forces with for the real mass.</summary>
    public float massRatio;
    public float forwardDot;
    public float cl, cd;
    public float wingLift, wingDrag, wingAcOffsetFwd;
    public float hTailForce, vTailForce, tailOffsetFwd;
    public float rollMoment, rollDampingMoment;
    public bool isNearStall, isStall;
}

/// <summary>
/// An aeroplane as one wing and two tails. Each tail is weathervane, control and damper at once: it is pushed by the sum of the
/// angle of the flow, its deflection, and the angle that the aircraft's turning adds. The autopilot solves the same formulas backwards.
/// </summary>
public static class SemiRealisticAeroCompute
{
    public const float ReferenceMass = 8000;
    public const float AirDensity = 1.225f;
    public const float Gravity = 9.81f;

    /// <summary>The wing lifts this share of its span behind the centre of mass.</summary>
    public const float WingSetBack = 0.02f;

    /// <summary>Of the wing's area.</summary>
    private const float TailplaneShare = 0.15f, FinShare = 0.1f, AileronShare = 0.01f;

    public static float ComputeDynPressure(float speed) => AirDensity / 2 * speed * speed;

    /// <summary>The pressure on tails and ailerons.</summary>
    public static float ComputeCsDynPressure(SemiRealisticData semi, float speed) =>
        ComputeDynPressure(semi.controlSurfaceSpeedCapKmh > 0 ? MathF.Min(speed, semi.controlSurfaceSpeedCapKmh / Conversions.KmhPerMetreASecond) : speed);

    /// <summary>How much of the flow comes from ahead. Some always counts, or nothing would turn an aircraft that falls flat.</summary>
    public static float ComputeForwardDot(float aoaRad, float sideslipRad) => Math.Clamp(MathF.Cos(aoaRad) * MathF.Cos(sideslipRad), 0.2f, 1);

    public static float ComputeHTailForceScale(SemiRealisticData semi, float forwardDot) =>
        semi.wingArea * semi.liftCoefficient * semi.stabilityFactor * TailplaneShare * forwardDot;

    /// <summary>The angle at which the tailplane meets the air because the nose rises, in radians.</summary>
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
