namespace Vantrel.Engine;

/// <summary>Navigation mesh with the neighbours of each triangle, and BVHs to find triangles by position. For the scene's thread.</summary>
internal sealed partial class NavGraph
{
    /// <summary>One BVH for each kind of ground: a search for land skips the sea.</summary>
    private readonly List<(int Area, int[] Triangles, Bvh Tree)> _trees = [];
    private readonly Face[] _faces;
    // For each edge, which runs from its corner to the next, the same edge of the triangle beyond; -1 at the border.
    private readonly int[] _twins;

    public NavGraph(NavMeshData data)
    {
        Data = data;
        _faces = new Face[data.TriangleCount];
        for (int i = 0; i < _faces.Length; i++)
            _faces[i] = new Face(CornerOf(i * 3), CornerOf(i * 3 + 1), CornerOf(i * 3 + 2), i);
        foreach (IGrouping<byte, int> area in Enumerable.Range(0, _faces.Length).GroupBy(i => data.Areas[i]))
        {
            int[] triangles = [.. area];
            var tree = new Bvh();
            tree.BuildDynamic([.. triangles.Select(i => _faces[i].Bounds)], triangles.Length);
            _trees.Add((area.Key, triangles, tree));
        }

        _twins = FindTwins(data.Indices);
    }

    public NavMeshData Data { get; }

    /// <summary>See <see cref="NavMesh.SamplePosition"/>.</summary>
    public bool Sample(Vector3 point, float maxDistance, int areaMask, out NavHit hit)
    {
        hit = new NavHit { Triangle = -1, Distance = maxDistance };
        foreach ((int area, int[] triangles, Bvh tree) in _trees)
        {
            if ((areaMask >> area & 1) != 0)
                FindNearer(point, triangles, tree, ref hit);
        }

        return hit.Triangle >= 0;
    }

    /// <summary>See <see cref="NavMesh.Raycast"/>.</summary>
    public bool Raycast(Vector3 from, Vector3 to, int areaMask, out NavHit hit)
    {
        if (Sample(from, SnapDistance, areaMask, out NavHit start))
            return IsBlocked(start, to, areaMask, out hit);

        hit = new NavHit { Position = from, Triangle = -1 };
        return true;
    }

    private bool IsBlocked(in NavHit from, Vector3 to, int areaMask, out NavHit hit)
    {
        // Walks from triangle to triangle, seen from above. Each is left over the first edge that the way meets, never over the one just
        // crossed.
        Vector3 start = from.Position;
        int triangle = from.Triangle;
        int entered = -1;
        // Limit the steps, since a mesh from a damaged file could lead in circles.
        for (int steps = 0; steps < _faces.Length; steps++)
        {
            int exit = -1;
            float fraction = float.PositiveInfinity;
            for (int edge = triangle * 3; edge < triangle * 3 + 3; edge++)
            {
                float at = ShareUntil(start, to, edge);
                if (edge != entered && at < fraction)
                    (exit, fraction) = (edge, at);
            }

            if (fraction >= 1)
            {
                hit = At(to, triangle);
                return false;
            }

            int beyond = _twins[exit];
            if (beyond < 0 || !IsIn(beyond / 3, areaMask))
            {
                hit = At(Vector3.Lerp(start, to, MathF.Max(0, fraction)), triangle);
                return true;
            }

            entered = beyond;
            triangle = beyond / 3;
        }

        hit = from;
        return true;

        NavHit At(Vector3 point, int triangle)
        {
            point.Y = HeightAt(triangle, point);
            return new NavHit { Position = point, Distance = Vector3.Distance(start, point), Area = Data.Areas[triangle], Triangle = triangle };
        }
    }

    /// <summary>Updates the hit if one of these triangles is nearer.</summary>
    private void FindNearer(Vector3 point, int[] triangles, Bvh tree, ref NavHit hit)
    {
        Span<int> open = stackalloc int[BvhTraversal.StackSize(tree)];
        // Most points lie near the mesh: search close by first, then with a growing radius.
        for (float searchRadius = 2; ; searchRadius *= 4)
        {
            var around = new SweptBox(point, Vector3.Zero, new Vector3(MathF.Min(searchRadius, hit.Distance)));
            var walk = new BvhTraversal(tree, around, open);
            while (walk.Next(0, out int leaf))
            {
                int triangle = triangles[leaf];
                Vector3 nearest = Nearest.OnFace(point, _faces[triangle]);
                float distance = Vector3.Distance(point, nearest);
                if (!(distance < hit.Distance || distance == hit.Distance && triangle < hit.Triangle))
                    continue;

                hit = new NavHit { Position = nearest, Distance = distance, Area = Data.Areas[triangle], Triangle = triangle };
                if (distance < searchRadius)
                    around = new SweptBox(point, Vector3.Zero, new Vector3(distance));
            }

            if (hit.Distance <= searchRadius)
                return;
        }
    }

    private static int Next(int edge) => edge % 3 == 2 ? edge - 2 : edge + 1;

    private static int[] FindTwins(int[] indices)
    {
        int[] twins = new int[indices.Length];
        Array.Fill(twins, -1);
        var open = new Dictionary<(int From, int To), int>(indices.Length / 2);
        for (int edge = 0; edge < indices.Length; edge++)
        {
            int from = indices[edge];
            int to = indices[Next(edge)];
            if (open.Remove((to, from), out int twin))
                (twins[edge], twins[twin]) = (twin, edge);
            else
                open[(from, to)] = edge;
        }

        return twins;
    }

    private Vector3 CornerOf(int edge) => Data.Vertices[Data.Indices[edge]];
    private bool IsIn(int triangle, int areaMask) => (areaMask >> Data.Areas[triangle] & 1) != 0;

    /// <summary>
    /// Fraction of a straight way after which it crosses the line of a triangle's edge; infinite if the way does not lead outwards there.
    /// </summary>
    private float ShareUntil(Vector3 from, Vector3 to, int edge)
    {
        Vector3 a = CornerOf(edge);
        Vector3 b = CornerOf(Next(edge));
        // Triangles run clockwise seen from above, so outwards lies to the left of each edge.
        var outwards = new Vector2(a.Z - b.Z, b.X - a.X);
        float speed = Vector2.Dot(outwards, new Vector2(to.X - from.X, to.Z - from.Z));
        float gap = Vector2.Dot(outwards, new Vector2(a.X - from.X, a.Z - from.Z));
        return speed <= 0 ? float.PositiveInfinity : gap / speed;
    }

    private float HeightAt(int triangle, Vector3 point)
    {
        Face face = _faces[triangle];
        Vector3 normal = face.Cross;
        return normal.Y < 1e-6f ? face.A.Y : face.A.Y - (normal.X * (point.X - face.A.X) + normal.Z * (point.Z - face.A.Z)) / normal.Y;
    }
}
