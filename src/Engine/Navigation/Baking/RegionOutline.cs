namespace Vantrel.Engine;

/// <summary>
/// Traces the outline of a region and simplifies it. Where regions meet, both must get the same corners, or the mesh would crack: outlines
/// are cut where more than two borders meet, and each piece is simplified the same way from both sides.
/// </summary>
internal sealed class RegionOutline
{
    /// <summary>In metres. Longer edges cause slivers that are as long.</summary>
    private const float MaxEdgeLength = 32;

    /// <summary>Metres between ground and edge above which the edge gets another corner.</summary>
    private const float HeightError = 0.5f;

    private readonly SpanField _field;
    private readonly int _region;
    private readonly float _tolerance;
    private readonly int _longestEdge;
    private readonly List<(Int2 From, Int2 To)> _edges = [];
    private readonly Stack<(int From, int To)> _open = new();

    private RegionOutline(SpanField field, int region, float tolerance)
    {
        _field = field;
        _region = region;
        _tolerance = tolerance;
        _longestEdge = Math.Max(4, (int)(MaxEdgeLength / field.Grid.CellSize));
    }

    /// <summary>The edges of a region's simplified outline, between corners of the grid.</summary>
    /// <param name="tolerance">How far the outline may leave the cells' borders, in cells.</param>
    public static List<(Int2 From, Int2 To)> Of(SpanField field, int region, List<int> members, float tolerance)
    {
        var outline = new RegionOutline(field, region, tolerance);
        outline.Trace(members);
        return outline._edges;
    }

    private void Trace(List<int> members)
    {
        // Every side of a cell that does not lead on within the region is a step of an outline, with the region to its left.
        var steps = new List<Step>();
        var stepsFrom = new Dictionary<Int2, (int First, int Second)>();
        foreach (int spanIndex in members)
        {
            for (int side = 0; side < CellSide.Count; side++)
            {
                int next = _field.Spans[spanIndex].Links[side];
                if (next >= 0 && _field.Spans[next].Region == _region)
                    continue;

                (int x, int z) = _field.CellOf(spanIndex);
                Int2 from = side switch { CellSide.South => new(x, z), CellSide.East => new(x + 1, z), CellSide.North => new(x + 1, z + 1), _ => new(x, z + 1) };
                stepsFrom[from] = stepsFrom.TryGetValue(from, out (int First, int Second) known) ? (known.First, steps.Count) : (steps.Count, -1);
                steps.Add(new Step(from, side, spanIndex));
            }
        }

        var isDone = new bool[steps.Count];
        var loop = new List<LoopCorner>();
        for (int start = 0; start < steps.Count; start++)
        {
            if (isDone[start])
                continue;

            loop.Clear();
            for (int at = start; !isDone[at];)
            {
                isDone[at] = true;
                Step step = steps[at];
                loop.Add(new LoopCorner(step.From, _field.HeightAtCorner(step.Top, step.From.X, step.From.Y), IsNode(step.Top, step.From)));

                // Where the region touches itself at a corner, two steps lead on; the left one stays with the same cells.
                (int first, int second) = stepsFrom[step.To];
                at = second >= 0 && steps[second].Side == (step.Side + 1 & 3) ? second : first;
            }

            Simplify(loop);
        }
    }

    /// <summary>
    /// Whether more than two borders of regions meet at a corner, counting empty ground as a region. The result is the same for each region.
    /// </summary>
    private bool IsNode(int spanIndex, Int2 corner)
    {
        Span<int> around = stackalloc int[4];
        _field.GatherAround(spanIndex, corner.X, corner.Y, around);
        int borders = 0;
        for (int i = 0; i < 4; i++)
            borders += RegionOf(around[i]) != RegionOf(around[i + 1 & 3]) ? 1 : 0;
        return borders > 2;

        int RegionOf(int spanIndex) => spanIndex < 0 ? -1 : _field.Spans[spanIndex].Region;
    }

