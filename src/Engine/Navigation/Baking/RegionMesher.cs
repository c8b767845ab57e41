namespace Vantrel.Engine;

/// <summary>Triangulates one region so that the mesh follows the ground.</summary>
internal sealed class RegionMesher
{
    /// <summary>Usual distance in metres between the extra points inside a region.</summary>
    private const float PointSpacing = 32;

    /// <summary>Metres between ground and triangle above which the triangle gets another corner.</summary>
    private const float HeightError = 0.5f;

    /// <summary>Each pass adds at most one corner per triangle.</summary>
    private const int HeightPasses = 4;

    /// <summary>Twice the area, in cells, below which a triangle is not refined.</summary>
    private const int SmallTriangle = 40;

    private readonly SpanField _field;
    private readonly ConstrainedDelaunay _triangles;
    // The region's rectangle in the grid, and the span in each of its cells; -1 where the region has none.
    private readonly int _originX;
    private readonly int _originZ;
    private readonly int _width;
    private readonly int _depth;
    private readonly int[] _tops;
    private readonly List<float> _heights = [];
    private bool[] _isInside = [];
    private bool _hasAllConstraints = true;

    private RegionMesher(SpanField field, List<int> members)
    {
        _field = field;
        (int lowX, int lowZ) = (int.MaxValue, int.MaxValue);
        (int highX, int highZ) = (0, 0);
        foreach (int spanIndex in members)
        {
            (int x, int z) = field.CellOf(spanIndex);
            (lowX, lowZ) = (Math.Min(lowX, x), Math.Min(lowZ, z));
            (highX, highZ) = (Math.Max(highX, x), Math.Max(highZ, z));
        }

        (_originX, _originZ) = (lowX, lowZ);
        (_width, _depth) = (highX - lowX + 1, highZ - lowZ + 1);
        _tops = new int[_width * _depth];
        Array.Fill(_tops, -1);
        foreach (int spanIndex in members)
        {
            (int x, int z) = field.CellOf(spanIndex);
            _tops[(z - _originZ) * _width + x - _originX] = spanIndex;
        }

        _triangles = new ConstrainedDelaunay(_width, _depth, members.Count / 32 + 64);
    }

    /// <summary>The triangles' corners, three for each, facing up. Neighbouring regions have exactly equal corners along their seam.</summary>
    public static List<Vector3> Triangulate(SpanField field, List<int> members, List<(Int2 From, Int2 To)> outline)
    {
        var mesher = new RegionMesher(field, members);
        mesher.AddPoints(outline);
        mesher.FollowGround();
        return mesher.Collect();
    }

    private void AddPoints(List<(Int2 From, Int2 To)> outline)
    {
        var points = new HashSet<Int2>();
        foreach ((Int2 from, Int2 to) in outline)
        {
            points.Add(from);
            points.Add(to);
        }

        // A loose lattice keeps the triangles from becoming slivers. Its points lie at the same corners of the grid for every region.
        int spacing = Math.Max(12, (int)(PointSpacing / _field.Grid.CellSize));
        for (int z = (_originZ + spacing - 1) / spacing * spacing; z < _originZ + _depth; z += spacing)
        {
            for (int x = (_originX + spacing - 1) / spacing * spacing; x < _originX + _width; x += spacing)
            {
                if (IsDeepInside(x - _originX, z - _originZ, spacing / 4))
                    points.Add(new Int2(x, z));
            }
        }

        var numbers = new Dictionary<Int2, int>(points.Count);
        foreach (Int2 point in InStripes(points))
            numbers[point] = _triangles.Add(point.X - _originX, point.Y - _originZ);
        foreach ((Int2 from, Int2 to) in outline)
            _hasAllConstraints &= _triangles.AddConstraint(numbers[from], numbers[to]);
    }

    /// <summary>
    /// Whether a lattice point is far from the border. A nearer one could lie exactly on the simplified outline, and the neighbouring
    /// region would not have it.
    /// </summary>
    private bool IsDeepInside(int x, int z, int margin)
    {
        for (int cellZ = z - margin; cellZ < z + margin; cellZ++)
        {
            for (int cellX = x - margin; cellX < x + margin; cellX++)
            {
                if (SpanAt(cellX, cellZ) < 0)
                    return false;
            }
        }

        return true;
    }

    /// <summary>
    /// Sorts points in stripes, to and fro: the triangulation searches each from the last one, so near neighbours are found quickly.
    /// </summary>
    private Int2[] InStripes(HashSet<Int2> points)
    {
        int height = Math.Max(8, (int)MathF.Sqrt(_width * _depth / (float)Math.Max(1, points.Count)) * 4);
        Int2[] sorted = [.. points];
        Array.Sort(sorted, (a, b) =>
        {
            int stripe = a.Y / height;
            if (stripe != b.Y / height)
                return stripe.CompareTo(b.Y / height);
            int order = a.X != b.X ? a.X.CompareTo(b.X) : a.Y.CompareTo(b.Y);
            return stripe % 2 == 0 ? order : -order;
        });
        return sorted;
    }

