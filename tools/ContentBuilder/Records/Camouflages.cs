/*
 * Builds the game's table of camouflages, with colours, a tiling texture and a thumbnail for each.
 * A pattern is a function from a place on the tile, 0 to 1 both ways, to the cover of three
 * colours over the ground. Blots, Streaks and Shards make such functions, and Flecked and Squared
 * wrap another one, so their nesting order matters. Make samples the function through Tile, once
 * for the mask and once, mixed to a colour, for the thumbnail.
 */
using Vantrel.Core;
using Season = Vantrel.Core.MapData.Season;

namespace Vantrel.ContentBuilder;

/// <summary>Coverage of the second, third and fourth colour of a pattern at a position on its tile, each from 0 to 1.</summary>
public delegate Vector3 CamouflageShape(Vector2 place);

/// <summary>Makes camouflage patterns. A pattern tiles, every four metres.</summary>
public static class Camouflages
{
    private const int Pixels = 256, ThumbnailPixels = 96;

    public static BuiltInCamouflageConfig Table() => new()
    {
        camouflageDataList =
        [
            Make("Woodland", Season.Spring, Blots(waves: 4, cover: 0.5f), "#4d5230", "#2b3a22", "#5c4630", "#1d2019"),
            Make("Splinter", Season.Spring, Shards(5), "#55633a", "#2f4028", "#78794a", "#22271e"),
            Make("Reeds", Season.Spring, Streaks(count: 7, cover: 0.42f), "#5a683c", "#35492a", "#7b7a4c", "#23291c"),
            Make("Autumn", Season.Summer, Blots(waves: 5, cover: 0.5f), "#8a7a4a", "#4c5a34", "#6e4a2c", "#3a3626"),
            Make("Dune", Season.Summer, Streaks(count: 3, cover: 0.46f), "#b9a06e", "#9c7f4f", "#cdb98c", "#7b603c"),
            Make("Pebble", Season.Summer, Flecked(Blots(waves: 3, cover: 0.48f), waves: 26), "#bfa87a", "#97774c", "#d4c49c", "#4f3e2c"),
            Make("Winter", Season.Winter, Blots(waves: 3, cover: 0.44f), "#d9dcda", "#aeb4b2", "#7d8482", "#8f9693"),
            Make("Pack ice", Season.Winter, Shards(6), "#dfe3e4", "#b4bec4", "#eef0ee", "#66727a"),
            Make("Birch", Season.Winter, Streaks(count: 11, cover: 0.33f), "#dcdedb", "#b9bdb8", "#70766c", "#33372f"),
            Make("Plain", Season.Universal, Blots(waves: 3, cover: 0.45f), "#6b6a4c", "#57583d", "#7a7657", "#4a4c36"),
            Make("Urban", Season.Universal, Squared(Blots(waves: 3, cover: 0.48f), 8), "#7d7f7c", "#565a5c", "#a4a49c", "#4b4238"),
            MakeInFullColour("Digital", Season.Universal, Squared(Flecked(Blots(waves: 5, cover: 0.5f), waves: 16), 64), "#7b7c5c", "#48553a", "#8f8060", "#2c2e26")
        ]
    };

    /// <summary>Blots, as if sprayed by hand.</summary>
    /// <param name="cover">From 0 to 1: the higher it is, the more of the ground the colours hide.</param>
    public static CamouflageShape Blots(int waves, float cover) =>
        place => ForLayers(layer => Above(1 - cover * (1 - 0.06f * layer), Noise.Tiled(place + Shift(layer), waves + layer, 3)));

    /// <summary>Slanting bands with frayed edges.</summary>
    public static CamouflageShape Streaks(int count, float cover) => place => ForLayers(layer =>
    {
        // Whole turns across the tile, count + layer along X and 2 along Y, let the bands meet at
        // its edges; a fraction would leave a seam.
        float wave = Sin(Tau * ((count + layer) * place.X + 2 * place.Y + 0.9f * Noise.Tiled(place + Shift(layer), 4, 3) + layer * 0.3f));
        // Later layers have a higher edge and cover less: a cover of 0.42 gives edges of 0.58,
        // 0.63 and 0.68. At a noise of 0.5 the value swings from 0.3 to 0.7, so bands show near
        // the crests of the wave.
        return Above(1 - cover * (1 - 0.12f * layer), 0.5f + 0.2f * wave + 0.7f * (Noise.Tiled(place + Shift(layer + 3), 5, 2) - 0.5f));
    });

