using System.Buffers.Binary;
using System.Text;
using YamlDotNet.Serialization;

namespace Vantrel.Core.Data;

/// <summary>
/// The file of a saved design: YAML text, which players may edit. If parts contain binary data, such
/// as a mesh, a magic number and the length of the text precede it, and the data follows.
/// </summary>
public static class DesignFile
{
    private const long Magic = 0x4259414D4C;
    private const int HeaderBytes = sizeof(long) + sizeof(int);

    /// <summary>First and last line of a text file written by the game. If the last one is missing, the file was truncated.</summary>
    private const string Start = "---", End = "...";

    /// <summary>Writes no YAML aliases, since older versions of the game cannot read them.</summary>
    private static readonly ISerializer Writer = Yaml.NewWriter().DisableAliases().Build();

    public static byte[] Write(DIYUserDefined design)
    {
        string yaml = Writer.Serialize(design);
        if (!design.rules.Exists(static rule => rule.TryGetCustomBuffer(out _)))
            return Encoding.UTF8.GetBytes($"{Start}\n{yaml}{End}\n");

        byte[] text = Encoding.UTF8.GetBytes(yaml);
        design.TryGetCustomBuffer(out byte[] buffers);
        byte[] file = new byte[HeaderBytes + text.Length + buffers.Length];
        BinaryPrimitives.WriteInt64LittleEndian(file, Magic);
        BinaryPrimitives.WriteInt32LittleEndian(file.AsSpan(sizeof(long)), text.Length);
        text.CopyTo(file, HeaderBytes);
        buffers.CopyTo(file, HeaderBytes + text.Length);
        return file;
    }

    /// <summary>Reads a design. Null for an empty YAML document. Throws <see cref="BadDataException"/> for invalid data.</summary>
    public static DIYUserDefined? Read(ReadOnlySpan<byte> file)
    {
        if (file.Length < sizeof(long))
            throw new BadDataException("it is too short");
        if (IsText(file))
            return ReadText(file);

        int length = file.Length < HeaderBytes ? -1 : BinaryPrimitives.ReadInt32LittleEndian(file[sizeof(long)..]);
        if (length < 0 || length > file.Length - HeaderBytes)
            throw new BadDataException("it ends before its text does");

        DIYUserDefined? design = ReadText(file.Slice(HeaderBytes, length));
        ReadOnlySpan<byte> buffers = file[(HeaderBytes + length)..];

        // Reject a design whose meshes or models are damaged: the next save would lose them.
        return buffers.Length == 0 || design is null || design.SetCustomBuffer(buffers.ToArray()) ? design : throw new BadDataException("the meshes and models in it are damaged");
    }

    /// <summary>True for a plain text file, which players can edit.</summary>
    public static bool IsText(ReadOnlySpan<byte> file) => file.Length >= sizeof(long) && BinaryPrimitives.ReadInt64LittleEndian(file) != Magic;

    private static DIYUserDefined? ReadText(ReadOnlySpan<byte> bytes)
    {
        // Remove the byte order mark that some editors add.
        string text = Encoding.UTF8.GetString(bytes).TrimStart('\uFEFF');
        return text.StartsWith(Start, StringComparison.Ordinal) && !text.TrimEnd().EndsWith($"\n{End}", StringComparison.Ordinal)
            ? throw new BadDataException("it ends before its text does")
            : Yaml.Read<DIYUserDefined>(text);
    }
}
