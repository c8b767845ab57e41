namespace Vantrel.Core;

// Places for new units. Whoever needs one gets in line, and the line is served four times a second.
public sealed partial class PointManager
{
    private readonly List<SpawnPointInfo> _spawnPointInfoQueue = [];
    private readonly Dictionary<SceneObject, float> _spawnPointUsageTimeMap = [];

    /// <summary>Who was given which place, and is still being put together.</summary>
    private readonly List<(SceneObject Point, BaseInitSystem Unit)> _arrivals = [];
    private readonly List<SceneObject> _tmpPoints = [];
    private readonly Collider[] _occupants = new Collider[1];
    private int _currentSpawnIndex;

    /// <summary>Calls back with a free place of a side, as soon as there is one.</summary>
    /// <param name="spawnPointType">How the unit starts.</param>
    /// <param name="team">The side.</param>
    /// <param name="onSpawnPoint">Hears of the place, and puts the unit there.</param>
    /// <param name="player">Whose unit it is. The person at this machine goes before all bots, and is told while he has to wait.</param>
    public void AsyncSpawn(ESpawnPointType spawnPointType, TeamManager.Team team, Action<Transform> onSpawnPoint, AbstractBattlePlayer? player = null) =>
        Enqueue(new SpawnPointInfo(spawnPointType, team, null, onSpawnPoint, player));

    /// <summary>Calls back with a free one of these places, as soon as there is one.</summary>
    public void AsyncSpawnGivenPoints(ESpawnPointType spawnPointType, IEnumerable<Transform> points, Action<Transform> onSpawnPoint, AbstractBattlePlayer? player = null) =>
        Enqueue(new SpawnPointInfo(spawnPointType, TeamManager.Team.none, [.. points.Select(static point => point.Object)], onSpawnPoint, player));

    /// <summary>Whether a unit of this player waits for a place. Where its side has none for such units, it will never come.</summary>
    public bool IsQueued(AbstractBattlePlayer player) => _spawnPointInfoQueue.Exists(request => request.Player == player && PlacesOf(request).Length > 0);

    /// <summary>The player leaves the battle, and the line with it.</summary>
    public void CancelSpawnRequests(AbstractBattlePlayer player) => _spawnPointInfoQueue.RemoveAll(request => request.Player == player);

    /// <summary>Whether nobody could begin at some start of either side as long as such a unit is here.</summary>
    /// <param name="radius">Of the unit, in metres.</param>
    public bool IsBlockingSpawn(Vector3 position, float radius)
    {
        float clearance = SpawnRules.RoomFor(isBoat: false, waited: 0) + radius;
        return GetSpawnPoints(TeamManager.Team.red).Concat(GetSpawnPoints(TeamManager.Team.blue)).Any(point => Vector3.Distance(point.Transform.Position, position) < clearance);
    }

    /// <summary>The battle is over: nobody who still waits may appear any more.</summary>
    public void CancelSpawnRequests() => _spawnPointInfoQueue.Clear();

    private void Enqueue(SpawnPointInfo request) => _spawnPointInfoQueue.Insert(request.IsForPlayer ? 0 : _spawnPointInfoQueue.Count, request);

    private void ProcessSpawnQueue(float interval)
    {
        _arrivals.RemoveAll(static arrival => !arrival.Unit.IsBeingAssembled);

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

            // Scripts do not say for whom they ask.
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

        // The player is first in line, and may have asked last. Bots that need less room by now must not get by.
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

    /// <param name="Points">The places to choose from; null for those of the side.</param>
    private sealed record SpawnPointInfo(ESpawnPointType SpawnPointType, TeamManager.Team Team, SceneObject[]? Points, Action<Transform> Callback, AbstractBattlePlayer? Player)
    {
        public bool IsForPlayer { get; } = Player?.IsLocalPlayer() == true;
        public float AskedAt { get; } = GameTime.Now;
    }
}
