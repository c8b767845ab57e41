namespace Vantrel.ContentBuilder;

/// <summary>Samples a land into the grids and pictures that the game draws it from.</summary>
public sealed class GroundMaps
{
    private const int Cells = 1024;

    /// <summary>Half a metre a texel on a map of 1 km; what is finer comes from the detail tiles.</summary>
    private const int PictureSize = 2048;

    private readonly Land _land;
    private readonly GroundCover _cover;
    private readonly float _size;

    public GroundMaps(MapFile file, Land land)
    {
        (_land, _cover, _size) = (land, new GroundCover(file, land), file.Size);
        Heights = new HeightField(Cells, Cells, _size / Cells, SampleHeights());
        Normals = Picture.Of(Cells, Cells, NormalAt);
        (Colours, Cover) = Paint(PictureSize);
    }

    public HeightField Heights { get; }
    public Picture Normals { get; }
    public Picture Colours { get; }

    /// <summary>At a quarter of the resolution: where one kind of ground ends is seen less sharply than its colour.</summary>
    public Picture Cover { get; }

    /// <param name="place">From the middle of the map.</param>
    public Vector3 OnGround(Vector2 place) => new(place.X, Heights.HeightAt(place.X + _size / 2, place.Y + _size / 2), place.Y);

    private float[] SampleHeights()
    {
        const int samples = Cells + 1;
        float[] heights = new float[samples * samples];
        Parallel.For(0, samples, z =>
        {
            for (int x = 0; x < samples; x++)
                heights[z * samples + x] = _land.Height(PlaceOf(x, z, Cells));
        });
        return heights;
    }

    /// <summary>Of the middle of a cell.</summary>
    private Vector4 NormalAt(int x, int z)
    {
        float near = Heights[x, z], right = Heights[x + 1, z], far = Heights[x, z + 1], beyond = Heights[x + 1, z + 1];
        Vector3 normal = Vector3.Normalize(new Vector3(near + far - right - beyond, 2 * Heights.CellSize, near + right - far - beyond));
        return new Vector4(normal.X * 0.5f + 0.5f, normal.Z * 0.5f + 0.5f, 0, 1);
    }

    private (Picture Colours, Picture Cover) Paint(int size)
    {
        const int coverStep = 4;
        var cover = new Picture(size / coverStep, size / coverStep);
        Picture colours = Picture.Of(size, size, (x, z) =>
        {
            (Vector3 colour, Vector4 shares) = _cover.At(PlaceOf(x + 0.5f, z + 0.5f, size), SlopeAt((float)x / size, (float)z / size));
            if (x % coverStep == 0 && z % coverStep == 0)
                cover.Set(x / coverStep, z / coverStep, shares);
            return new Vector4(colour, 1);
        });
        return (colours, cover);
    }

    private float SlopeAt(float x, float z)
    {
        const float step = 4;
        float height = Heights.HeightAt(x * _size, z * _size);
        return Abs(Heights.HeightAt(x * _size + step, z * _size) - height) + Abs(Heights.HeightAt(x * _size, z * _size + step) - height);
    }

    private Vector2 PlaceOf(float x, float z, int steps) => new Vector2(x, z) / steps * _size - new Vector2(_size / 2);
}
