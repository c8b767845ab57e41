using Vantrel.Core;

namespace Vantrel.ContentBuilder;

/// <summary>Makes camouflage patterns. Red, green and blue say where the second, third and fourth colour cover the ground.</summary>
public static class Camouflages
{
    private const int Pixels = 256, ThumbnailPixels = 96;

    public static BuiltInCamouflageConfig Table() => new()
    {
        camouflageDataList =
        [
            Make("Woodland", MapData.Season.Summer, waves: 4, cover: 0.5f, "#4d5230", "#2b3a22", "#5c4630", "#1d2019"),
            Make("Autumn", MapData.Season.Spring, waves: 5, cover: 0.5f, "#8a7a4a", "#4c5a34", "#6e4a2c", "#3a3626"),
            Make("Winter", MapData.Season.Winter, waves: 3, cover: 0.44f, "#d9dcda", "#aeb4b2", "#7d8482", "#8f9693"),
            Make("Plain", MapData.Season.Universal, waves: 3, cover: 0.45f, "#6b6a4c", "#57583d", "#7a7657", "#4a4c36")
        ]
    };

    /// <param name="cover">Share of the ground that each colour hides.</param>
    private static CamouflageData Make(string name, MapData.Season season, int waves, float cover, string ground, string red, string green, string blue)
    {
        var camouflage = new CamouflageData
        {
            Name = name,
            season = season,
            d = Parse(ground),
            r = Parse(red),
            g = Parse(green),
            b = Parse(blue)
        };
        Vector4 At(int x, int y, int size)
        {
            Vector2 place = new Vector2(x + 0.5f, y + 0.5f) / size;
            float Spots(int layer, float share) => Noise.Step(1 - share, 1.03f - share, Noise.Tiled(place + new Vector2(layer * 0.37f, layer * 0.61f), waves + layer, 3));
            return new Vector4(Spots(0, cover), Spots(1, cover * 0.95f), Spots(2, cover * 0.88f), 1);
        }

        camouflage.mask = TexturePacker.Mask($"{name}-mask", Picture.Of(Pixels, Pixels, (x, y) => At(x, y, Pixels)), TextureWrap.Repeat);
        camouflage.camoThumbnail = DrawnPicture.Of($"{name}-thumbnail", Picture.Of(ThumbnailPixels, ThumbnailPixels, (x, y) =>
        {
            Vector4 pattern = At(x, y, ThumbnailPixels), color = Of(camouflage.d);
            color = Vector4.Lerp(color, Of(camouflage.r), pattern.X);
            color = Vector4.Lerp(color, Of(camouflage.g), pattern.Y);
            return Vector4.Lerp(color, Of(camouflage.b), pattern.Z);
        }));
        return camouflage;
    }

    private static Vector4 Of(Color color) => new(color.R, color.G, color.B, 1);

    private static Color Parse(string text) => Color.TryParse(text, out Color color) ? color : throw new ContentProblem($"'{text}' is no colour.");
}
