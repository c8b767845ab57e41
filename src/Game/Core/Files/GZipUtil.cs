using System.IO.Compression;

namespace Vantrel.Core;

/// <summary>Packs bytes for designs and rooms: a bare DEFLATE stream, whatever the name says.</summary>
public static class GZipUtil
{
    public static byte[] Compress(byte[] data)
    {
        using var packed = new MemoryStream();
        using (var deflate = new DeflateStream(packed, CompressionLevel.SmallestSize))
            deflate.Write(data);
        return packed.ToArray();
    }

    /// <summary>Throws <see cref="BadDataException"/> for damaged data, and for data that unpack to more than the caller expects.</summary>
    /// <param name="atMost">In bytes. A few packed bytes can stand for gigabytes.</param>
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
