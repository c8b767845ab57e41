using System.IO.Compression;
using System.IO.Hashing;

namespace Vantrel.Engine;

/// <summary>
/// A bundle opened for reading: an ordinary ZIP archive with a <c>bundle.json</c> in it. It may come from a stranger, so it
/// is checked as a whole before anything is unpacked, and again file by file. For one thread at a time.
/// </summary>
public sealed class BundleFile : IDisposable
{
    private readonly ZipArchive _archive;
    private readonly Dictionary<string, ZipArchiveEntry> _entries = new(StringComparer.OrdinalIgnoreCase);
    private readonly BundleManifest _manifest;
    private byte[] _sharedBuffer = [];

    /// <summary>Takes over the stream, which must be able to seek.</summary>
    public BundleFile(Stream stream)
    {
        try
        {
            _archive = UntrustedZip.Open(stream);
            CheckDirectory(stream.Length);
            _manifest = BundleManifest.Parse(Read(BundleManifest.Path));
            if (!Has(Main))
                throw new BadDataException($"its main asset '{Main}' is missing");
        }
        catch (Exception e)
        {
            stream.Dispose();
            if (e is InvalidDataException)
                throw new BadDataException($"it is no bundle: {e.Message}", e);
            throw;
        }
    }

    /// <summary>Path of the asset that stands for the whole bundle.</summary>
    public string Main => _manifest.Main;

    /// <summary>Names of the bundles that this one refers to.</summary>
    public IReadOnlyList<string> Needs => _manifest.Needs;

    public IReadOnlyCollection<string> Paths => _entries.Keys;

    public static BundleFile Open(string path) =>
        new(new FileStream(path, FileMode.Open, FileAccess.Read, FileShare.Read | FileShare.Delete));

    /// <summary>Whether a file calls itself a bundle, be it valid or not.</summary>
    public static bool IsBundle(string path)
    {
        try
        {
            using ZipArchive archive = UntrustedZip.Open(path);
            return archive.GetEntry(BundleManifest.Path) is not null;
        }
        catch (Exception e) when (e is InvalidDataException or IOException or UnauthorizedAccessException)
        {
            return false;
        }
    }

    public bool Has(string path) => _entries.ContainsKey(path);

    public byte[] Read(string path)
    {
        ZipArchiveEntry entry = Find(path);
        byte[] content = new byte[entry.Length];
        ReadWhole(entry, content);
        return content;
    }

    /// <summary>Reads into a shared buffer, which the next call overwrites.</summary>
    public ReadOnlyMemory<byte> ReadShared(string path)
    {
        ZipArchiveEntry entry = Find(path);
        if (_sharedBuffer.Length < entry.Length)
            _sharedBuffer = new byte[entry.Length];
        Memory<byte> content = _sharedBuffer.AsMemory(0, (int)entry.Length);
        ReadWhole(entry, content.Span);
        return content;
    }

    /// <summary>The first bytes of a file, unchecked: enough to see the size of a picture.</summary>
    public byte[] ReadStart(string path, int length)
    {
        ZipArchiveEntry entry = Find(path);
        byte[] content = new byte[Math.Min(length, entry.Length)];
        Read(entry, content);
        return content;
    }

    public void Dispose() => _archive.Dispose();

    /// <summary>Whether a path is relative and short, and stays within its folder on every system.</summary>
    internal static bool IsSafePath(string path) =>
        path.Length is > 0 and < 256 && path.AsSpan().IndexOfAny('\\', ':', '\0') < 0 &&
        path.Split('/').All(static part => part is not ("" or "." or ".."));

    private void CheckDirectory(long archiveSize)
    {
        long unpacked = 0;
        foreach (ZipArchiveEntry entry in _archive.Entries)
        {
            // Skip folders, which archive tools list as well.
            if (entry.FullName.EndsWith('/') && entry.Length == 0)
                continue;
            if (!IsSafePath(entry.FullName))
                throw new BadDataException($"it holds a file with the forbidden path '{entry.FullName}'");
            if (!_entries.TryAdd(entry.FullName, entry))
                throw new BadDataException($"it holds '{entry.FullName}' twice");

            unpacked += entry.Length;
            if (entry.Length < 0 || unpacked > ZipFolder.MaxContentBytes)
                throw new BadDataException($"it holds more than 2 GB");
        }

        ZipFolder.CheckGrowth(unpacked, archiveSize);
    }

    private static void ReadWhole(ZipArchiveEntry entry, Span<byte> content)
    {
        Read(entry, content);
        if (Crc32.HashToUInt32(content) != entry.Crc32)
            throw new BadDataException($"'{entry.FullName}' is damaged");
    }

    private static void Read(ZipArchiveEntry entry, Span<byte> content)
    {
        try
        {
            using Stream stream = entry.Open();
            stream.ReadExactly(content);
        }
        catch (Exception e) when (e is InvalidDataException or EndOfStreamException)
        {
            throw new BadDataException($"'{entry.FullName}' is damaged: {e.Message}", e);
        }
    }

    private ZipArchiveEntry Find(string path) =>
        _entries.TryGetValue(path, out ZipArchiveEntry? entry) ? entry : throw new BadDataException($"it holds no '{path}'");
}
