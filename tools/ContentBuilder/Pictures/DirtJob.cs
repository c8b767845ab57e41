/*
 * Paints one tiling texture for each entry of Kinds and writes it as a bundle of its own. Two
 * layers of noise decide, pixel by pixel, how far the colour lies between the dark and the light
 * tone.
 */
namespace Vantrel.ContentBuilder;

/// <summary>Paints what settles on vehicles: earth, sand and snow.</summary>
public sealed class DirtJob : ContentJob
{
    private const int Size = 256;

    private static readonly (string Name, Vector3 Dark, Vector3 Light)[] Kinds =
    [
        ("dirt", new(0.085f, 0.062f, 0.040f), new(0.21f, 0.165f, 0.115f)),
        ("sanddirt", new(0.20f, 0.155f, 0.095f), new(0.38f, 0.31f, 0.20f)),
        ("snowdirt", new(0.50f, 0.53f, 0.58f), new(0.83f, 0.86f, 0.90f))
    ];

    public override string Name => "core/dirt";
    public override int Version => 1;
    public override float TypicalSeconds => 1;

    public override void Build(JobOutput output)
    {
        foreach ((string name, Vector3 dark, Vector3 light) in Kinds)
        {
            Picture picture = Picture.Of(Size, Size, (x, y) =>
            {
                Vector2 place = new Vector2(x, y) / Size;
                // The weights add up to 1. A grain up to 0.25 gives the pure dark tone, one from
                // 0.75 the pure light tone, and 0.5 the middle between them.
                float grain = 0.6f * Noise.Tiled(place, 5, 3) + 0.4f * Noise.Tiled(place, 40, 2);
                return new Vector4(Vector3.Lerp(dark, light, Noise.SmoothStep(0.25f, 0.75f, grain)), 1);
            });
            string main = $"{name}.dds";
            var bundle = new BundleBuilder(main);
            bundle.Add(main, TextureCompressor.Colour(name, picture, TextureWrap.Repeat));
            output.Write($"BuiltInRes/core/{name}.texture", bundle.ToBytes());
        }
    }
}
