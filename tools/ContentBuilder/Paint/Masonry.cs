namespace Vantrel.ContentBuilder;

/// <summary>Walls, roofs and paving. The courses of walls and roofs lie level, whatever side of a house is looked at.</summary>
public static class Masonry
{
    public static Texel Plaster(SurfaceSample spot, Vector3 paint, float big, float middle)
    {
        // Damp rises from the ground, and some plaster has come off the bricks below.
        float damp = 1 - Noise.SmoothStep(0.1f, 1.3f, spot.Position.Y + (middle - 0.5f) * 1.5f);
        float bare = Noise.SmoothStep(0.68f, 0.69f, big * 0.8f + middle * 0.2f + damp * 0.06f);
        Vector3 colour = paint * (0.75f + 0.35f * big + 0.25f * middle) * (1 - 0.35f * damp);
        Texel brick = Brick(spot, middle);
        return new Texel(Vector3.Lerp(colour, brick.Colour, bare), 1, 0.92f, 0, 0, middle * 0.004f - bare * 0.015f + brick.Height * bare);
    }

    public static Texel Brick(SurfaceSample spot, float middle) =>
        Wall(spot, 0.5f, 0.16f, 0.014f, middle, new(0.23f, 0.095f, 0.06f), new(0.15f, 0.075f, 0.055f), new(0.16f, 0.105f, 0.08f));

    public static Texel Stone(SurfaceSample spot, float middle) =>
        Wall(spot, 0.85f, 0.42f, 0.03f, middle, new(0.25f, 0.23f, 0.20f), new(0.16f, 0.15f, 0.135f), new(0.12f, 0.11f, 0.095f));

    /// <summary>Setts on a level road that runs along Z, with dirt between them and along its sides.</summary>
    public static Texel Paving(SurfaceSample spot, float halfWidth)
    {
        float middle = Noise.Fbm(spot.Position * 0.8f, 4), dirt = Noise.SmoothStep(0.5f, 1.15f, Abs(spot.Position.X) / halfWidth * 0.6f + middle * 0.8f);
        var laid = new SurfaceSample(new Vector3(spot.Position.X, spot.Position.Z, 0), Vector3.UnitZ, 0);
        Texel setts = Wall(laid, 0.36f, 0.25f, 0.04f, middle, new(0.22f, 0.2f, 0.17f), new(0.13f, 0.12f, 0.105f), new(0.1f, 0.08f, 0.055f));
        return setts with { Colour = Vector3.Lerp(setts.Colour, new Vector3(0.17f, 0.135f, 0.09f), 0.2f + 0.7f * dirt), Height = setts.Height * (1 - dirt) };
    }

    public static Texel Boards(SurfaceSample spot, float middle)
    {
        const float width = 0.22f;
        float across = Along(spot) / width, edge = Abs(across - Floor(across) - 0.5f);
        float grain = Noise.Fbm(new Vector3(across * 6, spot.Position.Y * 0.7f, Floor(across)), 3), gap = Noise.SmoothStep(0.45f, 0.49f, edge);
        Vector3 colour = new Vector3(0.15f, 0.105f, 0.07f) * (0.55f + 0.6f * grain + 0.3f * middle) * (0.8f + 0.4f * Random(Floor(across), 3));
        return new Texel(colour * (1 - 0.75f * gap), 1, 0.85f, 0, 0, grain * 0.003f - gap * 0.02f);
    }

    public static Texel Tiles(SurfaceSample spot, float middle) => Roof(spot, 0.32f, 0.36f, middle, new(0.27f, 0.095f, 0.045f), new(0.14f, 0.058f, 0.036f), bulge: 0.03f);

    public static Texel Slate(SurfaceSample spot, float middle) => Roof(spot, 0.34f, 0.3f, middle, new(0.09f, 0.092f, 0.1f), new(0.048f, 0.05f, 0.058f), bulge: 0.006f);

    private static Texel Wall(SurfaceSample spot, float length, float height, float joint, float middle, Vector3 light, Vector3 dark, Vector3 mortar)
    {
        float course = spot.Position.Y / height, row = Floor(course);
        float run = Along(spot) / length + row * 0.5f, stone = Floor(run);
        float toJoint = Min((0.5f - Abs(course - row - 0.5f)) * height, (0.5f - Abs(run - stone - 0.5f)) * length);
        float face = Noise.SmoothStep(joint * 0.3f, joint, toJoint);
        Vector3 colour = Vector3.Lerp(dark, light, Random(stone, row)) * (0.7f + 0.6f * middle);
        return new Texel(Vector3.Lerp(mortar * (0.7f + 0.5f * middle), colour, face), 1, 0.9f, 0, 0, face * joint * 0.6f + middle * 0.004f);
    }

    /// <summary>Roof tiles in rows that overlap like scales, each tile bulging or flat.</summary>
    private static Texel Roof(SurfaceSample spot, float width, float row, float middle, Vector3 light, Vector3 dark, float bulge)
    {
        // Distance up the slope of the roof, not height above the ground.
        float slope = spot.Position.Y / Max(0.3f, Sqrt(1 - spot.Normal.Y * spot.Normal.Y)) / row, number = Floor(slope);
        float run = Along(spot) / width + number % 2 * 0.5f, tile = Floor(run), u = run - tile - 0.5f, v = slope - number;
        float gap = Noise.SmoothStep(0.44f, 0.5f, Abs(u)), shadow = 1 - Noise.SmoothStep(0, 0.18f, v);
        float moss = Noise.SmoothStep(0.62f, 0.75f, middle);
        Vector3 colour = Vector3.Lerp(dark, light, Random(tile, number)) * (0.75f + 0.5f * middle);
        colour = Vector3.Lerp(colour, new Vector3(0.06f, 0.07f, 0.03f), 0.6f * moss) * (1 - 0.45f * gap) * (1 - 0.4f * shadow);
        return new Texel(colour, 1, 0.8f, 0, 0, bulge * (1 - 4 * u * u) - 0.02f * v - 0.01f * gap);
    }

    /// <summary>Distance along a wall or along a row of roof tiles.</summary>
    private static float Along(SurfaceSample spot) => Abs(spot.Normal.X) > Abs(spot.Normal.Z) ? spot.Position.Z : spot.Position.X;

    private static float Random(float a, float b) => Noise.At(new Vector3(a * 3.7f + 0.5f, b * 5.3f + 0.5f, 0.5f));
}
