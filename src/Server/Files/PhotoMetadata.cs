using System.Buffers.Binary;

namespace Vantrel.Server;

/// <summary>Strips metadata (Exif, XMP and IPTC) from photos. Phones write into it where a photo was taken, and anybody could read where a player lives.</summary>
public static class PhotoMetadata
{
    /// <summary>Zeroes the metadata, except for the directory with the orientation.</summary>
    /// <param name="jpeg">The beginning of the file.</param>
    public static void Strip(Span<byte> jpeg)
    {
        const byte note = 0xE1, caption = 0xED, pixels = 0xDA;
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
            if (kind is note or caption)
                Clear(jpeg[start..end]);
            at = end;
        }
    }

    private static void Clear(Span<byte> note)
    {
        // Exif is a TIFF file without pixels: byte order, offset of the first directory, and everything else in any order.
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
