using SkiaSharp;

namespace Vantrel.ContentBuilder;

/// <summary>Draws outlines side by side into one picture for the interface. They are white, so that screens can tint them.</summary>
/// <param name="file">Outlines on a grid of 100, by their names. The atlas is called like the file.</param>
public sealed class AtlasJob(string file) : ContentJob
{
    private const int Grid = 100, Pixels = 256;

    private readonly string _tag = Path.GetFileNameWithoutExtension(file).ToLowerInvariant();

    public override string Name => $"atlases/{_tag}";
    public override int Version => 1;
    public override IReadOnlyList<string> Inputs => [file];
    public override float TypicalSeconds => 0.1f;

    public override void Build(JobOutput output)
    {
        var outlines = SourceFile.Read<OrderedDictionary<string, string[]>>(file);
        int columns = Math.Max(1, (int)Ceiling(Sqrt(outlines.Count))), rows = Math.Max(1, (outlines.Count + columns - 1) / columns);
        var atlas = new SpriteAtlas { Name = _tag, tag = _tag };
        atlas.picture = PngTexture.Make("sheet", new Vector2(columns, rows) * Grid, columns * Pixels, canvas =>
        {
            foreach ((int place, (string name, string[] shapes)) in outlines.Index())
            {
                (int row, int column) = Math.DivRem(place, columns);
                atlas.sprites.Add(new AtlasRegion { name = name, x = column * Pixels, y = row * Pixels, width = Pixels, height = Pixels });
                foreach (string shape in shapes)
                {
                    using SKPath path = PngTexture.Outline(shape);
                    path.Offset(column * Grid, row * Grid);
                    PngTexture.Fill(canvas, path, SKColors.White);
                }
            }
        });
        output.Write($"BuiltInRes/core/{_tag}.atlas", RecordBundle.Pack(atlas));
    }
}
