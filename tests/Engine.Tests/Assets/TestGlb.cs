/*
 * Builds GLB bytes in memory for tests: a 12-byte header, then a JSON chunk and a binary chunk,
 * each behind its length and type.
 */
using System.Text;

namespace Vantrel.Tests;

/// <summary>GLB files written by hand.</summary>
internal static class TestGlb
{
    public static byte[] Join(string json, byte[] binary) => Join(Encoding.UTF8.GetBytes(json), binary);

    public static byte[] Join(byte[] json, byte[] binary)
    {
        byte[] text = json;
        // Chunks must fill groups of four bytes: 5 bytes of JSON grow to 8, while the binary part
        // must already fit.
        Array.Resize(ref text, (text.Length + 3) / 4 * 4);
        text.AsSpan().Replace((byte)0, (byte)' ');

        var file = new MemoryStream();
        using var writer = new BinaryWriter(file);
        writer.Write("glTF"u8);
        writer.Write(2);
        writer.Write(28 + text.Length + binary.Length);
        writer.Write(text.Length);
        writer.Write("JSON"u8);
        writer.Write(text);
        writer.Write(binary.Length);
        writer.Write("BIN\0"u8);
        writer.Write(binary);
        return file.ToArray();
    }
}
