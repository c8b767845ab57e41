using System.Buffers.Binary;
using System.IO.Compression;

namespace Vantrel.Protocol;

/// <summary>Checks a PNG before it is decoded, against decompression bombs: one of a single pixel can unpack to gigabytes.</summary>
public static class PngValidator
{
    private const int HeadLength = 8, SizeAt = 16, AroundChunk = 12;

    /// <summary>
    /// Whether the picture is safe to decode. A PNG must not unpack to more than its pixels need. Other formats pass.
    /// </summary>
    public static bool IsValid(byte[] picture)
    {
        if (!picture.AsSpan().StartsWith((ReadOnlySpan<byte>)[0x89, (byte)'P', (byte)'N', (byte)'G']))
            return true;

        try
        {
            return UnpacksToItsSize(picture);
        }
        catch (Exception e) when (e is InvalidDataException or IOException)
        {
            // The data is invalid. An IOException means that it asks for a preset dictionary.
            return false;
        }
    }

    private static bool UnpacksToItsSize(byte[] png)
    {
        var packed = new MemoryStream();
        int at = HeadLength;
        bool isAtEnd = false;
        while (!isAtEnd && at <= png.Length - AroundChunk)
        {
            int length = BinaryPrimitives.ReadInt32BigEndian(png.AsSpan(at));
            ReadOnlySpan<byte> kind = png.AsSpan(at + 4, 4);

            // Refuse a chunk named CgBI, which announces a compression that is not part of the standard.
            if (length < 0 || length > png.Length - at - AroundChunk || kind.SequenceEqual("CgBI"u8))
                return false;
            if (kind.SequenceEqual("IDAT"u8))
                packed.Write(png, at + 8, length);
            isAtEnd = kind.SequenceEqual("IEND"u8);
            at += length + AroundChunk;
        }

        // Refuse a chunk of image data that is cut off: decoders allocate as much memory as it claims before they see that the file ends. Behind
        // the picture's end there may be anything: some screenshot tools leave the rest of an earlier picture there.
        if (packed.Length == 0 || !isAtEnd && png.AsSpan(at).IndexOf("IDAT"u8) >= 0)
            return false;

        // Unpacked, a picture has at most eight bytes for each pixel, and a filter byte for each line. Interlaced pictures have more lines.
        long width = BinaryPrimitives.ReadUInt32BigEndian(png.AsSpan(SizeAt)), height = BinaryPrimitives.ReadUInt32BigEndian(png.AsSpan(SizeAt + 4));
        long left = 8 * width * height + 3 * height + 64;
        packed.Position = 0;
        using var lines = new ZLibStream(packed, CompressionMode.Decompress);
        byte[] buffer = new byte[1 << 16];
        while (left >= 0 && lines.Read(buffer) is > 0 and var count)
            left -= count;
        return left >= 0;
    }
}
