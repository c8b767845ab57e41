using static Vantrel.Core.SemiRealisticAeroCompute;

namespace Vantrel.Core;

/// <summary>Turns a point to fly at into stick and rudder. Bots choose the point; the player aims at it with the mouse.</summary>
public sealed partial class FlightAutopilot
{
    /// <summary>An aeroplane's moment of inertia for each kilogram. The elevator is solved for exactly this.</summary>
    public const float InertiaPerMass = 10;

    /// <summary>From this speed on, and fully from so much more, the elevator is solved instead of guessed.</summary>
    private const float MinAeroSpeed = 15, InstructorBlendRange = 10;

    /// <summary>Per second: how fast the pitch rate is brought to what is wanted, and the angle of attack to its limit.</summary>
    private const float RateBandwidth = 4, AoaProtectBandwidth = 4;
    private const float RollRateDamping = 0.2f;
    private const float MaxTrimOffsetDeg = 10;

    /// <summary>Within so many degrees of the point a trim that cannot be computed is learnt, by this share of the miss a second.</summary>
    private const float TrimLearningCone = 10, TrimLearningRate = 0.4f;

    /// <summary>With wing sections it pulls as it likes up to this angle of attack, and not at all so many degrees beyond.</summary>
    private const float FullPullAngle = 8, PullFadeRange = 5;
    private const float HeliPitchRateDamping = 0.5f, HeliBankIntoTurn = 0.35f;

    /// <summary>So many degrees aside it steers while its point lies behind. One so near to the nose is beyond the vertical of a dive.</summary>
    private const float AsideOfBehind = 75, NearNose = 45;

    /// <summary>
    /// Sines of the bank in which an aircraft on wing sections turns: it grows with the angle to the point, and falls by so much for each radian by
    /// which the aircraft sinks below it. More would cost height.
    /// </summary>
    private const float BankPerEagerness = 2, MaxBankFactor = 0.8f, GentlestTurn = 0.3f, BankPerSink = 4;

    /// <summary>Between these banks, in degrees, it begins to pull by itself to keep its height.</summary>
    private const float GentleBank = 15, SteepBank = 45;

    private static readonly Vector3 PidYawGains = new(0.2f, 0, 0.1f), PidPitchGains = new(1, 0, 0.1f);

    public eFlightCausualType flightCausualType;

    /// <summary><see cref="FlightCausalData"/> explains these.</summary>
    public float aggressiveTurnAngle;
    public float sensitivity;
    public float noseUpAngle = 1.5f;
    public float maxPitchRateDps;
    public float aoaLimitRatio;

    /// <summary>It ignores how high the point is.</summary>
    public bool isHovering;

    private readonly PIDController _yawPid = new(), _pitchPid = new();
    private readonly FlightSimulation _flightSim;

    /// <summary>Null unless the aircraft flies by these coefficients.</summary>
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

    /// <summary>So far above its point it holds the nose now.</summary>
    public float TrimDegrees => GetTrimOffsetDeg(planeRig.Velocity.Length());

    private bool IsFighter => flightCausualType == eFlightCausualType.Fighter;

    private bool IsOnWingSections => IsFighter && _semiData is null;

    /// <summary>Once a step: sets the controls of the aircraft.</summary>
    public void FlyTowards(Vector3 flyTarget) => RunAutopilot(flyTarget, out _flightSim.yaw, out _flightSim.pitch, out _flightSim.roll);

