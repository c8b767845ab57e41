using static Vantrel.Core.SemiRealisticAeroCompute;

namespace Vantrel.Core;

/// <summary>
/// Flies towards a point, by stick and rudder. For aeroplanes, it uses feed-forward from the inverted flight
/// model or an integral trim, and limits the angle of attack.
/// </summary>
public sealed partial class FlightAutopilot
{
    /// <summary>Moment of inertia of an aeroplane for each kilogram. The elevator is computed for exactly this value.</summary>
    public const float InertiaPerMass = 10;

    /// <summary>In metres per second: speed at which the computed elevator begins to act, and additional speed up to its full effect.</summary>
    private const float MinAeroSpeed = 15, InstructorBlendRange = 10;

    /// <summary>Bandwidths (1/s) of the controllers for pitch rate and angle of attack.</summary>
    private const float RateBandwidth = 4, AoaProtectBandwidth = 4;
    private const float RollRateDamping = 0.2f;
    private const float MaxTrimOffsetDeg = 10;

    /// <summary>
    /// Maximum degrees between flight path and destination at which the integral trim is
    /// corrected, and its correction per second as a fraction of the error.
    /// </summary>
    private const float TrimLearningCone = 10, TrimLearningRate = 0.4f;

    /// <summary>
    /// With wing sections: angle of attack in degrees up to which the
    /// autopilot may pull fully, and the range over which the pull then fades.
    /// </summary>
    private const float FullPullAngle = 8, PullFadeRange = 5;

    /// <summary>Steepest slope on which an aeroplane returns to the height that it holds.</summary>
    private const float SteepestReturn = 0.2f;
    private const float HeliPitchRateDamping = 0.5f, HeliBankIntoTurn = 0.35f;

    /// <summary>
    /// In degrees. To turn to a point behind the aircraft, the autopilot first steers to the first bearing. Closer to the nose than the
    /// second angle, a point counts as ahead: its bearing is misleading because the nose points steeply up or down.
    /// </summary>
    private const float AsideOfBehind = 75, NearNose = 45;

    /// <summary>
    /// For turns on wing sections, as sines of the bank angle. The bank grows with the angle
    /// between nose and destination, up to a maximum. That maximum falls for each radian by
    /// which the flight path points below the destination, since a steep bank costs height.
    /// </summary>
    private const float BankPerEagerness = 2, MaxBankFactor = 0.8f, GentlestTurn = 0.3f, BankPerSink = 4;

    /// <summary>
    /// Between these bank angles, in degrees, the autopilot gradually
    /// begins to pull, so that the aircraft keeps its height in the turn.
    /// </summary>
    private const float GentleBank = 15, SteepBank = 45;

    private static readonly Vector3 PidYawGains = new(0.2f, 0, 0.1f), PidPitchGains = new(1, 0, 0.1f);

    public eFlightCausualType flightCausualType;

    /// <summary><see cref="FlightCausalData"/> explains these values.</summary>
    public float aggressiveTurnAngle;
    public float sensitivity;
    public float noseUpAngle = 1.5f;
    public float maxPitchRateDps;
    public float aoaLimitRatio;

    /// <summary>Whether to ignore the height of the destination. An aeroplane returns to <see cref="FlightSimulation.HeldHeight"/>.</summary>
    public bool isHovering;

    private readonly PIDController _yawPid = new(), _pitchPid = new();
    private readonly FlightSimulation _flightSim;

    /// <summary>Coefficients of the simple flight model; null if the aircraft does not use it.</summary>
    private readonly SemiRealisticData? _semiData;
    private float _learntTrimDeg;

    public FlightAutopilot(FlightSimulation flightSim)
    {
        FlightCausalData data = flightSim.textData.causalData;
        _flightSim = flightSim;
        _semiData = flightSim.IsSemiFighterAero ? data.semiRealisticData : null;
        planeRig = flightSim.planeRig;
        flightCausualType = data.flightCausualType;
        aggressiveTurnAngle = data.aggressiveTurnAngle;
        sensitivity = data.aimSensitive;
        maxPitchRateDps = data.instructorMaxPitchRate;
        aoaLimitRatio = data.instructorAoALimit;
    }

    public RigidBody planeRig { get; }
    public Transform planeTrans => planeRig.Transform;

    /// <summary>Degrees by which the autopilot currently holds the nose above its destination.</summary>
    public float TrimDegrees => GetTrimOffsetDeg(planeRig.Velocity.Length());

    private bool IsFighter => flightCausualType == eFlightCausualType.Fighter;

