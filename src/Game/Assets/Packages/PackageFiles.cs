using System.IO.Compression;
using System.IO.Enumeration;

namespace Vantrel.Core.AssetSystem;

/// <summary>The files that describe a package, and the matching of file names.</summary>
public static class PackageFiles
{
    /// <summary>
    /// Bundle with the dependencies between a package's other bundles. Read only beside a <see cref="ManifestMark"/>, and if the package's
    /// description lists no dependencies.
    /// </summary>
    public const string ManifestBundle = "packages";
    public const string ManifestMark = "manifest.mark";

    /// <summary>File that lists all files of a built-in package, so that its folder need not be searched.</summary>
    public const string ContentList = "package_content.json";

    private const long MaxMetadataBytes = 16 << 20;

    /// <summary>Reads a package's description. Null if there is none; throws if it is damaged, or cannot be read.</summary>
    /// <param name="location">The package's folder, or its archive.</param>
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

    /// <summary>The folder with the package's description: its own or, as many programs unpack archives, the only folder in it.</summary>
    /// <param name="path">The package's folder, or its archive.</param>
    internal static string FolderOf(string path) =>
        Directory.Exists(path) && new DirectoryInfo(path).EnumerateFileSystemInfos("*", new EnumerationOptions()).Take(2).ToArray() is [DirectoryInfo inner]
            && File.Exists(Path.Combine(inner.FullName, ModPackageInfo.FileName)) ? inner.FullName : path;

    /// <param name="pattern">"*" is any text and "?" one character; case is ignored.</param>
    public static bool Matches(string pattern, string fileName) => FileSystemName.MatchesSimpleExpression(pattern, fileName);
}
