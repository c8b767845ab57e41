using System.IO.Compression;
using System.IO.Hashing;

namespace Vantrel.Protocol;

/// <summary>
/// Unpacks an untrusted ZIP archive into a folder, with checks against ZIP bombs and path traversal (Zip Slip). Used by servers and games.
/// Slow, so not for the main thread.
/// </summary>
public static class ZipFolder
{
    /// <summary>
    /// Bytes read at a time, maximum number of entries, and maximum ratio of compression. Folders count as entries, even those that only lead to
    /// a file.
    /// </summary>
    private const int Block = 1 << 17, MaxEntries = 50_000, MaxRatio = 200;

    /// <summary>Maximum depth of folders, and maximum length of a path.</summary>
    private const int MaxDepth = 32, MaxPathLength = 1000;

    /// <summary>Unpacked content below this size does no harm, whatever its ratio of compression.</summary>
    private const long HarmlessContent = 4 << 20;

    /// <summary>Maximum length of one unpacked file.</summary>
    public static readonly long MaxContentBytes = Array.MaxLength;

    /// <summary>The Unix file type in the upper half of an entry's attributes, and its value for a symbolic link.</summary>
    private const int KindMask = 0xF000, Link = 0xA000;

    /// <summary>
    /// Unpacks an archive into a folder. Throws <see cref="BadDataException"/> for an archive that is damaged or too large. Sizes are checked
    /// before anything is written. A damaged file is deleted, but those before it stay.
    /// </summary>
    /// <param name="skipped">Called with the name of each refused entry, and the reason, such as "escapes the install folder".</param>
    /// <param name="expected">Called with the unpacked size in bytes before anything is written. May refuse it by an exception.</param>
    /// <param name="inner">Finds the folder to unpack, such as "a/b/". By default, everything is unpacked.</param>
    public static void Unpack(string archivePath, string folder, Action<string, string> skipped, CancellationToken token = default, Action<long>? expected = null,
        Func<ZipArchive, string?>? inner = null)
    {
        string root = Path.TrimEndingDirectorySeparator(Path.GetFullPath(folder)) + Path.DirectorySeparatorChar;
        using var stream = new FileStream(archivePath, FileMode.Open, FileAccess.Read, FileShare.ReadWrite | FileShare.Delete);
        try
        {
            using ZipArchive archive = UntrustedZip.Open(stream);
            long unpacked = CheckSizes(archive, stream.Length);
            expected?.Invoke(unpacked);
            string start = inner?.Invoke(archive) ?? "";
            var names = new Dictionary<string, string>(StringComparer.OrdinalIgnoreCase);
            var found = new List<(ZipArchiveEntry Entry, string Path)>();
            foreach (ZipArchiveEntry entry in archive.Entries.Where(entry => PathOf(entry).StartsWith(start, StringComparison.Ordinal)))
            {
                token.ThrowIfCancellationRequested();
                if (FindFault(entry, PathOf(entry)[start.Length..], root, names, out string path) is { } fault)
                    skipped(entry.FullName, fault);
                else
                    found.Add((entry, path));
                if (names.Count > MaxEntries)
                    throw new BadDataException($"it has more than {MaxEntries} files and folders");
            }

            byte[] buffer = new byte[Block];
            foreach ((ZipArchiveEntry entry, string path) in found)
            {
                token.ThrowIfCancellationRequested();
                Directory.CreateDirectory(Path.GetDirectoryName(path)!);
                if (Path.GetFileName(path).Length > 0)
                    Write(entry, path, buffer, token);
            }
        }
        catch (InvalidDataException e)
        {
            throw new BadDataException($"it is not an archive, or it is damaged: {e.Message}", e);
        }
    }

    /// <summary>Path of an entry. Some Windows tools write backslashes.</summary>
    public static string PathOf(ZipArchiveEntry entry) => entry.FullName.Replace('\\', '/');

    public static void CheckGrowth(long unpacked, long archiveSize)
    {
        if (unpacked > HarmlessContent && unpacked / MaxRatio > archiveSize)
            throw new BadDataException($"it would grow more than {MaxRatio}-fold when unpacked");
    }

    private static long CheckSizes(ZipArchive archive, long archiveSize)
    {
        if (archive.Entries.Count > MaxEntries)
            throw new BadDataException($"it has more than {MaxEntries} files");
        if (archive.Entries.Any(static entry => entry.FullName.Length > MaxPathLength || entry.FullName.AsSpan().CountAny(['/', '\\']) > MaxDepth))
            throw new BadDataException($"a file lies more than {MaxDepth} folders deep, or has a path of more than {MaxPathLength} letters");
        if (archive.Entries.FirstOrDefault(static entry => entry.Length < 0 || entry.Length > MaxContentBytes) is { } giant)
            throw new BadDataException($"'{giant.FullName}' has more than 2 GB");
        long unpacked = archive.Entries.Sum(static entry => entry.Length);
        CheckGrowth(unpacked, archiveSize);
        return unpacked;
    }

    private static string? FindFault(ZipArchiveEntry entry, string name, string root, Dictionary<string, string> names, out string path)
    {
        path = "";
        if (name.Contains('\0'))
            return "escapes the install folder";

        path = Path.GetFullPath(Path.Combine(root, name));
        if (!path.StartsWith(root, StringComparison.Ordinal))
            return "escapes the install folder";
        if ((entry.ExternalAttributes >> 16 & KindMask) == Link)
            return "is a link";

        // Refuse names that differ only in capital letters: on some systems, one file would replace the other. Check each folder on the path,
        // too.
        string[] parts = path[root.Length..].Split(Path.DirectorySeparatorChar, StringSplitOptions.RemoveEmptyEntries);
        for (int i = 0; i < parts.Length; i++)
        {
            if (!PortableName.IsValid(parts[i]))
                return "has a name that not every system allows";

            string way = string.Join('/', parts.AsSpan(0, i + 1));
            if (names.TryAdd(way, way) || names[way] == way)
                continue;
            return "is there twice but for capital letters";
        }

        return null;
    }

    private static void Write(ZipArchiveEntry entry, string path, byte[] buffer, CancellationToken token)
    {
        RetryingFile.Delete(path);
        try
        {
            using Stream from = entry.Open();
            using var to = new FileStream(path, FileMode.CreateNew, FileAccess.Write, FileShare.None, bufferSize: 0);
            var sum = new Crc32();

            // Read no more than the announced length, whatever the entry really holds.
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
            RetryingFile.Delete(path);
            throw;
        }
    }
}
