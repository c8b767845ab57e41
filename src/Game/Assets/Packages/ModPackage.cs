namespace Vantrel.Core.AssetSystem;

/// <summary>Base class of usable and unusable packages.</summary>
public abstract class ModPackage(RawPackage raw) : IModPackageView
{
    public RawPackage Raw { get; } = raw;
    public string PackageName => Raw.RootLocator;
    public ModPackageInfo Metadata => Raw.Metadata;
    public bool IsResolved => UnresolvedInfo is null;
    public abstract UnresolvedInfo? UnresolvedInfo { get; }

    public PackageOrigin Origin => Raw.UserDirectoryFullName is { } folder ? PackageOrigin.FromUser(new DirectoryInfo(folder)) : PackageOrigin.BuiltIn;

    public string GetDisplayName(string lang) => Metadata.GetModMame(lang) is { Length: > 0 } name ? name : PackageName;

    public abstract IReadOnlyList<IPackageFile> QueryFiles(string pattern);
}

/// <summary>A package whose dependencies are met.</summary>
/// <param name="dependencies">The packages that it depends on.</param>
public sealed class ResolvedPackage(RawPackage raw, IReadOnlyList<ResolvedPackage> dependencies) : ModPackage(raw)
{
    public IReadOnlyList<ResolvedPackage> Dependencies { get; } = dependencies;

    /// <summary>Every file by its name. If two have the same name, the later one counts.</summary>
    public IReadOnlyDictionary<string, IPackageFile> Files { get; } = IndexOf(raw.Files);

    /// <summary>The dependencies between the package's bundles.</summary>
    public DependencyGraph Graph { get; } = new(raw.Metadata.fileManifests,
        raw.HasManifest ? raw.Files.FirstOrDefault(static file => file.Name == PackageFiles.ManifestBundle) : null);

    public override UnresolvedInfo? UnresolvedInfo => null;

    public override IReadOnlyList<IPackageFile> QueryFiles(string pattern) =>
        [.. Raw.Files.Where(file => PackageFiles.Matches(pattern, file.Name))];

    private static Dictionary<string, IPackageFile> IndexOf(IReadOnlyList<IPackageFile> files)
    {
        var index = new Dictionary<string, IPackageFile>(files.Count, StringComparer.OrdinalIgnoreCase);
        foreach (IPackageFile file in files)
            index[file.Name] = file;
        return index;
    }
}

/// <summary>A package whose dependencies are not met. None of its content is in the game.</summary>
public sealed class UnresolvedPackage(RawPackage raw, UnresolvedInfo reason) : ModPackage(raw)
{
    public override UnresolvedInfo UnresolvedInfo => reason;

    public override IReadOnlyList<IPackageFile> QueryFiles(string pattern) => [];
}
