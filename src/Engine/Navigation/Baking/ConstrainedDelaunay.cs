namespace Vantrel.Engine;

/// <summary>
/// Incremental constrained Delaunay triangulation of points with integer coordinates. Constraints are edges that must be there. All tests
/// are exact in integers, so rounding can never spoil it.
/// </summary>
/// <remarks>
/// Triangle t has the half-edges 3t, 3t+1 and 3t+2, counter-clockwise with X to the right and Z up. Each half-edge has its start point and
/// its twin, the same edge in the neighbouring triangle.
/// </remarks>
internal sealed class ConstrainedDelaunay
{
    private const int SuperTriangleCorners = 3;

    private readonly Stack<int> _uncheckedEdges = new();
    private readonly Queue<(int From, int To)> _crossed = new();
    private readonly List<(int From, int To)> _flipped = [];
    private int[] _x;
    private int[] _z;
    private int[] _edgeOfPoint;
    private int[] _start = new int[1024];
    private int[] _twin = new int[1024];
    private bool[] _isConstrained = new bool[1024];
    private int _lastFound;

    /// <summary>Starts with a super-triangle that is large enough for points from (0, 0) to (width, depth).</summary>
    public ConstrainedDelaunay(int width, int depth, int expectedPoints)
    {
        _x = new int[expectedPoints + SuperTriangleCorners];
        _z = new int[expectedPoints + SuperTriangleCorners];
        _edgeOfPoint = new int[expectedPoints + SuperTriangleCorners];
        int size = Math.Max(width, depth) + 4;
        AddPoint(-3 * size, -size);
        AddPoint(width + 3 * size, -size);
        AddPoint(width / 2, depth + 4 * size);
        EdgeCount = 3;
        for (int i = 0; i < 3; i++)
        {
            _start[i] = i;
            _twin[i] = -1;
            _edgeOfPoint[i] = i;
        }
    }

    public int PointCount { get; private set; }
    public int EdgeCount { get; private set; }
    public int TriangleCount => EdgeCount / 3;

    public int X(int point) => _x[point];
    public int Z(int point) => _z[point];
    public int Corner(int triangle, int number) => _start[triangle * 3 + number];
    public bool IsConstrained(int edge) => _isConstrained[edge];

    /// <summary>The triangle on the other side of an edge, or -1.</summary>
    public int Neighbour(int edge) => _twin[edge] < 0 ? -1 : _twin[edge] / 3;

    /// <summary>Whether a triangle has a corner of the super-triangle, which lies far outside.</summary>
    public bool TouchesSuperTriangle(int triangle) =>
        Corner(triangle, 0) < SuperTriangleCorners || Corner(triangle, 1) < SuperTriangleCorners || Corner(triangle, 2) < SuperTriangleCorners;

    /// <summary>Twice the area of a triangle.</summary>
    public long DoubleArea(int triangle) => Orientation(Corner(triangle, 0), Corner(triangle, 1), Corner(triangle, 2));

    /// <summary>
    /// Adds a point and returns its number. If there already is a point at this position, returns that one's number; on a constraint,
    /// returns -1.
    /// </summary>
    public int Add(int x, int z)
    {
        int found = Locate(x, z, out int edgeUnder);
        for (int edge = found * 3; edge < found * 3 + 3; edge++)
        {
            if (_x[_start[edge]] == x && _z[_start[edge]] == z)
                return _start[edge];
        }

        if (edgeUnder >= 0 && _isConstrained[edgeUnder])
            return -1;

        int point = AddPoint(x, z);
        Split(found, point);
        LegalizeEdges();
        return point;
    }

    /// <summary>Joins two points by constrained edges. False if another constraint is in the way.</summary>
    public bool AddConstraint(int from, int to)
    {
        while (from != to)
        {
            if (!TryFindWay(from, to, out int edge))
                return false;

            if (_start[edge] == from)
            {
                // An edge already leads to the end, or to a point on the way there.
                Constrain(edge);
                from = _start[Next(edge)];
                continue;
            }

            if (!TryCollectCrossed(from, to, edge, out int end))
                return false;

            FlipCrossed(from, end);
            Constrain(EdgeBetween(from, end));
            LegalizeFlipped();
            from = end;
        }

        return true;
    }

    private static int Next(int edge) => edge % 3 == 2 ? edge - 2 : edge + 1;
    private static int Previous(int edge) => edge % 3 == 0 ? edge + 2 : edge - 1;

