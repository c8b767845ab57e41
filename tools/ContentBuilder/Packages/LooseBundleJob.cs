namespace Vantrel.ContentBuilder;

/// <summary>Makes a bundle of a folder, with its files as they are. The bundle is called like the folder.</summary>
/// <param name="into">The folder that it goes into, relative to the output folder.</param>
public sealed class LooseBundleJob(string folder, string into = "bundles") : ContentJob
{
    public const string Manifest = "bundle.json";

    public override string Name => $"bundles/{Path.GetFileName(folder)}";
    public override int Version => 1;
    public override IReadOnlyList<string> Inputs => FilesBelow(folder);
    public override float TypicalSeconds => 0.1f;

    /// <summary>All files below a folder; none if the folder does not exist.</summary>
    public static IReadOnlyList<string> FilesBelow(string folder) =>
        Directory.Exists(folder) ? [.. Directory.EnumerateFiles(folder, "*", SearchOption.AllDirectories).Order(StringComparer.Ordinal)] : [];

    /// <summary>Packs a folder into a bundle. The main asset is the first file, unless a <c>bundle.json</c> names another.</summary>
    public static byte[] Pack(string folder)
    {
        string manifest = Path.Combine(folder, Manifest);
        string[] paths = [.. FilesBelow(folder).Where(file => file != manifest).Select(file => Path.GetRelativePath(folder, file).Replace('\\', '/'))];
        BundleSource said = File.Exists(manifest) ? SourceFile.Read<BundleSource>(manifest) : new BundleSource(paths.FirstOrDefault() ?? "");
        if (!paths.Contains(said.Main))
            throw new ContentException($"The main asset '{said.Main}' is not in {folder}.", manifest);

        var bundle = new BundleBuilder(said.Main, said.Needs ?? []);
        foreach (string path in paths)
            bundle.Add(path, File.ReadAllBytes(Path.Combine(folder, path)));
        return bundle.ToBytes();
    }

    public override void Build(JobOutput output) => output.Write($"{into}/{Path.GetFileName(folder)}", Pack(folder));

    /// <param name="Needs">Other bundles of the package that its files refer to.</param>
    private sealed record BundleSource(string Main, string[]? Needs = null);
}
