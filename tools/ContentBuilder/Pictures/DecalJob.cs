using SkiaSharp;
using Vantrel.Core;

namespace Vantrel.ContentBuilder;

/// <summary>The file <c>content/tables/decals.json</c>. Pictures are lists of <see cref="VectorShapes"/> on a field of 100 by 100 units.</summary>
/// <param name="Decals">The decals by their names. The text that players read has the key "Decal_" and the name; digits need no text.</param>
/// <param name="GunMarks">The gun marks by their GUIDs.</param>
public sealed record DecalFile(Dictionary<string, string[]> Decals, Dictionary<string, GunMarkFile> GunMarks);

/// <param name="Variants">Pictures in the order of rising kills.</param>
public sealed record GunMarkFile(string Nation, string[][] Variants);

/// <summary>Draws the decals and gun marks that come with the game.</summary>
public sealed class DecalJob(string file) : ContentJob
{
    private const int Field = 100, Pixels = 512;

    public override string Name => "tables/decals";
    public override int Version => 2;
    public override IReadOnlyList<string> Inputs => [file];

    public override void Build(JobOutput output)
    {
        DecalFile source = SourceFile.Read<DecalFile>(file);
        output.Write("BuiltInRes/core/tarnhold.decaldata", RecordBundle.Pack(new VehicleDecalData
        {
            Name = "decals",
            guid = "tarnhold",
            texList = [.. source.Decals.Select(decal => new DecalTextureInfo
            {
                name = decal.Key,
                displayName = decal.Key.All(char.IsAsciiDigit) ? new LocalizedName(decal.Key) : TextKey.Of($"Decal_{decal.Key}"),
                tex = Draw(decal.Key, decal.Value)
            })]
        }));

        foreach ((string guid, GunMarkFile mark) in source.GunMarks)
        {
            output.Write($"BuiltInRes/core/{guid}.gunmarkdata", RecordBundle.Pack(new GunMarkData
            {
                Name = guid,
                guid = guid,
                nationType = Enum.TryParse(mark.Nation, out NationType nation) ? nation : throw new ContentException($"There is no nation '{mark.Nation}'."),
                variants = [.. mark.Variants.Select((shapes, number) => Draw($"{guid}-{number}", shapes))]
            }));
        }
    }

    /// <summary>Draws a decal. Transparent pixels have the colour of the lowest shape, or the edges would get a dark seam from afar.</summary>
    public static Texture Draw(string name, string[] shapes)
    {
        var field = new Vector2(Field);
        using SKBitmap drawn = SKBitmap.Decode(PngTexture.Make(name, field, Pixels, canvas => VectorShapes.Draw(canvas, shapes, field)).Png);
        SKColor[] pixels = drawn.Pixels;
        SKColor lowest = SKColor.Parse(shapes[0].Split(' ')[0]);
        return TextureCompressor.Colour(name, Picture.Of(Pixels, Pixels, (x, y) =>
        {
            SKColor pixel = pixels[(Pixels - 1 - y) * Pixels + x], shown = pixel.Alpha > 0 ? pixel : lowest;
            return (Vector4)new Color(shown.Red / 255f, shown.Green / 255f, shown.Blue / 255f, pixel.Alpha / 255f).Linear;
        }));
    }
}
