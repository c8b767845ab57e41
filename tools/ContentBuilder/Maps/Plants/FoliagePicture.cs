namespace Vantrel.ContentBuilder;

/// <summary>What the cards and stems of plants show.</summary>
public enum Foliage { Broad, Small, Narrow, Blossom, Needles, Reed, Weeds, Bark }

/// <summary>The one texture of all plants nearby: a square for each <see cref="Foliage"/>. Alpha tells where there is something.</summary>
public sealed class FoliagePicture
{
    private const int Side = 512, Columns = 4, Rows = 2;

    /// <summary>Border of a square, as a fraction of its side. It keeps neighbours apart in the larger mipmaps too.</summary>
    private const float Rim = 0.02f;

    private static readonly Vector3 Wood = new(0.06f, 0.045f, 0.03f);

    private readonly Rand _random = new(5);

    public FoliagePicture()
    {
        DrawTwigs(Foliage.Broad, 13, 0.052f, 0.6f, () => Between(new(0.07f, 0.11f, 0.034f), new(0.135f, 0.18f, 0.058f)));
        DrawTwigs(Foliage.Small, 15, 0.036f, 0.7f, () => Between(new(0.1f, 0.15f, 0.042f), new(0.19f, 0.24f, 0.075f)));
        DrawTwigs(Foliage.Narrow, 17, 0.085f, 0.22f, () => Between(new(0.09f, 0.135f, 0.055f), new(0.17f, 0.22f, 0.105f)));
        DrawTwigs(Foliage.Blossom, 17, 0.045f, 0.8f, () =>
            _random.Chance(0.42f) ? Between(new(0.62f, 0.52f, 0.5f), new(0.74f, 0.72f, 0.64f)) : Between(new(0.1f, 0.16f, 0.03f), new(0.17f, 0.24f, 0.05f)));
        DrawNeedles();
        DrawReed();
        DrawWeeds();
        DrawBark();
    }

    public Picture Picture { get; } = new(Side * Columns, Side * Rows, isCutOut: true);

    /// <param name="position">Within the square, from 0 to 1.</param>
    public static Vector2 UvOf(Foliage foliage, Vector2 position) =>
        (new Vector2((int)foliage % Columns, (int)foliage / Columns) + new Vector2(Rim) + position * (1 - 2 * Rim)) / new Vector2(Columns, Rows);

    public Vector4 At(Vector2 uv) => Picture[(int)(uv.X * Picture.Width), (int)(uv.Y * Picture.Height)];

    private static Vector2 Way(float angle) => new(Cos(angle), Sin(angle));

    private Vector3 Between(Vector3 a, Vector3 b) => Vector3.Lerp(a, b, _random.Value());

    /// <summary>Twigs of unequal length that spread from the middle, so that the outline is ragged and light falls through.</summary>
    private void DrawTwigs(Foliage foliage, int twigs, float leaf, float slimness, Func<Vector3> colour)
    {
        for (int twig = 0; twig < twigs; twig++)
        {
            float angle = twig * 2.399963f, length = _random.Range(0.24f, 0.42f), bend = _random.Range(-1.6f, 1.6f), light = _random.Range(0.8f, 1.15f);
            Vector2 at = new(0.5f);
            for (float along = 0; along < length; along += leaf * 0.2f)
            {
                at += Way(angle + bend * along) * leaf * 0.2f;
                DrawLeaf(foliage, at, angle + bend * along, leaf * 0.4f, 0.25f, Wood);
                float outwards = along / length, aside = angle + _random.Range(-1.5f, 1.5f);
                if (outwards > 0.15f)
                    DrawLeaf(foliage, at + Way(aside) * _random.Range(0.02f, 0.075f), aside, leaf * _random.Range(0.75f, 1.2f), slimness,
                        colour() * light * (0.65f + 0.45f * outwards));
            }
        }
    }

    /// <summary>Twigs to both sides of the middle, each full of needles that are younger and lighter at its tip.</summary>
    private void DrawNeedles()
    {
        const int twigs = 30;
        for (int i = 0; i < twigs; i++)
        {
            float up = (i + 0.5f) / twigs;
            float length = 0.52f * Min(0.45f + 2.5f * up, 1.15f - up) * _random.Range(0.7f, 1.1f),
                angle = PI / 2 + (i % 2 * 2 - 1) * _random.Range(0.6f, 1.0f) * (1.1f - 0.5f * up);
            for (float along = 0; along < length; along += 0.003f)
            {
                Vector3 colour = Vector3.Lerp(new(0.032f, 0.054f, 0.028f), new(0.085f, 0.12f, 0.05f), Pow(along / length, 2)) * _random.Range(0.7f, 1.3f);
                float aside = angle + _random.Range(-1.1f, 1.1f);
                DrawLeaf(Foliage.Needles, new Vector2(0.5f, up * 0.86f) + Way(angle) * along + Way(aside) * 0.014f, aside, 0.042f, 0.16f, colour);
            }
        }
    }

