using System.IO.Compression;

namespace Vantrel.Core.AssetSystem;

/// <summary>Looks into an archive without unpacking it. Not for the scene's thread.</summary>
public static class PackageArchive
{
    private const long LargestMetadata = 16 << 20;

    /// <summary>What the package in it says about itself. Null if it says nothing.</summary>
    public static ModPackageInfo? ReadMetadata(string archive)
    {
        using ZipArchive zip = ZipFile.OpenRead(archive);
        if (zip.Entries.Where(static entry => entry.Name == PackageFiles.Metadata).MinBy(static entry => entry.FullName.Length) is not { } entry)
            return null;
        if (entry.Length > LargestMetadata)
            throw new BadDataException($"its {entry.FullName} is too large");

        byte[] bytes = new byte[entry.Length];
        using Stream stream = entry.Open();
        stream.ReadExactly(bytes);
        return RecordJson.Read<ModPackageInfo>(bytes);
    }

    /// <summary>The same; null also if it is no archive, or a damaged one.</summary>
    public static ModPackageInfo? TryReadMetadata(string archive)
    {
        try
        {
            return ReadMetadata(archive);
        }
        catch (Exception e) when (e is BadDataException or InvalidDataException or IOException or UnauthorizedAccessException)
        {
            return null;
        }
    }

    /// <summary>Whether it is one package, and not a way to send several.</summary>
    public static bool IsPackage(string archive)
    {
        using ZipArchive zip = ZipFile.OpenRead(archive);
        string[] folders = [.. zip.Entries.Where(static entry => entry.Name == PackageFiles.Metadata).Select(static entry => entry.FullName[..^PackageFiles.Metadata.Length])];
        return folders.MinBy(static folder => folder.Length) is { } top && Array.TrueForAll(folders, folder => folder.StartsWith(top, StringComparison.Ordinal));
    }

    /// <summary>Whether other archives lie in it.</summary>
    public static bool IsCarrier(string archive)
    {
        using ZipArchive zip = ZipFile.OpenRead(archive);
        return zip.Entries.Any(static entry => PackageFiles.Matches("*modpack", entry.Name) || PackageFiles.Matches("*.zip", entry.Name));
    }
}
