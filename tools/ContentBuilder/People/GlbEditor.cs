using System.Text.Json;
using System.Text.Json.Nodes;

namespace Vantrel.ContentBuilder;

/// <summary>Adds parts to a finished GLB file, for formats that extend GLB, such as VRM.</summary>
public sealed class GlbEditor
{
    private const int Header = 12, ChunkHeader = 8;

    private readonly byte[] _original;
    private readonly MemoryStream _binary = new();
    private readonly int _binaryChunk;

    public GlbEditor(byte[] file)
    {
        ReadOnlyMemory<byte> json = new GlbFile(file).Json;
        (_original, _binaryChunk) = (file, Header + ChunkHeader + json.Length);
        Json = JsonNode.Parse(json.Span)!.AsObject();
        _binary.Write(file.AsSpan(_binaryChunk + ChunkHeader));
    }

    public JsonObject Json { get; }

    public int NodeNamed(string name) => Json["nodes"]!.AsArray().First(node => (string?)node!["name"] == name)!.GetElementIndex();

    /// <summary>Appends a value to one of the file's lists, and returns its index. The value's property names are written unchanged.</summary>
    public int Append(string list, object value)
    {
        JsonArray items = (Json[list] ??= new JsonArray()).AsArray();
        items.Add(JsonSerializer.SerializeToNode(value));
        return items.Count - 1;
    }

    /// <summary>Adds a buffer view and returns its index.</summary>
    public int AddView(byte[] content)
    {
        int view = Append("bufferViews", new { buffer = 0, byteOffset = _binary.Length, byteLength = content.Length });
        _binary.Write(content);
        _binary.Write(new byte[-content.Length & 3]);
        Json["buffers"]![0]!["byteLength"] = _binary.Length;
        return view;
    }

    /// <summary>Adds an extension to the file, or to an object in it.</summary>
    public void Extend(JsonNode owner, string name, object content)
    {
        (owner["extensions"] ??= new JsonObject())[name] = JsonSerializer.SerializeToNode(content);
        if (Json["extensionsUsed"]?.AsArray().Any(used => (string?)used == name) != true)
            Append("extensionsUsed", name);
    }

    public byte[] ToBytes()
    {
        byte[] text = JsonSerializer.SerializeToUtf8Bytes(Json), json = [.. text, .. Enumerable.Repeat((byte)' ', -text.Length & 3)];
        return
        [
            .. _original[..8], .. BitConverter.GetBytes(Header + 2 * ChunkHeader + json.Length + (int)_binary.Length),
            .. BitConverter.GetBytes(json.Length), .. _original.AsSpan(Header + 4, 4), .. json,
            .. BitConverter.GetBytes((int)_binary.Length), .. _original.AsSpan(_binaryChunk + 4, 4), .. _binary.ToArray()
        ];
    }
}
