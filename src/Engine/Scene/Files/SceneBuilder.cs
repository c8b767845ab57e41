/*
 * Turns the JSON of a scene or template into a tree in two passes. Build first lets BuildNode
 * create nodes, template copies and components recursively, while work on component fields is
 * queued in _fields. Then it runs that queue with a resolver for the finished tree, so a field can
 * refer to a node listed after it. Try wraps the single steps, so a member that does not fit is
 * reported and its neighbours are still read. The queue belongs to one tree, so each file needs
 * its own builder.
 */
using System.Text.Json;

namespace Vantrel.Engine;

/// <summary>Builds the object tree of one <see cref="SceneFile"/>.</summary>
internal sealed class SceneBuilder(string file, IReferenceResolver? assets, Action<string> report)
{
    /// <summary>
    /// Taken once, at construction, so new nodes and template copies of this tree are made with the
    /// same host.
    /// </summary>
    private readonly SceneHost _host = SceneHost.Current;

    // References may lead to nodes further down, so fields wait until all nodes are there.
    private readonly List<Action<TreeReferenceResolver>> _fields = [];

    public SceneObject Build(JsonElement json)
    {
        // If the top of the file is no object, the problem is reported and the caller still gets
        // an empty node named after the file.
        SceneObject root = BuildNode(json, null) ?? _host.CreateTemplate(file);
        var references = new TreeReferenceResolver(root, assets);
        // Runs in the order of queueing: where two entries write the same field, the later one
        // wins.
        foreach (Action<TreeReferenceResolver> fill in _fields)
            fill(references);
        return root;
    }

    private SceneObject? BuildNode(JsonElement json, SceneObject? parent)
    {
        if (json.ValueKind != JsonValueKind.Object)
        {
            Report(parent, "a node must be an object in braces");
            return null;
        }

        // If the template cannot be had, an empty node takes its place, so the other members and
        // the children are still built.
        SceneObject node = json.TryGetProperty("use", out JsonElement template) && Use(template, parent) is { } copy
            ? copy
            : _host.CreateTemplate("");
        // Linked before its members are read, because messages find the path of a node through its
        // parents.
        node.Transform.Link(parent?.Transform);

        // The name comes before the other members: messages about them need it.
        if (json.TryGetProperty("name", out JsonElement name))
            Try(node, "name", () => node.Name = Read<string>(name));
        foreach (JsonProperty member in json.EnumerateObject())
            Try(node, member.Name, () => Take(node, member));
        return node;
    }

    private void Take(SceneObject node, JsonProperty member)
    {
        JsonElement value = member.Value;
        switch (member.Name)
        {
            // BuildNode has dealt with both already; without this case they would be reported as
            // unknown.
            case "name" or "use":
                break;
            case "active":
                node.Active = Read<bool>(value);
                break;
            case "tag":
                node.Tag = Read<string>(value);
                break;
            case "layer":
                node.Layer = Read<int>(value);
                break;
            case "pos":
                node.Transform.LocalPosition = Read<Vector3>(value);
                break;
            case "rot":
                node.Transform.LocalRotation = ReadRotation(value);
                break;
            case "scale":
                // A single number scales evenly: 2 becomes (2, 2, 2).
                node.Transform.LocalScale = value.ValueKind == JsonValueKind.Number ? new Vector3(Read<float>(value)) : Read<Vector3>(value);
                break;
            case "components":
                // Each component gets its own Try, so a faulty one does not cost the rest of the
                // list.
                foreach (JsonElement component in Items(value))
                    Try(node, member.Name, () => AddComponent(node, component));
                break;
            case "children":
                foreach (JsonElement child in Items(value))
                    BuildNode(child, node);
                break;
            case "set":
                // Waits because the parts it changes may be children that are listed further down.
                _fields.Add(references => ChangeParts(node, value, references));
                break;
            default:
                throw new BadDataException("nodes have no such thing");
        }
    }

    private SceneObject? Use(JsonElement template, SceneObject? parent)
    {
        // Stays null if the step below fails, since Try swallows the error after reporting it. The
        // report names the parent, as the node does not exist yet.
        SceneObject? copy = null;
        Try(parent, "use", () =>
        {
            string name = Read<string>(template);
            copy = assets?.Find(name, typeof(SceneObject)) is SceneObject source
                ? TreeCopy.Make(_host, source)
                : throw new BadDataException($"there is no template '{name}'");
        });
        return copy;
    }

