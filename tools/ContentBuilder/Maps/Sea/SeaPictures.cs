namespace Vantrel.ContentBuilder;

/// <summary>Textures of the open sea. Those of particles hold their light in red and their density in alpha.</summary>
public static class SeaPictures
{
    private const int Side = 256;

    /// <summary>Normal map of wind ripples with sharp crests.</summary>
    public static Picture Ripples()
    {
        (Vector2 Way, float Slope, float Phase)[] waves = Waves(new Rand(8), count: 160, longest: 3, shortest: 26);
        return Picture.Of(Side, Side, (x, y) => TextureCompressor.NormalFrom(-SlopeOf(waves, new Vector2(x, y) / Side, time: 0)));
    }

    /// <summary>
    /// Animated normals of small waves that cross each other: a volume texture with a frame in each slice. The last frame leads back to the first.
    /// </summary>
    public static Texture Chop()
    {
        const int side = 128, slices = 32;
        (Vector2 Way, float Slope, float Phase)[] waves = Waves(new Rand(9), count: 48, longest: 5, shortest: 24);
        byte[] slopes = new byte[side * side * slices * 2];
        Parallel.For(0, side * side * slices, i =>
        {
            Vector4 normal = TextureCompressor.NormalFrom(-0.6f * SlopeOf(waves, new Vector2(i % side, i / side % side) / side, (float)(i / (side * side)) / slices));
            (slopes[2 * i], slopes[2 * i + 1]) = ((byte)Round(normal.X * 255), (byte)Round(normal.Y * 255));
        });
        return new Texture(new TextureInfo(side, side, PixelFormat.Rg8) { Shape = TextureShape.Volume, Layers = slices }, [slopes]) { Name = "chop" };
    }

    /// <summary>Red tells how early a spot turns white as foam grows: first threads, then the holes between them.</summary>
    public static Picture Foam() => Tile(2 * Side, position => new Vector3(0.42f * Lace(position, 13) + 0.25f * Lace(position, 37) + 0.75f * Noise.Tiled(position, 6, 5) - 0.14f));

    /// <summary>Foam behind a ship: red is solid churn, green lace, blue the last bubbles.</summary>
    public static Picture Churn() => Tile(Side, position =>
    {
        float patches = Noise.Tiled(position, 5, 4), lace = 0.35f * Lace(position, 7) + 0.3f * Lace(position, 19) + 0.45f * Noise.Tiled(position, 24, 3);
        return new Vector3(0.35f + 0.6f * patches + 0.35f * lace, Noise.SmoothStep(0.6f, 1.35f, lace + 0.9f * patches),
            0.6f * Noise.SmoothStep(0.85f, 1.4f, lace + 0.9f * patches));
    });

    /// <summary>How much of each channel of <see cref="Churn"/> shows, from no foam on the left to the most on the right.</summary>
    public static Picture ChurnRamp() => Picture.Of(64, 4, (x, _) =>
    {
        float foam = x / 63f, solid = Noise.SmoothStep(0.55f, 1, foam), lace = Noise.SmoothStep(0.18f, 0.6f, foam);
        return new Vector4(solid, lace * (1 - solid), Noise.SmoothStep(0.03f, 0.2f, foam) * (1 - lace), 1);
    });

    public static Picture Caustics() => Tile(Side, position => new Vector3(Pow(Lace(position, 5), 2)));

    /// <summary>A wake along X: red is a ridge of water, green is foam that is thickest near both edges.</summary>
    public static Picture Wake() => Picture.Of(Side, 32, (x, y) =>
    {
        float across = Abs((y + 0.5f) / 16 - 1), body = Noise.SmoothStep(1, 0.6f, across);
        return new Vector4(body * Cos(across * PI / 2), body * (0.45f + 0.25f * across + 0.3f * Noise.Tiled(new Vector2((float)x / Side, y / 512f), 64, 2)), 0, 1);
    });

