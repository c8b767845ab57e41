using System.Buffers.Binary;
using SkiaSharp;

namespace Vantrel.Engine;

/// <summary>Prepares images for the decoders of SkiaSharp. Every image that a stranger may have made passes through here.</summary>
internal static class UntrustedImage
{
    private const int AroundChunk = 12, TypeAt = 4;

    /// <summary>Length of a PNG's signature and first chunk, which has the size of the image.</summary>
    private const int PngHeaderLength = 33;

    /// <summary>
    /// Copies an image file. The copy is empty, which no decoder accepts, if the file is no PNG, JPEG, WebP, GIF or BMP: SkiaSharp also decodes raw
    /// photos, and can spend hours on one of 1 KB.
    /// </summary>
    public static SKData Copy(ReadOnlySpan<byte> file)
    {
        if (file.StartsWith((ReadOnlySpan<byte>)[0x89, (byte)'P', (byte)'N', (byte)'G']))
            return SKData.CreateCopy(WithoutTexts(file));

        bool isKnown = file.StartsWith((ReadOnlySpan<byte>)[0xFF, 0xD8, 0xFF]) || file.StartsWith("GIF8"u8) || file.StartsWith("BM"u8)
            || (file.StartsWith("RIFF"u8) && file[Math.Min(8, file.Length)..].StartsWith("WEBPVP"u8));
        return SKData.CreateCopy(isKnown ? file : []);
    }

    /// <summary>
    /// Leaves out the texts of a PNG that can be compressed. The decoder would unpack and keep each of them, and 8 KB can become 8 MB.
    /// </summary>
    private static ReadOnlySpan<byte> WithoutTexts(ReadOnlySpan<byte> png)
    {
        var kept = new MemoryStream(png.Length);
        int at = Math.Min(PngHeaderLength, png.Length);
        kept.Write(png[..at]);
        while (at < png.Length)
        {
            ReadOnlySpan<byte> chunk = png[at..];
            if (chunk.Length >= AroundChunk)
                chunk = chunk[..(int)Math.Min(chunk.Length, AroundChunk + (long)BinaryPrimitives.ReadUInt32BigEndian(chunk))];
            if (chunk.Length < AroundChunk || !(chunk[TypeAt..].StartsWith("zTXt"u8) || chunk[TypeAt..].StartsWith("iTXt"u8)))
                kept.Write(chunk);
            at += chunk.Length;
        }

        return kept.GetBuffer().AsSpan(0, (int)kept.Length);
    }
}