    private void Simplify(List<LoopCorner> loop)
    {
        int first = loop.FindIndex(static c => c.IsNode);
        if (first < 0)
        {
            // There is no node to start from. The lowest corner and the one farthest from it are the same for both regions.
            int lowest = 0;
            for (int i = 1; i < loop.Count; i++)
                lowest = IsBefore(loop[i].Place, loop[lowest].Place) ? i : lowest;

            int farthest = lowest;
            for (int i = 0; i < loop.Count; i++)
            {
                int longer = DistanceSquared(loop[i].Place, loop[lowest].Place).CompareTo(DistanceSquared(loop[farthest].Place, loop[lowest].Place));
                if (longer > 0 || longer == 0 && IsBefore(loop[i].Place, loop[farthest].Place))
                    farthest = i;
            }

            AddPiece(loop, lowest, farthest);
            AddPiece(loop, farthest, lowest);
            return;
        }

        int start = first;
        for (int i = 1; i <= loop.Count; i++)
        {
            int at = (first + i) % loop.Count;
            if (!loop[at].IsNode)
                continue;
            AddPiece(loop, start, at);
            start = at;
        }
    }

    private void AddPiece(List<LoopCorner> loop, int from, int to)
    {
        int steps = (to - from + loop.Count - 1) % loop.Count + 1;
        var corners = new LoopCorner[steps + 1];
        for (int i = 0; i <= steps; i++)
            corners[i] = loop[(from + i) % loop.Count];

        // The neighbouring region traces the piece the other way round. For a closed piece its second corner tells the direction.
        bool isClosed = corners[0].Place == corners[steps].Place;
        if (isClosed ? IsBefore(corners[steps - 1].Place, corners[1].Place) : IsBefore(corners[steps].Place, corners[0].Place))
            Array.Reverse(corners);

        var isKept = new bool[steps + 1];
        isKept[0] = isKept[steps] = true;
        if (isClosed)
            isKept[steps / 2] = true;
        KeepFar(corners, isKept);

        Int2 last = corners[0].Place;
        int lastKept = 0;
        for (int i = 1; i <= steps; i++)
        {
            if (!isKept[i])
                continue;

            int parts = (i - lastKept + _longestEdge - 1) / _longestEdge;
            for (int part = 1; part <= parts; part++)
            {
                Int2 corner = corners[lastKept + (i - lastKept) * part / parts].Place;
                if (corner != last)
                    _edges.Add((last, corner));
                last = corner;
            }

            lastKept = i;
        }
    }

    /// <summary>
    /// Douglas-Peucker: between two kept corners, the one farthest from their line is kept too if it exceeds the tolerance, sideways or in
    /// height.
    /// </summary>
    private void KeepFar(LoopCorner[] corners, bool[] isKept)
    {
        int start = 0;
        for (int i = 1; i < corners.Length; i++)
        {
            if (isKept[i])
            {
                _open.Push((start, i));
                start = i;
            }
        }

        while (_open.TryPop(out (int From, int To) part))
        {
            float farthest = 1;
            int best = -1;
            for (int i = part.From + 1; i < part.To; i++)
            {
                float distance = DistanceFrom(corners[part.From], corners[part.To], corners[i]);
                if (distance > farthest)
                    (farthest, best) = (distance, i);
            }

            if (best < 0)
                continue;

            isKept[best] = true;
            _open.Push((part.From, best));
            _open.Push((best, part.To));
        }
    }

    /// <summary>Distance of a corner from an edge, relative to the tolerance.</summary>
    private float DistanceFrom(in LoopCorner from, in LoopCorner to, in LoopCorner corner)
    {
        Vector2 edge = to.Place - from.Place;
        Vector2 start = corner.Place - from.Place;
        float length = edge.LengthSquared();
        float fraction = length == 0 ? 0 : Math.Clamp(Vector2.Dot(start, edge) / length, 0, 1);
        float beside = (start - edge * fraction).Length();
        float above = MathF.Abs(corner.Height - from.Height - (to.Height - from.Height) * fraction);
        return MathF.Max(beside / _tolerance, above / HeightError);
    }

    private static bool IsBefore(Int2 a, Int2 b) => a.Y != b.Y ? a.Y < b.Y : a.X < b.X;
    private static long DistanceSquared(Int2 a, Int2 b) => (long)(a.X - b.X) * (a.X - b.X) + (long)(a.Y - b.Y) * (a.Y - b.Y);

    /// <param name="IsNode">Whether more than two borders meet at the corner.</param>
    private readonly record struct LoopCorner(Int2 Place, float Height, bool IsNode);

    /// <summary>One side of a cell, walked with the region to the left.</summary>
    private readonly record struct Step(Int2 From, int Side, int Top)
    {
        public Int2 To => From + Side switch
        {
            CellSide.South => new Int2(1, 0),
            CellSide.East => new Int2(0, 1),
            CellSide.North => new Int2(-1, 0),
            _ => new Int2(0, -1)
        };
    }
}
