using System.Buffers.Binary;

namespace Vantrel.Core;

/// <summary>The formats that a texture blob may name. The numbers are stored in files.</summary>
public enum BlobTextureFormat { RGBA32 = 4, ARGB32 = 5, DXT1 = 10, DXT5 = 12, BC7 = 25 }

/// <summary>
/// A texture inside an avatar file in GPU format: a header, then all mip levels, the largest first, each with its bottom
/// row first.
/// </summary>
public static class OrvelVrmTexture
{
    public const string MimeType = "image/x-orvel-tex";
    public const int HeaderSize = 24;

    /// <summary>"OVTX".</summary>
    public const int Magic = 0x5854564F;

    public const int Version = 1;

    public static byte[] Pack(int width, int height, BlobTextureFormat format, int mipCount, ReadOnlySpan<byte> data)
    {
        byte[] blob = new byte[HeaderSize + data.Length];
        ReadOnlySpan<int> header = [Magic, Version, width, height, (int)format, mipCount];
        for (int i = 0; i < header.Length; i++)
            WriteInt32(blob, i * sizeof(int), header[i]);
        data.CopyTo(blob.AsSpan(HeaderSize));
        return blob;
    }

    public static bool TryReadHeader(ReadOnlySpan<byte> bytes, out Header header)
    {
        header = default;
        if (bytes.Length <= HeaderSize || ReadInt32(bytes, 0) != Magic || ReadInt32(bytes, 4) != Version)
            return false;

        header = new Header(ReadInt32(bytes, 8), ReadInt32(bytes, 12), (BlobTextureFormat)ReadInt32(bytes, 16), ReadInt32(bytes, 20));
        return header is { width: > 0, height: > 0, mipCount: > 0 };
    }

    public static void WriteInt32(Span<byte> bytes, int offset, int value) => BinaryPrimitives.WriteInt32LittleEndian(bytes[offset..], value);
    public static int ReadInt32(ReadOnlySpan<byte> bytes, int offset) => BinaryPrimitives.ReadInt32LittleEndian(bytes[offset..]);

    public readonly record struct Header(int width, int height, BlobTextureFormat format, int mipCount);
}
