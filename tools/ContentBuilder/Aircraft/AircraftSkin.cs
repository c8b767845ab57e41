namespace Vantrel.ContentBuilder;

/// <summary>Collision hull of an aircraft: a coarse, closed mesh around each body and wing.</summary>
public sealed class AircraftSkin
{
    private const int WingArmour = 2;

    public AircraftSkin(IEnumerable<Loft> bodies, IEnumerable<WingShape> wings)
    {
        foreach (Loft body in bodies)
            Add(body.File.Name, body.File.X, body.File.Armour, body.Rings());
        foreach (WingShape wing in wings)
            Add(wing.File.Name, wing.X, WingArmour, wing.Rings());
    }

    public List<HitBoxMesh> Plates { get; } = [];

    /// <summary>Whether a point lies inside one of the hulls: a ray from it then crosses that hull an odd number of times.</summary>
    public bool Contains(Vector3 point)
    {
        // Skewed, so that the ray does not run along an edge.
        Vector3 way = Vector3.Normalize(new Vector3(0.137f, 1, 0.071f));
        return Plates.Exists(plate => Crossings(plate, point, way).Count() % 2 == 1);
    }

    /// <summary>Distance from a point up to the nearest plate above it; null if there is none.</summary>
    public float? HeightAbove(Vector3 point) => Plates.SelectMany(plate => Crossings(plate, point, Vector3.UnitY)).Select(height => (float?)height).Min();

    private static IEnumerable<float> Crossings(HitBoxMesh plate, Vector3 from, Vector3 way)
    {
        foreach (List<Vector3> triangle in plate.Pieces)
        {
            Vector3 one = triangle[1] - triangle[0], other = triangle[2] - triangle[0], off = from - triangle[0];
            Vector3 p = Vector3.Cross(way, other), q = Vector3.Cross(off, one);
            float size = Vector3.Dot(one, p), u = Vector3.Dot(off, p) / size, v = Vector3.Dot(way, q) / size, distance = Vector3.Dot(other, q) / size;
            if (u >= 0 && v >= 0 && u + v <= 1 && distance > 0)
                yield return distance;
        }
    }

    private void Add(string name, float x, int armour, Vector3[][] rings)
    {
        foreach (int side in Sides.Of(x))
            Plates.Add(new HitBoxMesh(Sides.Name(name, x, side), armour, PlateKind.Simple,
                Hull([.. rings.Select(ring => ring.Select(point => point with { X = point.X * side }).ToArray())])));
    }

    /// <summary>Triangles from ring to ring and over both ends, facing outwards.</summary>
    private static List<List<Vector3>> Hull(Vector3[][] rings)
    {
        int count = rings[0].Length;
        Vector3[][] closed = [Middle(rings[0]), .. rings, Middle(rings[^1])];
        var triangles = new List<List<Vector3>>();
        foreach ((Vector3[] before, Vector3[] after) in closed.Zip(closed.Skip(1)))
        {
            for (int i = 0; i < count; i++)
                triangles.AddRange([[before[i], before[(i + 1) % count], after[(i + 1) % count]], [before[i], after[(i + 1) % count], after[i]]]);
        }

        triangles.RemoveAll(corners => Vector3.Cross(corners[1] - corners[0], corners[2] - corners[0]).LengthSquared() < 1e-14f);
        if (triangles.Sum(corners => Vector3.Dot(corners[0], Vector3.Cross(corners[1], corners[2]))) < 0)
            triangles.ForEach(corners => corners.Reverse());
        return triangles;

        Vector3[] Middle(Vector3[] ring) => [.. Enumerable.Repeat(ring.Aggregate(Vector3.Add) / count, count)];
    }
}
