using System.Diagnostics;

namespace Vantrel.Engine;

/// <summary>
/// Bakes a navigation mesh from fixed colliders: rasterises them into spans, grows regions and triangulates each. Runs on any thread and
/// uses the others, too.
/// </summary>
internal static class NavBaker
{
    /// <summary>Side of the tiles that are rasterised in parallel, in cells.</summary>
    private const int ScanSize = 64;

    public static NavMeshData Bake(NavGeometry geometry, NavSettings settings)
    {
        NavGrid grid = NavGrid.Over(geometry.Area, geometry.Floors, settings.VoxelSize);
        var field = new SpanField(grid, settings.AgentClimb, Scan(geometry, grid, settings));
        field.Link();
        field.BuildDistanceField();

        int nearestToEdge = (int)(settings.AgentRadius / grid.CellSize * 10);
        int fewestCells = (int)(settings.MinArea / (grid.CellSize * grid.CellSize));
        List<List<int>> regions = new RegionGrower(field, nearestToEdge, Math.Max(16, settings.TileSize)).Grow(fewestCells);

        // The outline may deviate by a part of the distance that the mesh keeps from walls. With less than one cell it would follow the
        // steps of the cells.
        float tolerance = Math.Clamp(0.55f * settings.AgentRadius / grid.CellSize, 1.1f, 2);
        var pieces = new List<Vector3>[regions.Count];
        // The largest regions first: they take longest.
        int[] order = [.. Enumerable.Range(0, regions.Count).OrderByDescending(i => regions[i].Count)];
        Parallel.For(0, regions.Count, i =>
        {
            int region = order[i];
            List<(Int2 From, Int2 To)> outline = RegionOutline.Of(field, region, regions[region], tolerance);
            pieces[region] = RegionMesher.Triangulate(field, regions[region], outline);
        });

        return Join(pieces, i => field.Spans[regions[i][0]].Area);
    }

    private static List<NavSpan>[] Scan(NavGeometry geometry, NavGrid grid, NavSettings settings)
    {
        int partsX = (grid.Width + ScanSize - 1) / ScanSize;
        int partsZ = (grid.Depth + ScanSize - 1) / ScanSize;
        var parts = new List<NavSpan>[partsX * partsZ];
        Parallel.For(0, parts.Length, () => new SpanRasterizer(geometry, grid, settings), (i, _, scanner) =>
        {
            int x = i % partsX * ScanSize;
            int z = i / partsX * ScanSize;
            parts[i] = scanner.Scan(x, z, Math.Min(grid.Width, x + ScanSize), Math.Min(grid.Depth, z + ScanSize));
            return scanner;
        }, static _ => { });
        return parts;
    }

    /// <summary>Merges the regions' triangles. Equal corners become one, which joins the regions along their seams.</summary>
    private static NavMeshData Join(List<Vector3>[] pieces, Func<int, int> areaOf)
    {
        var corners = new Dictionary<Vector3, int>();
        var indices = new List<int>();
        var areas = new List<byte>();
        for (int piece = 0; piece < pieces.Length; piece++)
        {
            byte area = (byte)areaOf(piece);
            for (int i = 0; i < pieces[piece].Count; i++)
            {
                if (!corners.TryGetValue(pieces[piece][i], out int number))
                    corners.Add(pieces[piece][i], number = corners.Count);
                indices.Add(number);
                if (i % 3 == 0)
                    areas.Add(area);
            }
        }

        var vertices = new Vector3[corners.Count];
        foreach ((Vector3 corner, int number) in corners)
            vertices[number] = corner;
        return new NavMeshData(vertices, [.. indices], [.. areas]);
    }
}