    /// <summary>A streak along X whose two edges are soft.</summary>
    public static Picture Streak() => Picture.Of(4, 32, (_, y) => new Vector4(1, 0, 0, Noise.SmoothStep(1, 0, Abs((y + 0.5f) / 16 - 1))));

    /// <summary>One round puff, or a sheet of different ones.</summary>
    public static Picture Puffs(int tiles, float ragged, float dense = 1) => Picture.Of(Side, Side, (x, y) =>
    {
        Vector2 position = new Vector2(x + 0.5f, y + 0.5f) / Side * tiles, off = new Vector2(position.X % 1, position.Y % 1) * 2 - Vector2.One;
        float grain = Noise.Fbm(new Vector3(position * 6, 3), 4), body = Noise.SmoothStep(1, 0, off.Length());
        return new Vector4(0.8f + 0.2f * grain, 0, 0, Math.Clamp(dense * body * (1 + ragged * 4 * (grain - 0.55f)), 0, 1));
    });

    public static Picture Bubble() => Picture.Of(32, 32, (x, y) =>
    {
        Vector2 off = new Vector2(x + 0.5f, y + 0.5f) / 16 - Vector2.One;
        return new Vector4(1, 0, 0, Noise.SmoothStep(1, 0.88f, off.Length())
            * Min(1, 0.15f + Noise.SmoothStep(0.55f, 0.9f, off.Length()) + Noise.SmoothStep(0.3f, 0.1f, Vector2.Distance(off, new(-0.3f, 0.35f)))));
    });

    private static Picture Tile(int side, Func<Vector2, Vector3> at) => Picture.Of(side, side, (x, y) => new Vector4(at(new Vector2(x, y) / side), 1));

    /// <param name="longest">Number of the longest waves that fit side by side into the picture; <paramref name="shortest"/> is that of the
    /// shortest ones. Waves are rounded to whole numbers, so that the picture tiles.</param>
    private static (Vector2, float, float)[] Waves(Rand random, int count, float longest, float shortest) => [.. Enumerable.Range(0, count).Select(_ =>
    {
        float number = longest * Pow(shortest / longest, random.Value()), angle = 0.64f + 1.3f * (random.Value() + random.Value() - 1);
        return (Vector2.Round(new Vector2(Cos(angle), Sin(angle)) * number), 0.62f / Sqrt(count), random.Range(0, Tau));
    })];

    /// <param name="time">From 0 to 1. Short waves swing more often in this time, each a whole number of times.</param>
    private static Vector2 SlopeOf((Vector2 Way, float Slope, float Phase)[] waves, Vector2 position, float time)
    {
        Vector2 sum = Vector2.Zero;
        foreach ((Vector2 way, float slope, float phase) in waves)
        {
            (float sin, float cos) = SinCos(Tau * (Vector2.Dot(way, position) - Round(Sqrt(way.Length()) * 1.2f) * time) + phase);
            sum += Vector2.Normalize(way) * (slope * cos * (1 + 0.7f * sin));
        }

        return sum;
    }

    /// <summary>Worley noise, F2 − F1: 1 on the bent walls between the cells, 0 within them.</summary>
    private static float Lace(Vector2 position, int cells)
    {
        Vector2 at = position * cells + new Vector2(Noise.Tiled(position, cells, 2), Noise.Tiled(position + new Vector2(0.37f), cells, 2)) * 0.9f;
        float nearest = 9, next = 9;
        for (int i = 0; i < 9; i++)
        {
            Vector2 cell = new(Floor(at.X) + i % 3 - 1, Floor(at.Y) + i / 3 - 1), same = new((cell.X + cells) % cells, (cell.Y + cells) % cells);
            float distance = Vector2.Distance(at, cell + new Vector2(Noise.At(new Vector3(same, 1)), Noise.At(new Vector3(same, 2))));
            (nearest, next) = distance < nearest ? (distance, nearest) : (nearest, Min(next, distance));
        }

        return Noise.SmoothStep(0.4f, 0, next - nearest);
    }
}
