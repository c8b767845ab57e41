namespace Vantrel.ContentBuilder;

/// <summary>A rectangle of tilled or paved land. The ground below it is a plane, so that it can be covered with flat pieces.</summary>
/// <param name="Crop">The item that covers it.</param>
/// <param name="Rise">How much the ground rises on a metre, to the east and to the north.</param>
public sealed record ExampleField(string Crop, LevelFile Area, Vector2 Rise)
{
    private const float Margin = 4.5f, Shoulder = 13;

    public float HeightAt(Vector2 position) => Area.Height + Vector2.Dot(position - Area.At, Rise);

    /// <summary>Blends the terrain into the field's plane at its edges.</summary>
    public float Levelled(Vector2 position, float height) => float.Lerp(height, HeightAt(position), Noise.SmoothStep(Shoulder, Margin, Area.Distance(position)));

    /// <summary>The middles of the pieces that cover the field.</summary>
    public IEnumerable<Vector2> Pieces()
    {
        const float side = Blueprints.GroundSide;
        Vector2 ahead = Compass.Way(Area.Facing), right = Compass.Right(ahead);
        for (float x = (side - Area.Size.X) / 2; x < Area.Size.X / 2; x += side)
        {
            for (float z = (side - Area.Size.Y) / 2; z < Area.Size.Y / 2; z += side)
                yield return Area.At + right * x + ahead * z;
        }
    }

    /// <summary>Fills the open land with fields, the largest first. They all lie the same way.</summary>
    public static List<ExampleField> Lay(MapFile file, Land land, MapPlan plan, Rand random)
    {
        const float facing = 84, steepest = 0.13f, mostUneven = 1.8f, highest = 16, driest = 2.4f, apart = 5, reach = 0.46f;
        const int tries = 1500;
        var fields = new List<ExampleField>();
        Vector2 ahead = Compass.Way(facing), right = Compass.Right(ahead);
        foreach (Vector2 size in new Vector2[] { new(2, 4), new(3, 2), new(2, 3), new(1, 4), new(2, 2), new(1, 3), new(1, 2) })
        {
            for (int i = 0; i < tries; i++)
            {
                Vector2 at = new Vector2(random.Range(-reach, reach), random.Range(-reach, reach)) * file.Size;
                if (Fit(at, size * Blueprints.GroundSide, random.Pick(["Ploughed", "Stubble", "Stubble", "Grain"])) is { } field)
                    fields.Add(field);
            }
        }

        return fields;

        ExampleField? Fit(Vector2 at, Vector2 size, string crop)
        {
            var area = new LevelFile(at, size, land.Height(at), Facing: facing);
            Vector2[] edge = [.. from x in new[] { -0.5f, 0, 0.5f } from z in new[] { -0.5f, 0, 0.5f } select at + right * (x * size.X) + ahead * (z * size.Y)];
            Vector2 rise = (right * (land.Height(edge[7]) - land.Height(edge[1])) / size.X) + (ahead * (land.Height(edge[5]) - land.Height(edge[3])) / size.Y);
            var field = new ExampleField(crop, area, rise);
            return rise.Length() < steepest
                && edge.All(position => Abs(field.HeightAt(position) - land.Height(position)) < mostUneven
                    && land.Height(position) is > driest and < highest && land.RoadDistance(position) > 9 && !land.IsCleared(position))
                && land.Roads.Concat(land.Tracks).All(way => way.Points.All(point => area.Distance(point) > 9))
                && fields.All(other => edge.All(position => other.Area.Distance(position) > apart))
                && plan.Structures.All(structure => area.Distance(structure.Place) > 5 + structure.Kind.Size.X / 2)
                ? field : null;
        }
    }
}
