namespace Vantrel.Engine;

/// <summary>Flat grids for the chunks of the ground. The vertex program reads their heights from a texture.</summary>
internal static class TerrainChunkMesh
{
    /// <summary>Cells along one side of a chunk.</summary>
    public const int Side = 64;

    /// <summary>LODs from fine to coarse: every cell, every second one and so on.</summary>
    public static readonly int[] Steps = [1, 2, 4, 8];

    private static readonly Mesh?[] Made = new Mesh?[Steps.Length];

    public static Mesh ForLevel(int level) => Made[level] ??= Build(Steps[level]);

    /// <summary>
    /// X and Z count cells. Around the grid hangs a skirt, with Y = -1: it closes the cracks between chunks of different LODs.
    /// </summary>
    private static Mesh Build(int step)
    {
        int quads = Side / step;
        var positions = new List<Vector3>();
        var indices = new List<int>();
        for (int z = 0; z <= quads; z++)
        {
            for (int x = 0; x <= quads; x++)
                positions.Add(new Vector3(x, 0, z) * step);
        }

        // Split each cell along the same diagonal as the collider does.
        for (int z = 0; z < quads; z++)
        {
            for (int x = 0; x < quads; x++)
            {
                int at = z * (quads + 1) + x;
                int above = at + quads + 1;
                indices.AddRange([at, above, at + 1, at + 1, above, above + 1]);
            }
        }

        int row = quads + 1;
        AddSkirt(0, 1);
        AddSkirt(quads, row);
        AddSkirt(quads * row + quads, -1);
        AddSkirt(quads * row, -row);
        return new Mesh([.. positions], [.. indices]) { Name = $"ground grid {quads}" };

        // Adds the skirt along one edge, from a corner on, with the outside on the right.
        void AddSkirt(int corner, int way)
        {
            int first = positions.Count;
            for (int i = 0; i <= quads; i++)
                positions.Add(positions[corner + way * i] with { Y = -1 });

            for (int i = 0; i < quads; i++)
            {
                int upper = corner + way * i;
                indices.AddRange([upper, upper + way, first + i, first + i, upper + way, first + i + 1]);
            }
        }
    }
}
