namespace Vantrel.ContentBuilder;

/// <summary>A spray of earth, water or sparks.</summary>
/// <param name="Seed">Seed of the random numbers.</param>
/// <param name="Count">Number of jets.</param>
/// <param name="Lean">How far the jets lean to the sides, in radians.</param>
public sealed record Spray(ulong Seed, int Count, float Lean)
{
    /// <summary>Speed and gravity are measured in heights of the picture and lifetimes of the sheet.</summary>
    public float Speed { get; init; } = 3.2f;
    public float Gravity { get; init; } = 3.6f;

    /// <summary>Radius of the bits, as a share of the picture.</summary>
    public float Size { get; init; } = 0.03f;

    /// <summary>Final radius of the particles relative to <see cref="Size"/>. They begin with half of it.</summary>
    public float Growth { get; init; } = 2.5f;

    /// <summary>Length of each jet's tail, as a fraction of the sheet's lifetime.</summary>
    public float Tail { get; init; } = 0.12f;
    public float Density { get; init; } = 0.5f;

    /// <summary>Whether the particles glow and cool down.</summary>
    public bool IsHot { get; init; }

    /// <summary>Height at which the jets start, as a share of the picture's.</summary>
    public float Ground { get; init; } = 0.06f;
}

/// <summary>Draws what an impact throws up: every jet rises, slows down and falls back, drawing a tail of bits behind it.</summary>
public static class SprayPainter
{
    private const int BitsPerJet = 14;

    public static Vector4[] Paint(int size, Spray spray, float age)
    {
        var cover = new float[size * size];
        var heat = new float[size * size];
        var random = new Rand(spray.Seed);
        for (int jet = 0; jet < spray.Count; jet++)
        {
            // The steepest jets fly fastest, which gives a crown with a column in its middle.
            float lean = random.Range(-1f, 1f);
            lean *= Abs(lean) * spray.Lean;
            float speed = spray.Speed * random.Range(0.35f, 1) * Cos(lean * 0.8f), weight = random.Range(0.4f, 1), start = random.Range(0, 0.04f);
            for (int bit = 0; bit < BitsPerJet; bit++)
            {
                float behind = (float)bit / BitsPerJet;
                float time = age + 0.03f - start - behind * spray.Tail;
                if (time <= 0)
                    continue;

                // Air slows the jets down.
                float way = speed * (1 - Exp(-time * 2.4f)) / 2.4f;
                Vector2 place = new(0.5f + Sin(lean) * way + random.Range(-0.01f, 0.01f), spray.Ground + Cos(lean) * way - spray.Gravity * time * time * 0.5f);
                float radius = spray.Size * (1 - behind * 0.5f) * (0.5f + (spray.Growth - 0.5f) * age) * weight;
                float dense = spray.Density * weight * (1 - behind * 0.7f) * (1 - Noise.SmoothStep(0.4f, 0.95f, age));
                Stamp(size, place, radius, dense, cover);
                if (spray.IsHot)
                    Stamp(size, place, radius, dense * Max(0, 1 - age * 1.3f), heat);
            }
        }

        return Finish(size, cover, heat, spray, age);
    }

    private static void Stamp(int size, Vector2 place, float radius, float dense, float[] onto)
    {
        Vector2 middle = place * size;
        float reach = Max(0.7f, radius * size);
        for (int y = Math.Max(0, (int)(middle.Y - reach * 2)); y <= Math.Min(size - 1, (int)(middle.Y + reach * 2)); y++)
        {
            for (int x = Math.Max(0, (int)(middle.X - reach * 2)); x <= Math.Min(size - 1, (int)(middle.X + reach * 2)); x++)
            {
                float distance = (new Vector2(x + 0.5f, y + 0.5f) - middle).LengthSquared() / (reach * reach);
                onto[y * size + x] += dense * Exp(-distance * 1.4f);
            }
        }
    }

    private static Vector4[] Finish(int size, float[] cover, float[] heat, Spray spray, float age)
    {
        var pixels = new Vector4[size * size];
        for (int x = 0; x < size; x++)
        {
            float above = 0;
            for (int y = size - 1; y >= 0; y--)
            {
                int i = y * size + x;
                Vector2 place = new Vector2(x + 0.5f, y + 0.5f) / size;

                // Noise tears the spray into clods and drops. The edges stay empty, because the next frame begins there.
                float torn = 0.35f + 1.3f * Noise.Fbm(new Vector3(place * 26, spray.Seed + age * 3), 3);
                float dense = cover[i] * torn * Noise.SmoothStep(0, 0.04f, Min(Min(place.X, 1 - place.X), 1 - place.Y)) * Noise.SmoothStep(0.01f, 0.12f, place.Y);
                float light = 0.45f + 0.55f * Exp(-above * 2.5f);
                above = above * 0.97f + dense / size * 3;
                float solid = 1 - Exp(-dense * 2);
                pixels[i] = spray.IsHot
                    ? new Vector4(0, Min(1, heat[i] * 1.5f), 0, solid)
                    : new Vector4(light * (0.75f + 0.5f * (torn - 0.5f)), 0, 0, solid);
            }
        }

        return pixels;
    }
}