    // Greedy insertion (Garland and Heckbert, 1995): each pass adds the worst points of triangles that leave the ground.
    private void FollowGround()
    {
        MarkInside();
        for (int pass = 0; pass < HeightPasses; pass++)
        {
            var missing = new List<Int2>();
            for (int triangle = 0; triangle < _triangles.TriangleCount; triangle++)
            {
                if (_isInside[triangle] && _triangles.DoubleArea(triangle) >= SmallTriangle && FindWorstPlace(triangle) is { } point)
                    missing.Add(point);
            }

            if (missing.Count == 0)
                return;

            foreach (Int2 point in missing)
                _triangles.Add(point.X, point.Y);
            MarkInside();
        }
    }

    /// <summary>Samples a triangle and returns the point where the ground is farthest from it; null if no sample is far.</summary>
    private Int2? FindWorstPlace(int triangle)
    {
        const int Parts = 6;
        int a = _triangles.Corner(triangle, 0), b = _triangles.Corner(triangle, 1), c = _triangles.Corner(triangle, 2);
        float heightA = HeightOf(a), heightB = HeightOf(b), heightC = HeightOf(c);
        Vector2 placeA = PointOf(a), sideB = PointOf(b) - placeA, sideC = PointOf(c) - placeA;
        float worst = HeightError;
        Int2? found = null;
        for (int i = 1; i < Parts; i++)
        {
            for (int k = 1; k < Parts - i; k++)
            {
                float u = (float)i / Parts;
                float v = (float)k / Parts;
                Vector2 point = placeA + sideB * u + sideC * v;
                int x = (int)MathF.Round(point.X);
                int z = (int)MathF.Round(point.Y);
                int spanIndex = SpanAt(x, z);
                if (spanIndex < 0 || SpanAt(x - 1, z - 1) < 0)
                    continue;

                float error = MathF.Abs(_field.Spans[spanIndex].Height - (heightA + (heightB - heightA) * u + (heightC - heightA) * v));
                if (error > worst)
                    (worst, found) = (error, new Int2(x, z));
            }
        }

        return found;
    }

    /// <summary>
    /// Decides which triangles belong to the region. If no constraint is missing, each part between them is kept or dropped as a whole, by
    /// the larger share of its area: simplified outlines cut corners, and single triangles there would leave teeth.
    /// </summary>
    private void MarkInside()
    {
        _isInside = new bool[_triangles.TriangleCount];
        var isSeen = new bool[_triangles.TriangleCount];
        var open = new Stack<int>();
        var part = new List<int>();
        for (int first = 0; first < isSeen.Length; first++)
        {
            if (isSeen[first])
                continue;

            part.Clear();
            open.Push(first);
            isSeen[first] = true;
            long balance = 0;
            bool isOuter = false;
            while (open.TryPop(out int triangle))
            {
                part.Add(triangle);
                isOuter |= _triangles.TouchesSuperTriangle(triangle);
                balance += LiesOnRegion(triangle) ? _triangles.DoubleArea(triangle) : -_triangles.DoubleArea(triangle);
                for (int edge = triangle * 3; edge < triangle * 3 + 3 && _hasAllConstraints; edge++)
                {
                    int next = _triangles.Neighbour(edge);
                    if (next >= 0 && !isSeen[next] && !_triangles.IsConstrained(edge))
                    {
                        isSeen[next] = true;
                        open.Push(next);
                    }
                }
            }

            foreach (int triangle in part)
                _isInside[triangle] = balance > 0 && !isOuter;
        }
    }

    private bool LiesOnRegion(int triangle)
    {
        Vector2 middle = (PointOf(_triangles.Corner(triangle, 0)) + PointOf(_triangles.Corner(triangle, 1)) + PointOf(_triangles.Corner(triangle, 2))) / 3;
        return SpanAt((int)MathF.Floor(middle.X), (int)MathF.Floor(middle.Y)) >= 0;
    }

    private List<Vector3> Collect()
    {
        var corners = new List<Vector3>();
        for (int triangle = 0; triangle < _triangles.TriangleCount; triangle++)
        {
            if (!_isInside[triangle])
                continue;

            // Seen from above, with X to the right and Z up, faces that look up run clockwise.
            for (int i = 2; i >= 0; i--)
            {
                int point = _triangles.Corner(triangle, i);
                Vector2 position = _field.Grid.ToWorld(_triangles.X(point) + _originX, _triangles.Z(point) + _originZ);
                corners.Add(new Vector3(position.X, HeightOf(point), position.Y));
            }
        }

        return corners;
    }

    private float HeightOf(int point)
    {
        while (_heights.Count <= point)
            _heights.Add(float.NaN);
        if (!float.IsNaN(_heights[point]))
            return _heights[point];

        int x = _triangles.X(point);
        int z = _triangles.Z(point);
        int spanIndex = SpanAt(x, z);
        for (int i = 1; i < 4 && spanIndex < 0; i++)
            spanIndex = SpanAt(x - (i & 1), z - (i >> 1));
        return _heights[point] = spanIndex < 0 ? 0 : _field.HeightAtCorner(spanIndex, x + _originX, z + _originZ);
    }

    private Vector2 PointOf(int point) => new(_triangles.X(point), _triangles.Z(point));
    private int SpanAt(int x, int z) => x < 0 || z < 0 || x >= _width || z >= _depth ? -1 : _tops[z * _width + x];
}
