using System.IO.Enumeration;

namespace Vantrel.Core.AssetSystem;

/// <summary>The files by which a package describes itself, and how files are chosen by name.</summary>
public static class PackageFiles
{
    public const string Metadata = ModPackageInfo.FileName;

    /// <summary>Says which bundles need which. It counts only together with <see cref="ManifestMark"/>.</summary>
    public const string ManifestBundle = "packages";
    public const string ManifestMark = "manifest.mark";

    /// <summary>Stands in for the listing of the folder in packages that an index names.</summary>
    public const string ContentList = "package_content.json";

    /// <param name="pattern">"*" is any text and "?" one letter; upper and lower case are the same.</param>
    public static bool Matches(string pattern, string fileName) => FileSystemName.MatchesSimpleExpression(pattern, fileName);
}