    private void AddComponent(SceneObject node, JsonElement json)
    {
        if (json.ValueKind != JsonValueKind.Object || !json.TryGetProperty("$type", out JsonElement name))
            throw new BadDataException("a component must say with \"$type\" what it is");

        // A question mark at the end marks a component that not every build has.
        string typeName = Read<string>(name);
        bool isOptional = typeName.EndsWith('?');
        // "Radar?" is looked up as "Radar"; if that is unknown, the component and its fields are
        // skipped without a message.
        if (!TypeNames.TryFind(typeName.TrimEnd('?'), typeof(SceneComponent), out Type? type))
        {
            if (isOptional)
                return;
            throw new BadDataException($"there is no component '{name}'");
        }

        // The component is added now and filled later, so that references from other nodes can
        // already find it.
        SceneComponent component = node.Add(type);
        _fields.Add(references =>
        {
            foreach (JsonProperty member in json.EnumerateObject())
            {
                if (member.Name != "$type")
                    Try(node, $"{type.Name}.{member.Name}", () => SetField(component, member.Name, member.Value, references));
            }
        });
    }

    /// <summary>Changes fields in a copied template: <c>{"Lid:HingeJoint.useLimits": true}</c>.</summary>
    private void ChangeParts(SceneObject node, JsonElement changes, TreeReferenceResolver references)
    {
        Try(node, "set", () =>
        {
            foreach (JsonProperty change in changes.EnumerateObject())
                Try(node, $"set \"{change.Name}\"", () =>
                {
                    // The last dot divides path and field: "Lid:HingeJoint.useLimits" gives
                    // "Lid:HingeJoint" and "useLimits". Without a colon, "Lid.useLimits" means the
                    // first component of Lid.
                    int dot = change.Name.LastIndexOf('.');
                    if (dot < 0)
                        throw new BadDataException("it must name a field, as in \"Lid:HingeJoint.useLimits\"");
                    var component = (SceneComponent)TreePath.Find(node, change.Name[..dot], typeof(SceneComponent));
                    SetField(component, change.Name[(dot + 1)..], change.Value, references);
                });
        });
    }

    private static void SetField(SceneComponent component, string name, JsonElement value, TreeReferenceResolver references)
    {
        StoredField field = component.Metadata.Fields.Find(name) ??
            throw new BadDataException($"{component.GetType().Name} stores no such field");
        ValueConverter form = ValueConverter.Of(field.Type);
        // Converters that fill in place get the current value to work on; the others start from
        // null.
        object? read = form.Read(value, form.FillsInPlace ? field.Get(component) : null, references);
        // A null that the type does not accept leaves the field as it was.
        if (read is not null || form.AcceptsNull)
            field.Set(component, read);
    }

    /// <summary>Reads a rotation: degrees about X, Y and Z, or a quaternion.</summary>
    private static Quaternion ReadRotation(JsonElement value)
    {
        if (value.ValueKind == JsonValueKind.Array && value.GetArrayLength() == 3)
            return Turn.Euler(Read<Vector3>(value));

        Quaternion rotation = Read<Quaternion>(value);
        // Normalizing a zero quaternion would divide by zero, so a squared length up to 0.000001
        // is refused. (0, 0, 0, 2) has 4 and becomes (0, 0, 0, 1).
        return rotation.LengthSquared() > 1e-6f ? Quaternion.Normalize(rotation) : throw new BadDataException("a rotation cannot be all zeros");
    }

    /// <summary>
    /// Throws before the first item is taken, so the Try around the member reports the whole list
    /// once.
    /// </summary>
    private static JsonElement.ArrayEnumerator Items(JsonElement value) =>
        value.ValueKind == JsonValueKind.Array ? value.EnumerateArray() : throw new BadDataException("a list in brackets is wanted here");

    private static T Read<T>(JsonElement value) => (T?)RecordJson.Read(value, typeof(T)) ?? throw new BadDataException("it is empty");

    /// <summary>
    /// What the step did before it failed stays done. Exceptions of other types pass through and
    /// end the build.
    /// </summary>
    private void Try(SceneObject? node, string what, Action take)
    {
        try
        {
            take();
        }
        catch (Exception e) when (e is BadDataException or ArgumentException)
        {
            Report(node, $"{what}: {e.Message}");
        }
    }

    /// <summary>
    /// Without a node, as for a problem at the root before it exists, the message names just the
    /// file.
    /// </summary>
    private void Report(SceneObject? node, string problem) =>
        report(node is null ? $"{file}: {problem}" : $"{file}: '{TreePath.Of(node)}', {problem}");
}
