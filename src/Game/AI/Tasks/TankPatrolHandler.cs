namespace Vantrel.Core;

/// <summary>Goes from one area of the map to the next, rather towards the enemy than away, as long as there is nothing better to do.</summary>
public sealed class TankPatrolHandler : AbstractTankTaskHandler
{
    /// <summary>So many points in a row are different ones, and the next is one of the nearest few.</summary>
    private const int RememberedPoints = 4, NearestPoints = 4;

    /// <summary>A bot that has hardly moved in most of the last looks, 3 seconds apart, goes somewhere else.</summary>
    private const float RecordInterval = 3, LeastMove = 0.7f;
    private const int RecordLength = 10, BlockedRecords = 8;

    private static readonly ESpaceType[] SpaceTypes = Enum.GetValues<ESpaceType>();

    private readonly Queue<SceneObject> _visitedPoints = [];
    private readonly Queue<float> _moves = [];
    private float _lastRecordTime;
    private Vector3 _lastPosition;
    private Vector3 _destination;
    private bool _isUnderway;
    private PatrolZone? _lastZone;

    public override Type GetHandlerTaskType() => typeof(PatrolBotTask);
    public override float GetTaskWeight() => 0.1f;

    public override void Enter()
    {
        base.Enter();
        PathFollower.isStopped = false;
        PathFollower.intent = MovementIntent.Default;
        _lastPosition = Tank.GetPosition();

        // A bot that was held up by a fight goes on: with a new goal after every glimpse of an enemy it would only drive to and fro.
        if (_isUnderway)
            PathFollower.SetDestination(_destination);
        else
            ToNextPoint();
    }

    public override void Update(float deltaTime)
    {
        // The way may end short of the place, at a wall or a bank.
        if (MathF.Min(PathFollower.remainingDistance, Vector3.Distance(Tank.GetPosition(), _destination)) < GetArrivalDistance() || IsMoveBlocked())
            ToNextPoint();
    }

    public override string GetDebugLabel() =>
        $"Patrol [{(_lastZone is null ? "Legacy" : "Zone")}] → {Vector3.Distance(Tank.GetPosition(), _destination):F0}m";

    public override void OnRecycled()
    {
        base.OnRecycled();
        _visitedPoints.Clear();
        _moves.Clear();
        _lastRecordTime = 0;
        _lastPosition = _destination = default;
        _isUnderway = false;
        _lastZone = null;
    }

    private void ToNextPoint()
    {
        _destination = ChoosePoint();
        _isUnderway = true;
        PathFollower.SetDestination(_destination);
    }

    private Vector3 ChoosePoint()
    {
        if (BaseGameMode.botTaskParameter.IsStraightToTarget)
        {
            RefreshGroundTargets();
            if (groundTargets.Count > 0)
                return Rand.Game.Pick(groundTargets).GetPlayerPosition();
        }

        PatrolZone[] zones = [.. SpaceTypes.Where(Tank.HasWayPointType).SelectMany(static space => PointManager.Instance.GetPatrolZones(space) ?? [])];
        if (zones.Length >= 2 && ChooseZone(zones) is { } zone)
        {
            _lastZone = zone;
            return PointIn(zone);
        }

        SceneObject[] points = [.. SpaceTypes.Where(Tank.HasWayPointType).SelectMany(PointManager.Instance.GetPatrolPoints)];
        return points.Length == 0 ? Tank.GetPosition() : PointNear(points);
    }

    /// <summary>Near ones towards the enemy's side where nobody is yet; now and then only the second best.</summary>
    private PatrolZone? ChooseZone(PatrolZone[] zones)
    {
        const float tooNear = 5, chanceOfSecond = 0.3f;
        PointManager points = PointManager.Instance;
        Vector3 front = Direction(points.GetTeamSpawnCenter(TeamManager.GetOpposite(Tank.OwnerTeam)) - points.GetTeamSpawnCenter(Tank.OwnerTeam));
        PatrolZone? best = null, second = null;
        float bestScore = float.NegativeInfinity, secondScore = float.NegativeInfinity;
        foreach (PatrolZone zone in zones)
        {
            Vector3 way = Flat(zone.Center - Tank.GetPosition());
            if (zone == _lastZone || way.Length() < tooNear)
                continue;

            float score = Rand.Game.Range(-0.4f, 0.4f) + 0.25f / (1 + 0.005f * way.Length()) + 0.25f * Vector3.Dot(front, Direction(way)) -
                0.3f * (NavMeshGraph.Instance?.GetCrowdingAt(zone.Center) ?? 0);
            if (score > bestScore)
                (best, bestScore, second, secondScore) = (zone, score, best, bestScore);
            else if (score > secondScore)
                (second, secondScore) = (zone, score);
        }

        return second is not null && Rand.Game.Chance(chanceOfSecond) ? second : best;
    }

    private Vector3 PointIn(PatrolZone zone)
    {
        const int tries = 5;
        for (int i = 0; i < tries; i++)
        {
            (float sin, float cos) = MathF.SinCos(Rand.Game.Range(0, MathF.Tau));
            Vector3 place = zone.Center + new Vector3(cos, 0, sin) * (Rand.Game.Range(0.2f, 1) * zone.Radius);
            if (NavMeshGraph.Instance?.TryGround(place, out Vector3 ground, Tank.GetNavAreaMask()) == true)
                return ground;
        }

        return Rand.Game.Pick(zone.Points).Transform.Position;
    }

    private Vector3 PointNear(SceneObject[] points)
    {
        const float spread = 25;
        if (_visitedPoints.Count > RememberedPoints)
            _visitedPoints.Dequeue();

        SceneObject[] unvisited = [.. points.Except(_visitedPoints).OrderBy(point => Vector3.Distance(point.Transform.Position, Tank.GetPosition())).Take(NearestPoints)];
        SceneObject chosen = Rand.Game.Pick(unvisited.Length > 0 ? unvisited : points);
        _visitedPoints.Enqueue(chosen);

        Vector3 place = chosen.Transform.Position + new Vector3(Rand.Game.Range(-spread, spread), 0, Rand.Game.Range(-spread, spread));
        return NavMeshGraph.Instance?.TryGround(place, out Vector3 ground, Tank.GetNavAreaMask()) == true ? ground : chosen.Transform.Position;
    }

    private bool IsMoveBlocked()
    {
        if (GameTime.Now - _lastRecordTime < RecordInterval)
            return false;

        _lastRecordTime = GameTime.Now;
        _moves.Enqueue(Vector3.Distance(_lastPosition, Tank.GetPosition()));
        _lastPosition = Tank.GetPosition();
        if (_moves.Count > RecordLength)
            _moves.Dequeue();
        if (_moves.Count(static move => move < LeastMove) < BlockedRecords)
            return false;

        _moves.Clear();
        return true;
    }

    private static Vector3 Flat(Vector3 way) => way with { Y = 0 };
    private static Vector3 Direction(Vector3 way) => Flat(way) is var flat && flat.LengthSquared() > 1 ? Vector3.Normalize(flat) : Vector3.Zero;
}
