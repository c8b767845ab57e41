using System.Runtime.InteropServices;

namespace Vantrel.Engine;

/// <summary>Compact heightfield of a bake: all walkable spans and the links between them.</summary>
internal sealed class SpanField
{
    /// <summary>Tolerance for rounding when heights are compared with the climb.</summary>
    private const float Rounding = 0.001f;

    /// <summary>Metres added to the climb between ground and water: the water may be this deep at the shore.</summary>
    private const float ShoreStep = 1.5f;

    private const int Straight = 10;
    private const int Diagonal = 14;

    private readonly float _climb;
    // Index of the first span of each cell.
    private readonly int[] _firstOfCell;

    public SpanField(NavGrid grid, float climb, IReadOnlyList<List<NavSpan>> tiles)
    {
        Grid = grid;
        _climb = climb;
        _firstOfCell = new int[grid.Width * grid.Depth + 1];
        foreach (List<NavSpan> tile in tiles)
        {
            foreach (ref readonly NavSpan span in CollectionsMarshal.AsSpan(tile))
                _firstOfCell[span.Cell + 1]++;
        }

        for (int i = 1; i < _firstOfCell.Length; i++)
            _firstOfCell[i] += _firstOfCell[i - 1];

        Spans = new NavSpan[_firstOfCell[^1]];
        foreach (List<NavSpan> tile in tiles)
        {
            int nextOfCell = 0;
            int cell = -1;
            foreach (ref readonly NavSpan span in CollectionsMarshal.AsSpan(tile))
            {
                if (span.Cell != cell)
                    (cell, nextOfCell) = (span.Cell, _firstOfCell[span.Cell]);
                Spans[nextOfCell++] = span;
            }
        }
    }

    public NavGrid Grid { get; }
    public NavSpan[] Spans { get; }

    public (int X, int Z) CellOf(int spanIndex) => (Spans[spanIndex].Cell % Grid.Width, Spans[spanIndex].Cell / Grid.Width);

    /// <summary>
    /// Links neighbouring spans whose heights agree where their cells meet. Comparing them there, not in the middle, keeps the climb exact
    /// on slopes with large cells.
    /// </summary>
    public void Link()
    {
        Parallel.For(0, Grid.Depth, z =>
        {
            for (int spanIndex = _firstOfCell[z * Grid.Width]; spanIndex < _firstOfCell[(z + 1) * Grid.Width]; spanIndex++)
            {
                for (int side = 0; side < CellSide.Count; side++)
                    Spans[spanIndex].Links[side] = FindNext(spanIndex, side);
            }
        });

        // Where spans lie close above each other, a span may link to a neighbour that links to another span instead. Such one-way links are
        // removed.
        for (int spanIndex = 0; spanIndex < Spans.Length; spanIndex++)
        {
            for (int side = 0; side < CellSide.Count; side++)
            {
                int next = Spans[spanIndex].Links[side];
                if (next >= 0 && Spans[next].Links[CellSide.Opposite(side)] != spanIndex)
                    Spans[spanIndex].Links[side] = -1;
            }
        }
    }

    /// <summary>
    /// Chamfer distance transform with weights 10 and 14 (Borgefors, 1986), in two passes: from the south-west and back from the
    /// north-east.
    /// </summary>
    public void BuildDistanceField()
    {
        NavSpan[] spans = Spans;
        for (int i = 0; i < spans.Length; i++)
        {
            ref NavSpan span = ref spans[i];
            bool isAtEdge = span.Links[CellSide.West] < 0 || span.Links[CellSide.South] < 0 || span.Links[CellSide.East] < 0 || span.Links[CellSide.North] < 0;
            span.EdgeDistance = isAtEdge ? Straight / 2 : Math.Min(Over(i, CellSide.West, CellSide.South), Over(i, CellSide.South, CellSide.East));
        }

        for (int i = spans.Length - 1; i >= 0; i--)
        {
            ref NavSpan span = ref spans[i];
            if (span.EdgeDistance > Straight / 2)
                span.EdgeDistance = Math.Min(span.EdgeDistance, Math.Min(Over(i, CellSide.East, CellSide.North), Over(i, CellSide.North, CellSide.West)));
        }

        // Distance to the edge over the next span on a side, or over the one diagonally behind it.
        int Over(int spanIndex, int side, int turn)
        {
            int next = spans[spanIndex].Links[side];
            int corner = spans[next].Links[turn];
            return Math.Min(spans[next].EdgeDistance + Straight, corner < 0 ? Diagonal : spans[corner].EdgeDistance + Diagonal);
        }
    }

    /// <summary>
    /// Collects the linked spans of regions around a corner of the grid, starting with one of them: south-west, south-east, north-east,
    /// north-west, and -1 where there is none. Whichever of them is the start, the result is the same.
    /// </summary>
    public void GatherAround(int start, int cornerX, int cornerZ, Span<int> around)
    {
        around.Fill(-1);
        (int x, int z) = CellOf(start);
        around[(z < cornerZ ? 0 : 2) + (x < cornerX == z < cornerZ ? 0 : 1)] = start;

        // Follow the links from each known span to the next one around the corner, in both directions.
        for (int pass = 0; pass < 3; pass++)
        {
            for (int i = 0; i < 4; i++)
            {
                if (around[i] < 0)
                    continue;
                Take(ref around[i + 1 & 3], Spans[around[i]].Links[i switch { 0 => CellSide.East, 1 => CellSide.North, 2 => CellSide.West, _ => CellSide.South }]);
                Take(ref around[i + 3 & 3], Spans[around[i]].Links[i switch { 0 => CellSide.North, 1 => CellSide.West, 2 => CellSide.South, _ => CellSide.East }]);
            }
        }

        void Take(ref int slot, int spanIndex)
        {
            if (slot < 0 && spanIndex >= 0 && Spans[spanIndex].Region >= 0)
                slot = spanIndex;
        }
    }

    /// <summary>Height at a corner of the grid: the mean of the spans around it.</summary>
    public float HeightAtCorner(int spanIndex, int cornerX, int cornerZ)
    {
        Span<int> around = stackalloc int[4];
        GatherAround(spanIndex, cornerX, cornerZ, around);
        float sum = 0;
        int count = 0;
        foreach (int next in around)
        {
            if (next < 0)
                continue;

            (int x, int z) = CellOf(next);
            sum += Spans[next].Height + Vector2.Dot(Spans[next].Slope, new Vector2(cornerX - x - 0.5f, cornerZ - z - 0.5f)) * Grid.CellSize;
            count++;
        }

        return sum / count;
    }

    private int FindNext(int from, int side)
    {
        (int x, int z) = CellOf(from);
        x += CellSide.StepX(side);
        z += CellSide.StepZ(side);
        if (x < 0 || z < 0 || x >= Grid.Width || z >= Grid.Depth)
            return -1;

        ref readonly NavSpan span = ref Spans[from];
        var step = new Vector2(CellSide.StepX(side), CellSide.StepZ(side)) * (Grid.CellSize / 2);
        float height = span.Height + Vector2.Dot(span.Slope, step);
        int best = -1;
        float least = float.PositiveInfinity;
        int cell = z * Grid.Width + x;
        for (int i = _firstOfCell[cell]; i < _firstOfCell[cell + 1]; i++)
        {
            ref readonly NavSpan next = ref Spans[i];
            float difference = MathF.Abs(next.Height - Vector2.Dot(next.Slope, step) - height);
            float limit = (next.Area == span.Area ? 0 : ShoreStep) + _climb + Rounding;
            if (difference <= limit && difference < least)
                (best, least) = (i, difference);
        }

        return best;
    }
}
