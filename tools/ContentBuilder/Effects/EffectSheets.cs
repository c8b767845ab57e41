namespace Vantrel.ContentBuilder;

public static class EffectSheets
{
    private const int Cell = 128;

    public static IReadOnlyList<EffectSheet> All { get; } =
    [
        new("smoke", 8, 4, Cell) { Paint = (_, age) => CloudPainter.Paint(Cell, place => Smoke(place, age)) },
        new("blast", 8, 4, Cell) { Paint = (_, age) => CloudPainter.Paint(Cell, place => Blast(place, age)) },
        new("flames", 8, 4, Cell) { Paint = (_, age) => Flat(Cell, p => Flames(new Vector2(p.X, p.Y * 0.5f + 0.5f), age * 31 / 32)) },
        new("flash", 4, 4, Cell) { HasVariants = true, Paint = (row, age) => Flat(Cell, p => Flash(p, row, age)) },
        new("dirt", 8, 4, Cell) { Paint = (_, age) => SprayPainter.Paint(Cell, new Spray(11, 170, 0.75f) { Speed = 4.4f, Size = 0.022f, Growth = 1.9f, Tail = 0.16f }, age) },
        new("water", 8, 4, Cell) { Paint = (_, age) => SprayPainter.Paint(Cell, new Spray(5, 140, 0.42f) { Speed = 4.6f, Size = 0.018f, Growth = 1.8f, Density = 0.45f, Tail = 0.16f }, age) },
        new("sparks", 8, 4, Cell) { Paint = (_, age) => SprayPainter.Paint(Cell, new Spray(3, 46, 1.5f) { Size = 0.006f, Growth = 0.8f, Gravity = 1.4f, Tail = 0.05f, Density = 1.4f, IsHot = true }, age) },
        new("glow", 1, 1, 64) { Paint = (_, _) => Flat(64, Glow) },
        new("streak", 1, 1, 64) { Paint = (_, _) => Flat(64, p => new Vector4(1, 0, 0, Noise.SmoothStep(1, 0.1f, Abs(p.Y)))) },
        new("tracks", 1, 1, 64) { Paint = (_, _) => Flat(64, TrackMark) },
        new("beam", 1, 1, 64) { Paint = (_, _) => Flat(64, p => new Vector4(0, Noise.SmoothStep(1, 0, Abs(p.Y)), 0, Noise.SmoothStep(1, 0.3f, Abs(p.Y)))) }
    ];

    /// <summary>A ball of smoke that swells, rolls and comes apart.</summary>
    private static Vapour Smoke(Vector3 place, float age)
    {
        float radius = 0.62f + 0.36f * Sqrt(age);
        float depth = Depth(place, radius, age, swirl: new Vector3(3, -age * 1.3f, age * 0.7f));
        if (depth <= 0)
            return default;

        float torn = Noise.Fbm(place * 2.6f + new Vector3(9, -age * 1.2f, 4 + age), 4);
        float density = Noise.SmoothStep(0, 0.05f + 0.4f * age, depth) * Noise.SmoothStep(age * 0.62f - 0.2f, age * 0.62f + 0.12f, torn);
        return new Vapour(density * (1.1f - 0.95f * Sqrt(age)));
    }

    /// <summary>A ball of fire that turns to smoke from the outside.</summary>
    private static Vapour Blast(Vector3 place, float age)
    {
        float radius = 0.42f + 0.55f * Pow(age, 0.35f);
        float depth = Depth(place, radius, age, swirl: new Vector3(1, -age * 1.1f, age));
        if (depth <= 0)
            return default;

        float torn = Noise.Fbm(place * 2.6f + new Vector3(2, -age * 1.2f, 8), 4);
        float density = Noise.SmoothStep(0, 0.05f + 0.3f * age, depth) * Noise.SmoothStep(age * 0.6f - 0.25f, age * 0.6f + 0.1f, torn);
        float heat = Noise.SmoothStep(0, 1, 1.75f - age * 2.1f + depth * 1.2f - 2.2f * Noise.Fbm(place * 3.4f + new Vector3(0, -age * 3, 5), 4));
        return new Vapour(density * (1.3f - 1.1f * Sqrt(age)), heat);
    }

