using System.Buffers.Binary;
using System.Text;
using Vantrel.Data;

namespace Vantrel.Core;

public enum EBinaryType { SerializedGameConfig = 0, Bundle = 1 }

/// <summary>Header of a configuration file. Nothing else of the file is parsed until it is needed.</summary>
public sealed class BinaryHeader
{
    public string guid = "";
    public string name = "";

    /// <summary>An <see cref="EConfigType"/>, or a newer one that this version does not know.</summary>
    public int configType;
    public List<BinaryBlock> binaryBlocks = [];
}

public sealed class BinaryBlock
{
    public EBinaryType binaryType;
    public string fileName = "";

    /// <summary>Start of the block, in bytes from the end of the header's area.</summary>
    public int offset;
    public int length;
}

/// <summary>
/// Reads and writes "*.bytes" files: the length of the header, the header as JSON, padding up to a fixed offset, then the blocks: the
/// record as JSON and, optionally, a bundle. Such files may come from strangers.
/// </summary>
public static class ConfigBinaryFormatter
{
    public const string GAME_CONFIG_CONST = "GAME_CONFIG_CONST";
    public const string BUNDLE_CONST = "BUNDLE_CONST";

    private const int HEADER_LENGTH = 4, HEADER = 4096, BINARY = HEADER_LENGTH + HEADER;
    private const int MaxBlockBytes = 64 << 20;

    public static BinaryHeader GetBinaryHeader(Stream stream)
    {
        byte[] length = Read(stream, 0, HEADER_LENGTH);
        int headerLength = BinaryPrimitives.ReadInt32LittleEndian(length);
        if (headerLength is < 1 or > HEADER)
            throw new BadDataException($"its header cannot be {headerLength} bytes long");
        return RecordJson.Read<BinaryHeader>(Read(stream, HEADER_LENGTH, headerLength));
    }

    /// <summary>The content of a block, or null if the file has none of that name.</summary>
    public static byte[]? GetBinaryBlockBytes(Stream stream, BinaryHeader header, string name)
    {
        if (header.binaryBlocks.Find(block => block.fileName == name) is not { } block)
            return null;
        if (block.offset < 0 || block.length is < 0 or > MaxBlockBytes)
            throw new BadDataException($"its block '{name}' cannot lie at {block.offset} and be {block.length} bytes long");
        return Read(stream, BINARY + (long)block.offset, block.length);
    }

    /// <param name="bundle">The assets that the record refers to, packed by a <see cref="BundleWriter"/>.</param>
    public static byte[] Write(SerializedGameConfig record, byte[]? bundle = null)
    {
        byte[] json = Encoding.UTF8.GetBytes(SerializedGameConfig.Serialize(record));
        var header = new BinaryHeader { guid = record.guid, name = record.GetName(), configType = (int)record.GetConfigType() };
        header.binaryBlocks.Add(new BinaryBlock { binaryType = EBinaryType.SerializedGameConfig, fileName = GAME_CONFIG_CONST, length = json.Length });
        if (bundle is not null)
            header.binaryBlocks.Add(new BinaryBlock { binaryType = EBinaryType.Bundle, fileName = BUNDLE_CONST, offset = json.Length, length = bundle.Length });

        byte[] start = RecordJson.WriteBytes(header);
        if (start.Length > HEADER)
            throw new ArgumentException($"The name of '{record.guid}' is too long for a configuration file.");

        byte[] file = new byte[BINARY + json.Length + (bundle?.Length ?? 0)];
        BinaryPrimitives.WriteInt32LittleEndian(file, start.Length);
        start.CopyTo(file, HEADER_LENGTH);
        json.CopyTo(file, BINARY);
        bundle?.CopyTo(file, BINARY + json.Length);
        return file;
    }

    /// <summary>Deserializes a record into the class that it names.</summary>
    public static SerializedGameConfig Deserialize(byte[] json)
    {
        string name = RecordJson.Read<SerializedGameConfig>(json).className;
        SerializedGameConfig record = TypeNames.Create<SerializedGameConfig>(name) ?? throw new BadDataException($"there is no kind of record '{name}'");
        RecordJson.Fill(record, json);
        return record;
    }

    private static byte[] Read(Stream stream, long from, int length)
    {
        if (from + length > stream.Length)
            throw new BadDataException("it has been cut off");

        byte[] bytes = new byte[length];
        stream.Position = from;
        stream.ReadExactly(bytes);
        return bytes;
    }
}
