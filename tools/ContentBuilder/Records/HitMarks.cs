/*
 * Each mark is computed pixel by pixel: Paint maps a pixel to a position from -1 to 1, and Hole,
 * Dent or Scratch returns its colour and opacity there. Rough bends their outlines with noise, so
 * that no mark is a perfect circle or stripe. Table gathers the three sets for penetrations,
 * failed penetrations and ricochets.
 */
using Vantrel.Core;

namespace Vantrel.ContentBuilder;

/// <summary>Paints the marks of hits on armour: holes with a burnt rim, shiny dents, long scratches.</summary>
public static class HitMarks
{
    private const int Pixels = 128, Kinds = 3;

    private static readonly Vector3 Soot = new(0.012f, 0.011f, 0.010f), Steel = new(0.30f, 0.29f, 0.28f), Rust = new(0.10f, 0.045f, 0.02f);

    public static BuiltInDamageStickConfig Table() => new()
    {
        commonDamageSticks = Paint("hole", Hole),
        notPenetrateSticks = Paint("dent", Dent),
        ricochetDamageSticks = Paint("scratch", Scratch)
    };

    /// <summary>
    /// Half a pixel is added to sample pixel centres: column 0 gives 0.5 / 64 - 1, about -0.99.
    /// </summary>
    private static Texture[] Paint(string name, Func<Vector2, int, Vector4> at) => [.. Enumerable.Range(0, Kinds).Select(kind =>
        TextureCompressor.Colour($"{name}{kind + 1}", Picture.Of(Pixels, Pixels, (x, y) => at(new Vector2(x + 0.5f, y + 0.5f) / (Pixels / 2f) - Vector2.One, kind))))];

    /// <param name="p">Position relative to the middle, from -1 to 1.</param>
    private static Vector4 Hole(Vector2 p, int kind)
    {
        // Noise stretches the distance; where Rough gives 0.5, the factor is 1.025 and the black
        // core below ends at about 0.35.
        float edge = p.Length() * (0.85f + 0.35f * Rough(p, 3, kind));
        Vector3 color = Vector3.Lerp(Steel, Soot, Noise.SmoothStep(0.42f, 0.50f, edge));
        if (edge < 0.36f)
            color = Vector3.Zero;
        return new Vector4(color, 1 - Noise.SmoothStep(0.45f, 0.95f, edge + 0.25f * Rough(p, 9, kind)));
    }

    private static Vector4 Dent(Vector2 p, int kind)
    {
        float edge = p.Length() * (0.8f + 0.5f * Rough(p, 4, kind));
        Vector3 metal = Vector3.Lerp(Steel * (0.7f + 0.6f * Rough(p, 12, kind)), Rust, Noise.SmoothStep(0.35f, 0.6f, edge));
        return new Vector4(metal, 0.9f * (1 - Noise.SmoothStep(0.5f, 0.75f, edge)));
    }

    private static Vector4 Scratch(Vector2 p, int kind)
    {
        // Wide at one end, narrow at the other.
        float along = (p.Y + 1) / 2, width = 0.10f + 0.16f * (1 - along);
        // The first noise bends the centre line, the second frays the sides. Width shrinks from
        // 0.26 at p.Y = -1 to 0.10 at p.Y = 1.
        float edge = Abs(p.X + 0.08f * (Rough(new Vector2(0, p.Y), 3, kind) - 0.5f)) / width + 0.5f * Rough(new Vector2(p.X * 6, p.Y), 5, kind);
        float ends = Noise.SmoothStep(0, 0.12f, along) * (1 - Noise.SmoothStep(0.7f, 1, along));
        return new Vector4(Steel * (0.8f + 0.7f * Rough(new Vector2(p.X * 8, p.Y), 4, kind)), ends * (1 - Noise.SmoothStep(0.8f, 1.25f, edge)));
    }

    /// <summary>
    /// The kind picks a distant slice of the noise, which makes the variants differ yet come out
    /// the same in every build.
    /// </summary>
    private static float Rough(Vector2 p, float size, int kind) => Noise.Fbm(new Vector3(p * size, kind * 17.3f), 3);
}
