using System.IO.Compression;
using System.IO.Enumeration;

namespace Vantrel.Core.AssetSystem;

/// <summary>The files by which a package describes itself, and how files are chosen by name.</summary>
public static class PackageFiles
{
    /// <summary>Says which bundles need which. It counts only together with <see cref="ManifestMark"/>.</summary>
    public const string ManifestBundle = "packages";
    public const string ManifestMark = "manifest.mark";

    /// <summary>Stands in for the listing of the folder in packages that an index names.</summary>
    public const string ContentList = "package_content.json";

    private const long MaxMetadataBytes = 16 << 20;

    /// <summary>What a package says about itself. Null if it says nothing; throws if that is damaged, or cannot be read.</summary>
    /// <param name="location">Its folder, or the archive it lies in.</param>
    public static ModPackageInfo? ReadMetadata(string location)
    {
        string path = Path.Combine(FolderOf(location), ModPackageInfo.FileName);
        if (new FileInfo(path) is { Exists: true, Length: > MaxMetadataBytes })
            throw new BadDataException($"its {ModPackageInfo.FileName} is too large");
        if (!File.Exists(location))
            return File.Exists(path) ? RecordJson.Read<ModPackageInfo>(File.ReadAllBytes(path)) : null;

        using ZipArchive zip = UntrustedZip.Open(location);
        if (PackageArchive.FindDescription(zip) is not { } entry)
            return null;
        if (entry.Length > MaxMetadataBytes)
            throw new BadDataException($"its {entry.FullName} is too large");

        byte[] bytes = new byte[entry.Length];
        using Stream stream = entry.Open();
        stream.ReadExactly(bytes);
        return RecordJson.Read<ModPackageInfo>(bytes);
    }

    /// <summary>Where a package says what it is: in its folder or, as many programs unpack archives, in the only one that lies there.</summary>
    /// <param name="path">Its folder, or the archive it lies in.</param>
    internal static string FolderOf(string path) =>
        Directory.Exists(path) && new DirectoryInfo(path).EnumerateFileSystemInfos("*", new EnumerationOptions()).Take(2).ToArray() is [DirectoryInfo inner]
            && File.Exists(Path.Combine(inner.FullName, ModPackageInfo.FileName)) ? inner.FullName : path;

    /// <param name="pattern">"*" is any text and "?" one letter; upper and lower case are the same.</param>
    public static bool Matches(string pattern, string fileName) => FileSystemName.MatchesSimpleExpression(pattern, fileName);
}
