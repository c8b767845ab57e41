using System.Buffers.Binary;
using System.IO.Compression;
using System.IO.Hashing;
using StbImageSharp;

namespace Vantrel.Server;

/// <summary>Makes thumbnails: PNG files of at most 256 pixels a side, scaled down by a box filter.</summary>
public static class ThumbnailEncoder
{
    private const int Edge = 256;

    /// <param name="from">The picture, with four bytes for each pixel.</param>
    public static byte[] Of(ImageResult from)
    {
        int step = (Math.Max(from.Width, from.Height) + Edge - 1) / Edge, width = Math.Max(1, from.Width / step), height = Math.Max(1, from.Height / step);

        // Each row begins with its PNG filter: 0 for none.
        byte[] lines = new byte[(width * 4 + 1) * height];
        for (int y = 0; y < height; y++)
        {
            for (int x = 0; x < width; x++)
                Average(from, x * step, y * step, step, lines.AsSpan(y * (width * 4 + 1) + 1 + x * 4, 4));
        }

        var png = new MemoryStream();
        png.Write([0x89, 0x50, 0x4E, 0x47, 0x0D, 0x0A, 0x1A, 0x0A]);
        byte[] head = new byte[13];
        BinaryPrimitives.WriteInt32BigEndian(head, width);
        BinaryPrimitives.WriteInt32BigEndian(head.AsSpan(4), height);
        (head[8], head[9]) = (8, 6);
        WriteChunk(png, "IHDR"u8, head);
        var packed = new MemoryStream();
        using (var zlib = new ZLibStream(packed, CompressionLevel.Optimal, leaveOpen: true))
            zlib.Write(lines);
        WriteChunk(png, "IDAT"u8, packed.ToArray());
        WriteChunk(png, "IEND"u8, []);
        return png.ToArray();
    }

    private static void Average(ImageResult from, int left, int top, int step, Span<byte> pixel)
    {
        Span<int> sum = stackalloc int[4];
        int count = 0;
        for (int y = top; y < Math.Min(top + step, from.Height); y++)
        {
            for (int x = left; x < Math.Min(left + step, from.Width); x++, count++)
            {
                for (int i = 0; i < 4; i++)
                    sum[i] += from.Data[(y * from.Width + x) * 4 + i];
            }
        }

        for (int i = 0; i < 4; i++)
            pixel[i] = (byte)(sum[i] / count);
    }

    /// <summary>Writes one chunk of a PNG, with its length and checksum.</summary>
    public static void WriteChunk(Stream png, ReadOnlySpan<byte> kind, byte[] content)
    {
        Span<byte> number = stackalloc byte[4];
        BinaryPrimitives.WriteInt32BigEndian(number, content.Length);
        png.Write(number);
        png.Write(kind);
        png.Write(content);
        var sum = new Crc32();
        sum.Append(kind);
        sum.Append(content);
        BinaryPrimitives.WriteUInt32BigEndian(number, sum.GetCurrentHashAsUInt32());
        png.Write(number);
    }
}
