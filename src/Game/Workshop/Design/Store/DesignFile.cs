using System.Buffers.Binary;
using System.Text;
using YamlDotNet.Serialization;

namespace Vantrel.Core.Data;

/// <summary>
/// The file of a saved design: a mark, the length of a text, the design as YAML, then what its parts keep as bytes. A file
/// without the mark is only the text, as somebody may have written it by hand.
/// </summary>
public static class DesignFile
{
    private const long Magic = 0x4259414D4C;
    private const int HeaderBytes = sizeof(long) + sizeof(int);

    /// <summary>Readers of old versions know no references.</summary>
    private static readonly ISerializer Writer = Yaml.NewWriter().DisableAliases().Build();

    public static byte[] Write(DIYUserDefined design)
    {
        byte[] text = Encoding.UTF8.GetBytes(Writer.Serialize(design));
        design.TryGetCustomBuffer(out byte[] buffers);
        byte[] file = new byte[HeaderBytes + text.Length + buffers.Length];
        BinaryPrimitives.WriteInt64LittleEndian(file, Magic);
        BinaryPrimitives.WriteInt32LittleEndian(file.AsSpan(sizeof(long)), text.Length);
        text.CopyTo(file, HeaderBytes);
        buffers.CopyTo(file, HeaderBytes + text.Length);
        return file;
    }

    /// <summary>Null for an empty text. Throws <see cref="BadDataException"/> for what is no design.</summary>
    public static DIYUserDefined? Read(ReadOnlySpan<byte> file)
    {
        if (file.Length < sizeof(long))
            throw new BadDataException("it is too short");
        if (BinaryPrimitives.ReadInt64LittleEndian(file) != Magic)
            return ReadText(file);

        int length = file.Length < HeaderBytes ? -1 : BinaryPrimitives.ReadInt32LittleEndian(file[sizeof(long)..]);
        if (length < 0 || length > file.Length - HeaderBytes)
            throw new BadDataException("it ends before its text does");

        DIYUserDefined? design = ReadText(file.Slice(HeaderBytes, length));
        ReadOnlySpan<byte> buffers = file[(HeaderBytes + length)..];
        if (buffers.Length > 0)
            design?.SetCustomBuffer(buffers.ToArray());
        return design;
    }

    private static DIYUserDefined? ReadText(ReadOnlySpan<byte> text) => Yaml.Read<DIYUserDefined>(Encoding.UTF8.GetString(text));
}
