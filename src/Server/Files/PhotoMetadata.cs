using System.Buffers.Binary;
using System.Text;

namespace Vantrel.Server;

/// <summary>Removes metadata such as Exif and XMP from photos. Phones write into it where a photo was taken, and anybody could read where a player lives.</summary>
public static class PhotoMetadata
{
    /// <summary>Copies the picture without metadata and without anything that follows its end. It looks the same.</summary>
    /// <param name="picture">A picture that <see cref="ImageValidator.Decode"/> accepts.</param>
    public static byte[] Remove(byte[] picture, string name)
    {
        if (ImageValidator.TypeOf(picture, name) == "image/png")
            return CopyVisible(picture);

        byte[] jpeg = picture[..ImageValidator.LengthOf(picture, name)];
        Strip(jpeg);
        return jpeg;
    }

    /// <summary>Copies the chunks of a PNG that decide how it looks: the critical ones, transparency, colour space, animation and orientation.</summary>
    private static byte[] CopyVisible(ReadOnlySpan<byte> png)
    {
        const int signature = 8, aroundChunk = 12;
        var copy = new MemoryStream(png.Length);
        copy.Write(png[..signature]);
        string kind = "";
        for (int at = signature; at <= png.Length - aroundChunk && kind != "IEND";)
        {
            ReadOnlySpan<byte> chunk = png.Slice(at, aroundChunk + BinaryPrimitives.ReadInt32BigEndian(png[at..]));
            kind = Encoding.Latin1.GetString(chunk.Slice(4, 4));
            bool isCritical = char.IsAsciiLetterUpper(kind[0]);
            if (isCritical || kind is "tRNS" or "gAMA" or "cHRM" or "sRGB" or "iCCP" or "cICP" or "acTL" or "fcTL" or "fdAT")
                copy.Write(chunk);
            else if (kind == "eXIf")
                WriteOrientation(copy, chunk[8..^4]);
            at += chunk.Length;
        }

        return copy.ToArray();
    }

    private static void WriteOrientation(Stream png, ReadOnlySpan<byte> exif)
    {
        // A JPEG has the same content behind this identifier.
        byte[] note = [.. "Exif\0\0"u8, .. exif];
        Clear(note);
        if (note[0] != 0)
            ThumbnailEncoder.WriteChunk(png, "eXIf"u8, note[6..]);
    }

    /// <summary>Zeroes the metadata of a JPEG, except for the directory with the orientation.</summary>
    private static void Strip(Span<byte> jpeg)
    {
        // APP2 has the colour profile, and APP14 says how the colours are stored. The other notes are metadata, such as Exif, XMP and IPTC. Newer
        // cameras also sign their photos (C2PA), and that note can contain the location, too.
        const byte firstNote = 0xE1, lastNote = 0xEF, profile = 0xE2, colors = 0xEE, comment = 0xFE, pixels = 0xDA;
        for (int at = 2; at <= jpeg.Length - 4;)
        {
            // There may be padding between two segments.
            byte kind = jpeg[at + 1];
            if (jpeg[at] != 0xFF || kind is 0 or 0xFF)
            {
                at++;
                continue;
            }

            if (kind == pixels)
                break;
            int start = at + 4, end = Math.Clamp(at + 2 + BinaryPrimitives.ReadUInt16BigEndian(jpeg[(at + 2)..]), start, jpeg.Length);
            if (kind is comment or >= firstNote and <= lastNote and not (profile or colors))
                Clear(jpeg[start..end]);
            at = end;
        }
    }

    private static void Clear(Span<byte> note)
    {
        // Exif has the format of a TIFF file: byte order, offset of the first directory, and everything else in any order.
        const int tiff = 6, head = tiff + 8, entry = 12;
        if (note.Length >= head && note.StartsWith("Exif\0"u8))
        {
            bool isLittle = note[tiff] == 'I';
            uint place = BinaryPrimitives.ReadUInt32LittleEndian(note[(tiff + 4)..]);
            long table = tiff + (long)(isLittle ? place : BinaryPrimitives.ReverseEndianness(place));
            if (table >= head && table <= note.Length - 2)
            {
                ushort count = BinaryPrimitives.ReadUInt16LittleEndian(note[(int)table..]);
                int end = (int)table + 2 + entry * (isLittle ? count : BinaryPrimitives.ReverseEndianness(count));
                if (end <= note.Length)
                {
                    note[head..(int)table].Clear();
                    note[end..].Clear();
                    return;
                }
            }
        }

        note.Clear();
    }
}
