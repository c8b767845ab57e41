using Vantrel.Core;
using Vantrel.Core.Data;

namespace Vantrel.ContentBuilder;

// Start points, patrols, sky, sea and invisible walls.
public sealed partial class ExampleMap
{
    private const int GroundStarts = 5, ShipStarts = 6, AirStarts = 1;

    /// <summary>For points at sea: minimum depth of the water, and minimum distance from the edge of the map, in metres.</summary>
    private const float Draught = 4, EdgeRoom = 30;

    private void AddPoints()
    {
        // Points on land lie above the ground: vehicles settle from there.
        const float lift = 1.5f;
        foreach (IGrouping<(string Tag, ESpaceType Space), MapPoint> points in _plan.Points.GroupBy(static point => (point.Tag, point.Space)))
        {
            (string item, eTag tag) = points.Key.Tag switch
            {
                SceneTags.TeamAStartPoint => ("RedStart", eTag.TeamAStartPoint),
                SceneTags.TeamBStartPoint => ("BlueStart", eTag.TeamBStartPoint),
                _ => ("Patrol", eTag.PatorlPoint)
            };
            (ESpawnPointType kind, int starts) = points.Key.Space switch
            {
                ESpaceType.OnWater => (ESpawnPointType.OnWater, ShipStarts),
                ESpaceType.InAir => (ESpawnPointType.InAir, AirStarts),
                _ => (ESpawnPointType.OnGround, GroundStarts)
            };
            Vector2 home = (tag == eTag.TeamAStartPoint ? _file.Bases[0] : _file.Bases[^1]).At;
            foreach (MapPoint point in points.Where(HasRoom).OrderBy(point => Vector2.Distance(point.Place, home)).Take(tag == eTag.PatorlPoint ? int.MaxValue : starts))
            {
                float foot = point.Space == ESpaceType.OnWater ? Land.WaterLevel : _ground.OnGround(point.Place).Y + lift;
                _draft.Add("Points", item, new Vector3(point.Place.X, foot + point.Altitude, point.Place.Y), new Vector3(0, point.Facing, 0),
                    record: new DIYMapTagItemComponentJson { tag = tag, isDefined = true, spawnPointTypes = [kind] });
            }
        }
    }

    private bool HasRoom(MapPoint point) =>
        point.Space != ESpaceType.OnWater || _file.Outside(point.Place) < -EdgeRoom && _ground.OnGround(point.Place).Y < Land.WaterLevel - Draught;

    /// <summary>Adds sky, sea and the walls at the map's edges, and sets the map's season and default view.</summary>
    private void AddRules()
    {
        const float wall = 60;
        _draft.Add("Rules", "Sky", new Vector3(0, 30, 0), record: new DIYMapEnvironSkyItemComponentJson
        {
            days = (short)_file.DayOfYear,
            hours = (short)_file.Hour,
            minutes = (short)(_file.Hour % 1 * 60)
        });
        foreach (int side in new[] { 0, 90, 180, 270 })
        {
            Vector2 edge = Compass.Way(side) * (_file.Size / 2);
            _draft.Add("Rules", "AirWall", new Vector3(edge.X, 0, edge.Y), new Vector3(0, side, 0), new Vector3(_file.Size, wall, 2), new DIYMapAirWallItemComponentJson());
        }

        Design.season = _file.Season;
        Design.sceneInfo = new DIYMapSceneInfo
        {
            isOceanEnabled = true,
            oceanHeight = Land.WaterLevel,
            mapSupportVehicleTypes = [EMapSupportVehicleType.Ground, EMapSupportVehicleType.Ship, EMapSupportVehicleType.Aero],
            sceneCameraPos = new SerializeVector3(new Vector3(-70, 62, -190)),
            sceneCameraRot = new SerializeVector4(Turn.Euler(14, 22, 0))
        };
    }
}
