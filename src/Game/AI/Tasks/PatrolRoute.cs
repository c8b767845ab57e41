namespace Vantrel.Core;

/// <summary>Where one bot patrols next: to the areas of the map or, if it has too few, to its single points. It also notices a bot that is stuck.</summary>
/// <param name="spread">Random offset from single points, in metres.</param>
public sealed class PatrolRoute(float spread)
{
    /// <summary>The last few single points are avoided; the next one is random among the nearest few others.</summary>
    private const int RememberedPoints = 4, CandidatePoints = 4;

    /// <summary>A bot is stuck, and goes somewhere else, if it moved less than 0.7 m in 8 of the last 10 intervals of 3 seconds.</summary>
    private const float RecordInterval = 3, MinProgress = 0.7f;
    private const int RecordLength = 10, BlockedRecords = 8;

    private readonly Queue<SceneObject> _visitedPoints = [];
    private readonly Queue<float> _moves = [];
    private float _lastRecordTime;
    private Vector3 _lastPosition;
    private PatrolZone? _lastZone;

    /// <summary>Source of the last patrol point, for developers.</summary>
    public string Source => _lastZone is null ? "Legacy" : "Zone";

    /// <summary>Notes the position from which the bot begins or resumes its patrol.</summary>
    public void SetOut(BaseInitSystem unit) => _lastPosition = unit.GetPosition();

    /// <summary>Chooses the next patrol point; null if the map has none for this unit.</summary>
    /// <param name="spaces">Where the unit can go.</param>
    /// <param name="areaMask">The kinds of ground that it can cross.</param>
    public Vector3? Next(BaseInitSystem unit, IReadOnlyList<ESpaceType> spaces, int areaMask = NavMeshGraph.AllAreas)
    {
        PatrolZone[] zones = [.. spaces.SelectMany(static space => PointManager.Instance.GetPatrolZones(space) ?? [])];
        if (zones.Length >= 2 && ChooseZone(unit, zones) is { } zone)
        {
            _lastZone = zone;
            return PointIn(zone, areaMask);
        }

        SceneObject[] points = [.. spaces.SelectMany(PointManager.Instance.GetPatrolPoints)];
        return points.Length == 0 ? null : PointNear(unit, points, areaMask);
    }

    public bool IsMoveBlocked(BaseInitSystem unit)
    {
        if (GameTime.Now - _lastRecordTime < RecordInterval)
            return false;

        _lastRecordTime = GameTime.Now;
        _moves.Enqueue(Vector3.Distance(_lastPosition, unit.GetPosition()));
        _lastPosition = unit.GetPosition();
        if (_moves.Count > RecordLength)
            _moves.Dequeue();
        if (_moves.Count(static move => move < MinProgress) < BlockedRecords)
            return false;

        _moves.Clear();
        return true;
    }

    public void Reset()
    {
        _visitedPoints.Clear();
        _moves.Clear();
        (_lastRecordTime, _lastPosition, _lastZone) = (0, default, null);
    }

    /// <summary>Prefers near zones towards the enemy's side without other units; now and then takes the second best.</summary>
    private PatrolZone? ChooseZone(BaseInitSystem unit, PatrolZone[] zones)
    {
        const float tooNear = 5, chanceOfSecond = 0.3f;
        PointManager points = PointManager.Instance;
        Vector3 front = Direction(points.GetTeamSpawnCenter(TeamManager.GetOpposite(unit.OwnerTeam)) - points.GetTeamSpawnCenter(unit.OwnerTeam));
        PatrolZone? best = null, second = null;
        float bestScore = float.NegativeInfinity, secondScore = float.NegativeInfinity;
        foreach (PatrolZone zone in zones)
        {
            Vector3 offset = VectorMath.Horizontal(zone.Center - unit.GetPosition());
            if (zone == _lastZone || offset.Length() < tooNear)
                continue;

            float score = Rand.Game.Range(-0.4f, 0.4f) + 0.25f / (1 + 0.005f * offset.Length()) + 0.25f * Vector3.Dot(front, Direction(offset)) -
                0.3f * (NavMeshGraph.Instance?.GetCrowdingAt(zone.Center) ?? 0);
            if (score > bestScore)
                (best, bestScore, second, secondScore) = (zone, score, best, bestScore);
            else if (score > secondScore)
                (second, secondScore) = (zone, score);
        }

        return second is not null && Rand.Game.Chance(chanceOfSecond) ? second : best;
    }

    private static Vector3 PointIn(PatrolZone zone, int areaMask)
    {
        const int tries = 5;
        for (int i = 0; i < tries; i++)
        {
            (float sin, float cos) = MathF.SinCos(Rand.Game.Range(0, MathF.Tau));
            Vector3 position = zone.Center + new Vector3(cos, 0, sin) * (Rand.Game.Range(0.2f, 1) * zone.Radius);
            if (NavMeshGraph.Instance?.TryGround(position, out Vector3 ground, areaMask) == true)
                return ground;
        }

        return Rand.Game.Pick(zone.Points).Transform.Position;
    }

    private Vector3 PointNear(BaseInitSystem unit, SceneObject[] points, int areaMask)
    {
        if (_visitedPoints.Count > RememberedPoints)
            _visitedPoints.Dequeue();

        SceneObject[] unvisited = [.. points.Except(_visitedPoints).OrderBy(point => Vector3.Distance(point.Transform.Position, unit.GetPosition())).Take(CandidatePoints)];
        SceneObject chosen = Rand.Game.Pick(unvisited.Length > 0 ? unvisited : points);
        _visitedPoints.Enqueue(chosen);

        Vector3 position = chosen.Transform.Position + new Vector3(Rand.Game.Range(-spread, spread), 0, Rand.Game.Range(-spread, spread));
        return NavMeshGraph.Instance?.TryGround(position, out Vector3 ground, areaMask) == true ? ground : chosen.Transform.Position;
    }

    private static Vector3 Direction(Vector3 offset) => VectorMath.Horizontal(offset) is var flat && flat.LengthSquared() > 1 ? Vector3.Normalize(flat) : Vector3.Zero;
}
