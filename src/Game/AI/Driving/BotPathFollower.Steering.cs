namespace Vantrel.Core;

// How the vehicle keeps to its way.
public sealed partial class BotPathFollower
{
    /// <summary>The driver steers for a point on the way this far ahead, farther at speed.</summary>
    private const float MinLookAhead = 4, MaxLookAhead = 15, LookAheadTimeHorizon = 0.6f, ClosestLookAhead = 3;

    /// <summary>Off its way by more than the first, a vehicle steers back to it, up to this share.</summary>
    private const float CrossTrackDeadZone = 0.5f, CrossTrackGain = 0.7f;

    /// <summary>In the sharpest turn, and just before the end of the way.</summary>
    private const float MinSpeedFraction = 0.3f;
    private const float BrakingDistance = 10;

    /// <summary>In degrees: nearer than this to where it shall look, a hull need not turn.</summary>
    private const float HoldTolerance = 3;

    /// <summary>Proportional, integral and derivative.</summary>
    private static readonly Vector3 SteerGains = new(1.5f, 0, 0.4f);

    private readonly PIDController _steerPid = new();

    private float TopSpeed => MathF.Max(_owner.CurEngineParam.maxSpeed / 3.6f, 1);
    private float CurrentSpeed => MathF.Max(Vector3.Dot(_owner.GetRigidbody()!.Velocity, Forward), 0);

    /// <summary>Which way to drive, and how fast in metres per second.</summary>
    private (Vector3 Direction, float Speed) Pursue(Vector3 onPath)
    {
        float offPath = FlatDistance(CurrentPosition, onPath);
        float look = Math.Clamp(CurrentSpeed * LookAheadTimeHorizon + MinLookAhead, MinLookAhead, MaxLookAhead);
        float turn = SharpestTurn(look, isFading: false);
        if (turn > 15)
            look *= 1 - 0.6f * MathF.Min((turn - 15) / 75, 1);
        if (offPath > CrossTrackDeadZone)
            look *= Math.Clamp(1 - (offPath - CrossTrackDeadZone) / 15, 0, 1);
        look = MathF.Max(look, ClosestLookAhead);

        Vector3 direction = FlatDirection(LookAhead(onPath, look) - CurrentPosition);
        if (offPath > CrossTrackDeadZone)
        {
            float back = CrossTrackGain * Math.Clamp((offPath - CrossTrackDeadZone) / 10, 0, 1);
            direction = FlatDirection(Vector3.Lerp(direction, FlatDirection(onPath - CurrentPosition), back));
        }

        float sharpness = Math.Clamp(SharpestTurn(look, isFading: true) / 90, 0, 1);
        float speed = 1 - (1 - MinSpeedFraction) * sharpness * sharpness;
        if (_remaining < BrakingDistance)
            speed = MathF.Min(speed, Math.Clamp(_remaining / BrakingDistance, MinSpeedFraction, 1));
        return (direction, speed * TopSpeed);
    }

    private DrivingCommand Drive(Vector3 direction, float targetSpeed)
    {
        float speed = Math.Clamp(targetSpeed / TopSpeed, 0, 1);
        float error = AngleTo(direction);

        // Uphill a tank needs all its power, and turns badly.
        float slope = Math.Clamp(Turn.Between(Forward, Flat(Forward)) / 30, 0, 1);
        float steer = (1 - 0.5f * slope) * _steerPid.GetFactorFromPIDController(GameTime.Step, SteerGains, error) / 50;

        float aside = Math.Clamp(MathF.Abs(error) / 80, 0, 1);
        float throttle = speed * (1 - aside) * (1 - aside);
        if (slope > 0.05f)
            throttle = MathF.Max(throttle, speed * (0.8f + 0.2f * slope));
        if (_owner.CurEngineParam.isWheelVehicle)
            throttle = MathF.Max(throttle, speed * 0.25f);
        return new DrivingCommand(throttle, Math.Clamp(steer, -1, 1));
    }

    /// <summary>Wheeled vehicles cannot do that; they shunt.</summary>
    private DrivingCommand TurnInPlace(Vector3 facing)
    {
        float angle = AngleTo(facing);
        if (MathF.Abs(angle) < HoldTolerance)
            return DrivingCommand.Stop;

        float throttle = !_owner.CurEngineParam.isWheelVehicle ? 0 : MathF.Abs(angle) <= 90 ? 0.4f : -0.3f;
        return new DrivingCommand(throttle, MathF.Sign(angle));
    }

    /// <summary>Where the hull shall point, unless it shall follow its way.</summary>
    private Vector3 Facing(Vector3 otherwise)
    {
        const float tooClose = 1;
        return facingTarget is { } target && FlatDistance(CurrentPosition, target) >= tooClose ? FlatDirection(target - CurrentPosition) : otherwise;
    }

    /// <summary>In degrees; to the right it is positive.</summary>
    private float AngleTo(Vector3 direction) => Turn.Signed(Flat(Forward), direction, Vector3.UnitY);
}
