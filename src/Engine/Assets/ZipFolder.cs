using System.IO.Compression;
using System.IO.Hashing;

namespace Vantrel.Engine;

/// <summary>Unpacks the ZIP archive of a stranger into a folder, within the limits that bundles have. Not for the scene's thread.</summary>
public static class ZipFolder
{
    private const int Block = 1 << 17;

    /// <summary>
    /// Throws <see cref="BadDataException"/> for an archive that is damaged or too large. Sizes are checked before anything is
    /// written; of a damaged file nothing stays, but those before it do.
    /// </summary>
    /// <param name="skipped">Told the name of each entry that would land outside the folder.</param>
    public static void Unpack(string archivePath, string folder, Action<string> skipped, CancellationToken token = default)
    {
        string root = Path.TrimEndingDirectorySeparator(Path.GetFullPath(folder)) + Path.DirectorySeparatorChar;
        using var stream = new FileStream(archivePath, FileMode.Open, FileAccess.Read, FileShare.ReadWrite | FileShare.Delete);
        try
        {
            using var archive = new ZipArchive(stream, ZipArchiveMode.Read);
            CheckSizes(archive, stream.Length);
            byte[] buffer = new byte[Block];
            foreach (ZipArchiveEntry entry in archive.Entries)
            {
                token.ThrowIfCancellationRequested();
                if (PlaceOf(entry.FullName, root) is not { } path)
                {
                    skipped(entry.FullName);
                    continue;
                }

                Directory.CreateDirectory(Path.GetDirectoryName(path)!);
                if (Path.GetFileName(path).Length > 0)
                    Write(entry, path, buffer, token);
            }
        }
        catch (InvalidDataException e)
        {
            throw new BadDataException($"it is no archive, or a damaged one: {e.Message}", e);
        }
    }

    private static void CheckSizes(ZipArchive archive, long archiveSize)
    {
        if (archive.Entries.FirstOrDefault(static entry => entry.Length < 0 || entry.Length > BundleFile.LargestContent) is { } giant)
            throw new BadDataException($"'{giant.FullName}' has more than 2 GB");
        BundleFile.CheckGrowth(archive.Entries.Sum(static entry => entry.Length), archiveSize);
    }

    private static string? PlaceOf(string name, string root)
    {
        if (name.Contains('\0'))
            return null;

        // Some tools of Windows write its separator into archives.
        string path = Path.GetFullPath(Path.Combine(root, name.Replace('\\', '/')));
        return path.StartsWith(root, StringComparison.Ordinal) ? path : null;
    }

    private static void Write(ZipArchiveEntry entry, string path, byte[] buffer, CancellationToken token)
    {
        File.Delete(path);
        try
        {
            using Stream from = entry.Open();
            using var to = new FileStream(path, FileMode.CreateNew, FileAccess.Write, FileShare.None, bufferSize: 0);
            var sum = new Crc32();

            // No more than it has announced, whatever is really in there.
            for (long left = entry.Length; left > 0 && from.Read(buffer, 0, (int)Math.Min(left, Block)) is > 0 and var count; left -= count)
            {
                token.ThrowIfCancellationRequested();
                sum.Append(buffer.AsSpan(0, count));
                to.Write(buffer, 0, count);
            }

            if (sum.GetCurrentHashAsUInt32() != entry.Crc32)
                throw new BadDataException($"'{entry.FullName}' is damaged");
        }
        catch
        {
            File.Delete(path);
            throw;
        }
    }
}
