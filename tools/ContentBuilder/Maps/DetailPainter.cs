namespace Vantrel.ContentBuilder;

/// <summary>
/// Draws small things seen from above, blades, clods and stones, onto a square that repeats without a seam.
/// What is higher hides what is lower.
/// </summary>
public sealed class DetailPainter(int size, ulong seed)
{
    private readonly Vector3[] _colours = new Vector3[size * size];
    private readonly float[] _heights = new float[size * size];

    public Rand Random { get; } = new(seed);

    /// <summary>Fills the whole square.</summary>
    /// <param name="at">Colour and height for a place from 0 to 1.</param>
    public void Fill(Func<Vector2, (Vector3 Colour, float Height)> at)
    {
        for (int i = 0; i < _heights.Length; i++)
            (_colours[i], _heights[i]) = at(new Vector2(i % size, i / size) / size);
    }

    /// <summary>A blade or stalk lying on the ground: it rises from its foot to its tip. Lengths as shares of the square's side.</summary>
    public void Blade(Vector2 foot, float angle, float length, float width, float height, Vector3 colour)
    {
        int steps = Math.Max(2, (int)(length * size));
        var way = new Vector2(Cos(angle), Sin(angle));
        for (int i = 0; i < steps; i++)
        {
            float share = i / (float)steps;
            Dot(foot + way * length * share, width * (1 - 0.7f * share), height * (0.3f + 0.7f * share), colour * (0.65f + 0.5f * share));
        }
    }

    /// <summary>A stone or clod, a little darker towards its edge.</summary>
    public void Dot(Vector2 middle, float radius, float height, Vector3 colour)
    {
        int reach = (int)Ceiling(radius * size);
        int centreX = (int)Floor(middle.X * size), centreY = (int)Floor(middle.Y * size);
        for (int y = -reach; y <= reach; y++)
        {
            for (int x = -reach; x <= reach; x++)
            {
                float off = new Vector2(x, y).Length() / Max(0.5f, radius * size);
                if (off > 1)
                    continue;
                int at = Wrapped(centreY + y) * size + Wrapped(centreX + x);
                float top = height * (1 - 0.6f * off * off);
                if (top < _heights[at])
                    continue;
                (_heights[at], _colours[at]) = (top, colour * (1.05f - 0.25f * off));
            }
        }
    }

    /// <summary>Colours with a mean of 0.5 in each channel, relief in alpha from 0 to 1.</summary>
    public Picture Colours()
    {
        Vector3 mean = Vector3.Zero;
        foreach (Vector3 colour in _colours)
            mean += colour / _colours.Length;
        float highest = _heights.Max(), lowest = _heights.Min();
        return Picture.Of(size, size, (x, y) =>
        {
            int at = y * size + x;
            return new Vector4(_colours[at] / mean * 0.5f, (_heights[at] - lowest) / (highest - lowest));
        });
    }

    /// <param name="steepness">How strongly the relief shows.</param>
    public Picture Normals(float steepness) => Picture.Of(size, size, (x, y) =>
    {
        float Height(int column, int row) => _heights[Wrapped(row) * size + Wrapped(column)];
        var slope = new Vector2(Height(x - 1, y) - Height(x + 1, y), Height(x, y - 1) - Height(x, y + 1));
        return TextureCompressor.NormalFrom(slope * steepness);
    });

    private int Wrapped(int value) => (value % size + size) % size;
}
