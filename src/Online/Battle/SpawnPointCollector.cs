using Frontend.Runtime.Impl.GameImpl.Extension;
using Network.Battle;

namespace Frontend.Runtime.Impl.GameImpl.Battle;

/// <summary>Collects the spawn points of the loaded map for the battle server, which has no maps itself.</summary>
public static class SpawnPointCollector
{
    public static BattleScenePoint Collect()
    {
        var points = new BattleScenePoint();
        points.TeamAPoints.AddRange(PointManager.Instance.GetTeamAPoints().SelectMany(PointsOf));
        points.TeamBPoints.AddRange(PointManager.Instance.GetTeamBPoints().SelectMany(PointsOf));
        return points;
    }

    /// <summary>
    /// Creates the spawn points for an object on the map. Points for aircraft are separate: the server spawns aircraft at a height above them.
    /// </summary>
    private static IEnumerable<Point> PointsOf(SceneObject sceneObject)
    {
        foreach (IGrouping<bool, ESpawnPointType> kinds in PointManager.Instance.GetSpawnPointTypes(sceneObject).GroupBy(static type => type is ESpawnPointType.InAirport or ESpawnPointType.InAir))
        {
            System.Numerics.Vector3 position = kinds.Key ? SpawnPosition.GetAircraftStart(sceneObject.Transform) - new System.Numerics.Vector3(0, SpawnPosition.Aircraft, 0) : sceneObject.Transform.Position;
            var point = new Point(new Network.Battle.Transform { Position = position.ToBattle(), Rotation = sceneObject.Transform.Rotation.ToBattle() });
            point.SpawnPointTypes.AddRange(kinds.Select(static type => type.ToBattle()));
            yield return point;
        }
    }
}
