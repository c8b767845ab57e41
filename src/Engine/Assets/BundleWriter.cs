using System.IO.Compression;

namespace Vantrel.Engine;

/// <summary>
/// Packs files into a bundle, for the content builder and for mods. The same files give the same bytes, in whatever order
/// they were added.
/// </summary>
/// <param name="main">Path of the asset that callers get when they load the bundle by its name.</param>
/// <param name="needs">Bundles whose assets this one refers to.</param>
public sealed class BundleWriter(string main, params string[] needs)
{
    private static readonly DateTimeOffset AnyDate = new(2000, 1, 1, 0, 0, 0, TimeSpan.Zero);

    /// <summary>Files that are stored without compression: they are compressed already, or are better read in one piece.</summary>
    private static readonly string[] Media = [".dds", ".png", ".jpg", ".wav", ".ogg", ".ttf"];

    private readonly SortedDictionary<string, ReadOnlyMemory<byte>> _files = new(StringComparer.Ordinal);

    public void Add(string path, ReadOnlyMemory<byte> content)
    {
        if (!BundleFile.IsSafePath(path) || path == BundleManifest.Path)
            throw new ArgumentException($"'{path}' cannot be a path in a bundle. Paths look like 'textures/hull.dds'.");
        if (!_files.TryAdd(path, content))
            throw new ArgumentException($"The bundle has two files called '{path}'.");
    }

    public void Write(Stream to)
    {
        if (!_files.ContainsKey(main))
            throw new InvalidOperationException($"The main asset '{main}' was not added to the bundle.");

        using var archive = new ZipArchive(to, ZipArchiveMode.Create, leaveOpen: true);
        var manifest = new BundleManifest(BundleManifest.CurrentFormat, main, [.. needs.Order(StringComparer.Ordinal)]);
        Write(archive, BundleManifest.Path, manifest.ToJson());
        foreach ((string path, ReadOnlyMemory<byte> content) in _files)
            Write(archive, path, content);
    }

    public byte[] ToBytes()
    {
        var stream = new MemoryStream();
        Write(stream);
        return stream.ToArray();
    }

    private static void Write(ZipArchive archive, string path, ReadOnlyMemory<byte> content)
    {
        bool isMedia = Media.Contains(Path.GetExtension(path));
        ZipArchiveEntry entry = archive.CreateEntry(path, isMedia ? CompressionLevel.NoCompression : CompressionLevel.Optimal);
        entry.LastWriteTime = AnyDate;
        using Stream stream = entry.Open();
        stream.Write(content.Span);
    }
}
