namespace Vantrel.Core;

/// <summary>The special places of the loaded map, and free places for new units.</summary>
[LuaApi]
public static class PointAPI
{
    /// <summary>Where the red side starts.</summary>
    public static SceneObject[] GetTeamAPoints() => [.. PointManager.Instance.GetTeamAPoints()];

    /// <summary>Where the blue side starts.</summary>
    public static SceneObject[] GetTeamBPoints() => [.. PointManager.Instance.GetTeamBPoints()];

    /// <summary>Where units of a side may appear.</summary>
    public static SceneObject[] GetSpawnPoints(TeamManager.Team team) => [.. PointManager.Instance.GetSpawnPoints(team)];

    /// <summary>The points between which bots patrol on the ground, on water or in the air.</summary>
    public static SceneObject[] GetPatrolPoints(ESpaceType wayPointType) => [.. PointManager.Instance.GetPatrolPoints(wayPointType)];

    /// <summary>The middle of a side's starting places. Those of aircraft count, so it may lie in the air.</summary>
    public static Vector3 GetTeamSpawnCenter(TeamManager.Team team) => PointManager.Instance.GetTeamSpawnCenter(team);

    /// <summary>Calls back with a free place of a side, as soon as there is one.</summary>
    public static void AsyncSpawn(ESpawnPointType spawnPointType, TeamManager.Team team, Action<Transform> onSpawnPoint) =>
        PointManager.Instance.AsyncSpawn(spawnPointType, team, onSpawnPoint);

    /// <summary>Calls back with one of these places, as soon as one is free.</summary>
    public static void AsyncSpawnGivenPoints(ESpawnPointType spawnPointType, Transform[] points, Action<Transform> onSpawnPoint) =>
        PointManager.Instance.AsyncSpawnGivenPoints(spawnPointType, points, onSpawnPoint);

    /// <summary>Switches the walls around the map on or off.</summary>
    public static void ToggleMapBoundary(bool state) => PointManager.Instance.ToggleMapBoundary(state);
}
