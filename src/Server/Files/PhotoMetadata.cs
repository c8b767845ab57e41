using System.Buffers.Binary;

namespace Vantrel.Server;

/// <summary>Phones write into photos where they were taken: whoever saved one from here would read where a player lives.</summary>
public static class PhotoMetadata
{
    /// <summary>Fills all that was written about a photo with zeros, except for the table that says which side is up.</summary>
    /// <param name="jpeg">Its beginning.</param>
    public static void Strip(Span<byte> jpeg)
    {
        const byte note = 0xE1, caption = 0xED, pixels = 0xDA;
        for (int at = 2; at <= jpeg.Length - 4;)
        {
            // There may be something between two parts.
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
        // Exif is a TIFF file without pixels: its byte order, where its first table begins, and all else in any order.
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