    private void DrawReed()
    {
        for (int i = 0; i < 70; i++)
        {
            Vector3 colour = _random.Chance(0.3f) ? Between(new(0.17f, 0.15f, 0.07f), new(0.26f, 0.22f, 0.11f)) : Between(new(0.06f, 0.095f, 0.032f), new(0.11f, 0.15f, 0.055f));
            Vector2 tip = DrawStalk(Foliage.Reed, _random.Range(0.2f, 0.8f), _random.Range(0.5f, 0.95f), 0.22f, colour);
            if (_random.Chance(0.2f))
                DrawLeaf(Foliage.Reed, tip, PI / 2, 0.08f, 0.22f, new(0.09f, 0.055f, 0.03f));
        }
    }

    /// <summary>A tussock with flowers in it.</summary>
    private void DrawWeeds()
    {
        for (int i = 0; i < 110; i++)
        {
            bool blooms = i % 11 == 0;
            Vector3 colour = _random.Chance(0.2f) ? new(0.19f, 0.18f, 0.085f) : Between(new(0.05f, 0.08f, 0.025f), new(0.11f, 0.145f, 0.048f));
            Vector2 tip = DrawStalk(Foliage.Weeds, 0.5f + 0.16f * (_random.Value() + _random.Value() - 1), _random.Range(0.35f, 0.95f), 0.6f, colour);
            for (int petal = 0; blooms && petal < 4; petal++)
                DrawLeaf(Foliage.Weeds, tip + Way(petal * 1.7f) * 0.012f, 0, 0.024f, 0.8f, i % 3 == 0 ? new(0.5f, 0.38f, 0.04f) : new(0.5f, 0.5f, 0.43f));
        }
    }

    /// <summary>Draws bark: furrowed and brown on the left, a birch's on the right.</summary>
    private void DrawBark() => Parallel.For(0, Side, y =>
    {
        for (int x = 0; x < Side; x++)
        {
            var position = new Vector2(x * 2f / Side, (float)y / Side);
            float ridge = Noise.Tiled(position with { Y = position.Y * 0.25f }, 16, 3),
                scar = Noise.SmoothStep(0.58f, 0.66f, Noise.Tiled(position with { X = position.X * 0.25f }, 12, 3));
            Vector3 colour = position.X < 1 ? new Vector3(0.1f, 0.088f, 0.07f) * (0.25f + 1.5f * ridge) : Vector3.Lerp(new(0.46f, 0.445f, 0.4f), new(0.04f), scar);
            Picture.Set((int)Foliage.Bark % Columns * Side + x, (int)Foliage.Bark / Columns * Side + y, new Vector4(colour, 1));
        }
    });

    /// <returns>The tip of the stalk.</returns>
    private Vector2 DrawStalk(Foliage foliage, float foot, float length, float spread, Vector3 colour)
    {
        const float step = 0.012f;
        float lean = (0.5f - foot) * 1.2f + _random.Range(-spread, spread);
        Vector2 at = new(foot, 0);
        for (float along = 0; along < length && Abs(at.X - 0.5f) < 0.47f; along += step)
        {
            float share = along / length, angle = PI / 2 + lean * (0.3f + 1.2f * share * share);
            at += Way(angle) * step;
            DrawLeaf(foliage, at, angle, 0.04f, 0.36f - 0.24f * share, colour * (0.5f + 0.7f * share));
        }

        return at;
    }

    /// <param name="length">Length of the leaf, as a share of the square's side.</param>
    /// <param name="slimness">Width of the leaf against its length.</param>
    private void DrawLeaf(Foliage foliage, Vector2 middle, float angle, float length, float slimness, Vector3 colour)
    {
        Vector2 along = Way(angle), size = new(Picture.Width, Picture.Height);
        int reach = (int)(length * Side / 2) + 1;
        for (int y = -reach; y <= reach; y++)
        {
            for (int x = -reach; x <= reach; x++)
            {
                Vector2 off = new Vector2(x, y) / Side, position = middle + off;
                float u = Vector2.Dot(off, along) * 2 / length, v = Vector2.Dot(off, new Vector2(-along.Y, along.X)) * 2 / length / slimness;
                if (Abs(v) > 1 - u * u || position.X is < 0 or > 1 || position.Y is < 0 or > 1)
                    continue;

                // One half of a leaf is always a little brighter.
                Vector2 pixel = UvOf(foliage, position) * size;
                Picture.Set((int)pixel.X, (int)pixel.Y, new Vector4(colour * (v > 0 ? 1.1f : 0.88f), 1));
            }
        }
    }
}
