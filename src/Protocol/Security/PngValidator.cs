using System.Buffers.Binary;
using System.IO.Compression;

namespace Vantrel.Protocol;

/// <summary>Looks into a PNG before it is decoded: one of a single pixel can unpack to gigabytes that nobody would ever see.</summary>
public static class PngValidator
{
    private const int HeadLength = 8, SizeAt = 16, AroundChunk = 12;

    /// <summary>False for a PNG in which more is packed than its pixels need, or that cannot be unpacked. Other kinds of pictures pass.</summary>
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
            // The second for lines that ask for a dictionary.
            return false;
        }
    }

    private static bool UnpacksToItsSize(byte[] png)
    {
        var packed = new MemoryStream();
        int at = HeadLength;
        while (at <= png.Length - AroundChunk)
        {
            int length = BinaryPrimitives.ReadInt32BigEndian(png.AsSpan(at));
            ReadOnlySpan<byte> kind = png.AsSpan(at + 4, 4);

            // One maker packs in a way of its own, and says so by this chunk.
            if (length < 0 || length > png.Length - at - AroundChunk || kind.SequenceEqual("CgBI"u8))
                return false;
            if (kind.SequenceEqual("IDAT"u8))
                packed.Write(png, at + 8, length);
            at += length + AroundChunk;
        }

        // Decoders take as much memory as a chunk claims before they see that the file ends there.
        if (packed.Length == 0 || png.AsSpan(at).IndexOf("IDAT"u8) >= 0)
            return false;

        // Eight bytes for a pixel at most, and one before each line, of which a picture that comes in passes has more.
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
