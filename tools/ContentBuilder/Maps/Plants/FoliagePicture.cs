namespace Vantrel.ContentBuilder;

/// <summary>
/// The one texture of all plants: a twig with broad leaves, a fir branch, bark, and each plant as a whole for those far away.
/// Alpha tells where there is something.
/// </summary>
public sealed class FoliagePicture
{
    public const int Size = 1024;

    // Where things lie, from 0 to 1. The gaps keep neighbours apart in the smaller levels too.
    public static readonly RectF Twig = new(0, 0, 0.46f, 0.46f);
    public static readonly RectF Branch = new(0.52f, 0, 0.22f, 0.45f);
    public static readonly RectF Bark = new(0.8f, 0, 0.2f, 0.45f);

    private readonly Vector4[] _pixels = new Vector4[Size * Size];
    private readonly Rand _random = new(5);

    public FoliagePicture()
    {
        DrawTwig();
        DrawBranch();
        DrawBark();
    }

    /// <summary>The place for a whole plant in the upper half.</summary>
    public static RectF WholePlant(int kind) => new(kind * 0.25f, 0.5f, 0.25f, 0.5f);

    public Vector4 this[Vector2 uv]
    {
        get
        {
            int x = Math.Clamp((int)(uv.X * Size), 0, Size - 1), y = Math.Clamp((int)(uv.Y * Size), 0, Size - 1);
            return _pixels[y * Size + x];
        }
    }

    public void Set(RectF area, Vector2 place, Vector4 value)
    {
        int x = (int)((area.X + place.X * area.Width) * Size), y = (int)((area.Y + place.Y * area.Height) * Size);
        _pixels[y * Size + x] = value;
    }

    public Picture ToPicture()
    {
        var picture = new Picture(Size, Size, isCutOut: true);
        for (int i = 0; i < _pixels.Length; i++)
        {
            if (_pixels[i].W > 0)
                picture.Set(i, _pixels[i]);
        }

        return picture;
    }

    private void DrawTwig()
    {
        // From the middle outwards, so that the tips lie on top.
        const int leaves = 340;
        for (int i = 0; i < leaves; i++)
        {
            float reach = 0.44f * Sqrt((i + 0.5f) / leaves), angle = i * 2.399963f + _random.Range(-0.3f, 0.3f);
            Vector2 middle = new Vector2(0.5f) + new Vector2(Cos(angle), Sin(angle)) * reach * _random.Range(0.8f, 1.05f);
            float light = 0.62f + 0.5f * reach / 0.44f * _random.Range(0.75f, 1.15f);
            Vector3 colour = Vector3.Lerp(new(0.052f, 0.084f, 0.020f), new(0.092f, 0.118f, 0.034f), _random.Value()) * light;
            DrawLeaf(Twig, middle, angle + _random.Range(-0.9f, 0.9f), _random.Range(0.045f, 0.07f), 0.55f, colour);
        }
    }

    private void DrawBranch()
    {
        // A stem from below with twigs to both sides, each full of needles.
        const int twigs = 46;
        for (int i = 0; i < twigs; i++)
        {
            float up = (i + 0.5f) / twigs;
            int side = i % 2 == 0 ? 1 : -1;
            float length = 0.42f * (1 - up * 0.75f) * _random.Range(0.8f, 1.1f), angle = PI / 2 - side * _random.Range(0.7f, 1.0f);
            for (float along = 0; along < length; along += 0.012f)
            {
                Vector2 at = new Vector2(0.5f, up * 0.8f) + new Vector2(Cos(angle), Sin(angle) * 0.6f) * along;
                Vector3 colour = Vector3.Lerp(new(0.020f, 0.036f, 0.013f), new(0.050f, 0.072f, 0.026f), along / length) * _random.Range(0.75f, 1.25f);
                DrawLeaf(Branch, at, angle + _random.Range(-1f, 1f), 0.05f, 0.38f, colour);
            }
        }
    }

    private void DrawBark()
    {
        int columns = (int)(Bark.Width * Size), rows = (int)(Bark.Height * Size);
        for (int y = 0; y < rows; y++)
        {
            for (int x = 0; x < columns; x++)
            {
                Vector2 place = new((float)x / columns, (float)y / rows);
                float ridge = Noise.Tiled(new Vector2(place.X, place.Y * 0.25f), 12, 3);
                Set(Bark, place, new Vector4(new Vector3(0.095f, 0.075f, 0.055f) * (0.45f + 1.1f * ridge), 1));
            }
        }
    }

    /// <param name="length">As a share of the area's width.</param>
    /// <param name="slimness">Width of the leaf against its length.</param>
    private void DrawLeaf(RectF area, Vector2 middle, float angle, float length, float slimness, Vector3 colour)
    {
        float unit = area.Width * Size;
        Vector2 centre = new((area.X + middle.X * area.Width) * Size, (area.Y + middle.Y * area.Height) * Size);
        Vector2 along = new(Cos(angle), Sin(angle));
        int reach = (int)(length * unit) + 1;
        for (int y = -reach; y <= reach; y++)
        {
            for (int x = -reach; x <= reach; x++)
            {
                Vector2 off = new Vector2(x, y) / (length * unit * 0.5f);
                float u = Vector2.Dot(off, along), v = Vector2.Dot(off, new Vector2(-along.Y, along.X)) / slimness;
                int pixelX = (int)centre.X + x, pixelY = (int)centre.Y + y;
                if (u * u + v * v > 1 || !IsInside(area, pixelX, pixelY))
                    continue;

                // One half of a leaf is always a little brighter, with a light rib between them.
                float shade = Abs(v) < 0.12f ? 1.2f : v > 0 ? 1.08f : 0.9f;
                _pixels[pixelY * Size + pixelX] = new Vector4(colour * shade, 1);
            }
        }
    }

    private static bool IsInside(RectF area, int x, int y) =>
        x > area.X * Size && x < (area.X + area.Width) * Size - 1 && y >= area.Y * Size && y < (area.Y + area.Height) * Size - 1;
}
