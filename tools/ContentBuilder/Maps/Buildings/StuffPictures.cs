using System.Text.Json.Nodes;

namespace Vantrel.ContentBuilder;

/// <summary>Paints each <see cref="Stuff"/>. What is meant to be tinted is nearly white.</summary>
public static class StuffPictures
{
    private const int Side = 512, SmallSide = 128;

    private static readonly Dictionary<Stuff, Lazy<Vector3[]>> Small = Enum.GetValues<Stuff>().ToDictionary(static stuff => stuff, static stuff => new Lazy<Vector3[]>(() =>
        [.. Enumerable.Range(0, SmallSide * SmallSide).AsParallel().AsOrdered().Select(i => At(stuff, new Vector2(i % SmallSide + 0.5f, i / SmallSide + 0.5f) / SmallSide).Colour)]));

    /// <summary>Metres after which it repeats.</summary>
    public static float SizeOf(Stuff stuff) => stuff switch
    {
        Stuff.Brick => 2.6f,
        Stuff.Plaster or Stuff.Concrete => 9,
        Stuff.Rock or Stuff.Soil => 6,
        _ => 4
    };

    public static JsonObject Material(Stuff stuff, BundleContent bundle)
    {
        var texels = new Texel[Side * Side];
        Parallel.For(0, texels.Length, i => texels[i] = At(stuff, new Vector2(i % Side + 0.5f, i / Side + 0.5f) / Side));
        Picture colours = Picture.Of(Side, Side, (x, y) => new Vector4(texels[y * Side + x].Colour, 1));
        Picture normals = Picture.Of(Side, Side, (x, y) =>
            TexturePacker.NormalFrom(new Vector2(Height(x - 1, y) - Height(x + 1, y), Height(x, y - 1) - Height(x, y + 1)) * Side / (2 * SizeOf(stuff))));
        return new JsonObject
        {
            ["shader"] = "lit",
            ["values"] = new JsonObject
            {
                ["_BaseMap"] = bundle.Add($"stuff/{stuff}.dds", TexturePacker.Colour($"{stuff}", colours, TextureWrap.Repeat)),
                ["_BumpMap"] = bundle.Add($"stuff/{stuff}-normal.dds", TexturePacker.Normals($"{stuff} normals", normals, TextureWrap.Repeat)),
                ["_Smoothness"] = stuff switch { Stuff.Window or Stuff.Shopfront => 0.8f, Stuff.Sheet or Stuff.Slate => 0.38f, _ => 0.12f }
            },
            ["keywords"] = new JsonArray("_ENABLE_NORMAL")
        };

        float Height(int x, int y) => texels[(y + Side) % Side * Side + (x + Side) % Side].Height;
    }

    /// <summary>Its colour at a place of its picture, without the finest grain, as linear light.</summary>
    public static Vector3 ColourAt(Stuff stuff, Vector2 uv)
    {
        Vector2 share = uv - new Vector2(Floor(uv.X), Floor(uv.Y));
        return Small[stuff].Value[Math.Min((int)(share.Y * SmallSide), SmallSide - 1) * SmallSide + Math.Min((int)(share.X * SmallSide), SmallSide - 1)];
    }

