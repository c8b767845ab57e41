using System.Text.Json.Nodes;
using Vantrel.Core;

namespace Vantrel.ContentBuilder;

/// <summary>
/// Tells the game which part of a vehicle's model is what. Parts are found by their names, which are those of the fields; a
/// missing one is a fault of this builder, not of the vehicle's file.
/// </summary>
public sealed class ModelReferences
{
    public const string MachineGunPoint = "MachineGunFFPoint";

    /// <summary>Every vehicle has these.</summary>
    private static readonly string[] Parts =
    [
        "VehicleDynamics", "LeftTrack", "RightTrack", "TrackLink", "BotPoint", "CenterOfGravity", "MainCameraFollowTarget", "MainCameraGunner",
        "TurretSceneNode", "GunSceneNode", "GunDymSceneNode", "FFPoint", "EffectStart", "FireForceFeedbackPoint", "EngineSmoke", "EngineSound"
    ];

    /// <summary>Nodes whose children are listed, in their order.</summary>
    private static readonly string[] Groups = ["RightWheels", "LeftWheels", "RightUpperWheels", "LeftUpperWheels", "engineSmokePoints", "botPoints"];

    private readonly List<(SceneNode Node, string Path)> _nodes = [];

    private ModelReferences(SceneNode root) => Walk(root, "");

    /// <param name="levels">Of detail: down to which size in the picture each is shown, and by which nodes.</param>
    public static SceneNode AddTo(SceneNode root, IEnumerable<(float Height, List<SceneNode> Nodes)> levels)
    {
        var references = new ModelReferences(root);
        JsonNode[] forms = [.. levels.Select(level => new JsonObject
        {
            ["height"] = level.Height,
            ["renderers"] = references.List(entry => level.Nodes.Contains(entry.Node))
        })];
        root.With(nameof(LodGroup), new JsonObject { ["levels"] = new JsonArray(forms) });
        return root.With(nameof(VehicleComponentsReferenceManager), references.Fields());
    }

    private JsonObject Fields()
    {
        var fields = new JsonObject
        {
            ["VehiclePhysic"] = "@:RigidBody",
            ["mainTFAttachedRigdody"] = "@:RigidBody",
            ["mainBody"] = PathOf("MainBody")
        };
        foreach (string part in Parts)
            fields[part] = PathOf(part);
        foreach (string group in Groups)
        {
            if (_nodes.Find(entry => entry.Node.Name == group).Node is { } parent)
                fields[group] = List(entry => parent.Children.Contains(entry.Node));
        }

        if (_nodes.Find(entry => entry.Node.Name == MachineGunPoint) is { Node: not null } muzzle)
        {
            var point = new JsonObject { ["ffPoint"] = muzzle.Path, ["fireEffectPoint"] = muzzle.Path };
            fields["simpleFireSystemTransforms"] = new JsonArray(new JsonObject { ["simpleFirePointTransforms"] = new JsonArray(point) });
        }

        fields["HitBoxs"] = List(static entry => entry.Node.Component("HitBox") is not null);
        fields["InternalModules"] = List(static entry => entry.Node.Component("InternalModule") is not null);

        // Plates and modules have renderers, too, but nobody sees them. Nor is anything of the link that others are copies of.
        fields["renderers"] = List(static entry =>
            entry.Node.Component("MeshRenderer")?["materials"] is not null && !entry.Path.Contains("/TrackLink/"));
        return fields;
    }

    private string PathOf(string name) => _nodes.Find(entry => entry.Node.Name == name) is { Node: not null } found
        ? found.Path
        : throw new InvalidOperationException($"The model has no '{name}', which the game needs.");

    private JsonArray List(Func<(SceneNode Node, string Path), bool> isWanted) =>
        new([.. _nodes.Where(isWanted).Select(static entry => (JsonNode)entry.Path)]);

    private void Walk(SceneNode node, string path)
    {
        _nodes.Add((node, "@" + path));
        var namesakes = new Dictionary<string, int>();
        foreach (SceneNode child in node.Children)
        {
            int number = namesakes[child.Name] = namesakes.GetValueOrDefault(child.Name, -1) + 1;
            string step = number > 0 ? $"{child.Name}[{number}]" : child.Name;
            Walk(child, path.Length > 0 ? $"{path}/{step}" : step);
        }
    }
}
