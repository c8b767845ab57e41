namespace Vantrel.Engine;

/// <summary>Grid of cells over the area of a bake.</summary>
internal sealed record NavGrid(Vector2 Origin, float CellSize, int Width, int Depth)
{
    /// <summary>
    /// Limit on cells: more would take gigabytes. Several floors above the ground lower the limit, since each has cells of its own. One is
    /// normal: maps have a backdrop, houses and bridges.
    /// </summary>
    private const long MaxCells = 4_000_000;

    private const float MinCellSize = 0.05f;

    public static NavGrid Over(in Bounds area, double floors, float cellSize)
    {
        // Not Math.Max, which would let NaN through.
        float size = cellSize > MinCellSize ? cellSize : MinCellSize;
        while (Count(area.Size.X, size) * Count(area.Size.Z, size) > MaxCells / Math.Max(1, floors - 1))
            size *= 1.1f;
        if (size != cellSize)
            EngineLog.Warning($"A navigation mesh of {area.Size.X:0} x {area.Size.Z:0} m cannot have cells of {cellSize} m; it gets {size:0.##} m.");

        return new NavGrid(new Vector2(area.Min.X, area.Min.Z), size, (int)Count(area.Size.X, size), (int)Count(area.Size.Z, size));

        static long Count(float length, float size) => Math.Max(1, (long)Math.Ceiling((double)length / size));
    }

    /// <summary>Position in the world; whole numbers are the corners of the grid.</summary>
    public Vector2 ToWorld(float x, float z) => Origin + new Vector2(x, z) * CellSize;
}
