using Frontend.Runtime.Impl.GameImpl.Extension;
using Network.Battle;

namespace Frontend.Runtime.Impl.GameImpl.Battle;

/// <summary>What a battle server wants to know of the loaded map: it has no maps itself.</summary>
public static class BattleScenes
{
    public static BattleScenePoint Collect()
    {
        var points = new BattleScenePoint();
        points.TeamAPoints.AddRange(PointManager.Instance.GetTeamAPoints().Select(PointOf));
        points.TeamBPoints.AddRange(PointManager.Instance.GetTeamBPoints().Select(PointOf));
        return points;
    }

    private static Point PointOf(SceneObject place)
    {
        var point = new Point(new Network.Battle.Transform { Position = place.Transform.Position.ToBattle(), Rotation = place.Transform.Rotation.ToBattle() });
        point.SpawnPointTypes.AddRange(PointManager.Instance.GetSpawnPointTypes(place).Select(static type => type.ToBattle()));
        return point;
    }
}
