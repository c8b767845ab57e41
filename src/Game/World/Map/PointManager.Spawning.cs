namespace Vantrel.Core;

// Spawn queue: requests for a free spawn point are served four times a second.
public sealed partial class PointManager
{
    private readonly List<SpawnPointInfo> _spawnPointInfoQueue = [];
    private readonly Dictionary<SceneObject, float> _spawnPointUsageTimeMap = [];

    /// <summary>Points that were given to units still being assembled.</summary>
    private readonly List<(SceneObject Point, BaseInitSystem Unit)> _arrivals = [];
    private readonly List<SceneObject> _tmpPoints = [];
    private readonly Collider[] _occupants = new Collider[1];
    private int _currentSpawnIndex;

    /// <summary>Calls back with a free spawn point of a side, as soon as there is one.</summary>
    /// <param name="spawnPointType">How the unit starts.</param>
    /// <param name="team">The side.</param>
    /// <param name="onSpawnPoint">Receives the point, and places the unit there.</param>
    /// <param name="player">The owner of the unit. The local player is first in the queue, and is notified while waiting.</param>
    public void AsyncSpawn(ESpawnPointType spawnPointType, TeamManager.Team team, Action<Transform> onSpawnPoint, AbstractBattlePlayer? player = null) =>
        Enqueue(new SpawnPointInfo(spawnPointType, team, null, onSpawnPoint, player));

    /// <summary>Calls back with one of these places, as soon as one is free.</summary>
    public void AsyncSpawnGivenPoints(ESpawnPointType spawnPointType, IEnumerable<Transform> points, Action<Transform> onSpawnPoint, AbstractBattlePlayer? player = null) =>
        Enqueue(new SpawnPointInfo(spawnPointType, TeamManager.Team.none, [.. points.Select(static point => point.Object)], onSpawnPoint, player));

    /// <summary>Whether a unit of this player waits for a spawn point. Requests for which there is no point do not count.</summary>
    public bool IsQueued(AbstractBattlePlayer player) => _spawnPointInfoQueue.Exists(request => request.Player == player && PlacesOf(request).Length > 0);

    /// <summary>Removes the player's requests.</summary>
    public void CancelSpawnRequests(AbstractBattlePlayer player) => _spawnPointInfoQueue.RemoveAll(request => request.Player == player);

    /// <summary>Whether a unit at this position would block a spawn point of either side.</summary>
    /// <param name="radius">Radius of the unit, in metres.</param>
    public bool IsBlockingSpawn(Vector3 position, float radius)
    {
        float clearance = SpawnRules.RoomFor(isBoat: false, waited: 0) + radius;
        return GetSpawnPoints(TeamManager.Team.red).Concat(GetSpawnPoints(TeamManager.Team.blue)).Any(point => Vector3.Distance(point.Transform.Position, position) < clearance);
    }

    /// <summary>Drops all requests.</summary>
    public void CancelSpawnRequests() => _spawnPointInfoQueue.Clear();

    private void Enqueue(SpawnPointInfo request) => _spawnPointInfoQueue.Insert(request.IsForPlayer ? 0 : _spawnPointInfoQueue.Count, request);

    private void ProcessSpawnQueue(float interval)
    {
        _arrivals.RemoveAll(static arrival => !arrival.Unit.IsBeingAssembled);

        // The length is read anew each time: a callback may add a request, or end the battle and clear the queue.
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

            // Requests of scripts do not name the unit, so it is found by comparison: it is new after the callback.
            BaseInitSystem[] others = FindUnfinished();
            request.Callback(point.Transform);
            _arrivals.AddRange(FindUnfinished().Except(others).Select(unit => (point, unit)));
        }
    }

    private static BaseInitSystem[] FindUnfinished() =>
        [.. GameModeManager.Instance.GetBattlePlayerList().Select(static player => player.Vehicle).OfType<BaseInitSystem>().Where(static unit => unit.IsBeingAssembled)];

    private SceneObject[] PlacesOf(SpawnPointInfo request) => PlacesFor(request.SpawnPointType, request.Points ?? GetSpawnPoints(request.Team));

    private SceneObject? FindFreePoint(SpawnPointInfo request)
    {
        _tmpPoints.Clear();

        // The player is first in the queue, but may have asked last. Bots in boats, which need less clearance after a
        // while, must not overtake.
        float waited = GameTime.Now - MathF.Max(request.AskedAt, _spawnPointInfoQueue[0].AskedAt);
        float clearance = SpawnRules.RoomFor(isBoat: request.SpawnPointType == ESpawnPointType.OnWater, waited);
        foreach (SceneObject point in PlacesOf(request))
        {
            if (!IsOccupied(point, clearance))
                _tmpPoints.Add(point);
        }

        if (_tmpPoints.Count == 0)
            return null;

        _currentSpawnIndex = (_currentSpawnIndex + 1) % _tmpPoints.Count;
        return _tmpPoints[_currentSpawnIndex];
    }

    private bool IsOccupied(SceneObject point, float clearance)
    {
        if (_spawnPointUsageTimeMap.TryGetValue(point, out float usedAt) && GameTime.Now - usedAt < SpawnRules.RestSeconds || _arrivals.Exists(arrival => arrival.Point == point))
            return true;

        Vector3 position = point.Transform.Position;
        return Physics.OverlapCapsule(position, position + Vector3.UnitY * clearance, clearance, _occupants, 1 << SceneLayers.VehicleRig) > 0;
    }

    /// <param name="Points">The points to choose from; null for those of the side.</param>
    private sealed record SpawnPointInfo(ESpawnPointType SpawnPointType, TeamManager.Team Team, SceneObject[]? Points, Action<Transform> Callback, AbstractBattlePlayer? Player)
    {
        public bool IsForPlayer { get; } = Player?.IsLocalPlayer() == true;
        public float AskedAt { get; } = GameTime.Now;
    }
}
