namespace Vantrel.Engine;

/// <summary>
/// Groups the spans that an agent can stand on into regions: flat sheets of one kind of ground. A region never has two spans in one cell,
/// so a bridge and the valley below it become two regions.
/// </summary>
internal sealed class RegionGrower(SpanField field, int nearestToEdge, int tileSize)
{
    private readonly NavSpan[] _spans = field.Spans;
    private readonly List<List<int>> _regions = [];
    // The last span of each cell that any region took. Its NavSpan.Region tells whether that was the growing region.
    private readonly int[] _ownerOfCell = new int[field.Grid.Width * field.Grid.Depth];
    private readonly Queue<int> _open = new();

    /// <summary>
    /// Returns the regions of all islands with at least <paramref name="fewestCells"/> cells. <see cref="NavSpan.Region"/> is the index
    /// into the result.
    /// </summary>
    public List<List<int>> Grow(int fewestCells)
    {
        Array.Fill(_ownerOfCell, -1);
        for (int spanIndex = 0; spanIndex < _spans.Length; spanIndex++)
        {
            if (IsFree(spanIndex))
                GrowFrom(spanIndex);
        }

        return KeepLarge(fewestCells);
    }

    private bool IsFree(int spanIndex) => spanIndex >= 0 && _spans[spanIndex].Region == NavSpan.NoRegion && _spans[spanIndex].EdgeDistance >= nearestToEdge;

    private void GrowFrom(int start)
    {
        int region = _regions.Count;
        var members = new List<int>();
        Take(start);
        while (_open.TryDequeue(out int spanIndex))
        {
            members.Add(spanIndex);
            for (int side = 0; side < CellSide.Count; side++)
            {
                int next = _spans[spanIndex].Links[side];
                if (IsFree(next) && _spans[next].Area == _spans[start].Area && TileOf(next) == TileOf(start) && Fits(next, region))
                    Take(next);
            }
        }

        _regions.Add(members);

        void Take(int spanIndex)
        {
            _spans[spanIndex].Region = region;
            _ownerOfCell[_spans[spanIndex].Cell] = spanIndex;
            _open.Enqueue(spanIndex);
        }
    }

    private (int, int) TileOf(int spanIndex)
    {
        (int x, int z) = field.CellOf(spanIndex);
        return (x / tileSize, z / tileSize);
    }

    /// <summary>
    /// Whether the region stays flat with this span: the region has no span in the same cell yet, and all its spans next to this one are
    /// linked to it.
    /// </summary>
    private bool Fits(int spanIndex, int region)
    {
        (int x, int z) = field.CellOf(spanIndex);
        if (MemberAt(x, z, region) >= 0)
            return false;

        for (int side = 0; side < CellSide.Count; side++)
        {
            int beside = MemberAt(x + CellSide.StepX(side), z + CellSide.StepZ(side), region);
            if (beside >= 0 && _spans[spanIndex].Links[side] != beside)
                return false;

            int turn = side + 1 & 3;
            int corner = MemberAt(x + CellSide.StepX(side) + CellSide.StepX(turn), z + CellSide.StepZ(side) + CellSide.StepZ(turn), region);
            if (corner >= 0 && Follow(spanIndex, side, turn) != corner && Follow(spanIndex, turn, side) != corner)
                return false;
        }

        return true;
    }

    private int Follow(int spanIndex, int side, int thenSide)
    {
        int next = _spans[spanIndex].Links[side];
        return next < 0 ? -1 : _spans[next].Links[thenSide];
    }

    private int MemberAt(int x, int z, int region)
    {
        if (x < 0 || z < 0 || x >= field.Grid.Width || z >= field.Grid.Depth)
            return -1;

        int owner = _ownerOfCell[z * field.Grid.Width + x];
        return owner >= 0 && _spans[owner].Region == region ? owner : -1;
    }

    /// <summary>Drops the regions of small islands. An island is a set of regions joined by links, found by union-find with path halving.</summary>
    private List<List<int>> KeepLarge(int fewestCells)
    {
        int[] island = [.. Enumerable.Range(0, _regions.Count)];
        for (int spanIndex = 0; spanIndex < _spans.Length; spanIndex++)
        {
            if (_spans[spanIndex].Region < 0)
                continue;
            Join(_spans[spanIndex].Region, _spans[spanIndex].Links[CellSide.East]);
            Join(_spans[spanIndex].Region, _spans[spanIndex].Links[CellSide.North]);
        }

        var cells = new int[_regions.Count];
        for (int region = 0; region < _regions.Count; region++)
            cells[IslandOf(region)] += _regions[region].Count;

        var kept = new List<List<int>>();
        for (int region = 0; region < _regions.Count; region++)
        {
            bool isKept = cells[IslandOf(region)] >= fewestCells;
            foreach (int spanIndex in _regions[region])
                _spans[spanIndex].Region = isKept ? kept.Count : NavSpan.NoRegion;
            if (isKept)
                kept.Add(_regions[region]);
        }

        return kept;

        void Join(int region, int next)
        {
            if (next >= 0 && _spans[next].Region >= 0)
                island[IslandOf(_spans[next].Region)] = IslandOf(region);
        }

        int IslandOf(int region)
        {
            while (island[region] != region)
                region = island[region] = island[island[region]];
            return region;
        }
    }
}
