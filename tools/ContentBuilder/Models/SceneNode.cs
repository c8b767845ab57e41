using System.Text.Json.Nodes;

namespace Vantrel.ContentBuilder;

/// <summary>A node of a scene or template file in the making.</summary>
public sealed class SceneNode(string name)
{
    private readonly List<SceneNode> _children = [];
    private readonly JsonArray _components = [];
    private SceneNode? _parent;

    public string Name { get; } = name;

    /// <summary>Reference to this node from fields of components in the same tree.</summary>
    public string Reference => "@" + Path;

    /// <summary>Path from the root. Later nodes of the same name carry their number.</summary>
    public string Path
    {
        get
        {
            if (_parent is null)
                return "";

            int number = _parent._children.TakeWhile(child => child != this).Count(child => child.Name == Name);
            return (_parent._parent is null ? "" : $"{_parent.Path}/") + (number > 0 ? $"{Name}[{number}]" : Name);
        }
    }

    /// <summary>This node and all nodes below it, each before its children.</summary>
    public IEnumerable<SceneNode> Tree => _children.SelectMany(child => child.Tree).Prepend(this);
    public IReadOnlyList<SceneNode> Children => _children;
    public Vector3 Position { get; init; }

    /// <summary>Euler angles in degrees, as for <c>Turn.Euler</c>.</summary>
    public Vector3 Turn { get; init; }
    public float Scale { get; init; } = 1;

    /// <summary>A further scale along each of its axes.</summary>
    public Vector3 Stretch { get; init; } = Vector3.One;
    public int Layer { get; init; }
    public string? Tag { get; init; }
    public bool IsActive { get; init; } = true;

    public SceneNode Add(SceneNode child)
    {
        _children.Add(child);
        child._parent = this;
        return child;
    }

    public SceneNode Add(string name, Vector3 position = default, int layer = 0) => Add(new SceneNode(name) { Position = position, Layer = layer });

    /// <summary>Number of children that have this name already.</summary>
    public int Count(string name) => _children.Count(child => child.Name == name);

    /// <param name="type">The component's name in files.</param>
    public SceneNode With(string type, JsonObject fields)
    {
        fields.Insert(0, "$type", type);
        _components.Add(fields);
        return this;
    }

    public IEnumerable<JsonObject> Components => _components.OfType<JsonObject>();

    /// <summary>The first component of this kind, or null.</summary>
    public JsonObject? Component(string type) => _components.OfType<JsonObject>().FirstOrDefault(component => (string?)component["$type"] == type);

    public JsonObject ToJson()
    {
        var node = new JsonObject { ["name"] = Name };
        if (Position != Vector3.Zero)
            node["pos"] = Vector(Position);
        if (Turn != Vector3.Zero)
            node["rot"] = Vector(Turn);
        if (Stretch * Scale != Vector3.One)
            node["scale"] = Vector(Stretch * Scale);
        if (Layer != 0)
            node["layer"] = Layer;
        if (!IsActive)
            node["active"] = false;
        if (Tag is not null)
            node["tag"] = Tag;
        if (_components.Count > 0)
            node["components"] = _components.DeepClone();
        if (_children.Count > 0)
            node["children"] = new JsonArray([.. _children.Select(child => child.ToJson())]);
        return node;
    }

    public static JsonArray Vector(Vector3 value) => [value.X, value.Y, value.Z];
}