    /// <summary>Depth of a point below the surface of a ball with bulges on bulges.</summary>
    private static float Depth(Vector3 place, float radius, float age, Vector3 swirl)
    {
        // Enlarge the ball: its bulges seldom reach the full radius, and the picture should be filled.
        place *= 0.8f;
        float distance = place.Length();
        if (distance > radius)
            return 0;

        Vector3 at = place * (1.0f - 0.25f * age) + swirl;
        return radius * (0.50f + 0.5f * CloudPainter.Billows(at, 2) + 0.42f * CloudPainter.Billows(at * 2.6f, 3)) - distance;
    }

    /// <summary>Tongues that lick upwards. The last frame leads back to the first.</summary>
    /// <param name="p">From -1 to 1 across, from 0 to 1 upwards.</param>
    private static Vector4 Flames(Vector2 p, float age)
    {
        // The noise is periodic and moves by one period, so that the animation loops.
        float Rising(float wide, float high, int waves) => Noise.Tiled(new Vector2(p.X * wide + 0.37f * waves, p.Y * high - age), waves, 3);

        float sway = (Rising(0.12f, 0.35f, 4) - 0.5f) * 1.5f * p.Y;
        float width = 0.8f * Sqrt(Max(0, 1 - p.Y)) * Noise.SmoothStep(-0.08f, 0.25f, p.Y);
        float inside = 1 - Abs(p.X + sway) / Max(width, 0.01f);
        float strength = inside * 0.95f + (Rising(0.35f, 0.45f, 8) - 0.5f) * (1.8f + 2.4f * p.Y) - 0.3f * p.Y - 0.05f;
        float heat = Noise.SmoothStep(-0.15f, 1.25f, strength) * (1 - 0.3f * p.Y);
        float edges = Noise.SmoothStep(1, 0.8f, Abs(p.X)) * Noise.SmoothStep(0, 0.1f, p.Y) * Noise.SmoothStep(1, 0.85f, p.Y);
        return new Vector4(0, heat, 0, Noise.SmoothStep(0, 0.5f, strength) * edges);
    }

    /// <summary>Burning powder in front of a muzzle, seen from any side: tongues around a white core.</summary>
    private static Vector4 Flash(Vector2 p, int variant, float age)
    {
        float distance = p.Length();
        Vector2 way = distance > 0 ? p / distance : Vector2.UnitX;
        float tongues = Noise.Fbm(new Vector3(way * 2.2f, variant * 7.7f), 3);
        float reach = (0.65f + 0.45f * Sqrt(age)) * (0.35f + 1.3f * tongues);
        float torn = Noise.Fbm(new Vector3(p * 3.5f, variant * 3.1f + age * 1.5f), 4);
        float strength = 1 - distance / reach - age * 1.1f * torn;
        float heat = Noise.SmoothStep(0, 0.75f, strength + 0.2f * (1 - age)) * (1 - 0.45f * age);
        return new Vector4(0, heat, 0, Noise.SmoothStep(0, 0.4f, strength) * Noise.SmoothStep(1, 0.85f, distance));
    }

    /// <summary>Imprint of two track links in the ground: one bar each, with soft edges.</summary>
    private static Vector4 TrackMark(Vector2 p)
    {
        float bars = Noise.SmoothStep(0.15f, 0.4f, Abs((p.Y + 1) % 1 - 0.5f) * 2);
        float edges = Noise.SmoothStep(1, 0.8f, Abs(p.X));
        return new Vector4(Vector3.One, edges * (0.35f + 0.4f * bars) * (0.7f + 0.3f * Noise.Fbm(new Vector3(p * 5, 3), 2)));
    }

    /// <summary>A soft spot of light.</summary>
    private static Vector4 Glow(Vector2 p)
    {
        float light = Pow(Max(0, 1 - p.Length()), 2.2f);
        return new Vector4(1, light, 0, light);
    }

    /// <param name="at">Called with positions from -1 to 1 on both axes.</param>
    private static Vector4[] Flat(int size, Func<Vector2, Vector4> at)
    {
        var pixels = new Vector4[size * size];
        for (int i = 0; i < pixels.Length; i++)
            pixels[i] = at(new Vector2(i % size + 0.5f, i / size + 0.5f) / size * 2 - Vector2.One);
        return pixels;
    }
}
