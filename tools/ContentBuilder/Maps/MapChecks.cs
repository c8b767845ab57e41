using Vantrel.Core;

namespace Vantrel.ContentBuilder;

/// <summary>
/// Refuses a map on which ships or aircraft cannot move safely. Its ground and solids must be in the scene already, and its navigation mesh
/// installed.
/// </summary>
public static class MapChecks
{
    private const float LaneDepth = 8, LaneWidth = 200;

    /// <summary>Glide slope of three degrees, and the distance in metres from each end of a runway within which nothing may rise above it.</summary>
    private const float GlideSlope = 0.052f, Approach = 800;

    public static void CheckSea(MapFile file, MapPlan plan)
    {
        const int water = 1 << NavArea.Water;
        foreach (Vector2 position in file.Sea?.Lanes.SelectMany(lane => Spline.Through(lane).Every(10)).SelectMany(Across) ?? [])
        {
            if (Land.WaterLevel - plan.Land.Height(position) is < LaneDepth and var depth)
                throw new ContentException(
                    $"A lane is only {depth:0.#} m deep at {position:0}. Ships need {LaneDepth} m over a width of {LaneWidth} m: move the lane, the shore or an island.");
        }

        Vector3[] points = [.. plan.Points.Where(point => point.Space == ESpaceType.OnWater).Select(point => new Vector3(point.Place.X, Land.WaterLevel, point.Place.Y))];
        var path = new NavPath();
        foreach (Vector3 point in points)
        {
            if (!NavMesh.SamplePosition(point, 2, water, out _) || !NavMesh.CalculatePath(points[0], point, water, path) || path.Status != NavPathStatus.Complete)
                throw new ContentException($"No ship gets to the point at <{point.X:0}, {point.Z:0}>. Begin and end the lanes in open water.");
        }

        static IEnumerable<Vector2> Across((Vector2 Place, Vector2 Way) at) => Enumerable.Range(-5, 11).Select(i => at.Place + Compass.Right(at.Way) * (i * LaneWidth / 10));
    }

    public static void CheckRunways(MapFile file, MapPlan plan)
    {
        const float step = 4, bump = 0.15f, sky = 2000;
        foreach (RunwayFile runway in file.Runways)
        {
            Vector2 ahead = Compass.Way(runway.Facing);
            for (float along = -RunwayFile.Length / 2 - Approach; along <= RunwayFile.Length / 2 + Approach; along += step)
            {
                float beyond = Abs(along) - RunwayFile.Length / 2;
                for (float aside = -RunwayFile.Width / 2; aside <= RunwayFile.Width / 2; aside += step)
                {
                    Vector2 position = runway.At + ahead * along + Compass.Right(ahead) * aside;
                    bool isOnMap = Physics.Raycast(new Vector3(position.X, sky, position.Y), -Vector3.UnitY, out RayHit top, 2 * sky, SceneLayers.NonWaterEnvironmentMasks);
                    float above = top.Point.Y - runway.Height;
                    if (beyond <= 0 ? !isOnMap || Abs(above) > bump : isOnMap && above > bump + GlideSlope * beyond)
                        throw new ContentException($"The runway at {runway.At} is obstructed at {position:0}. It must lie on the map, with nothing on it or in the way to it.");
                }
            }
        }
    }
}
