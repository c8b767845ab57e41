using System.IO.Compression;

namespace Vantrel.Protocol;

/// <summary>
/// Opens an untrusted ZIP archive. The library reads the whole list of files at once, and one of millions takes gigabytes, so its length is
/// limited. Throws <see cref="InvalidDataException"/> if it is too long or damaged, or if files share their bytes. Names without a stated
/// encoding are decoded by ZipNameEncoding: the library alone would misread some.
/// </summary>
public static class UntrustedZip
{
    /// <summary>Limit for the list of files: a hundred thousand with usual paths.</summary>
    private const long MaxDirectoryBytes = 16 << 20;

    public static ZipArchive Open(string path) => Open(new FileStream(path, FileMode.Open, FileAccess.Read, FileShare.ReadWrite | FileShare.Delete));

    /// <summary>Takes over the stream, which must be seekable.</summary>
    public static ZipArchive Open(Stream stream)
    {
        var counted = new CountedStream(stream) { Left = MaxDirectoryBytes };
        try
        {
            var archive = new ZipArchive(counted, ZipArchiveMode.Read, leaveOpen: false, ZipNameEncoding.Instance);
            CheckOverlap(archive, stream.Length);
            counted.Left = long.MaxValue;
            return archive;
        }
        catch
        {
            stream.Dispose();
            throw;
        }
    }

    /// <summary>
    /// Throws if the files take more bytes than the archive has: then several of them are the same bytes, and whatever copies the archive file
    /// by file grows without limit, though each one unpacks to little.
    /// </summary>
    private static void CheckOverlap(ZipArchive archive, long left)
    {
        foreach (ZipArchiveEntry entry in archive.Entries)
        {
            if (entry.CompressedLength < 0 || (left -= entry.CompressedLength) < 0)
                throw new InvalidDataException("its files overlap");
        }
    }

    private sealed class CountedStream(Stream inner) : Stream
    {
        /// <summary>Bytes that may still be read.</summary>
        public long Left { get; set; }

        public override bool CanRead => inner.CanRead;
        public override bool CanSeek => true;
        public override bool CanWrite => false;
        public override long Length => inner.Length;
        public override long Position { get => inner.Position; set => inner.Position = value; }

        public override int Read(Span<byte> buffer)
        {
            int count = inner.Read(buffer);
            Left -= count;
            return Left >= 0 ? count : throw new InvalidDataException("it lists too many files");
        }

        public override int Read(byte[] buffer, int offset, int count) => Read(buffer.AsSpan(offset, count));
        public override long Seek(long offset, SeekOrigin origin) => inner.Seek(offset, origin);
        public override void SetLength(long value) => throw new NotSupportedException();
        public override void Write(byte[] buffer, int offset, int count) => throw new NotSupportedException();

        public override void Flush()
        {
        }

        protected override void Dispose(bool disposing)
        {
            if (disposing)
                inner.Dispose();
            base.Dispose(disposing);
        }
    }
}
