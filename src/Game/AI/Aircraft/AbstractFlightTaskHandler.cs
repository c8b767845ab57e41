using static Vantrel.Core.FlightPathFollowerBase;

namespace Vantrel.Core;

public sealed class FighterPatrolTask : AbstractBotTask;

public sealed class FighterAirAttackTask : AbstractBotTask;

public sealed class HelicopterPatrolTask : AbstractBotTask;

public sealed class HelicopterAttackTask : AbstractBotTask;

/// <summary>Base of all tasks of a flying bot: path planning, triggers, and the predicted impact of bombs.</summary>
public abstract class AbstractFlightTaskHandler : AbstractBotTaskHandler
{
    /// <summary>Attack range of aircraft, as a multiple of the range of tanks.</summary>
    private const float RangeFactor = 5;

    /// <summary>
    /// Bombs are released when the predicted impact is within the first distance of the target, and at most the
    /// second one short of it, in metres: bombs dropped in a pull-up fly a little further.
    /// </summary>
    private const float BombRadius = 50, BombShortfall = 25;
    private const float DefaultGravity = 9.8f, GroundProbe = 500;

    /// <summary>Seconds by which the nose lags behind a moving point that the bot steers at.</summary>
    private const float SteeringLag = 0.4f;

    /// <summary>Angle between the first legs of a turn in degrees, their length in metres, and the distance within which no turn is planned.</summary>
    private const float PathMaxSegmentAngle = 30, PathStepDistance = 400, DirectDistance = 100;

    private Vector3? _bombTarget;

    protected FlightAutopilot autopilot { get; private set; } = null!;
    protected FlightPathFollowerBase pathFollower { get; private set; } = null!;
    protected FlightBotThinkData thinkData { get; private set; } = null!;

    /// <summary>In percent. It does not set the throttle.</summary>
    public virtual float DesiredThrottle => 90;

    protected static float AttackRange => RangeFactor * GameModeManager.Instance.GetGameMode()?.GetBotAttackRange() ?? 0;
    protected FlightInitSystem flightInit => thinkData.flightInitSystem;
    protected Vector3 Position => flightInit.GetPosition();
    protected Vector3 Forward => autopilot.planeTrans.Forward;
    protected float HeightAboveGround => Position.Y - GetTerrainHeight(Position);

    /// <summary>A gun that points where the nose does; null if the aircraft has none.</summary>
    protected FlightFireSystem? FixedGun => flightInit.flightComponents.fireSystems.Find(static weapon => weapon.fireData is { IsGun: true, isInRangeFire: false });

    /// <summary>A weapon with an unguided rocket left, or null.</summary>
    protected FlightFireSystem? LoadedRail => flightInit.flightComponents.fireSystems.Find(static weapon =>
        weapon.GetCurrentCapacity() > 0 && weapon.GetCurrentBulletFromChain().GetWarHead() == BulletWarHead.ROCKET);

    public void SetFlightContext(FlightAutopilot pilot, FlightPathFollowerBase follower, FlightBotThinkData data) => (autopilot, pathFollower, thinkData) = (pilot, follower, data);

    public virtual Vector3? GetDebugTargetPosition() => null;

    /// <summary>
    /// Releases bombs when they would hit. Called every physics step: tasks update only four times a second, too rarely for this and for
    /// aircraft that pass through the sights.
    /// </summary>
    public virtual void WatchSights()
    {
        if (_bombTarget is not { } target)
            return;

        Vector3 miss = VectorMath.Horizontal(PredictBombImpact(Position.Y - target.Y) - target);
        foreach (FlightFireSystem weapon in flightInit.flightComponents.fireSystems)
        {
            if (weapon.fireData.keyType == FlightFireData.KeyType.Bomb)
                weapon.isFirePressed.Set(miss.Length() < BombRadius && Vector3.Dot(miss, FlatHeading(Forward)) > -BombShortfall);
        }
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        _bombTarget = null;
        SetFlightContext(null!, null!, null!);
    }

    protected static bool IsAirborne(BaseInitSystem unit) => unit.VehicleInfo?.type == VehicleInfo.Type.Aviation;

    /// <summary>Whether the unit exists and is alive.</summary>
    protected static bool IsAlive([System.Diagnostics.CodeAnalysis.NotNullWhen(true)] BaseInitSystem? unit) => unit is { IsAlive: true };

    protected static Vector3 AimPointOf(BaseInitSystem unit) => unit.GetBotPoint()?.Position ?? unit.GetPosition();

    protected float DistanceTo(BaseInitSystem unit) => Vector3.Distance(Position, unit.GetPosition());

    protected bool IsAhead(Vector3 point, float degrees) => Turn.Between(Forward, point - Position) < degrees;

    protected void PlanToDestination(Vector3 destination, Vector3? arrival = null) => pathFollower.PlanPath(destination, Position, Forward, arrival);

