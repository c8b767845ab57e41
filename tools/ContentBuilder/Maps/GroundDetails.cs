namespace Vantrel.ContentBuilder;

/// <summary>Small tiles that give the ground its grain nearby, one for each of its four layers.</summary>
public static class GroundDetails
{
    private const int Size = 512;
    private const float Steepness = 2.5f;

    /// <summary>The name of each layer, the metres after which it repeats, and the height of the blades that stand on it.</summary>
    public static (string Name, float TileSize, float GrassHeight)[] Layers(ThirdLayer third) =>
    [
        ("grass", 4.6f, 0.3f), ("soil", 4.3f, 0),
        third switch { ThirdLayer.Crops => ("crops", 3.7f, 0.55f), ThirdLayer.Snow => ("snow", 6.1f, 0), _ => ("setts", 4.2f, 0) }, ("rock", 7.9f, 0)
    ];

    public static (Picture Colours, Picture Normals)[] Paint(ThirdLayer third)
    {
        DetailPainter[] layers = [Grass(), Soil(), third switch { ThirdLayer.Crops => Crops(), ThirdLayer.Snow => Snow(), _ => Setts() }, Rock()];
        return [.. layers.Select(layer => (layer.Colours(), layer.Normals(Steepness)))];
    }

    /// <summary>Tufts, hummocks and dry spots, from a hand's breadth to some metres. See <see cref="TerrainLook.Mottling"/>.</summary>
    public static Picture Mottling()
    {
        static float Relief(Vector2 position) => 0.42f * Noise.SmoothStep(0.35f, 0.8f, Noise.Tiled(position, 58, 3)) + 0.6f * Noise.Tiled(position, 7, 5);
        return Picture.Of(Size, Size, (x, y) =>
        {
            const float step = 1f / Size, steepness = 3;
            Vector2 position = new Vector2(x, y) * step;
            float relief = Relief(position);
            Vector2 slope = new Vector2(relief - Relief(position + new Vector2(step, 0)), relief - Relief(position + new Vector2(0, step))) * steepness;
            float brightness = (relief - 0.45f) * 0.65f + (Noise.Tiled(position, 150, 2) - 0.5f) * 0.5f, dryness = (Noise.Tiled(position, 9, 5) - 0.5f) * 2;
            return new Vector4(slope, brightness, dryness) + new Vector4(0.5f);
        });
    }

    private static DetailPainter Grass()
    {
        var painter = new DetailPainter(Size, 1);
        Rand random = painter.Random;
        painter.Fill(position => (new Vector3(0.21f, 0.24f, 0.1f) * (0.6f + 0.8f * Ground(position, 9)), 0.05f * Ground(position, 5)));
        for (int i = 0; i < 17_000; i++)
        {
            // Tufts: blades stand denser where the noise is high, and some are dry.
            Vector2 foot = Anywhere(random);
            float tuft = Noise.SmoothStep(0.1f, 0.75f, Ground(foot, 24));
            if (tuft < random.Value() * 0.8f)
                continue;
            Vector3 colour = Vector3.Lerp(new(0.40f, 0.52f, 0.18f), new(0.72f, 0.66f, 0.36f), random.Chance(0.2f) ? 0.9f : 0.35f * random.Value());
            painter.Blade(foot, random.Range(0, Tau), random.Range(0.02f, 0.06f), 0.0024f, random.Range(0.2f, 0.8f) * (0.4f + tuft), colour * random.Range(0.55f, 1.3f));
        }

        return painter;
    }

    private static DetailPainter Soil()
    {
        var painter = new DetailPainter(Size, 2);
        Rand random = painter.Random;
        painter.Fill(position =>
        {
            float coarse = Ground(position, 6), fine = Ground(position, 40);
            return (new Vector3(0.5f, 0.44f, 0.38f) * (0.6f + 0.4f * coarse + 0.4f * fine), 0.25f * coarse + 0.12f * fine);
        });
        for (int i = 0; i < 5_000; i++)
        {
            float radius = 0.002f + 0.012f * Pow(random.Value(), 5);
            Vector3 colour = Vector3.Lerp(new(0.46f, 0.40f, 0.34f), new(0.62f, 0.60f, 0.56f), random.Value()) * random.Range(0.8f, 1.15f);
            painter.Dot(Anywhere(random), radius, 0.25f + radius * 25, colour);
        }

        return painter;
    }

    private static DetailPainter Crops()
    {
        const int rows = 24;
        var painter = new DetailPainter(Size, 3);
        Rand random = painter.Random;
        painter.Fill(position => (new Vector3(0.34f, 0.27f, 0.16f) * (0.7f + 0.6f * Ground(position, 20)), 0.05f * Ground(position, 20)));
        for (int i = 0; i < 16_000; i++)
        {
            var foot = new Vector2(random.Value(), (random.Range(0, rows) + 0.25f * (random.Value() - 0.5f)) / rows);
            Vector3 colour = Vector3.Lerp(new(0.62f, 0.50f, 0.24f), new(0.85f, 0.74f, 0.44f), random.Value());
            painter.Blade(foot, random.Range(0, Tau), random.Range(0.01f, 0.03f), 0.0018f, random.Range(0.3f, 1f), colour);
        }

        return painter;
    }

    /// <summary>Soft lumps under a crust of small grains.</summary>
    private static DetailPainter Snow()
    {
        var painter = new DetailPainter(Size, 5);
        painter.Fill(position =>
        {
            float drift = Ground(position, 4), lumps = Ground(position, 18), crust = Ground(position, 70);
            return (new Vector3(0.5f) * (0.94f + 0.05f * lumps + 0.07f * crust), 0.5f * drift + 0.3f * lumps + 0.16f * crust);
        });
        return painter;
    }

    /// <summary>Rows of worn stones with dirt between them.</summary>
    private static DetailPainter Setts()
    {
        const int rows = 24, columns = 16;
        var painter = new DetailPainter(Size, 6);
        painter.Fill(position =>
        {
            float course = position.Y * rows + 0.25f * Ground(position, 5), row = Floor(course) % rows, run = position.X * columns + 3 * Noise.At(new Vector3(row, 1, 0));
            float toJoint = Min(0.5f - Abs(course % 1 - 0.5f), (0.5f - Abs(run % 1 - 0.5f)) * 1.5f), face = Noise.SmoothStep(0.02f, 0.2f, toJoint);
            float shade = Noise.At(new Vector3(Floor(run) % columns, 2, row));
            return (Vector3.Lerp(new(0.3f, 0.26f, 0.2f),
                new Vector3(0.5f, 0.5f, 0.52f - 0.08f * shade) * (0.65f + 0.5f * shade + 0.3f * Ground(position, 50)), face),
                face * (0.35f + 0.2f * shade));
        });
        return painter;
    }

    private static DetailPainter Rock()
    {
        var painter = new DetailPainter(Size, 4);
        painter.Fill(position =>
        {
            // Cracks run where the noise crosses its middle.
            float crack = Abs(Ground(position, 5) - 0.5f) + 0.5f * Abs(Ground(position, 11) - 0.5f), grain = Ground(position, 50);
            float height = Noise.SmoothStep(0, 0.12f, crack) * 0.8f + 0.2f * grain + 0.3f * Ground(position, 8);
            return (new Vector3(0.52f, 0.50f, 0.47f) * (0.35f + 0.5f * height + 0.25f * grain), height);
        });
        return painter;
    }

    private static Vector2 Anywhere(Rand random) => new(random.Value(), random.Value());

    private static float Ground(Vector2 position, int waves) => Noise.Tiled(position, waves, 3);
}
