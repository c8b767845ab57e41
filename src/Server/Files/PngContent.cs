using System.Buffers.Binary;
using System.IO.Compression;

namespace Vantrel.Server;

/// <summary>Looks into a PNG before it is decoded: one of a single pixel can unpack to gigabytes that nobody would ever see.</summary>
public static class PngContent
{
    private const int HeadLength = 8, AroundChunk = 12;

    /// <summary>Whether more is packed in it than its pixels need. Throws <see cref="InvalidDataException"/> if it cannot be unpacked.</summary>
    public static bool IsTooMuch(byte[] png, int width, int height)
    {
        var packed = new MemoryStream();
        for (int at = HeadLength; at <= png.Length - AroundChunk;)
        {
            int length = BinaryPrimitives.ReadInt32BigEndian(png.AsSpan(at));
            ReadOnlySpan<byte> kind = png.AsSpan(at + 4, 4);

            // One maker packs in a way of its own, and says so by this chunk.
            if (length < 0 || length > png.Length - at - AroundChunk || kind.SequenceEqual("CgBI"u8))
                throw new InvalidDataException("a part of it is unknown or cut off");
            if (kind.SequenceEqual("IDAT"u8))
                packed.Write(png, at + 8, length);
            at += length + AroundChunk;
        }

        // Eight bytes for a pixel at most, and one before each line, of which a picture that comes in passes has more.
        long left = 8L * width * height + 3L * height + 64;
        packed.Position = 0;
        using var lines = new ZLibStream(packed, CompressionMode.Decompress);
        byte[] buffer = new byte[1 << 16];
        while (left >= 0 && lines.Read(buffer) is > 0 and var count)
            left -= count;
        return left < 0;
    }
}
