using Vantrel.Core;

namespace Vantrel.ContentBuilder;

/// <summary>Colour grading tables: the look of the common edition, and the filters of the photo camera.</summary>
public sealed class ColorLutJob : ContentJob
{
    private const int Size = 32;

    private static readonly Vector3 Luminance = new(0.2126f, 0.7152f, 0.0722f);

    /// <summary>Filters by the keys of their names. They work on colours as the screen shows them.</summary>
    private static readonly (string Key, Func<Vector3, Vector3> Grade)[] Filters =
    [
        ("Filter_Warm", static color => Contrast(Saturate(color, 1.1f) * new Vector3(1.08f, 1, 0.84f), 0.2f)),
        ("Filter_Cold", static color => Contrast(Saturate(color, 0.8f) * new Vector3(0.88f, 0.98f, 1.1f), 0.25f)),
        ("Filter_Vivid", static color => Contrast(Saturate(color, 1.45f), 0.35f)),
        ("Filter_Faded", static color => new Vector3(0.09f, 0.1f, 0.11f) + Saturate(color, 0.6f) * new Vector3(0.86f, 0.83f, 0.74f)),
        ("Filter_Sepia", static color => Contrast(Saturate(color, 0), 0.3f) * new Vector3(1.05f, 0.9f, 0.68f) + new Vector3(0.04f, 0.02f, 0)),
        ("Filter_Monochrome", static color => Contrast(Saturate(color, 0), 0.6f))
    ];

    public override string Name => "core/lookups";
    public override int Version => 2;
    public override float TypicalSeconds => 0.2f;

    public override void Build(JobOutput output) => output.Write($"BuiltInRes/core/{FreeCameraLutCatalog.BundleName}", RecordBundle.Pack(new FreeCameraLutCatalog
    {
        Name = "lookups",
        baseLut = Table("base", static color => Contrast(Saturate(color, 1.04f), 0.12f)),
        luts = [.. Filters.Select(static filter => new FreeCameraLutCatalog.Entry { display = filter.Key, texture = Table(filter.Key, filter.Grade) })]
    }));

    private static Vector3 Saturate(Vector3 color, float share) => Vector3.Lerp(new Vector3(Vector3.Dot(color, Luminance)), color, share);

    private static Vector3 Contrast(Vector3 color, float share)
    {
        color = Vector3.Clamp(color, Vector3.Zero, Vector3.One);
        return Vector3.Lerp(color, color * color * (new Vector3(3) - 2 * color), share);
    }

    /// <summary>A strip of squares: red to the right, green upwards, blue from square to square.</summary>
    private static Texture Table(string name, Func<Vector3, Vector3> grade) =>
        RawTexture.Flat(name, new TextureInfo(Size * Size, Size, PixelFormat.Rgba8) { Wrap = TextureWrap.Clamp },
            (x, y) => new Vector4(grade(new Vector3(x % Size, y, x / Size) / (Size - 1)), 1));
}
