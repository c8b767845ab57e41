using static Vantrel.Core.FlightPathFollowerBase;

namespace Vantrel.Core;

/// <summary>Patrol of a flying bot without a target: it flies to a point, circles there for a while, and moves on.</summary>
public abstract class AbstractFlightPatrolHandler(AbstractFlightPatrolHandler.PatrolSettings beat) : AbstractFlightTaskHandler
{
    private Phase _phase;
    private Vector3 _orbitCenter;
    private float _orbitDir, _orbitTimer;

    /// <param name="Kind">Name of the patrol, for developers.</param>
    /// <param name="MinHeight">Minimum height above the land.</param>
    /// <param name="OrbitRadius">Radius of its circles.</param>
    /// <param name="PatrolRange">Maximum random offset of the circles' centre.</param>
    /// <param name="ArrivalDistance">Distance from the centre at which circling begins.</param>
    /// <param name="OrbitDuration">In seconds.</param>
    /// <param name="CirclePoints">Waypoints of a lap.</param>
    public sealed record PatrolSettings(string Kind, float MinHeight, float OrbitRadius, float PatrolRange, float ArrivalDistance, float OrbitDuration, int CirclePoints);

    private enum Phase { Approach, Orbit }

    public override float GetTaskWeight() => 0.1f;

    public override string GetDebugLabel() => $"Patrol [{beat.Kind}/{_phase}] → {Vector3.Distance(Position, pathFollower.destination):F0}m";

    public override void Enter() => PickNewCenter();

    public override void Update(float deltaTime)
    {
        if (_phase == Phase.Approach)
        {
            if (VectorMath.Horizontal(Position - _orbitCenter).Length() >= beat.ArrivalDistance)
                return;
            (_phase, _orbitTimer, _orbitDir) = (Phase.Orbit, 0, ChooseOrbitSide(Position - _orbitCenter));
            GenerateOrbitWaypoints();
            return;
        }

        _orbitTimer += deltaTime;
        if (_orbitTimer >= beat.OrbitDuration)
            PickNewCenter();
        else if (!pathFollower.HasWaypointsLeft)
            GenerateOrbitWaypoints();
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        (_phase, _orbitCenter, _orbitDir, _orbitTimer) = (Phase.Approach, Vector3.Zero, 0, 0);
    }

    protected abstract Vector3 PickZone();

    protected abstract void PlanApproach(Vector3 center);

    /// <returns>1 to circle to the left, -1 to the right.</returns>
    protected virtual float ChooseOrbitSide(Vector3 fromCenter) => 1;

    private void PickNewCenter()
    {
        Vector3 zone = FindTargetToHunt() ?? PickZone();
        Vector2 offset = Rand.Game.InCircle() * beat.PatrolRange;
        (_phase, _orbitCenter) = (Phase.Approach, AtLeast(zone + new Vector3(offset.X, 0, offset.Y), beat.MinHeight));
        PlanApproach(_orbitCenter);
    }

    /// <summary>The nearest enemy at any distance, in modes whose patrols hunt: with a limit, the last two aircraft might never meet.</summary>
    private Vector3? FindTargetToHunt() => BaseGameMode.botTaskParameter.IsStraightToTarget ? flightInit.GetLivingEnemies().MinBy(DistanceTo)?.GetPosition() : null;

    private void GenerateOrbitWaypoints() => PlanCircle(_orbitCenter, beat.OrbitRadius, beat.CirclePoints, beat.MinHeight, _orbitDir);
}

/// <summary>Patrol of an aeroplane: it prefers the zone most nearly ahead, and circles in the direction in which it arrives.</summary>
public sealed class FighterPatrolHandler() : AbstractFlightPatrolHandler(Wide)
{
    private static readonly PatrolSettings Wide = new("Fighter", MinHeight: 800, OrbitRadius: 1500, PatrolRange: 2000, ArrivalDistance: 500, OrbitDuration: 20, CirclePoints: 12);

    public override Type GetHandlerTaskType() => typeof(FighterPatrolTask);

    protected override Vector3 PickZone()
    {
        Vector3 heading = FlatHeading(Forward);
        IEnumerable<Vector3> places = PointManager.Instance.GetPatrolZones(ESpaceType.InAir) is { Length: > 0 } zones
            ? zones.Select(static zone => zone.Center)
            : CaptureZoneManager.Instance.GetCaptureZoneInfos().Select(static zone => zone.point);
        return places.DefaultIfEmpty(Position + heading * Wide.PatrolRange)
            .MaxBy(position => VectorMath.Horizontal(position - Position).LengthSquared() < 1 ? float.MinValue : Vector3.Dot(heading, FlatHeading(position - Position)));
    }

    protected override void PlanApproach(Vector3 center) => PlanTurningPath(center);

    protected override float ChooseOrbitSide(Vector3 fromCenter) => Forward.Z * fromCenter.X - Forward.X * fromCenter.Z >= 0 ? 1 : -1;
}

/// <summary>Patrol of a helicopter, usually near a random capture zone.</summary>
public sealed class HelicopterPatrolHandler() : AbstractFlightPatrolHandler(Close)
{
    private static readonly PatrolSettings Close = new("Heli", MinHeight: 250, OrbitRadius: 400, PatrolRange: 800, ArrivalDistance: 300, OrbitDuration: 25, CirclePoints: 8);

    public override Type GetHandlerTaskType() => typeof(HelicopterPatrolTask);

    protected override Vector3 PickZone() =>
        CaptureZoneManager.Instance.GetCaptureZoneInfos() is { Count: > 0 } zones ? zones[Rand.Game.Range(0, zones.Count)].point : Position;

    protected override void PlanApproach(Vector3 center) => PlanToDestination(center);
}
