/*
 * Gathers the painted sheets as compressed textures in one bundle, which the effect pack refers to
 * by names such as effectsheets#smoke.dds.
 */
namespace Vantrel.ContentBuilder;

/// <summary>Paints the sprite sheets of all effects and packs them into one bundle.</summary>
public sealed class EffectSheetJob : ContentJob
{
    public const string Bundle = "effectsheets";

    public override string Name => "effects/sheets";
    public override int Version => 3;
    public override float TypicalSeconds => 15;

    public static string PathOf(EffectSheet sheet) => $"{sheet.Name}.dds";

    public override void Build(JobOutput output)
    {
        // The bundle is opened with the name of its first sheet, so the list must not be empty.
        var bundle = new BundleBuilder(PathOf(EffectSheets.All[0]));
        foreach (EffectSheet sheet in EffectSheets.All)
            bundle.Add(PathOf(sheet), TextureCompressor.Mask(sheet.Name, sheet.ToPicture()));
        output.Write($"BuiltInRes/core/{Bundle}", bundle.ToBytes());
    }
}
