namespace Vantrel.Core;

// Steering along the path, after pure pursuit (Coulter, 1992): a PID controller turns the hull to a point ahead. Brakes for bends and the end.
public sealed partial class BotPathFollower
{
    /// <summary>The driver steers for a point ahead on the path; the higher the speed, the farther.</summary>
    private const float MinLookAhead = 4, MaxLookAhead = 15, LookAheadTimeHorizon = 0.6f, MinReducedLookAhead = 3;

    /// <summary>Beyond this distance from the path, in metres, the vehicle also steers back to it, with a weight up to the second value.</summary>
    private const float CrossTrackDeadZone = 0.5f, CrossTrackGain = 0.7f;

    /// <summary>Fraction of the top speed that is allowed in the sharpest turn, and just before the end of the path.</summary>
    private const float MinSpeedFraction = 0.3f;
    private const float BrakingDistance = 10;

    /// <summary>Expected deceleration in m/s², and the fraction of the nominal turn rate that a driver relies on.</summary>
    private const float Deceleration = 4, TurnRateShare = 0.85f;

    /// <summary>Bends are searched at this spacing in metres, and this many seconds ahead.</summary>
    private const float BendLookStep = 5, BendLookTime = 2;

    /// <summary>In m/s: a wanted speed below the first means stop and turn; an excess of the second means brake.</summary>
    private const float Crawl = 1, BrakingMargin = 1.5f;

    /// <summary>Extra throttle for each missing m/s, as on a climb. Below the minimum throttle the drive would brake.</summary>
    private const float ThrottleGain = 0.5f, MinThrottle = 0.15f;

    /// <summary>In degrees: within this tolerance of its facing, a hull need not turn.</summary>
    private const float HoldTolerance = 3;

    /// <summary>
    /// A path at more than this angle to the present or wanted facing, in degrees, may be driven backwards, with at
    /// most this throttle.
    /// </summary>
    private const float ReverseFacingAngle = 110, MaxReverseThrottle = 0.6f;

    /// <summary>PID gains: proportional, integral and derivative.</summary>
    private static readonly Vector3 SteerGains = new(1.5f, 0, 0.4f);

    private readonly PIDController _steerPid = new();

    /// <summary>Recent turning of the hull in degrees, positive to the right, and the side to which it is forced to turn back.</summary>
    private float _accumulatedTurn;
    private int _forcedTurnSign;

    private float TopSpeed => MathF.Max(_owner.CurEngineParam.maxSpeed / Conversions.KmhPerMetreASecond, 1);
    private float CurrentSpeed => MathF.Max(SignedSpeed, 0);
    private float SignedSpeed => Vector3.Dot(_owner.GetRigidbody()!.Velocity, Forward);

    /// <summary>Returns the direction in which to drive, and the speed in metres per second.</summary>
    private (Vector3 Direction, float Speed) FollowPath(Vector3 onPath)
    {
        float offPath = FlatDistance(CurrentPosition, onPath);
        float look = Math.Clamp(CurrentSpeed * LookAheadTimeHorizon + MinLookAhead, MinLookAhead, MaxLookAhead);
        float turn = SharpestTurn(look, isFading: false);
        if (turn > 15)
            look *= 1 - 0.6f * MathF.Min((turn - 15) / 75, 1);
        if (offPath > CrossTrackDeadZone)
            look *= Math.Clamp(1 - (offPath - CrossTrackDeadZone) / 15, 0, 1);
        look = MathF.Max(look, MinReducedLookAhead);

        Vector3 direction = FlatDirection(GetPointAhead(onPath, look) - CurrentPosition);
        if (offPath > CrossTrackDeadZone)
        {
            float back = CrossTrackGain * Math.Clamp((offPath - CrossTrackDeadZone) / 10, 0, 1);
            direction = FlatDirection(Vector3.Lerp(direction, FlatDirection(onPath - CurrentPosition), back));
        }

        float sharpness = Math.Clamp(SharpestTurn(look, isFading: true) / 90, 0, 1);
        float speed = 1 - (1 - MinSpeedFraction) * sharpness * sharpness;
        if (_remaining < BrakingDistance)
            speed = MathF.Min(speed, Math.Clamp(_remaining / BrakingDistance, MinSpeedFraction, 1));
        return (direction, MathF.Min(speed * TopSpeed, SafeSpeed(onPath)));
    }

    /// <summary>
    /// The highest speed at which the vehicle gets round the bends ahead (r = L / (2 sin α), v = ω r) and stops
    /// at the end. A hull turns at a fixed rate, so its circle grows with its speed: a vehicle that is too fast
    /// for a place drives round and round it.
    /// </summary>
    private float SafeSpeed(Vector3 onPath)
    {
        float turnRate = TurnRateShare * _owner.CurEngineParam.maxAngularVelocity * Turn.ToRadians;
        float safe = MathF.Sqrt(2 * Deceleration * _remaining);
        float farthest = MathF.Min(_remaining, BendLookStep + CurrentSpeed * BendLookTime);
        for (float ahead = 2 * BendLookStep; ahead <= farthest; ahead += BendLookStep)
        {
            Vector3 offset = VectorMath.Horizontal(GetPointAhead(onPath, ahead) - CurrentPosition);
            float angle = Math.Clamp(MathF.Abs(AngleTo(offset)), 1, 90);
            float radius = offset.Length() / (2 * MathF.Sin(angle * Turn.ToRadians));
            safe = MathF.Min(safe, radius * turnRate);
        }

        return MathF.Max(safe, 2 * Crawl);
    }

