namespace Vantrel.Engine;

/// <summary>
/// Triangulates a polygon in space by ear clipping, seen along its normal. Also finds points and lines inside the polygon.
/// </summary>
internal sealed class PolygonTriangulator
{
    /// <summary>Corners that are less out of line than this, measured against the length of the sides, lie on one line.</summary>
    private const float Flat = 1e-6f;

    private readonly Vector2[] _corners;
    private readonly float[] _heights;
    private readonly Vector3 _origin, _middle, _right, _up;

    public PolygonTriangulator(ReadOnlySpan<Vector3> outline)
    {
        _origin = outline.Length > 0 ? outline[0] : Vector3.Zero;
        Vector3 normal = Vector3.Zero;
        for (int i = 1; i + 1 < outline.Length; i++)
            normal += Vector3.Cross(outline[i] - _origin, outline[i + 1] - _origin);

        Quaternion turn = Turn.Look(normal);
        (_right, _up) = (Vector3.Transform(Vector3.UnitX, turn), Vector3.Transform(Vector3.UnitY, turn));
        (_corners, _heights) = (new Vector2[outline.Length], new float[outline.Length]);
        for (int i = 0; i < outline.Length; i++)
        {
            _corners[i] = new Vector2(Vector3.Dot(outline[i] - _origin, _right), Vector3.Dot(outline[i] - _origin, _up));
            _heights[i] = Vector3.Dot(outline[i] - _origin, Vector3.Cross(_right, _up));
            _middle += outline[i] / outline.Length;
        }
    }

    /// <summary>Whether the outline crosses itself or has no area. Known only after <see cref="Triangulate"/>.</summary>
    public bool IsSelfIntersecting { get; private set; }

    /// <summary>
    /// Returns the triangles, each with its corners in the direction of the outline. There are two triangles fewer than corners. Each corner is
    /// part of a triangle, even one in the middle of a side.
    /// </summary>
    public int[] Triangulate()
    {
        if (_corners.Length < 3)
            return [];

        var triangles = new List<int>((_corners.Length - 2) * 3);
        List<int> left = [.. Enumerable.Range(0, _corners.Length)];
        List<float> shapes = [.. left.Select(i => EarShape(left, i))];
        while (left.Count > 3)
        {
            int ear = Best(shapes);
            if (shapes[ear] <= 0)
            {
                // Test all corners again: one that blocked an ear may have been cut off since. If there still is no ear, the outline is
                // not a simple polygon, and any triangle will do.
                for (int i = 0; i < left.Count; i++)
                    shapes[i] = EarShape(left, i);
                ear = Best(shapes);
                IsSelfIntersecting |= shapes[ear] <= 0;
            }

            triangles.AddRange([left[(ear + left.Count - 1) % left.Count], left[ear], left[(ear + 1) % left.Count]]);
            left.RemoveAt(ear);
            shapes.RemoveAt(ear);
            foreach (int neighbour in (ReadOnlySpan<int>)[(ear + left.Count - 1) % left.Count, ear % left.Count])
                shapes[neighbour] = EarShape(left, neighbour);
        }

        IsSelfIntersecting |= EarShape(left, 0) <= 0;
        triangles.AddRange(left);
        return [.. triangles];
    }

    /// <summary>
    /// Finds a point in the kernel of the polygon, from which straight lines lead to every corner inside it. Null unless the polygon is
    /// star-shaped.
    /// </summary>
    public Vector3? FindKernelPoint()
    {
        int count = _corners.Length;
        if (Enumerable.Range(0, count).All(i =>
            Area(_corners[i], _corners[(i + 1) % count], _corners[(i + 2) % count]) >= -Flat * (_corners[(i + 2) % count] - _corners[i]).LengthSquared()))
            return _middle;

        // Clip a large square at every side: what remains is the kernel.
        float reach = _corners.Max(static corner => corner.Length()) * 2;
        List<Vector2> view = [new(-reach, -reach), new(reach, -reach), new(reach, reach), new(-reach, reach)];
        for (int i = 0; i < count && view.Count > 0; i++)
            view = Inner(view, _corners[i], _corners[(i + 1) % count]);
        Vector2 middle = view.Aggregate(Vector2.Zero, (sum, corner) => sum + corner / view.Count);
        return view.Count > 2 && SeesAll(middle) ? _origin + _right * middle.X + _up * middle.Y : null;
    }