    /// <summary>Voronoi cells: fields with straight edges, each around a point of its own.</summary>
    public static CamouflageShape Shards(int across)
    {
        // The seed is the count, so a build repeats the same fields. An extra or reordered draw
        // would change the finished patterns.
        var lot = new Rand((ulong)across);
        (Vector2 Middle, int Colour)[] fields =
        [
            .. Enumerable.Range(0, across * across).Select(i => (new Vector2(i % across + lot.Value(), i / across + lot.Value()) / across, lot.Range(0, 4)))
        ];
        return place =>
        {
            // 16 samples a pixel, or the straight edges would be stairs on the tank.
            Vector3 sum = default;
            for (int i = 0; i < 16; i++)
                sum += At(place + (new Vector2(i % 4, i / 4) - new Vector2(1.5f)) / (4 * Pixels));
            return sum / 16;
        };

        Vector3 At(Vector2 place)
        {
            // Distances wrap, so 0.95 lies 0.1 from 0.05 and cells join across the tile's edge.
            // The diagonal term makes (0.1, -0.1) count 0.008 but (0.1, 0.1) 0.032, which draws
            // cells out along the first. Colour 3 matches no layer and leaves the ground bare.
            int colour = fields.MinBy(field => Stretched(place - field.Middle)).Colour;
            return ForLayers(layer => layer == colour ? 1 : 0);
        }

        // Square of the shortest distance on a tile that repeats, stretched along one diagonal.
        static float Stretched(Vector2 way) => (way -= Vector2.Round(way)).LengthSquared() + 1.2f * way.X * way.Y;
    }

    /// <summary>Replaces the last colour by small flecks.</summary>
    public static CamouflageShape Flecked(CamouflageShape shape, int waves) => place => shape(place) with { Z = Above(0.68f, Noise.Tiled(place, waves, 2)) };

    /// <summary>
    /// Gives a whole square the rounded cover at its middle: with 8 across, 0.3 becomes 2.4, then
    /// 2, then 2.5 / 8 = 0.3125. Places must not be negative, as truncation pulls those towards 0.
    /// </summary>
    public static CamouflageShape Squared(CamouflageShape shape, int across) =>
        place => Vector3.Round(shape((Vector2.Truncate(place * across) + new Vector2(0.5f)) / across));

    /// <summary>
    /// Red, green and blue name the channel of the mask that places a colour, not its hue: Woodland
    /// passes a brown as green.
    /// </summary>
    public static CamouflageData Make(string name, Season season, CamouflageShape shape, string ground, string red, string green, string blue)
    {
        var camouflage = new CamouflageData { Name = name, season = season, d = Parse(ground), r = Parse(red), g = Parse(green), b = Parse(blue) };
        camouflage.mask = TextureCompressor.Mask($"{name}-mask", Tile(Pixels, place => new Vector4(shape(place), 1)), TextureWrap.Repeat);
        // Mix reads the colours from the object, so they must be set by now.
        camouflage.camoThumbnail = PngTexture.Of($"{name}-thumbnail", Tile(ThumbnailPixels, place => (Vector4)Mix(camouflage, shape(place))));
        return camouflage;
    }

    /// <summary>A texture with more shades than four colours give. The player cannot change them.</summary>
    public static CamouflageData MakeInFullColour(string name, Season season, CamouflageShape shape, string ground, string red, string green, string blue)
    {
        CamouflageData camouflage = Make(name, season, shape, ground, red, green, blue);
        camouflage.texType = CamouflageData.TexType.RGBTex;
        // Replaces the mask from Make, while the thumbnail stays unshaded. Noise of 0.5 keeps the
        // mixed colour, and 0.25 darkens it to 0.8. W is set last, so the factor cannot change it.
        camouflage.mask = TextureCompressor.Colour($"{name}-picture", Tile(Pixels, place =>
            (Vector4)(Mix(camouflage, shape(place)).Linear * (0.6f + 0.8f * Noise.Tiled(place, 9, 2))) with { W = 1 }), TextureWrap.Repeat);
        return camouflage;
    }

    private static Picture Tile(int size, Func<Vector2, Vector4> at) => Picture.Of(size, size, (x, y) => at(new Vector2(x + 0.5f, y + 0.5f) / size));

    /// <summary>
    /// Later colours lie on top: a cover of (1, 1, 0) shows the third colour and hides the second.
    /// </summary>
    private static Color Mix(CamouflageData colours, Vector3 cover) => Color.Lerp(Color.Lerp(Color.Lerp(colours.d, colours.r, cover.X), colours.g, cover.Y), colours.b, cover.Z);

    private static Vector3 ForLayers(Func<int, float> cover) => new(cover(0), cover(1), cover(2));

    private static Vector2 Shift(int layer) => new(layer * 0.37f, layer * 0.61f);

    /// <summary>
    /// Gives 0 up to the edge and 1 from 0.03 above it, with a smooth rise between that softens the
    /// borders.
    /// </summary>
    private static float Above(float edge, float value) => Noise.SmoothStep(edge, edge + 0.03f, value);

    private static Color Parse(string text) => Color.TryParse(text, out Color color) ? color : throw new ContentException($"'{text}' is not a colour.");
}
