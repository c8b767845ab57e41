namespace Vantrel.Core;

/// <summary>The spawn and patrol points of the loaded map. Also finds free spawn points for new units.</summary>
public sealed partial class PointManager : IManager<PointManager>
{
    private const float NavMeshReach = 30;
    private const float ProbeHeight = 1000;

    private readonly Dictionary<SceneObject, IReadOnlyList<ESpawnPointType>> _pointSpawnTypeMap = [];
    private readonly Dictionary<SceneObject, IReadOnlyList<ESpaceType>> _pointWayTypeMap = [];
    private readonly Dictionary<ESpaceType, SceneObject[]> _wayTypePointsMap = [];
    private readonly Dictionary<ESpaceType, PatrolZone[]> _patrolZoneMap = [];

    private readonly List<MapBoundaryComponent> _mapBoundaries = [];

    private SceneObject[] _teamAPoints = [], _teamBPoints = [], _patrolPoints = [];

    /// <summary>The spawn points of both sides, shuffled when the map is loaded.</summary>
    private SceneObject[] _teamARandomSpawnPoints = [], _teamBRandomSpawnPoints = [];
    private Vector3 _teamASpawnCenter, _teamBSpawnCenter;

    /// <summary>Average height of the ground under the points of the map.</summary>
    public float AverageTerrainHeight { get; private set; }

    /// <summary>Reads the points of the newly loaded map.</summary>
    public void OnNewSceneLoaded()
    {
        Clear();
        _teamAPoints = [.. Scene.WithTag(SceneTags.TeamAStartPoint)];
        _teamBPoints = [.. Scene.WithTag(SceneTags.TeamBStartPoint)];
        _patrolPoints = [.. Scene.WithTag(SceneTags.PatrolPoint)];
        _teamARandomSpawnPoints = Shuffle(_teamAPoints);
        _teamBRandomSpawnPoints = Shuffle(_teamBPoints);

        foreach (SceneObject point in _patrolPoints)
        {
            if (NavMesh.SamplePosition(point.Transform.Position, NavMeshReach, ~0, out NavHit hit))
                point.Transform.Position = hit.Position;
        }

        _teamASpawnCenter = CenterOf(_teamAPoints);
        _teamBSpawnCenter = CenterOf(_teamBPoints);
        TurnTowards(_teamBSpawnCenter, _teamAPoints);
        TurnTowards(_teamASpawnCenter, _teamBPoints);
        TurnTowards((_teamASpawnCenter + _teamBSpawnCenter) / 2, _patrolPoints);
        AverageTerrainHeight = MeasureTerrain([.. _teamAPoints, .. _teamBPoints, .. _patrolPoints]);

        foreach (ESpaceType space in Enum.GetValues<ESpaceType>())
        {
            SceneObject[] points = GetPatrolPoints(space);
            if (points.Length > 1)
                _patrolZoneMap[space] = ClusterPoints(points);
        }
    }

    /// <summary>Forgets the map's points, and drops the spawn requests.</summary>
    public void Clear()
    {
        _teamAPoints = _teamBPoints = _patrolPoints = _teamARandomSpawnPoints = _teamBRandomSpawnPoints = [];
        _pointSpawnTypeMap.Clear();
        _pointWayTypeMap.Clear();
        _wayTypePointsMap.Clear();
        _patrolZoneMap.Clear();
        _spawnPointUsageTimeMap.Clear();
        _arrivals.Clear();
        _tmpPoints.Clear();   // an object keeps its whole map in memory
        Array.Clear(_occupants);
        CancelSpawnRequests();
    }

    public void AddMapBoundary(MapBoundaryComponent boundary) => _mapBoundaries.Add(boundary);
    public void RemoveMapBoundary(MapBoundaryComponent boundary) => _mapBoundaries.Remove(boundary);

    /// <summary>Switches the walls around the map on or off.</summary>
    public void ToggleMapBoundary(bool isOn) => _mapBoundaries.ForEach(boundary => boundary.Object.Active = isOn);

    public SceneObject[] GetTeamAPoints() => _teamAPoints;
    public SceneObject[] GetTeamBPoints() => _teamBPoints;

    /// <summary>The spawn points of a side. A side without points of its own uses those of the other side, or else the patrol points.</summary>
    public SceneObject[] GetSpawnPoints(TeamManager.Team team)
    {
        SceneObject[] own = team switch
        {
            TeamManager.Team.red => _teamARandomSpawnPoints,
            TeamManager.Team.blue => _teamBRandomSpawnPoints,
            _ => []
        };
        return own.Length > 0 ? own
            : _teamARandomSpawnPoints.Length > 0 ? _teamARandomSpawnPoints
            : _teamBRandomSpawnPoints.Length > 0 ? _teamBRandomSpawnPoints
            : _patrolPoints;
    }

    /// <summary>Whether a side has any spawn point for such units, free or taken. Without one they would wait for ever.</summary>
    public bool HasSpawnPoint(ESpawnPointType spawnPointType, TeamManager.Team team) => PlacesFor(spawnPointType, GetSpawnPoints(team)).Length > 0;