    /// <summary>True if the straight way between two corners runs through the polygon and touches nothing else.</summary>
    public bool CanCut(int from, int to)
    {
        (Vector2 a, Vector2 b) = (_corners[from], _corners[to]);
        float least = Flat * (b - a).LengthSquared();
        if (AreaBetween(from, to) <= least || AreaBetween(to, from) <= least)
            return false;

        for (int i = 0; i < _corners.Length; i++)
        {
            int next = (i + 1) % _corners.Length;
            if (i != from && i != to && next != from && next != to
                && Area(a, b, _corners[i]) * Area(a, b, _corners[next]) <= 0 && Area(_corners[i], _corners[next], a) * Area(_corners[i], _corners[next], b) <= 0)
                return false;
        }

        return Contains((a + b) / 2);
    }

    private static int Best(List<float> shapes)
    {
        int best = 0;
        for (int i = 1; i < shapes.Count; i++)
        {
            if (shapes[i] > shapes[best])
                best = i;
        }

        return best;
    }

    /// <summary>Twice the area of a triangle; positive if its corners run in the direction of the outline.</summary>
    private static float Area(Vector2 a, Vector2 b, Vector2 c) => (b.X - a.X) * (c.Y - a.Y) - (b.Y - a.Y) * (c.X - a.X);

    /// <summary>Twice the area between the outline from one corner to another and the straight way back.</summary>
    private float AreaBetween(int from, int to)
    {
        float sum = 0;
        for (int i = from; i != to; i = (i + 1) % _corners.Length)
            sum += Area(_corners[from], _corners[i], _corners[(i + 1) % _corners.Length]);
        return sum;
    }

    private static List<Vector2> Inner(List<Vector2> polygon, Vector2 from, Vector2 to)
    {
        var inner = new List<Vector2>();
        for (int i = 0; i < polygon.Count; i++)
        {
            (Vector2 a, Vector2 b) = (polygon[i], polygon[(i + 1) % polygon.Count]);
            (float sideA, float sideB) = (Area(from, to, a), Area(from, to, b));
            if (sideA >= 0)
                inner.Add(a);
            if (sideA * sideB < 0)
                inner.Add(Vector2.Lerp(a, b, sideA / (sideA - sideB)));
        }

        return inner;
    }

    /// <summary>How well the triangle at a corner is shaped; 0 or less if it cannot be cut off.</summary>
    private float EarShape(List<int> left, int at)
    {
        int before = left[(at + left.Count - 1) % left.Count], tip = left[at], after = left[(at + 1) % left.Count];
        (Vector2 a, Vector2 b, Vector2 c) = (_corners[before], _corners[tip], _corners[after]);
        float longest = MathF.Max((b - a).LengthSquared(), MathF.Max((c - b).LengthSquared(), (a - c).LengthSquared()));
        float area = Area(a, b, c), tolerance = -Flat * longest;
        if (area <= -tolerance)
            return 0;

        foreach (int other in left)
        {
            Vector2 p = _corners[other];
            if (other != before && other != tip && other != after && p != a && p != b && p != c
                && Area(a, b, p) >= tolerance && Area(b, c, p) >= tolerance && Area(c, a, p) >= tolerance)
                return 0;
        }

        // An outline that is not flat can be triangulated in several ways. Cutting off low corners first gives the fullest shape.
        float rise = (_heights[before] + _heights[after]) / 2 - _heights[tip];
        return area / longest * MathF.Max(1 + rise / MathF.Sqrt(longest), 0.01f);
    }

    private bool SeesAll(Vector2 point)
    {
        for (int i = 0; i < _corners.Length; i++)
        {
            (Vector2 a, Vector2 b) = (_corners[i], _corners[(i + 1) % _corners.Length]);
            if (Area(a, b, point) <= Flat * MathF.Max((a - point).LengthSquared(), (b - a).LengthSquared()))
                return false;
        }

        return true;
    }

    private bool Contains(Vector2 point)
    {
        bool isInside = false;
        for (int i = 0; i < _corners.Length; i++)
        {
            (Vector2 a, Vector2 b) = (_corners[i], _corners[(i + 1) % _corners.Length]);
            if (a.Y > point.Y != b.Y > point.Y && point.X < (b.X - a.X) * (point.Y - a.Y) / (b.Y - a.Y) + a.X)
                isInside = !isInside;
        }

        return isInside;
    }
}
