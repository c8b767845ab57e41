using System.Buffers.Binary;
using System.IO.Hashing;
using System.Text;

namespace Vantrel.Protocol;

/// <summary>Removes metadata such as Exif and XMP from photos. Phones write into it where a photo was taken, and anybody could read where a player lives.</summary>
public static class PhotoMetadata
{
    /// <summary>Copies the picture without metadata and without anything that follows its end. It looks the same.</summary>
    public static byte[] Remove(byte[] picture)
    {
        byte[] copy = [.. picture];
        Array.Resize(ref copy, RemoveInPlace(copy));
        return copy;
    }

    /// <summary>
    /// Removes metadata, and fills the space behind the end of the picture with zeros, for files that find their pictures by position.
    /// Pictures other than PNG, JPEG and WebP stay as they are.
    /// </summary>
    /// <returns>Length of the picture that is left.</returns>
    public static int RemoveInPlace(Span<byte> picture)
    {
        int length = picture.StartsWith((ReadOnlySpan<byte>)[0x89, (byte)'P', (byte)'N', (byte)'G']) ? KeepVisibleChunks(picture)
            : picture.StartsWith((ReadOnlySpan<byte>)[0xFF, 0xD8, 0xFF]) ? ClearNotes(picture)
            : picture.Length >= 12 && picture.StartsWith("RIFF"u8) && picture[8..].StartsWith("WEBP"u8) ? ClearWebP(picture)
            : picture.Length;
        picture[length..].Clear();
        return length;
    }

    /// <summary>
    /// Moves the chunks of a PNG together that decide how it looks: the critical ones, transparency, colour space, animation and
    /// orientation.
    /// </summary>
    private static int KeepVisibleChunks(Span<byte> png)
    {
        const int signature = 8, aroundChunk = 12;
        int kept = signature;
        string kind = "";
        for (int at = signature; at <= png.Length - aroundChunk && kind != "IEND";)
        {
            // A chunk that is cut off stays so, for the decoder to refuse.
            int length = BinaryPrimitives.ReadInt32BigEndian(png[at..]), rest = png.Length - at;
            Span<byte> chunk = png.Slice(at, length >= 0 && length <= rest - aroundChunk ? length + aroundChunk : rest);
            kind = Encoding.Latin1.GetString(chunk.Slice(4, 4));
            bool isCritical = char.IsAsciiLetterUpper(kind[0]);
            if (isCritical || kind is "tRNS" or "gAMA" or "cHRM" or "sRGB" or "iCCP" or "cICP" or "acTL" or "fcTL" or "fdAT"
                || kind == "eXIf" && KeepOrientation(chunk[8..^4]))
            {
                if (kind == "eXIf")
                    BinaryPrimitives.WriteUInt32BigEndian(chunk[^4..], Crc32.HashToUInt32(chunk[4..^4]));
                chunk.CopyTo(png[kept..]);
                kept += chunk.Length;
            }

            at += chunk.Length;
        }

        return Math.Min(kept, png.Length);
    }

    /// <summary>Zeroes the metadata of a JPEG, except for the directory with the orientation.</summary>
    /// <returns>Length of the picture. A short film can follow its end, or another photo.</returns>
    private static int ClearNotes(Span<byte> jpeg)
    {
        const byte header = 0xE0, profile = 0xE2, colors = 0xEE, lastNote = 0xEF, comment = 0xFE, end = 0xD9;
        for (int at = 2; at <= jpeg.Length - 4;)
        {
            // Skip padding between two segments, and compressed data, in which each 0xFF is followed by a zero or a restart marker.
            byte kind = jpeg[at + 1];
            if (jpeg[at] != 0xFF || kind is 0 or 1 or 0xFF or (>= 0xD0 and <= 0xD8))
            {
                at++;
                continue;
            }

            if (kind == end)
                return at + 2;
            int start = at + 4, next = Math.Clamp(at + 2 + BinaryPrimitives.ReadUInt16BigEndian(jpeg[(at + 2)..]), start, jpeg.Length);
            Span<byte> note = jpeg[start..next];
            at = next;

            // Keep what says how the colours are stored. All other notes are metadata, such as Exif, XMP and IPTC. Newer cameras also sign their
            // photos (C2PA), and that note can contain the location, too.
            bool isNeeded = kind switch
            {
                header => note.StartsWith("JFIF\0"u8),
                profile => note.StartsWith("ICC_PROFILE\0"u8),
                colors => note.StartsWith("Adobe"u8),
                comment or (> header and <= lastNote) => false,
                _ => true
            };
            if (!isNeeded && !(note.StartsWith("Exif\0"u8) && KeepOrientation(note)))
                note.Clear();
        }

        return jpeg.Length;
    }

    private static int ClearWebP(Span<byte> webP)
    {
        const int head = 8;
        int at = 12;
        while (at <= webP.Length - head)
        {
            Span<byte> content = webP[(at + head)..];
            uint length = BinaryPrimitives.ReadUInt32LittleEndian(webP[(at + 4)..]);
            content = content[..(int)Math.Min(length, content.Length)];
            if (webP[at..].StartsWith("XMP "u8) || webP[at..].StartsWith("EXIF"u8) && !KeepOrientation(content))
                content.Clear();
            at = (int)Math.Min(at + head + length + (length & 1), webP.Length);
        }

        return webP.Length;
    }

    /// <summary>Zeroes Exif data, except for its first directory, which has the orientation.</summary>
    /// <returns>False if no directory was found. Nothing is changed then.</returns>
    private static bool KeepOrientation(Span<byte> exif)
    {
        // Exif has the format of a TIFF file: byte order, offset of the first directory, and everything else in any order.
        const int head = 8, entry = 12;
        if (exif.StartsWith("Exif\0"u8) && exif.Length > 6)
            exif = exif[6..];
        bool isLittle = exif.StartsWith("II"u8);
        if (exif.Length < head || !isLittle && !exif.StartsWith("MM"u8))
            return false;

        uint table = BinaryPrimitives.ReadUInt32LittleEndian(exif[4..]);
        if (!isLittle)
            table = BinaryPrimitives.ReverseEndianness(table);
        if (table < head || table > exif.Length - 2)
            return false;

        ushort count = BinaryPrimitives.ReadUInt16LittleEndian(exif[(int)table..]);
        int end = (int)table + 2 + entry * (isLittle ? count : BinaryPrimitives.ReverseEndianness(count));
        if (end > exif.Length)
            return false;

        exif[head..(int)table].Clear();
        exif[end..].Clear();
        return true;
    }
}
