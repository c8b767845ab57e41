using System.Text;
using System.Text.Json.Nodes;

namespace Vantrel.ContentBuilder;

/// <summary>Packs a record of the game into a bundle, together with every record and picture that it holds.</summary>
public sealed class RecordBundle
{
    private readonly BundleBuilder _bundle;
    private readonly Dictionary<object, string> _paths = new(ReferenceEqualityComparer.Instance);

    private RecordBundle(BundleBuilder bundle) => _bundle = bundle;

    /// <param name="edit">Adds what only a bundle can hold, such as references to trees.</param>
    public static byte[] Pack(RecordAsset record, Action<JsonObject, BundleBuilder>? edit = null, params string[] needs)
    {
        string main = PathOf(record);
        var bundle = new RecordBundle(new BundleBuilder(main, needs));
        bundle._paths.Add(record, main);
        bundle.Add(main, record, edit);
        return bundle._bundle.ToBytes();
    }

    /// <summary>JSON of a value that stands in a tree of scene objects. The records and pictures that it holds go into the bundle.</summary>
    public static JsonNode Embed<T>(T value, BundleBuilder bundle) where T : class =>
        JsonNode.Parse(RecordJson.WriteBytes(value, referenceTo: new RecordBundle(bundle).ReferenceTo))!;

    private string ReferenceTo(object thing)
    {
        if (!_paths.TryGetValue(thing, out string? path))
        {
            path = PathOf((EngineObject)thing);
            if (_paths.ContainsValue(path))
                throw new ContentException($"Two things in one bundle are called '{path}'. Give them different names.");
            _paths.Add(thing, path);
            if (thing is PngTexture drawn)
                _bundle.Add(path, drawn.Png);
            else if (thing is FileAsset file)
                _bundle.Add(path, file.Content);
            else if (thing is Texture picture)
                _bundle.Add(path, picture);
            else
                Add(path, (RecordAsset)thing, null);
        }

        return "#" + path;
    }

    private static string PathOf(EngineObject thing) => thing switch
    {
        { Name.Length: 0 } => throw new ContentException($"A {thing.GetType().Name} has no name."),
        PngTexture => $"pictures/{thing.Name}.png",
        Texture => $"pictures/{thing.Name}.dds",
        FileAsset => $"{thing.Name}.lua",
        _ => $"{thing.Name}.json"
    };

    private void Add(string path, RecordAsset record, Action<JsonObject, BundleBuilder>? edit)
    {
        byte[] json = RecordJson.WriteBytes(record, referenceTo: ReferenceTo);
        if (edit is null)
        {
            _bundle.Add(path, json);
            return;
        }

        var tree = (JsonObject)JsonNode.Parse(Encoding.UTF8.GetString(json))!;
        edit(tree, _bundle);
        _bundle.Add(path, tree);
    }
}