    private bool IsOnWingSections => IsFighter && _semiData is null;

    /// <summary>Sets the controls of the aircraft. Call once a step.</summary>
    public void FlyTowards(Vector3 flyTarget) => RunAutopilot(flyTarget, out _flightSim.yaw, out _flightSim.pitch, out _flightSim.roll);

    /// <summary>Computes the controls, each from -1 to 1. Call once a step.</summary>
    public void RunAutopilot(Vector3 flyTarget, out float yaw, out float pitch, out float roll)
    {
        Vector3 offset = flyTarget - planeTrans.Position;
        if (isHovering)
            offset.Y = IsFighter ? LimitSlope(_flightSim.HeldHeight - planeTrans.Position.Y, offset) : 0;
        if (IsFighter)
            offset = TurnBeforePitch(offset);

        // Wings need an angle of attack, so the nose has to point above the destination.
        Airflow flow = Airflow.Of(planeRig);
        if (IsOnWingSections)
            IntegrateTrim(offset, flow.Speed);
        Vector3 direction = VectorMath.NormalizeOrZero(Vector3.Transform(planeTrans.DirectionToLocal(offset), Turn.Euler(-GetTrimOffsetDeg(flow.Speed), 0, 0)));

        // Seen from an aircraft that is banked away from a point, the point lies too low. So compare the real climb angles.
        if (IsOnWingSections)
            direction.Y = MathF.Max(direction.Y, Climb(offset) - Climb(planeTrans.Forward));
        Vector3 error = direction * sensitivity;
        float wingRise = planeTrans.Right.Y;
        if (IsFighter)
        {
            yaw = Limit(error.X);
            pitch = ComputeFighterPitch(direction, flow);

            // If the nose points almost at the destination, the wings come level; otherwise the aircraft banks towards it.
            float eagerness = aggressiveTurnAngle > 0 ? MathF.Min(Turn.Between(offset, planeTrans.Forward) / aggressiveTurnAngle, 1) : 0;
            roll = IsOnWingSections ? wingRise + yaw * MathF.Min(BankPerEagerness * eagerness, SteepestBank(offset)) : float.Lerp(wingRise, yaw, eagerness);
        }
        else
        {
            yaw = Limit(_yawPid.GetFactorFromPIDController(Physics.FixedStep, PidYawGains, error.X));
            pitch = Limit(HeliPitchRateDamping * flow.PitchRate - Limit(_pitchPid.GetFactorFromPIDController(Physics.FixedStep, PidPitchGains, error.Y)));
            roll = wingRise + HeliBankIntoTurn * Limit(error.X);
        }

        roll = Limit(roll + RollRateDamping * flow.RollRate);
    }

    private float SteepestBank(Vector3 offset) => Math.Clamp(MaxBankFactor - BankPerSink * (Climb(offset) - Climb(planeRig.Velocity)), GentlestTurn, MaxBankFactor);

    /// <summary>
    /// To reach a point behind and below, the autopilot would push the nose down and dive. So it first turns towards the point at
    /// the current height. With the simple flight model, it pulls up to points behind and above, unless it holds a height.
    /// </summary>
    private Vector3 TurnBeforePitch(Vector3 offset)
    {
        float bearing = Turn.Signed(FlightPathFollowerBase.FlatHeading(planeTrans.Forward), VectorMath.Horizontal(offset), Vector3.UnitY);
        bool isPulledUpTo = !isHovering && _semiData is not null && Climb(offset) * Turn.ToDegrees > TrimDegrees;
        if (MathF.Abs(bearing) <= 90 || isPulledUpTo || Turn.Between(offset, planeTrans.Forward) < NearNose)
            return offset;

        return Vector3.Transform(offset with { Y = MathF.Max(offset.Y, 0) }, Turn.About(Vector3.UnitY, MathF.CopySign(AsideOfBehind, bearing) - bearing));
    }

    private static float Limit(float input) => Math.Clamp(input, -1, 1);

    private static float LimitSlope(float climb, Vector3 offset)
    {
        float steepest = SteepestReturn * VectorMath.Horizontal(offset).Length();
        return Math.Clamp(climb, -steepest, steepest);
    }

    /// <summary>Influence of the air: 0 at very low speed, 1 in flight.</summary>
    private static float GetAeroAuthority(float speed) => Math.Clamp((speed - MinAeroSpeed) / InstructorBlendRange, 0, 1);

