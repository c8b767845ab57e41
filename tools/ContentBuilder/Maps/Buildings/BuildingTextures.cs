using System.Text.Json.Nodes;

namespace Vantrel.ContentBuilder;

/// <summary>Paints each <see cref="BuildingMaterial"/>. Those that get their colour from a tint are pale.</summary>
public static class BuildingTextures
{
    private const int Side = 512, SmallSide = 128;

    private static readonly Dictionary<BuildingMaterial, Lazy<Vector3[]>> Small = Enum.GetValues<BuildingMaterial>()
        .ToDictionary(static material => material, static material => new Lazy<Vector3[]>(() =>
            [.. Enumerable.Range(0, SmallSide * SmallSide).AsParallel().AsOrdered()
                .Select(i => At(material, new Vector2(i % SmallSide + 0.5f, i / SmallSide + 0.5f) / SmallSide).Colour)]));

    /// <summary>Metres after which the texture repeats.</summary>
    public static float SizeOf(BuildingMaterial material) => material switch
    {
        BuildingMaterial.Brick => 2.6f,
        BuildingMaterial.Plaster or BuildingMaterial.Concrete => 9,
        BuildingMaterial.Rock or BuildingMaterial.Soil => 6,
        _ => 4
    };

    public static JsonObject Material(BuildingMaterial material, BundleBuilder bundle)
    {
        var texels = new Texel[Side * Side];
        Parallel.For(0, texels.Length, i => texels[i] = At(material, new Vector2(i % Side + 0.5f, i / Side + 0.5f) / Side));
        Picture colours = Picture.Of(Side, Side, (x, y) => new Vector4(texels[y * Side + x].Colour, 1));
        Picture normals = Picture.Of(Side, Side, (x, y) =>
            TextureCompressor.NormalFrom(new Vector2(Height(x - 1, y) - Height(x + 1, y), Height(x, y - 1) - Height(x, y + 1)) * Side / (2 * SizeOf(material))));
        return new JsonObject
        {
            ["shader"] = "lit",
            ["values"] = new JsonObject
            {
                ["_BaseMap"] = bundle.Add($"stuff/{material}.dds", TextureCompressor.Colour($"{material}", colours, TextureWrap.Repeat)),
                ["_BumpMap"] = bundle.Add($"stuff/{material}-normal.dds", TextureCompressor.Normals($"{material} normals", normals, TextureWrap.Repeat)),
                ["_Smoothness"] = material switch
                {
                    BuildingMaterial.Window or BuildingMaterial.Shopfront => 0.8f,
                    BuildingMaterial.Sheet or BuildingMaterial.Slate => 0.38f,
                    _ => 0.12f
                }
            },
            ["keywords"] = new JsonArray("_ENABLE_NORMAL")
        };

        float Height(int x, int y) => texels[(y + Side) % Side * Side + (x + Side) % Side].Height;
    }

    /// <summary>Linear colour at a point of the texture, without the finest grain.</summary>
    public static Vector3 ColourAt(BuildingMaterial material, Vector2 uv)
    {
        Vector2 share = uv - new Vector2(Floor(uv.X), Floor(uv.Y));
        return Small[material].Value[Math.Min((int)(share.Y * SmallSide), SmallSide - 1) * SmallSide + Math.Min((int)(share.X * SmallSide), SmallSide - 1)];
    }

