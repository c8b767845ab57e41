using System.IO.Compression;
using Vantrel.Core.AssetSystem;

namespace Vantrel.Protocol;

/// <summary>
/// Which package an archive holds. Some pack a folder and not what is in it, and a package may have others in its folders: it is all that
/// lies beside the description that counts. Not for the scene's thread.
/// </summary>
public static class PackageArchive
{
    /// <summary>Packages seldom become twice as large. From this size on, one that hides much more than it shows is no use to anybody.</summary>
    private const long LargeContent = 1 << 30, MaxRatio = 20;

    /// <summary>The description that counts. Null if there is none. Some tools add a changed file at the end and leave the old one: the last is what gets unpacked.</summary>
    public static ZipArchiveEntry? FindDescription(ZipArchive zip) => zip.Entries.Where(IsDescription).Reverse().MinBy(static entry => entry.FullName.Length);

    /// <summary>Whether it is one package, and not a way to send several.</summary>
    public static bool IsPackage(string archive)
    {
        using ZipArchive zip = UntrustedZip.Open(archive);
        return FindFolder(zip) is { } folder && zip.Entries.Where(IsDescription).All(entry => ZipFolder.PathOf(entry).StartsWith(folder, StringComparison.Ordinal));
    }

    /// <summary>Whether other archives lie in it.</summary>
    public static bool IsCarrier(string archive)
    {
        using ZipArchive zip = UntrustedZip.Open(archive);
        return zip.Entries.Any(static entry => entry.FullName.EndsWith("modpack", StringComparison.OrdinalIgnoreCase) || entry.FullName.EndsWith(".zip", StringComparison.OrdinalIgnoreCase));
    }

    /// <summary>Unpacks the package as <see cref="ZipFolder.Unpack"/> does, without the folders around it and what lies there.</summary>
    public static void Unpack(string archive, string folder, Action<string, string> skipped, CancellationToken token = default) =>
        ZipFolder.Unpack(archive, folder, skipped, token, bytes => CheckSize(archive, folder, bytes), FindFolder);

    /// <summary>Throws if the archive must not be unpacked into the folder: it hides too much, or the disk has no room for so many bytes.</summary>
    public static void CheckSize(string archive, string folder, long bytes)
    {
        if (bytes > LargeContent && bytes / MaxRatio > new FileInfo(archive).Length)
            throw new BadDataException($"it would grow more than {MaxRatio}-fold when unpacked");
        if (!PlayerDisk.Fits(folder, bytes))
            throw new IOException($"it takes {bytes >> 20} MB, and the disk has no room for that");
    }

    private static bool IsDescription(ZipArchiveEntry entry) => Path.GetFileName(ZipFolder.PathOf(entry)) == ModPackageInfo.FileName;

    private static string? FindFolder(ZipArchive zip) => FindDescription(zip) is { } description ? ZipFolder.PathOf(description)[..^ModPackageInfo.FileName.Length] : null;
}
