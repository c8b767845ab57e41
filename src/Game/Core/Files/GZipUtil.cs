using System.IO.Compression;

namespace Vantrel.Core;

/// <summary>Compresses data: a raw DEFLATE stream, despite the name.</summary>
public static class GZipUtil
{
    public static byte[] Compress(byte[] data)
    {
        using var packed = new MemoryStream();
        using (var deflate = new DeflateStream(packed, CompressionLevel.SmallestSize))
            deflate.Write(data);
        return packed.ToArray();
    }

    /// <summary>
    /// Decompresses data. Throws <see cref="BadDataException"/> if the data is invalid, or longer than expected. There is no checksum, and a
    /// truncated stream returns what it contains.
    /// </summary>
    /// <param name="atMost">Maximum size in bytes. A few compressed bytes can expand to gigabytes.</param>
    public static byte[] Decompress(byte[] data, int atMost)
    {
        using var inflate = new DeflateStream(new MemoryStream(data), CompressionMode.Decompress);
        using var unpacked = new MemoryStream();
        byte[] block = new byte[16384];
        try
        {
            for (int count; (count = inflate.Read(block)) > 0;)
            {
                if (unpacked.Length + count > atMost)
                    throw new BadDataException($"it unpacks to more than {atMost} bytes");
                unpacked.Write(block, 0, count);
            }
        }
        catch (InvalidDataException e)
        {
            throw new BadDataException($"it cannot be unpacked: {e.Message}", e);
        }

        return unpacked.ToArray();
    }
}