    private static Texel At(Stuff stuff, Vector2 place)
    {
        float big = Noise.Tiled(place, 3, 4), middle = Noise.Tiled(place, 14, 4), streaks = Noise.Tiled(new Vector2(place.X * 9, place.Y), 4, 3);

        // Each takes a whole number of its stones or boards.
        Spot Over(float width, float height) => new(new Vector3(place.X * width, place.Y * height, 0), Vector3.UnitZ, 0);
        return stuff switch
        {
            Stuff.Brick => Masonry.Brick(Over(5, 5.12f), middle),
            Stuff.Stone => Masonry.Stone(Over(5.1f, 5.04f), middle),
            Stuff.Tiles => Masonry.Tiles(Over(3.84f, 4.32f), 0.5f * (middle + big)),
            Stuff.Slate => Masonry.Slate(Over(4.08f, 4.2f), 0.5f * (middle + big)),
            Stuff.Boards => Brighter(Masonry.Boards(Over(3.96f, 4), middle), 1.3f),
            Stuff.Plaster => Plain(new Vector3(0.66f) * (0.45f + 0.5f * big + 0.2f * middle + 0.35f * streaks) * (1 - 0.14f * Noise.Step(0.6f, 0.61f, 0.7f * big + 0.3f * middle)), middle * 0.012f),
            Stuff.Sheet => Plain(Vector3.Lerp(new(0.6f), new(0.3f, 0.15f, 0.08f), 0.8f * Noise.Step(0.52f, 0.75f, 0.5f * (streaks + middle))) * (0.8f + 0.4f * big),
                0.012f * Sin(place.X * 20 * Tau)),
            Stuff.Concrete => Plain(new Vector3(0.4f, 0.39f, 0.36f) * (0.55f + 0.4f * big + 0.3f * middle + 0.2f * streaks), middle * 0.01f),
            Stuff.Rock => Rock(place, big, middle),
            Stuff.Soil => Furrows(place, big, middle),
            Stuff.Window => Glazing(place, big, columns: 2, transom: 0.68f, frame: 0.07f, new(0.5f, 0.48f, 0.43f)),
            _ => Glazing(place, big, columns: 3, transom: 0.78f, frame: 0.035f, new(0.1f, 0.07f, 0.045f))
        };
    }

    private static Texel Plain(Vector3 colour, float height) => new(colour, 1, 1, 0, 0, height);

    private static Texel Brighter(Texel texel, float by) => texel with { Colour = texel.Colour * by };

    /// <summary>Cracks run where the noise crosses its middle; lichen grows between them.</summary>
    private static Texel Rock(Vector2 place, float big, float middle)
    {
        float solid = Noise.Step(0, 0.035f, Abs(Noise.Tiled(place, 4, 4) - 0.5f)), grain = Noise.Tiled(place, 60, 2);
        Vector3 colour = Vector3.Lerp(new(0.19f, 0.18f, 0.165f), new(0.16f, 0.17f, 0.09f), Noise.Step(0.58f, 0.7f, middle));
        return Plain(colour * (0.5f + 0.6f * big + 0.4f * grain) * (0.55f + 0.45f * solid), 0.3f * big + 0.08f * middle + 0.025f * solid);
    }

    /// <summary>Rows of clods, or of what grows in them, along the picture's height.</summary>
    private static Texel Furrows(Vector2 place, float big, float middle)
    {
        const int rows = 8;
        float grain = Noise.Tiled(place, 48, 3), ridge = 0.5f + 0.5f * Cos((place.X + 0.012f * (middle - 0.5f)) * rows * Tau);
        return Plain(new Vector3(0.62f) * (0.45f + 0.35f * ridge + 0.5f * (grain - 0.5f)) * (0.75f + 0.5f * big), 0.11f * ridge + 0.09f * grain);
    }

    /// <summary>Dark panes with curtains behind them, in the shadow of the lintel.</summary>
    private static Texel Glazing(Vector2 place, float stains, int columns, float transom, float frame, Vector3 wood)
    {
        float toEdge = 0.5f - Max(Abs(place.X - 0.5f), Abs(place.Y - 0.5f)), toBar = Min(Abs(place.X * columns - Round(place.X * columns)) / columns, Abs(place.Y - transom) * 1.5f);
        float shade = 0.35f + 0.65f * Noise.Step(1, 0.85f, place.Y);
        if (toEdge < frame || toBar < frame * 0.45f)
            return Plain(wood * (0.7f + 0.5f * stains) * shade, 0.02f);

        float curtain = Noise.Step(0.2f, 0.23f, Abs(place.X - 0.5f) + 0.22f * (place.Y - 0.7f)) * (0.6f + 0.4f * Sin(place.X * 90));
        return Plain((new Vector3(0.012f, 0.017f, 0.022f) + new Vector3(0.075f, 0.07f, 0.06f) * curtain) * shade, stains * 0.01f);
    }
}
