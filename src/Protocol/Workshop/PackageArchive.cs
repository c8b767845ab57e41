using System.IO.Compression;
using Vantrel.Core.AssetSystem;

namespace Vantrel.Protocol;

/// <summary>
/// Finds the package in an archive: the folder that contains the package's description. It can be a subfolder, and can contain further
/// packages. Slow, so not for the main thread.
/// </summary>
public static class PackageArchive
{
    /// <summary>
    /// Limits against ZIP bombs. Content of more than this many bytes may be larger than its archive by no more than this ratio. Packages seldom
    /// become twice as large.
    /// </summary>
    private const long LargeContent = 1 << 30, MaxRatio = 20;

    /// <summary>
    /// Finds the description of the package; null if there is none. Some tools append a changed file and leave the old one: the last one is
    /// read, since it is also the one that gets unpacked.
    /// </summary>
    public static ZipArchiveEntry? FindDescription(ZipArchive zip) => zip.Entries.Where(IsDescription).Reverse().MinBy(static entry => entry.FullName.Length);

    /// <summary>Whether the archive is one package, which may contain others, and not several side by side.</summary>
    public static bool IsPackage(string archive)
    {
        using ZipArchive zip = UntrustedZip.Open(archive);
        return FindFolder(zip) is { } folder && zip.Entries.Where(IsDescription).All(entry => ZipFolder.PathOf(entry).StartsWith(folder, StringComparison.Ordinal));
    }

    /// <summary>Whether the archive contains other ZIP archives.</summary>
    public static bool IsCarrier(string archive)
    {
        using ZipArchive zip = UntrustedZip.Open(archive);
        return zip.Entries.Any(static entry => entry.FullName.EndsWith("modpack", StringComparison.OrdinalIgnoreCase) || entry.FullName.EndsWith(".zip", StringComparison.OrdinalIgnoreCase));
    }

    /// <summary>Unpacks the package as <see cref="ZipFolder.Unpack"/> does, without the folders around it and their other content.</summary>
    public static void Unpack(string archive, string folder, Action<string, string> skipped, CancellationToken token = default) =>
        ZipFolder.Unpack(archive, folder, skipped, token, bytes => CheckSize(archive, folder, bytes), FindFolder);

    /// <summary>Throws if the archive must not be unpacked into the folder: it is a ZIP bomb, or the disk has no room for so many bytes.</summary>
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