    /// <summary>
    /// Whether either side has a spawn point for such units, or the map has none at all. A player's map may be for ships, and yet
    /// have no spawn point for them.
    /// </summary>
    public bool HasSpawnPoint(ESpawnPointType spawnPointType) =>
        _teamAPoints.Length + _teamBPoints.Length == 0 || PlacesFor(spawnPointType, _teamAPoints.Concat(_teamBPoints)).Length > 0;

    /// <summary>The middle of a side's start points.</summary>
    public Vector3 GetTeamSpawnCenter(TeamManager.Team team) => team == TeamManager.Team.red ? _teamASpawnCenter : _teamBSpawnCenter;

    public IReadOnlyList<ESpawnPointType> GetSpawnPointTypes(SceneObject point)
    {
        if (!_pointSpawnTypeMap.TryGetValue(point, out IReadOnlyList<ESpawnPointType>? types))
            _pointSpawnTypeMap.Add(point, types = SpawnPointAttributeComponent.GetSpawnPointTypes(point.Get<SpawnPointAttributeComponent>()));
        return types;
    }

    public IReadOnlyList<ESpaceType> GetWayPointTypes(SceneObject point)
    {
        if (!_pointWayTypeMap.TryGetValue(point, out IReadOnlyList<ESpaceType>? types))
            _pointWayTypeMap.Add(point, types = WayPointAttributeComponent.GetSpaceTypes(point.Get<WayPointAttributeComponent>()));
        return types;
    }

    /// <summary>Filters the points by unit type. Aircraft without an airfield spawn in the air.</summary>
    public SceneObject[] PlacesFor(ESpawnPointType type, IEnumerable<SceneObject> points)
    {
        SceneObject[] places = [.. points.Where(point => GetSpawnPointTypes(point).Contains(type))];
        return places.Length == 0 && type == ESpawnPointType.InAirport ? PlacesFor(ESpawnPointType.InAir, points) : places;
    }

    public SceneObject[] GetPatrolPoints(ESpaceType wayPointType)
    {
        if (_wayTypePointsMap.TryGetValue(wayPointType, out SceneObject[]? known))
            return known;

        SceneObject[] points = [.. _patrolPoints.Where(point => GetWayPointTypes(point).Contains(wayPointType))];
        if (points.Length > 0)
            _wayTypePointsMap.Add(wayPointType, points);
        return points;
    }

    /// <summary>The patrol areas for a kind of movement; null if the map has fewer than two points for it.</summary>
    public PatrolZone[]? GetPatrolZones(ESpaceType spaceType) => _patrolZoneMap.GetValueOrDefault(spaceType);

    /// <summary>The spawn points of a side and type, as clusters.</summary>
    public SpawnZone[] GetSpawnZones(TeamManager.Team team, ESpawnPointType spawnPointType) => ClusterSpawnPoints(GetSpawnPoints(team), spawnPointType);

    public SpawnZone[] GetAllSpawnZones(ESpawnPointType spawnPointType) =>
        ClusterSpawnPoints([.. _teamARandomSpawnPoints, .. _teamBRandomSpawnPoints], spawnPointType);

    protected override void OnFirstFrame() => Listen(QuarterTickManager.Instance.OnTickEvent, ProcessSpawnQueue);

    private SpawnZone[] ClusterSpawnPoints(IEnumerable<SceneObject> points, ESpawnPointType type) =>
        ClusterPoints<SpawnZone>(PlacesFor(type, points));

    private static SceneObject[] Shuffle(SceneObject[] points) => [.. points.OrderBy(static _ => Rand.Game.Value())];

    private static Vector3 CenterOf(SceneObject[] points) =>
        points.Aggregate(Vector3.Zero, static (sum, point) => sum + point.Transform.Position) / Math.Max(1, points.Length);

    /// <summary>
    /// Turns the spawn and patrol points of players' maps towards a goal, unless the author has turned them. Few authors do, as the
    /// points do not show their direction.
    /// </summary>
    private static void TurnTowards(Vector3 goal, SceneObject[] points)
    {
        foreach (SceneObject point in points)
        {
            Vector3 offset = (goal - point.Transform.Position) with { Y = 0 };
            if (offset.Length() > 1 && Turn.IsSame(point.Transform.Rotation, Quaternion.Identity) && point.Get<DIYMapTagItemComponent>() is not null)
                point.Transform.Rotation = Turn.Look(offset);
        }
    }

    private static float MeasureTerrain(SceneObject[] points)
    {
        var heights = new List<float>();
        foreach (SceneObject point in points)
        {
            if (Physics.Raycast(point.Transform.Position + Vector3.UnitY * ProbeHeight, -Vector3.UnitY, out RayHit hit, 2 * ProbeHeight, SceneLayers.NonWaterEnvironmentMasks))
                heights.Add(hit.Point.Y);
        }

        return heights.Count == 0 ? 0 : heights.Average();
    }
}