    /// <summary>Twice the signed area of the triangle: above 0 if the way from a over b to c turns left.</summary>
    private long Orientation(int a, int b, int c) => (long)(_x[b] - _x[a]) * (_z[c] - _z[a]) - (long)(_z[b] - _z[a]) * (_x[c] - _x[a]);

    private bool IsInCircle(int a, int b, int c, int point)
    {
        long ax = _x[a] - _x[point], az = _z[a] - _z[point];
        long bx = _x[b] - _x[point], bz = _z[b] - _z[point];
        long cx = _x[c] - _x[point], cz = _z[c] - _z[point];
        return (Int128)(ax * ax + az * az) * (bx * cz - cx * bz) -
            (Int128)(bx * bx + bz * bz) * (ax * cz - cx * az) +
            (Int128)(cx * cx + cz * cz) * (ax * bz - bx * az) > 0;
    }

    private int AddPoint(int x, int z)
    {
        if (PointCount == _x.Length)
        {
            Array.Resize(ref _x, PointCount * 2);
            Array.Resize(ref _z, PointCount * 2);
            Array.Resize(ref _edgeOfPoint, PointCount * 2);
        }

        _x[PointCount] = x;
        _z[PointCount] = z;
        return PointCount++;
    }

    /// <summary>Walks from the last triangle to the one that contains a point. Also returns the edge if the point lies on one.</summary>
    private int Locate(int x, int z, out int edgeUnder)
    {
        int triangle = _lastFound;
        for (int step = 0; ; step++)
        {
            edgeUnder = -1;
            int across = -1;
            for (int i = 0; i < 3 && across < 0; i++)
            {
                // Constraints could send the walk round in circles. To avoid that, each step starts with another edge.
                int edge = triangle * 3 + (i + step) % 3;
                int a = _start[edge];
                int b = _start[Next(edge)];
                long side = (long)(_x[b] - _x[a]) * (z - _z[a]) - (long)(_z[b] - _z[a]) * (x - _x[a]);
                if (side < 0)
                    across = edge;
                else if (side == 0)
                    edgeUnder = edge;
            }

            if (across < 0)
                return _lastFound = triangle;
            triangle = _twin[across] / 3;
        }
    }

    /// <summary>
    /// Splits a triangle into three around a point. If the point lies on an edge, one of them is flat; the flips that follow remove that
    /// edge.
    /// </summary>
    private void Split(int triangle, int point)
    {
        int ab = triangle * 3;
        int a = _start[ab], b = _start[ab + 1], c = _start[ab + 2];
        int second = AddTriangle();
        int third = AddTriangle();
        Set(second, b, _twin[ab + 1], _isConstrained[ab + 1]);
        Set(third, c, _twin[ab + 2], _isConstrained[ab + 2]);
        Set(second + 1, c, third + 2, false);
        Set(second + 2, point, ab + 1, false);
        Set(third + 1, a, ab + 2, false);
        Set(third + 2, point, second + 1, false);
        Set(ab + 1, b, second + 2, false);
        Set(ab + 2, point, third + 1, false);
        _uncheckedEdges.Push(ab);
        _uncheckedEdges.Push(second);
        _uncheckedEdges.Push(third);
    }

    private int AddTriangle()
    {
        if (EdgeCount + 3 > _start.Length)
        {
            Array.Resize(ref _start, _start.Length * 2);
            Array.Resize(ref _twin, _start.Length);
            Array.Resize(ref _isConstrained, _start.Length);
        }

        EdgeCount += 3;
        return EdgeCount - 3;
    }

    private void Set(int edge, int start, int twin, bool isConstrained)
    {
        _start[edge] = start;
        _twin[edge] = twin;
        _isConstrained[edge] = isConstrained;
        _edgeOfPoint[start] = edge;
        if (twin >= 0)
            _twin[twin] = edge;
    }

    /// <summary>Lawson flips around a new point, until every edge is Delaunay or a constraint.</summary>
    private void LegalizeEdges()
    {
        while (_uncheckedEdges.TryPop(out int edge))
        {
            if (!IsIllegal(edge))
                continue;

            int twin = _twin[edge];
            Flip(edge);
            _uncheckedEdges.Push(edge);
            _uncheckedEdges.Push(Previous(twin));
        }
    }

    private bool IsIllegal(int edge) =>
        !_isConstrained[edge] && _twin[edge] >= 0 &&
        IsInCircle(_start[edge], _start[Next(edge)], _start[Previous(edge)], _start[Previous(_twin[edge])]);

