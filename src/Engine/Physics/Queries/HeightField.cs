namespace Vantrel.Engine;

/// <summary>
/// Height field, such as the ground that renderer and physics share. Code that changes heights must tell both which part. Each cell is
/// cut from its (0, 1) corner to its (1, 0) corner.
/// </summary>
public sealed class HeightField(int cellsX, int cellsZ, float cellSize, float[] heights, bool[]? holes = null) : EngineObject
{
    /// <summary>Cells along X; there is one sample more than cells.</summary>
    public int CellsX { get; } = cellsX;
    public int CellsZ { get; } = cellsZ;

    /// <summary>Length of a cell's side in metres.</summary>
    public float CellSize { get; } = cellSize;

    /// <summary>Heights of the samples in metres, row by row along X.</summary>
    public float[] Heights { get; } = heights;

    /// <summary>For each cell, row by row, whether it is a hole without ground. Null if there are no holes.</summary>
    public bool[]? Holes { get; } = holes;

    public float SizeX => CellsX * CellSize;
    public float SizeZ => CellsZ * CellSize;

    public float this[int x, int z] => Heights[z * (CellsX + 1) + x];

    public bool IsHole(int cellX, int cellZ) => Holes is not null && Holes[cellZ * CellsX + cellX];

    /// <summary>Position of a corner of the grid.</summary>
    public Vector3 Corner(int x, int z) => new(x * CellSize, this[x, z], z * CellSize);

    /// <summary>Height at a position, which is clamped to the border.</summary>
    public float HeightAt(float x, float z)
    {
        float gridX = Math.Clamp(x / CellSize, 0, CellsX);
        float gridZ = Math.Clamp(z / CellSize, 0, CellsZ);
        int cellX = Math.Min((int)gridX, CellsX - 1);
        int cellZ = Math.Min((int)gridZ, CellsZ - 1);
        float u = gridX - cellX;
        float v = gridZ - cellZ;
        float right = this[cellX + 1, cellZ];
        float upper = this[cellX, cellZ + 1];

        if (u + v <= 1)
        {
            float corner = this[cellX, cellZ];
            return corner + (right - corner) * u + (upper - corner) * v;
        }

        float far = this[cellX + 1, cellZ + 1];
        return far + (upper - far) * (1 - u) + (right - far) * (1 - v);
    }
}