    private DrivingCommand Drive(Vector3 direction, float targetSpeed)
    {
        if (IsAfloat)
            return ComputeNavyCommand(direction, targetSpeed);

        float error = TurnTo(direction);

        // Steer less on a slope: a tank that turns hard there slides down.
        float slope = Math.Clamp(Turn.Between(Forward, VectorMath.Horizontal(Forward)) / 30, 0, 1);
        float steer = (1 - 0.5f * slope) * _steerPid.GetFactorFromPIDController(GameTime.Step, SteerGains, error) / 50;

        float turnDemand = Math.Clamp(MathF.Abs(error) / 80, 0, 1);
        float throttleFactor = MathF.Max((1 - turnDemand) * (1 - turnDemand), _owner.CurEngineParam.isWheelVehicle ? 0.25f : 0);
        float throttle = ThrottleFor(MathF.Min(targetSpeed, throttleFactor * TopSpeed));

        // Steering releases the brakes, and a wheeled vehicle that has to stop would roll on.
        return throttle == 0 && _owner.CurEngineParam.isWheelVehicle ? DrivingCommand.Stop : new DrivingCommand(throttle, Math.Clamp(steer, -1, 1));
    }

    private bool ShouldReverse(Vector3 direction) => !IsAfloat && (intent.allowReverse && Turn.Between(direction, Facing(direction)) > ReverseFacingAngle ||
        Turn.Between(direction, Forward) > ReverseFacingAngle && WouldSwingIntoWater(direction));

    /// <summary>Steers the stern along the path, to keep the front towards the enemy or to avoid a turn into water.</summary>
    private DrivingCommand ReverseAlongPath(Vector3 direction)
    {
        const float alignedEnough = 45;
        if (SignedSpeed < 0 && TryBrake(SignedSpeed, out DrivingCommand pullUp))
            return pullUp;

        // Stop first: while the vehicle still rolls forwards, it would turn the wrong way.
        if (SignedSpeed > Crawl)
            return new DrivingCommand(-1, 0);

        float error = AngleTo(-direction);
        if (MathF.Abs(error) > alignedEnough || IsBadGroundAt(-Forward * SternLook))
            return TurnInPlace(-direction);

        float steer = SteerAstern(_steerPid.GetFactorFromPIDController(GameTime.Step, SteerGains, error) / 50);
        return new DrivingCommand(-Math.Clamp(_remaining / BrakingDistance, MinSpeedFraction, MaxReverseThrottle), Math.Clamp(steer, -1, 1));
    }

    /// <summary>Steering input for driving backwards. It is reversed for tracks, wheels and rudders, but not for walkers and hovercraft.</summary>
    /// <param name="turn">The wanted turn of the nose; positive to the right.</param>
    private float SteerAstern(float turn) => _owner.vehicleComponents.vehicleController is TrackController or ShipController ? -turn : turn;

    private float ThrottleFor(float speed)
    {
        float missing = speed - CurrentSpeed;
        if (missing < -BrakingMargin)
            return -1;
        return speed < Crawl ? 0 : Math.Clamp(speed / TopSpeed + missing * ThrottleGain, MinThrottle, 1);
    }

    /// <summary>Turns towards a direction: on the spot, or by shunting if wheeled.</summary>
    private DrivingCommand TurnInPlace(Vector3 facing)
    {
        if (IsAfloat)
            return ComputeNavyCommand(facing, 0);

        float angle = TurnTo(facing);

        if (TryBrake(SignedSpeed, out DrivingCommand pullUp))
            return pullUp;

        // Steering releases the brakes, so the vehicle has to stop first.
        if (MathF.Abs(SignedSpeed) > Crawl + BrakingMargin || MathF.Abs(angle) < HoldTolerance)
            return DrivingCommand.Stop;

        float throttle = !_owner.CurEngineParam.isWheelVehicle ? 0 : MathF.Abs(angle) <= 90 ? 0.4f : -0.3f;
        return throttle != 0 && IsBadGroundAt(Forward * MathF.CopySign(SternLook, throttle)) ? DrivingCommand.Stop : new DrivingCommand(throttle, MathF.Sign(angle));
    }

    /// <summary>The wanted direction of the hull, or <paramref name="otherwise"/>.</summary>
    private Vector3 Facing(Vector3 otherwise)
    {
        const float tooClose = 1;
        return intent.facingTarget is { } target && FlatDistance(CurrentPosition, target) >= tooClose
            ? Vector3.Transform(FlatDirection(target - CurrentPosition), Turn.Euler(0, intent.facingOffsetDeg, 0))
            : otherwise;
    }

    /// <summary>Like <see cref="AngleTo"/>, but a U-turn soon after another one goes the opposite way. Otherwise the vehicle would circle.</summary>
    private float TurnTo(Vector3 direction)
    {
        const float aboutTurn = 125, nearlyRound = 250;
        float angle = AngleTo(direction);
        if (MathF.Abs(angle) < aboutTurn - 2 * HoldTolerance)
            _forcedTurnSign = 0;
        else if (_forcedTurnSign == 0 && MathF.Abs(angle) > aboutTurn && MathF.Abs(_accumulatedTurn + angle) > nearlyRound)
            _forcedTurnSign = -MathF.Sign(angle);
        return _forcedTurnSign == 0 ? angle : MathF.CopySign(angle, _forcedTurnSign);
    }

    private void TrackTurning(Quaternion rotation)
    {
        const float memorySeconds = 30;
        _accumulatedTurn = _accumulatedTurn * (1 - GameTime.Step / memorySeconds) + AngleTo(VectorMath.Horizontal(Vector3.Transform(Vector3.UnitZ, rotation)));
        _currentRotation = rotation;
    }

    /// <summary>The angle from the nose to a direction, in degrees; positive to the right.</summary>
    private float AngleTo(Vector3 direction) => Turn.Signed(VectorMath.Horizontal(Forward), direction, Vector3.UnitY);
}
