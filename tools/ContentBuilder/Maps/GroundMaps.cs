namespace Vantrel.ContentBuilder;

/// <summary>The grids and pictures that the game draws a piece of land from.</summary>
public sealed class GroundMaps
{
    private readonly ScalarGrid _heights;
    private readonly Cover[] _texels;
    private readonly int _size;

    /// <param name="texels">Number of texels along a side of the colour texture. Finer details come from the detail tiles.</param>
    /// <param name="cover">Gives the ground cover for a position and a texel size.</param>
    public GroundMaps(ScalarGrid heights, int texels, Func<Vector2, float, Cover> cover)
    {
        (_heights, _size, _texels) = (heights, texels, new Cover[texels * texels]);
        Parallel.For(0, texels, z =>
        {
            for (int x = 0; x < texels; x++)
                _texels[z * texels + x] = cover(PlaceOf(x, z), Texel);
        });
    }

    /// <summary>Paints the ground of the map itself.</summary>
    public GroundMaps(MapFile file, LandUse land) : this(land.Ground, 2 * land.Ground.Grid.CellsX, new GroundCover(file, land).At) { }

    public ScalarGrid Land => _heights;
    public HeightField Heights => _heights.Grid;
    public float Size => _heights.Size;

    private float Texel => Size / _size;

    /// <param name="position">Position relative to the middle of the map.</param>
    public Vector3 OnGround(Vector2 position) => new(position.X, _heights[position], position.Y);

    public Vector3 ColourAt(Vector2 position) => _texels[IndexOf(position.Y) * _size + IndexOf(position.X)].Colour;

    /// <summary>Changes the ground around a place.</summary>
    /// <param name="change">Gets the cover, and the offset from that position.</param>
    public void Paint(Vector2 position, float reach, Func<Cover, Vector2, Cover> change)
    {
        if (Max(Abs(position.X), Abs(position.Y)) > Size / 2 + reach)
            return;

        for (int z = IndexOf(position.Y - reach); z <= IndexOf(position.Y + reach); z++)
        {
            for (int x = IndexOf(position.X - reach); x <= IndexOf(position.X + reach); x++)
                _texels[z * _size + x] = change(_texels[z * _size + x], PlaceOf(x, z) - position);
        }
    }

    public Picture Colours() => new(_size, _size, pixelAt: (x, z) => new Vector4(_texels[z * _size + x].Colour, 1));

    /// <summary>Weights of the ground layers, one texel for each cell: their borders need less resolution than the colours.</summary>
    public Picture SplatMap()
    {
        int step = _size / Heights.CellsX;
        return new Picture(Heights.CellsX, Heights.CellsZ,
            pixelAt: (x, z) => (_texels[(z * _size + x) * step].Layers + _texels[((z + 1) * step - 1) * _size + (x + 1) * step - 1].Layers) / 2);
    }

    /// <summary>Normal map, with the normal in the middle of each cell.</summary>
    public Picture Normals() => new(Heights.CellsX, Heights.CellsZ, pixelAt: (x, z) =>
    {
        float near = Heights[x, z], right = Heights[x + 1, z], far = Heights[x, z + 1], beyond = Heights[x + 1, z + 1];
        Vector3 normal = Vector3.Normalize(new Vector3(near + far - right - beyond, 2 * Heights.CellSize, near + right - far - beyond));
        return new Vector4(normal.X * 0.5f + 0.5f, normal.Z * 0.5f + 0.5f, 0, 1);
    });

    private int IndexOf(float metres) => Math.Clamp((int)((metres + Size / 2) / Texel), 0, _size - 1);

    private Vector2 PlaceOf(int x, int z) => new Vector2(x + 0.5f, z + 0.5f) * Texel - new Vector2(Size / 2);
}
