using Vantrel.Core.AssetSystem;

namespace Vantrel.ContentBuilder;

/// <summary>Writes the <c>package.json</c> of one of the game's own packages: its identity, and the dependencies between its bundles.</summary>
/// <param name="package">The package's folder.</param>
/// <param name="content">All jobs that may write files there.</param>
public sealed class PackageJob(string package, IReadOnlyList<ContentJob> content) : ContentJob
{
    private const string Root = ResourceConsts.BUILT_IN_DIR;

    public override string Name => $"packages/{package}";
    public override int Version => 1;
    public override IReadOnlyList<ContentJob> Needs => content;
    public override float TypicalSeconds => 0.1f;

    public override void Build(JobOutput output)
    {
        var info = new ModPackageInfo
        {
            // Never change the GUID: mods and saved content refer to packages by it. No author is set, or the game would label the content as coming
            // from a mod.
            guid = $"tarnhold.{package}",
            modName = $"Tarnhold {package}",
            modVersion = 1,
            buildTarget = ModPackageInfo.Universal
        };
        foreach (BuiltFile file in Needs.SelectMany(output.FilesOf).Where(file => file.Path.StartsWith($"{Root}/{package}/")).OrderBy(file => file.Path, StringComparer.Ordinal))
            info.fileManifests.Add(new ModFileManifest { n = Path.GetFileName(file.Path), h = file.Hash, d = NeedsOf(File.OpenRead(output.PathOf(file))) });
        output.Write($"{Root}/{package}/{ModPackageInfo.FileName}", RecordJson.WriteBytes(info, indented: true));
    }

    /// <summary>The bundles that a file of a package refers to. Closes the stream.</summary>
    public static string[] NeedsOf(Stream file)
    {
        try
        {
            using var bundle = new BundleFile(file);
            return [.. bundle.Needs];
        }
        catch (BadDataException)
        {
            // Fonts, mode records and similar files are no bundles.
            return [];
        }
    }
}