    /// <summary>Plans a nearly straight path to a destination ahead or close by, or else a turn in a few legs. The height changes on the way.</summary>
    protected void PlanTurningPath(Vector3 destination)
    {
        Vector3 origin = Position, heading = FlatHeading(Forward), offset = VectorMath.Horizontal(destination - origin), corner = origin;
        float angle = Turn.Signed(heading, offset, Vector3.UnitY), whole = MathF.Abs(angle);
        if (offset.Length() < DirectDistance || whole <= PathMaxSegmentAngle)
        {
            pathFollower.FlyDirect(destination);
            return;
        }

        Span<Vector3> points = stackalloc Vector3[(int)MathF.Ceiling(whole / PathMaxSegmentAngle)];
        for (int leg = 1; leg < points.Length; leg++)
        {
            corner += Vector3.Transform(heading, Turn.About(Vector3.UnitY, MathF.CopySign(leg * PathMaxSegmentAngle, angle))) * PathStepDistance;
            points[leg - 1] = corner with { Y = float.Lerp(origin.Y, destination.Y, leg * PathMaxSegmentAngle / whole) };
        }

        points[^1] = destination;
        pathFollower.SetWaypoints(points, origin, clampTerrain: true);
    }

    /// <summary>Plans one lap of a circle, from the waypoint after the present position.</summary>
    /// <param name="center">Its height is the minimum altitude.</param>
    /// <param name="radius">In metres.</param>
    /// <param name="count">Number of waypoints.</param>
    /// <param name="clearance">Minimum height above the land.</param>
    /// <param name="sense">1 to the left, -1 to the right.</param>
    protected void PlanCircle(Vector3 center, float radius, int count, float clearance, float sense = 1)
    {
        float start = MathF.Atan2(Position.Z - center.Z, Position.X - center.X);
        Span<Vector3> points = stackalloc Vector3[count];
        for (int i = 0; i < count; i++)
        {
            Vector2 offset = DubinsPath.ToDirection(start + sense * (i + 1) * MathF.Tau / count) * radius;
            points[i] = AtLeast(center + new Vector3(offset.X, 0, offset.Y), clearance);
        }

        pathFollower.SetWaypoints(points, Position, clampTerrain: true);
    }

    /// <summary>
    /// The point to steer at so that a weapon bears on a unit: includes the lead, the drop of the shells,
    /// and the trim angle of the nose.
    /// </summary>
    protected Vector3 FiringCourse(FlightFireSystem? weapon, BaseInitSystem target, Vector3 point)
    {
        const float farAhead = 5000;
        if (weapon is null)
            return point;

        Vector3 drift = IsAirborne(target) ? (target.GetVelocity() - flightInit.GetVelocity()) * SteeringLag : Vector3.Zero;
        Vector3 line = VectorMath.NormalizeOrZero(LeadPoint(weapon, target, point) + drift - Position);
        return Position + Vector3.Transform(line, Turn.About(autopilot.planeTrans.Right, autopilot.TrimDegrees)) * farAhead;
    }

    protected Vector3 LeadPoint(FlightFireSystem weapon, BaseInitSystem target, Vector3 point)
    {
        BulletData shell = weapon.GetCurrentBulletFromChain();

        // A rocket is slow at first. Add the distance that the target covers in the time that the rocket loses until it has its full speed.
        if (shell is IRocketTpe rocket && rocket.GetAcceleration() > 0 && shell.velocity - flightInit.GetVelocity().Length() is > 0 and var lacking)
            point += target.GetVelocity() * (lacking * lacking / (2 * rocket.GetAcceleration() * shell.velocity));
        return InterceptSolver.AimPoint(Position, shell, point, target.GetVelocity());
    }

    protected void SetFireAll(bool fire)
    {
        _bombTarget = null;
        flightInit.flightComponents.SetFirePressed(fire, fire, fire);
    }

    /// <summary>Fires at a point on the ground. Bombs are released when they would hit it, wherever the nose points.</summary>
    protected void SetFireBZ(Vector3 targetPoint, bool guns, bool rockets)
    {
        _bombTarget = targetPoint;
        flightInit.flightComponents.SetFirePressed(guns, bombs: false, rockets, torpedoes: false);
        WatchSights();
    }

    protected Vector3 PredictBombImpact(float height)
    {
        Vector3 velocity = autopilot.planeRig.Velocity;
        float gravity = GetBombGravity(), square = velocity.Y * velocity.Y + 2 * gravity * height;
        if (height < 1 || square < 0 || gravity <= 0)
            return Position;

        float seconds = (velocity.Y + MathF.Sqrt(square)) / gravity;
        return Position + (velocity - Vector3.UnitY * (gravity * seconds / 2)) * seconds;
    }

    /// <summary>Height above the ground in metres; at most the length of the ray.</summary>
    protected float GetDistToGround() => Physics.Raycast(Position, -Vector3.UnitY, out RayHit hit, GroundProbe, TerrainMask) ? hit.Distance : GroundProbe;

    private float GetBombGravity()
    {
        foreach (FlightFireSystem weapon in flightInit.flightComponents.fireSystems)
        {
            if (weapon.fireData is { keyType: FlightFireData.KeyType.Bomb, bulletAssemble.bullets: [{ } bomb, ..] })
                return bomb.GetGravityDamper();
        }

        return DefaultGravity;
    }
}