    /// <summary>
    /// Integral trim, since no formula gives the trim of wing sections: raises
    /// or lowers the nose until the flight path leads to the destination.
    /// </summary>
    private void IntegrateTrim(Vector3 offset, float speed)
    {
        if (GetAeroAuthority(speed) < 1 || Turn.Between(offset, planeRig.Velocity) > TrimLearningCone)
            return;

        float miss = (Climb(offset) - Climb(planeRig.Velocity)) * Turn.ToDegrees;
        _learntTrimDeg = Math.Clamp(_learntTrimDeg + miss * TrimLearningRate * Physics.FixedStep, -noseUpAngle, MaxTrimOffsetDeg);
    }

    /// <summary>Angle above the horizon, in radians.</summary>
    private static float Climb(Vector3 direction) => Airflow.Asin(VectorMath.NormalizeOrZero(direction).Y);

    /// <summary>Degrees to hold the nose above the destination at this speed.</summary>
    private float GetTrimOffsetDeg(float speed)
    {
        if (_semiData is not { } semi || speed <= MinAeroSpeed)
            return noseUpAngle + _learntTrimDeg;

        float needed = Airflow.Asin(ReferenceMass * Gravity / (ComputeDynPressure(speed) * semi.liftCoefficient * semi.wingArea)) * Turn.ToDegrees;
        return float.Lerp(noseUpAngle, MathF.Max(noseUpAngle, MathF.Min(needed, MaxTrimOffsetDeg)), GetAeroAuthority(speed));
    }

    /// <param name="direction">Direction to the point in the space of the aircraft, corrected for the angle of attack.</param>
    private float ComputeFighterPitch(Vector3 direction, in Airflow flow)
    {
        float direct = -Limit(direction.Y * sensitivity);
        if (_semiData is not { } semi)
            return MathF.Max(direct, Limit(GetAeroAuthority(flow.Speed) * (flow.AngleOfAttack * Turn.ToDegrees - FullPullAngle) / PullFadeRange - 1));

        return TrySolveElevator(semi, ComputeTargetPitchRate(semi, direction, flow), flow, out float solved)
            ? float.Lerp(direct, solved, GetAeroAuthority(flow.Speed))
            : direct;
    }

    /// <summary>The wanted pitch rate in radians per second. It is limited so that the wing does not stall.</summary>
    private float ComputeTargetPitchRate(SemiRealisticData semi, Vector3 direction, in Airflow flow)
    {
        float error = direction.Z >= 0 ? Airflow.Asin(direction.Y) : direction.Y >= 0 ? MathF.PI / 2 : -MathF.PI / 2;
        float most = maxPitchRateDps * Turn.ToRadians;
        float rate = Math.Clamp(sensitivity * error, -most, most);

        float banked = Math.Clamp((flow.Bank * Turn.ToDegrees - GentleBank) / (SteepBank - GentleBank), 0, 1);
        rate += MathF.Sin(flow.Bank) * Gravity / MathF.Max(flow.Speed, 20) * banked;

        float limit = aoaLimitRatio * semi.StallAngleAt(_flightSim.FlapValue) * Turn.ToRadians;
        return MathF.Max(MathF.Min(rate, AoaProtectBandwidth * (limit - flow.AngleOfAttack)), AoaProtectBandwidth * (-limit - flow.AngleOfAttack));
    }

    /// <summary>
    /// Feed-forward: solves the flight model for the elevator that gives
    /// the pitch rate. False while the elevator has no effect.
    /// </summary>
    private bool TrySolveElevator(SemiRealisticData semi, float targetRate, in Airflow flow, out float pitch)
    {
        pitch = 0;
        float forwardDot = ComputeForwardDot(flow.AngleOfAttack, flow.Sideslip), massRatio = planeRig.Mass / ReferenceMass;
        float authority = massRatio * ComputeCsDynPressure(semi, flow.Speed) * ComputeHTailForceScale(semi, forwardDot) * semi.tailArm;
        if (authority < 1 || semi.controlAuthority == 0)
            return false;

        float lift = massRatio * ComputeDynPressure(flow.Speed) * semi.wingArea * ComputeCl(semi, flow.AngleOfAttack * Turn.ToDegrees, forwardDot, _flightSim.FlapValue);
        float moment = InertiaPerMass * planeRig.Mass * (RateBandwidth * (targetRate - flow.PitchRate) + planeRig.AngularDrag * flow.PitchRate) +
            WingSetBack * semi.wingSpan * lift;
        float deflection = Airflow.Asin(-moment / authority) - flow.AngleOfAttack - ComputePitchRateTerm(semi, flow.PitchRate, flow.Speed);
        pitch = Limit(deflection / (semi.controlAuthority * Turn.ToRadians));
        return true;
    }
}
