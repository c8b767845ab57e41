namespace Vantrel.ContentBuilder;

/// <summary>The land around a map, coarse and only to be looked at, so that the world does not end at its edge.</summary>
public sealed class Surroundings(MapFile file, Land land)
{
    /// <summary>How many times as wide as the map.</summary>
    public const int Reach = 4;

    private const int CellsPerMap = 32, Cells = CellsPerMap * Reach, PictureSize = 512;

    public Picture Colours()
    {
        var cover = new GroundCover(file, land);
        return Picture.Of(PictureSize, PictureSize, (x, z) =>
        {
            Vector2 place = PlaceOf((x + 0.5f) / PictureSize, (z + 0.5f) / PictureSize);
            return new Vector4(cover.At(place, land.Slope(place)).Colour, 1);
        });
    }

    public Mesh ToMesh()
    {
        const int first = (Cells - CellsPerMap) / 2, last = first + CellsPerMap, row = Cells + 1;
        var positions = new Vector3[row * row];
        Parallel.For(0, row, z =>
        {
            for (int x = 0; x < row; x++)
            {
                // Reaches a little below the map's own ground, since their corners do not all meet.
                bool isInside = x > first && x < last && z > first && z < last;
                Vector2 place = PlaceOf((float)x / Cells, (float)z / Cells);
                positions[z * row + x] = new Vector3(place.X, land.Height(place) - (isInside ? 12 : 0.15f), place.Y);
            }
        });

        var indices = new List<int>();
        for (int z = 0; z < Cells; z++)
        {
            for (int x = 0; x < Cells; x++)
            {
                // One row of cells below the map's edge closes the gap; the rest there would never be seen.
                if (x > first && x < last - 1 && z > first && z < last - 1)
                    continue;
                int a = z * row + x;
                indices.AddRange([a, a + row, a + 1, a + 1, a + row, a + row + 1]);
            }
        }

        return new Mesh(positions, [.. indices])
        {
            Name = "surroundings",
            Normals = [.. Enumerable.Range(0, positions.Length).Select(i => NormalAt(positions, i % row, i / row, row))],
            Uv = [.. Enumerable.Range(0, positions.Length).Select(i => new Vector2(i % row, i / row) / Cells)]
        };
    }

    private static Vector3 NormalAt(Vector3[] positions, int x, int z, int row)
    {
        Vector3 At(int column, int line) => positions[Math.Clamp(line, 0, row - 1) * row + Math.Clamp(column, 0, row - 1)];
        return Vector3.Normalize(Vector3.Cross(At(x, z + 1) - At(x, z - 1), At(x + 1, z) - At(x - 1, z)));
    }

    private Vector2 PlaceOf(float x, float z) => (new Vector2(x, z) - new Vector2(0.5f)) * file.Size * Reach;
}
