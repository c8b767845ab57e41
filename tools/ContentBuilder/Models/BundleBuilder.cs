using System.Text.Encodings.Web;
using System.Text.Json;
using System.Text.Json.Nodes;

namespace Vantrel.ContentBuilder;

/// <summary>Collects the files of a bundle, from any thread, and returns the references by which they name each other.</summary>
public sealed class BundleBuilder(string main, params string[] needs)
{
    private static readonly JsonSerializerOptions Format = new() { Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping };

    private readonly BundleWriter _writer = new(main, needs);
    private readonly Lock _gate = new();

    public JsonObject Add(string path, Mesh mesh) => Add(path, GlbWriter.Write(mesh));

    public JsonObject Add(string path, Texture texture) => Add(path, DdsFile.Write(texture));

    public JsonObject Add(string path, JsonObject record) => Add(path, JsonSerializer.SerializeToUtf8Bytes(record, Format));

    public JsonObject Add(string path, byte[] content)
    {
        lock (_gate)
            _writer.Add(path, content);
        return new JsonObject { ["$ref"] = "#" + path };
    }

    public byte[] ToBytes() => _writer.ToBytes();
}
