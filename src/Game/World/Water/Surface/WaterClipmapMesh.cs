namespace Vantrel.Core;

/// <summary>
/// The flat grids that the sea's shader moves. U is the position across the ring. V is 1 at those vertices of a ring's outer edge that
/// the next, coarser ring lacks. To leave no gap, the shader moves each of them to the middle between its two neighbours on the edge. The
/// mesh's tangents give the direction of the edge.
/// </summary>
public static class WaterClipmapMesh
{
    /// <summary>Extends the bounds by the height of the waves, so that no visible block is culled.</summary>
    public const float BoundsHalfHeight = 24;

    /// <summary>Builds a ring as four blocks, since the camera mostly sees only two of them.</summary>
    public static Mesh[] BuildRing(WaterClipmapLayout layout, int ring)
    {
        int cells = layout.ringCells, half = cells / 2, hole = cells / 4, width = half - hole;
        return ring == 0
            ? [Block(-half, -half, half, half, "SW"), Block(0, -half, half, half, "SE"), Block(-half, 0, half, half, "NW"), Block(0, 0, half, half, "NE")]
            : [Block(-half, hole, cells, width, "N"), Block(-half, -half, cells, width, "S"), Block(-half, -hole, width, 2 * hole, "W"), Block(hole, -hole, width, 2 * hole, "E")];

        Mesh Block(int x0, int z0, int nx, int nz, string side) => BuildBlock(layout, ring, x0, z0, nx, nz, $"Ring{ring} {side}");
    }

    public static Mesh BuildBlock(WaterClipmapLayout layout, int ring, int x0, int z0, int nx, int nz, string name)
    {
        int row = nx + 1, count = row * (nz + 1), edge = ring < layout.ringCount - 1 ? layout.ringCells / 2 : int.MaxValue;
        var positions = new Vector3[count];
        var uv = new Vector2[count];
        var stitches = new Vector4[count];
        var indices = new List<int>(nx * nz * 6);
        for (int i = 0; i < count; i++)
        {
            int x = x0 + i % row, z = z0 + i / row;
            Vector2 position = new Vector2(x, z) * layout.Spacing(ring);
            positions[i] = new Vector3(position.X, 0, position.Y);
            stitches[i] = Math.Abs(z) == edge && x % 2 != 0 ? Vector4.UnitX : Math.Abs(x) == edge && z % 2 != 0 ? Vector4.UnitZ : Vector4.Zero;
            uv[i] = new Vector2(layout.ShareAcross(ring, position), stitches[i].Length());
            if (i % row < nx && i / row < nz)
                indices.AddRange([i, i + row, i + 1, i + 1, i + row, i + row + 1]);
        }

        return Finish(name, positions, uv, stitches, [.. indices]);
    }

    /// <summary>The still water from the last ring to the horizon. It has every corner of that ring's edge, or single pixels would show through the seam.</summary>
    public static Mesh BuildFarDisc(float innerRadius, float outerRadius, int cells)
    {
        Vector3[] square = [new(-1, 0, -1), new(1, 0, -1), new(1, 0, 1), new(-1, 0, 1)];
        var edge = new Vector3[4 * cells];
        var indices = new List<int>();
        for (int i = 0; i < edge.Length; i++)
        {
            int side = i / cells, next = (side + 1) % 4, step = i % cells;
            edge[i] = square[side] * innerRadius + (square[next] - square[side]) * (innerRadius / cells * step);
            int after = (i + 1) % edge.Length;
            indices.AddRange([i, after, edge.Length + (step < cells / 2 ? side : next)]);
            if (step == cells / 2)
                indices.AddRange([i, edge.Length + next, edge.Length + side]);
        }

        Vector3[] positions = [.. edge, .. square.Select(corner => corner * MathF.Max(2 * innerRadius, outerRadius))];
        return Finish("Far", positions, [.. positions.Select(static _ => Vector2.UnitX)], new Vector4[positions.Length], [.. indices]);
    }

    private static Mesh Finish(string name, Vector3[] positions, Vector2[] uv, Vector4[] stitches, int[] indices)
    {
        Bounds flat = Bounds.Of(positions);
        var padding = new Vector3(0, BoundsHalfHeight, 0);
        return new Mesh(positions, indices) { Name = $"OrvelWater {name}", Uv = uv, Tangents = stitches, Bounds = new Bounds(flat.Min - padding, flat.Max + padding) };
    }
}
