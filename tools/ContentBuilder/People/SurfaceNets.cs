namespace Vantrel.ContentBuilder;

/// <summary>
/// Triangulates the surface of a signed distance function by naive surface nets (Gibson): a vertex in every cell that it passes through, faces
/// between neighbouring cells.
/// </summary>
public sealed class SurfaceNets
{
    private readonly Sdf _solid;
    private readonly float _cell;
    private readonly Dictionary<(int X, int Y, int Z), int> _corners = [];
    private readonly Dictionary<(int X, int Y, int Z), float> _distances = [];

    /// <param name="solid">The body. It must lie within 2.2 m of the origin along each axis.</param>
    /// <param name="cell">Approximate length of the edges.</param>
    public SurfaceNets(Sdf solid, float cell)
    {
        (_solid, _cell) = (solid, cell);
        int size = (int)BitOperations.RoundUpToPowerOf2((uint)(4.4f / cell));
        Search(-size / 2, -size / 2, -size / 2, size);
    }

    private List<Vector3> Points { get; } = [];
    private List<int> Triangles { get; } = [];

    /// <summary>The triangles with a visible corner, and only their corners.</summary>
    public (Vector3[] Points, int[] Triangles) Where(Func<Vector3, bool> isSeen)
    {
        int[] seen = [.. Triangles.Chunk(3).Where(face => face.Any(corner => isSeen(Points[corner]))).SelectMany(face => face)];
        Dictionary<int, int> numbers = seen.Distinct().Index().ToDictionary(corner => corner.Item, corner => corner.Index);
        return ([.. numbers.Keys.Select(corner => Points[corner])], [.. seen.Select(corner => numbers[corner])]);
    }

    /// <summary>Octree search: halves a cube down to single cells, and skips cubes that are too far from the surface to contain any of it.</summary>
    private void Search(int x, int y, int z, int size)
    {
        if (size == 1)
        {
            Face((x, y, z), (x + 1, y, z), (x, y - 1, z - 1), (x, y, z - 1), (x, y - 1, z));
            Face((x, y, z), (x, y + 1, z), (x - 1, y, z - 1), (x - 1, y, z), (x, y, z - 1));
            Face((x, y, z), (x, y, z + 1), (x - 1, y - 1, z), (x, y - 1, z), (x - 1, y, z));
            return;
        }

        int half = size / 2;
        if (Abs(DistanceAt((x + half, y + half, z + half))) > size * _cell * 1.3f)
            return;
        for (int part = 0; part < 8; part++)
            Search(x + (part & 1) * half, y + (part >> 1 & 1) * half, z + (part >> 2) * half, half);
    }

    /// <summary>If the surface crosses the edge from a cell's corner to the next, the four cells around that edge make a face.</summary>
    private void Face((int, int, int) cell, (int, int, int) next, (int, int, int) opposite, (int, int, int) before, (int, int, int) after)
    {
        bool isInside = DistanceAt(cell) < 0;
        if (isInside == DistanceAt(next) < 0)
            return;

        (int a, int b, int c, int d) = (CornerIn(opposite), CornerIn(isInside ? before : after), CornerIn(cell), CornerIn(isInside ? after : before));
        bool isShorter = Vector3.DistanceSquared(Points[a], Points[c]) < Vector3.DistanceSquared(Points[b], Points[d]);
        Triangles.AddRange(isShorter ? [a, b, c, a, c, d] : [a, b, d, b, c, d]);
    }

    /// <summary>Mean of the points where the cell's edges cross the surface, moved onto it.</summary>
    private int CornerIn((int X, int Y, int Z) cell)
    {
        if (_corners.TryGetValue(cell, out int known))
            return known;

        Vector4 sum = default;
        for (int edge = 0; edge < 12; edge++)
        {
            Vector3 from = new(cell.X, cell.Y, cell.Z), along = default;
            along[edge / 4] = 1;
            from[(edge / 4 + 1) % 3] += edge & 1;
            from[(edge / 4 + 2) % 3] += edge >> 1 & 1;
            float a = DistanceAt(Whole(from)), b = DistanceAt(Whole(from + along));
            if (a < 0 != b < 0)
                sum += new Vector4(from + along * (a / (a - b)), 1);
        }

        Vector3 point = sum.AsVector3() / sum.W * _cell;
        Points.Add(point - _solid.NormalAt(point, _cell / 4) * Math.Clamp(_solid(point), -_cell / 2, _cell / 2));
        return _corners[cell] = Points.Count - 1;

        static (int, int, int) Whole(Vector3 v) => ((int)v.X, (int)v.Y, (int)v.Z);
    }

    private float DistanceAt((int X, int Y, int Z) at)
    {
        if (!_distances.TryGetValue(at, out float distance))
            _distances.Add(at, distance = _solid(new Vector3(at.X, at.Y, at.Z) * _cell));
        return distance;
    }
}
