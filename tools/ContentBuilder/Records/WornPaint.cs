using Vantrel.Core;

namespace Vantrel.ContentBuilder;

/// <summary>Makes masks that let the factory's paint show through a pattern. They use a vehicle's own UVs, and suit any vehicle.</summary>
public static class WornPaint
{
    private const int Pixels = 512;

    public static BuiltInMaskTextureConfig Table() => new()
    {
        maskTextureList =
        [
            Make("Chipped", static place => 1 - Noise.SmoothStep(0.6f, 0.63f, 0.75f * Noise.Tiled(place, 110, 2) + 0.25f * Noise.Tiled(place, 14, 2))),
            Make("Faded", static place => 0.25f + 0.75f * Noise.SmoothStep(0.35f, 0.62f, Noise.Tiled(place, 22, 4))),
            Make("Flaking", static place => 1 - Noise.SmoothStep(0.51f, 0.53f, 0.6f * Noise.Tiled(place, 28, 3) + 0.4f * Noise.Tiled(place, 90, 2)))
        ]
    };

    /// <param name="left">Fraction of the pattern that is left at a position.</param>
    private static MaskTexture Make(string name, Func<Vector2, float> left) => new()
    {
        Name = name,
        guid = $"mask-{name.ToLowerInvariant()}",
        maskDisplayName = TextKey.Of($"Mask_{name}"),
        maskTexture = TextureCompressor.Mask($"{name}-wear", Picture.Of(Pixels, Pixels, (x, y) => new Vector4(left(new Vector2(x + 0.5f, y + 0.5f) / Pixels))), TextureWrap.Repeat)
    };
}
