namespace Vantrel.Core;

// Places for new units. Whoever needs one gets in line, and the line is served four times a second.
public sealed partial class PointManager
{
    private readonly List<SpawnPointInfo> _spawnPointInfoQueue = [];
    private readonly Dictionary<SceneObject, float> _spawnPointUsageTimeMap = [];
    private readonly List<SceneObject> _tmpPoints = [];
    private readonly Collider[] _occupants = new Collider[1];
    private int _currentSpawnIndex;

    /// <summary>Calls back with a free place of a side, as soon as there is one.</summary>
    /// <param name="spawnPointType">How the unit starts.</param>
    /// <param name="team">The side.</param>
    /// <param name="onSpawnPoint">Hears of the place.</param>
    /// <param name="isForPlayer">He goes before all bots, and is told while he has to wait.</param>
    public void AsyncSpawn(ESpawnPointType spawnPointType, TeamManager.Team team, Action<Transform> onSpawnPoint, bool isForPlayer = false) =>
        LineUp(new SpawnPointInfo(spawnPointType, team, null, onSpawnPoint, isForPlayer));

    /// <summary>Calls back with a free one of these places, as soon as there is one.</summary>
    public void AsyncSpawnGivenPoints(ESpawnPointType spawnPointType, IEnumerable<Transform> points, Action<Transform> onSpawnPoint, bool isForPlayer = false) =>
        LineUp(new SpawnPointInfo(spawnPointType, TeamManager.Team.none, [.. points.Select(static point => point.Object)], onSpawnPoint, isForPlayer));

    /// <summary>The battle is over: nobody who still waits may appear any more.</summary>
    public void CancelSpawnRequests() => _spawnPointInfoQueue.Clear();

    private void LineUp(SpawnPointInfo request) => _spawnPointInfoQueue.Insert(request.IsForPlayer ? 0 : _spawnPointInfoQueue.Count, request);

    private void ServeRequests(float interval)
    {
        // A callback may ask for another place, or end the battle and with it the line.
        for (int i = 0; i < _spawnPointInfoQueue.Count;)
        {
            SpawnPointInfo request = _spawnPointInfoQueue[i];
            if (FindFreePoint(request) is not { } point)
            {
                if (request.IsForPlayer)
                    InformationUtil.SendWaitingForStart(hasStarts: PlacesOf(request).Length > 0);
                i++;
                continue;
            }

            _spawnPointInfoQueue.RemoveAt(i);
            _spawnPointUsageTimeMap[point] = GameTime.Now;
            request.Callback(point.Transform);
        }
    }

    private SceneObject[] PlacesOf(SpawnPointInfo request) => PlacesFor(request.SpawnPointType, request.Points ?? GetSpawnPoints(request.Team));

    private SceneObject? FindFreePoint(SpawnPointInfo request)
    {
        _tmpPoints.Clear();

        // The player is first in line, and may have asked last. Bots that need less room by now must not get by.
        float waited = GameTime.Now - MathF.Max(request.AskedAt, _spawnPointInfoQueue[0].AskedAt);
        float room = SpawnRules.RoomFor(isBoat: request.SpawnPointType == ESpawnPointType.OnWater, waited);
        foreach (SceneObject point in PlacesOf(request))
        {
            if (!IsOccupied(point, room))
                _tmpPoints.Add(point);
        }

        if (_tmpPoints.Count == 0)
            return null;

        _currentSpawnIndex = (_currentSpawnIndex + 1) % _tmpPoints.Count;
        return _tmpPoints[_currentSpawnIndex];
    }

    private bool IsOccupied(SceneObject point, float room)
    {
        if (_spawnPointUsageTimeMap.TryGetValue(point, out float usedAt) && GameTime.Now - usedAt < SpawnRules.RestSeconds)
            return true;

        Vector3 place = point.Transform.Position;
        return Physics.OverlapCapsule(place, place + Vector3.UnitY * room, room, _occupants, 1 << SceneLayers.VehicleRig) > 0;
    }

    /// <param name="Points">The places to choose from; null for those of the side.</param>
    private sealed record SpawnPointInfo(ESpawnPointType SpawnPointType, TeamManager.Team Team, SceneObject[]? Points, Action<Transform> Callback, bool IsForPlayer)
    {
        public float AskedAt { get; } = GameTime.Now;
    }
}