    private static Texel At(BuildingMaterial material, Vector2 position)
    {
        float big = Noise.Tiled(position, 3, 4), middle = Noise.Tiled(position, 14, 4), streaks = Noise.Tiled(new Vector2(position.X * 9, position.Y), 4, 3);

        // Each texture covers a whole number of stones or boards, so that it tiles.
        SurfaceSample Over(float width, float height) => new(new Vector3(position.X * width, position.Y * height, 0), Vector3.UnitZ, 0);
        return material switch
        {
            BuildingMaterial.Brick => Masonry.Brick(Over(5, 5.12f), middle),
            BuildingMaterial.Stone => Masonry.Stone(Over(5.1f, 5.04f), middle),
            BuildingMaterial.Tiles => Masonry.Tiles(Over(3.84f, 4.32f), 0.5f * (middle + big)),
            BuildingMaterial.Slate => Masonry.Slate(Over(4.08f, 4.2f), 0.5f * (middle + big)),
            BuildingMaterial.Boards => Brighter(Masonry.Boards(Over(3.96f, 4), middle), 1.3f),
            BuildingMaterial.Plaster => Plain(new Vector3(0.66f) * (0.45f + 0.5f * big + 0.2f * middle + 0.35f * streaks)
                * (1 - 0.14f * Noise.SmoothStep(0.6f, 0.61f, 0.7f * big + 0.3f * middle)), middle * 0.012f),
            BuildingMaterial.Sheet => Plain(Vector3.Lerp(new(0.6f), new(0.3f, 0.15f, 0.08f),
                    0.8f * Noise.SmoothStep(0.52f, 0.75f, 0.5f * (streaks + middle))) * (0.8f + 0.4f * big),
                0.012f * Sin(position.X * 20 * Tau)),
            BuildingMaterial.Concrete => Plain(new Vector3(0.4f, 0.39f, 0.36f) * (0.55f + 0.4f * big + 0.3f * middle + 0.2f * streaks), middle * 0.01f),
            BuildingMaterial.Rock => Rock(position, big, middle),
            BuildingMaterial.Soil => Furrows(position, big, middle),
            BuildingMaterial.Window => Glazing(position, big, columns: 2, transom: 0.68f, frame: 0.07f, new(0.5f, 0.48f, 0.43f)),
            _ => Glazing(position, big, columns: 3, transom: 0.78f, frame: 0.035f, new(0.1f, 0.07f, 0.045f))
        };
    }

    private static Texel Plain(Vector3 colour, float height) => new(colour, 1, 1, 0, 0, height);

    private static Texel Brighter(Texel texel, float by) => texel with { Colour = texel.Colour * by };

    /// <summary>Texel of rock: cracks run where the noise crosses its mean of 0.5, and lichen grows between them.</summary>
    private static Texel Rock(Vector2 position, float big, float middle)
    {
        float solid = Noise.SmoothStep(0, 0.035f, Abs(Noise.Tiled(position, 4, 4) - 0.5f)), grain = Noise.Tiled(position, 60, 2);
        Vector3 colour = Vector3.Lerp(new(0.19f, 0.18f, 0.165f), new(0.16f, 0.17f, 0.09f), Noise.SmoothStep(0.58f, 0.7f, middle));
        return Plain(colour * (0.5f + 0.6f * big + 0.4f * grain) * (0.55f + 0.45f * solid), 0.3f * big + 0.08f * middle + 0.025f * solid);
    }

    /// <summary>Texel of a field: rows of clods or plants, which run along the picture's height.</summary>
    private static Texel Furrows(Vector2 position, float big, float middle)
    {
        const int rows = 8;
        float grain = Noise.Tiled(position, 48, 3), ridge = 0.5f + 0.5f * Cos((position.X + 0.012f * (middle - 0.5f)) * rows * Tau);
        return Plain(new Vector3(0.62f) * (0.45f + 0.35f * ridge + 0.5f * (grain - 0.5f)) * (0.75f + 0.5f * big), 0.11f * ridge + 0.09f * grain);
    }

    /// <summary>Dark panes with curtains behind them, in the shadow of the lintel.</summary>
    private static Texel Glazing(Vector2 position, float stains, int columns, float transom, float frame, Vector3 wood)
    {
        float toEdge = 0.5f - Max(Abs(position.X - 0.5f), Abs(position.Y - 0.5f)),
            toBar = Min(Abs(position.X * columns - Round(position.X * columns)) / columns, Abs(position.Y - transom) * 1.5f);
        float shade = 0.35f + 0.65f * Noise.SmoothStep(1, 0.85f, position.Y);
        if (toEdge < frame || toBar < frame * 0.45f)
            return Plain(wood * (0.7f + 0.5f * stains) * shade, 0.02f);

        float curtain = Noise.SmoothStep(0.2f, 0.23f, Abs(position.X - 0.5f) + 0.22f * (position.Y - 0.7f)) * (0.6f + 0.4f * Sin(position.X * 90));
        return Plain((new Vector3(0.012f, 0.017f, 0.022f) + new Vector3(0.075f, 0.07f, 0.06f) * curtain) * shade, stains * 0.01f);
    }
}