    /// <summary>Once a step. Each of the three is between -1 and 1.</summary>
    public void RunAutopilot(Vector3 flyTarget, out float yaw, out float pitch, out float roll)
    {
        Vector3 offset = flyTarget - planeTrans.Position;
        if (isHovering)
            offset.Y = 0;
        if (IsFighter)
            offset = TurnBeforePitch(offset);

        // Wings carry only at an angle, so the nose has to point above where the aircraft is to go.
        Airflow flow = Airflow.Of(planeRig);
        if (IsOnWingSections)
            IntegrateTrim(offset, flow.Speed);
        Vector3 direction = VectorMath.NormalizeOrZero(Vector3.Transform(planeTrans.DirectionToLocal(offset), Turn.Euler(-GetTrimOffsetDeg(flow.Speed), 0, 0)));

        // To one that is banked away from it, a point on its level would seem to lie below.
        if (IsOnWingSections)
            direction.Y = MathF.Max(direction.Y, Climb(offset) - Climb(planeTrans.Forward));
        Vector3 error = direction * sensitivity;
        float wingRise = planeTrans.Right.Y;
        if (IsFighter)
        {
            yaw = Limit(error.X);
            pitch = ComputeFighterPitch(direction, flow);

            // Near the point the wings come level; farther off it banks towards it.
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
    /// At a point behind and below it would push its nose down and dive: it turns towards it first, on its level. A light one pulls up to what is
    /// behind and above.
    /// </summary>
    private Vector3 TurnBeforePitch(Vector3 offset)
    {
        float bearing = Turn.Signed(FlightPathFollowerBase.FlatHeading(planeTrans.Forward), VectorMath.Horizontal(offset), Vector3.UnitY);
        bool isPulledUpTo = _semiData is not null && Climb(offset) * Turn.ToDegrees > TrimDegrees;
        if (MathF.Abs(bearing) <= 90 || isPulledUpTo || Turn.Between(offset, planeTrans.Forward) < NearNose)
            return offset;

        return Vector3.Transform(offset with { Y = MathF.Max(offset.Y, 0) }, Turn.About(Vector3.UnitY, MathF.CopySign(AsideOfBehind, bearing) - bearing));
    }

    private static float Limit(float input) => Math.Clamp(input, -1, 1);

    /// <summary>0 while it is too slow for the air to matter, 1 in flight.</summary>
    private static float GetAeroAuthority(float speed) => Math.Clamp((speed - MinAeroSpeed) / InstructorBlendRange, 0, 1);

    /// <summary>No formula says what wing sections need: the nose is lifted for as long as the aircraft flies below the point.</summary>
    private void IntegrateTrim(Vector3 offset, float speed)
    {
        if (GetAeroAuthority(speed) < 1 || Turn.Between(offset, planeRig.Velocity) > TrimLearningCone)
            return;

        float miss = (Climb(offset) - Climb(planeRig.Velocity)) * Turn.ToDegrees;
        _learntTrimDeg = Math.Clamp(_learntTrimDeg + miss * TrimLearningRate * Physics.FixedStep, -noseUpAngle, MaxTrimOffsetDeg);
    }

    /// <summary>In radians above the horizon.</summary>
    private static float Climb(Vector3 direction) => Airflow.Asin(VectorMath.NormalizeOrZero(direction).Y);

    /// <summary>The angle of attack that carries the aircraft at this speed.</summary>
    private float GetTrimOffsetDeg(float speed)
    {
        if (_semiData is not { } semi || speed <= MinAeroSpeed)
            return noseUpAngle + _learntTrimDeg;

        float needed = Airflow.Asin(ReferenceMass * Gravity / (ComputeDynPressure(speed) * semi.liftCoefficient * semi.wingArea)) * Turn.ToDegrees;
        return float.Lerp(noseUpAngle, MathF.Max(noseUpAngle, MathF.Min(needed, MaxTrimOffsetDeg)), GetAeroAuthority(speed));
    }

    /// <param name="direction">To the point, in the frame of the aircraft.</param>
    private float ComputeFighterPitch(Vector3 direction, in Airflow flow)
    {
        float direct = -Limit(direction.Y * sensitivity);
        if (_semiData is not { } semi)
            return MathF.Max(direct, Limit(GetAeroAuthority(flow.Speed) * (flow.AngleOfAttack * Turn.ToDegrees - FullPullAngle) / PullFadeRange - 1));

        return TrySolveElevator(semi, ComputeTargetPitchRate(semi, direction, flow), flow, out float solved)
            ? float.Lerp(direct, solved, GetAeroAuthority(flow.Speed))
            : direct;
    }

    /// <summary>In radians per second: as fast as the point asks for, and never so fast that the wing stalls.</summary>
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

    /// <summary>The elevator that brings the pitch rate about. False while the tail has no air to work with.</summary>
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