    /// <summary>
    /// Flips the edge between two triangles so that it joins their other corners. Afterwards the two outer edges that do not touch the first
    /// triangle's apex are <paramref name="edge"/> itself and the one before its old twin.
    /// </summary>
    private void Flip(int edge)
    {
        int twin = _twin[edge];
        int toApex = Next(edge);
        int toOther = Next(twin);
        int apex = _start[Previous(edge)];
        int other = _start[Previous(twin)];
        (int outside, bool isConstrained) = (_twin[toOther], _isConstrained[toOther]);
        (int outsideTwin, bool isTwinFence) = (_twin[toApex], _isConstrained[toApex]);
        Set(edge, _start[edge], outside, isConstrained);
        Set(twin, _start[twin], outsideTwin, isTwinFence);
        Set(toApex, other, toOther, false);
        Set(toOther, apex, toApex, false);
    }

    private void Constrain(int edge)
    {
        _isConstrained[edge] = true;
        if (_twin[edge] >= 0)
            _isConstrained[_twin[edge]] = true;
    }

    /// <summary>
    /// Searches around a point for the way to another: an edge that leaves the point in that direction, or the first edge that the way
    /// there crosses.
    /// </summary>
    private bool TryFindWay(int from, int to, out int edge)
    {
        int first = _edgeOfPoint[from];
        edge = first;
        do
        {
            int right = _start[Next(edge)];
            long side = Orientation(from, to, right);
            if (right == to || side == 0 && IsAhead(from, to, right))
                return true;

            if (side < 0 && Orientation(from, to, _start[Previous(edge)]) > 0)
            {
                edge = Next(edge);
                return true;
            }

            edge = _twin[Previous(edge)];
        }
        while (edge != first && edge >= 0);

        return false;
    }

    private bool IsAhead(int from, int to, int point) =>
        (long)(_x[to] - _x[from]) * (_x[point] - _x[from]) + (long)(_z[to] - _z[from]) * (_z[point] - _z[from]) > 0;

    /// <summary>Lists the edges that lie across the way, up to its end or the first point exactly on it.</summary>
    private bool TryCollectCrossed(int from, int to, int edge, out int end)
    {
        _crossed.Clear();
        while (true)
        {
            end = -1;
            if (_isConstrained[edge])
                return false;

            _crossed.Enqueue((_start[edge], _start[Next(edge)]));
            int twin = _twin[edge];
            end = _start[Previous(twin)];
            long side = end == to ? 0 : Orientation(from, to, end);
            if (side == 0)
                return true;
            edge = side > 0 ? Next(twin) : Previous(twin);
        }
    }

    /// <summary>
    /// Flips the crossed edges until none is left; see Sloan, "A Fast Algorithm for Generating Constrained Delaunay Triangulations" (1993).
    /// </summary>
    private void FlipCrossed(int from, int to)
    {
        _flipped.Clear();
        while (_crossed.TryDequeue(out (int From, int To) across))
        {
            int edge = EdgeBetween(across.From, across.To);
            int apex = _start[Previous(edge)];
            int other = _start[Previous(_twin[edge])];
            // The edge can be flipped only if both triangles form a convex quadrilateral. Others wait until their neighbours have changed.
            if (Math.Sign(Orientation(other, apex, across.From)) * Math.Sign(Orientation(other, apex, across.To)) >= 0)
            {
                _crossed.Enqueue(across);
                continue;
            }

            Flip(edge);
            bool isStillAcross = apex != from && apex != to && other != from && other != to &&
                Orientation(from, to, apex) > 0 != Orientation(from, to, other) > 0;
            if (isStillAcross)
                _crossed.Enqueue((apex, other));
            else
                _flipped.Add((apex, other));
        }
    }

    private int EdgeBetween(int from, int to)
    {
        // Search from the other end: the triangles around a corner of the super-triangle form no full circle.
        if (from < SuperTriangleCorners)
            return _twin[EdgeBetween(to, from)];

        int edge = _edgeOfPoint[from];
        while (_start[Next(edge)] != to)
            edge = _twin[Previous(edge)];
        return edge;
    }

    private void LegalizeFlipped()
    {
        bool hasFlipped = true;
        while (hasFlipped)
        {
            hasFlipped = false;
            for (int i = 0; i < _flipped.Count; i++)
            {
                int edge = EdgeBetween(_flipped[i].From, _flipped[i].To);
                if (!IsIllegal(edge))
                    continue;

                _flipped[i] = (_start[Previous(edge)], _start[Previous(_twin[edge])]);
                Flip(edge);
                hasFlipped = true;
            }
        }
    }
}
