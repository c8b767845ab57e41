using System.Text.Json.Nodes;

namespace Vantrel.ContentBuilder;

/// <summary>
/// Takes pieces out of the finished model of a vehicle and assembles new models from them. Meshes and paint stay in the vehicle's own bundle: the
/// pieces only refer to them.
/// </summary>
/// <param name="model">The tree of the vehicle's model.</param>
/// <param name="bundle">The name of its bundle.</param>
public sealed class PartTree(JsonObject model, string bundle)
{
    /// <summary>Nodes of the new tree by their paths in the old one.</summary>
    private readonly Dictionary<string, SceneNode> _taken = [];

    public JsonObject Component(string type) =>
        model["components"]!.AsArray().OfType<JsonObject>().First(component => (string?)component["$type"] == type);

    /// <summary>Paths of the children of the model's root.</summary>
    public IEnumerable<string> Tops => Children(model, "").Select(static child => child.Path);

    /// <summary>Position of a node in the vehicle. None of the nodes above it is turned.</summary>
    public Vector3 PositionOf(string path)
    {
        Vector3 sum = Vector3.Zero;
        string at = "";
        foreach (string step in path.Split('/'))
        {
            at = at.Length == 0 ? step : $"{at}/{step}";
            sum += VectorOf(Find(at)["pos"]);
        }

        return sum;
    }

    /// <summary>Copies a node and its children.</summary>
    public SceneNode Take(SceneNode into, string path, Vector3 position) => into.Add(Read(Find(path), path, position));

    /// <summary>Copies a node to the position that it has in the vehicle, relative to an origin.</summary>
    public SceneNode TakeFrom(Vector3 origin, SceneNode into, string path) => Take(into, path, PositionOf(path) - origin);

    /// <summary>
    /// Rewrites all references for the new tree, and removes those whose targets are not in it. Call this before you add other components.
    /// </summary>
    public void RewriteReferences(SceneNode root)
    {
        foreach (JsonObject component in root.Tree.SelectMany(static node => node.Components))
        {
            foreach ((string name, JsonNode? value) in component.ToArray())
            {
                if (name == "$type")
                    continue;
                if (Rename(value, out JsonNode? renamed))
                    component[name] = renamed?.DeepClone();
                else
                    component.Remove(name);
            }
        }
    }

    /// <summary>Rewrites a value of the old tree's root for the new tree, without references whose targets are gone.</summary>
    public JsonNode? Renamed(JsonNode? value) => Rename(value, out JsonNode? renamed) ? renamed?.DeepClone() : null;

    /// <returns>False if its target is gone.</returns>
    private bool Rename(JsonNode? value, out JsonNode? renamed)
    {
        renamed = value;
        switch (value)
        {
            case JsonValue text when text.TryGetValue(out string? reference) && reference.StartsWith('@'):
                int colon = reference.IndexOf(':');
                string path = reference[1..(colon < 0 ? reference.Length : colon)];
                if (!_taken.TryGetValue(path, out SceneNode? node))
                    return false;

                renamed = node.Reference + (colon < 0 ? "" : reference[colon..]);
                return true;
            case JsonArray list:
                var kept = new JsonArray();
                foreach (JsonNode? item in list)
                {
                    if (Rename(item, out JsonNode? other))
                        kept.Add(other?.DeepClone());
                }

                renamed = kept;
                return true;
            case JsonObject record when (string?)record["$ref"] is { } asset:
                renamed = new JsonObject { ["$ref"] = asset.StartsWith('#') ? bundle + asset : asset };
                return true;
            case JsonObject record:
                var fields = new JsonObject();
                foreach ((string name, JsonNode? field) in record)
                {
                    if (Rename(field, out JsonNode? other))
                        fields[name] = other?.DeepClone();
                }

                renamed = fields;
                return true;
            default:
                return true;
        }
    }

    private SceneNode Read(JsonObject json, string path, Vector3 position)
    {
        var node = new SceneNode((string)json["name"]!)
        {
            Position = position,
            Turn = VectorOf(json["rot"]),
            Stretch = json["scale"] is { } scale ? VectorOf(scale) : Vector3.One,
            Layer = (int?)json["layer"] ?? 0,
            Tag = (string?)json["tag"],
            IsActive = (bool?)json["active"] ?? true
        };
        _taken[path] = node;
        foreach (JsonObject component in json["components"]?.AsArray().OfType<JsonObject>() ?? [])
        {
            var copy = (JsonObject)component.DeepClone();
            string type = (string)copy["$type"]!;
            copy.Remove("$type");
            node.With(type, copy);
        }

        foreach ((string childPath, JsonObject child) in Children(json, path))
            node.Add(Read(child, childPath, VectorOf(child["pos"])));

        return node;
    }

    private JsonObject Find(string path) => TryFind(path) ?? throw new InvalidOperationException($"The model has no '{path}'.");

    private JsonObject? TryFind(string path)
    {
        JsonObject? at = model;
        string way = "";
        foreach (string step in path.Split('/'))
        {
            string next = way.Length == 0 ? step : $"{way}/{step}";
            at = Children(at!, way).Where(child => child.Path == next).Select(static child => child.Node).FirstOrDefault();
            if (at is null)
                return null;
            way = next;
        }

        return at;
    }

    private static IEnumerable<(string Path, JsonObject Node)> Children(JsonObject parent, string path)
    {
        var counts = new Dictionary<string, int>();
        foreach (JsonObject child in parent["children"]?.AsArray().OfType<JsonObject>() ?? [])
        {
            string name = (string)child["name"]!;
            int number = counts[name] = counts.GetValueOrDefault(name, -1) + 1;
            string step = number > 0 ? $"{name}[{number}]" : name;
            yield return (path.Length == 0 ? step : $"{path}/{step}", child);
        }
    }

    private static Vector3 VectorOf(JsonNode? json) => json is JsonArray { Count: 3 } parts ? new Vector3((float)parts[0]!, (float)parts[1]!, (float)parts[2]!) : Vector3.Zero;
}
