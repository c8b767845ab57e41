/*
 * Reads the outlines of one crew member once and draws them twice, for lists and for the battle.
 * Each drawing becomes the main entry of its own bundle, written under the member's id and its
 * use.
 */
namespace Vantrel.ContentBuilder;

/// <summary>Draws the portraits of a crew member, for lists and for the battle.</summary>
public sealed class PortraitJob(string file) : ContentJob
{
    private const int Field = 100, ListPixels = 384, BattlePixels = 384;

    private readonly string _id = Path.GetFileNameWithoutExtension(file);

    public override string Name => $"portraits/{_id}";
    public override int Version => 2;
    public override IReadOnlyList<string> Inputs => [file];
    public override float TypicalSeconds => 0.1f;

    public override void Build(JobOutput output)
    {
        string[] shapes = SourceFile.Read<string[]>(file);
        Write("basic", ListPixels);
        Write("in-game", BattlePixels);

        void Write(string use, int pixels)
        {
            // Field must be the same in both calls: it sets the scale, here 384 / 100 = 3.84
            // pixels a unit.
            PngTexture picture = PngTexture.Make(_id, new Vector2(Field), pixels, canvas => VectorShapes.Draw(canvas, shapes, new Vector2(Field)));
            var bundle = new BundleBuilder("portrait.png");
            bundle.Add("portrait.png", picture.Png);
            output.Write($"BuiltInRes/core/{_id}-{use}.avatar", bundle.ToBytes());
        }
    }
}
