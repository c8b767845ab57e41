using System.Text.Json.Nodes;
using Vantrel.Core;

namespace Vantrel.ContentBuilder;

/// <summary>Lists the nodes of a vehicle's model for the game. Single parts are found by their names.</summary>
public static class ModelReferences
{
    public const string MachineGunPoint = "MachineGunFFPoint";

    /// <summary>Name of the node at which a vehicle's own charge explodes.</summary>
    public const string LoadPoint = "SelfExplosionPoint";

    /// <summary>Nodes that every vehicle has. A missing one is a fault of this builder, not of the vehicle's file.</summary>
    private static readonly string[] Parts =
    [
        "VehicleDynamics", "BotPoint", "CenterOfGravity", "MainCameraFollowTarget", "MainCameraGunner",
        "TurretSceneNode", "GunSceneNode", "GunDymSceneNode", "FFPoint", "EffectStart", "FireForceFeedbackPoint", "EngineSmoke", "EngineSound"
    ];

    private static readonly string[] TrackParts = ["LeftTrack", "RightTrack", "TrackLink"];

    /// <summary>Nodes whose children are listed, in their order.</summary>
    private static readonly string[] Groups = ["RightWheels", "LeftWheels", "RightUpperWheels", "LeftUpperWheels", "engineSmokePoints"];

    /// <summary>The name of a tyre's node.</summary>
    public static string Tyre(int side, int axle) => $"{(side < 0 ? "Left" : "Right")}Tyre{axle}";

    /// <param name="levels">LOD levels: the size on the screen down to which each is shown, and its nodes.</param>
    /// <param name="fields">Fields that are filled in already.</param>
    public static SceneNode AddTo(SceneNode root, IEnumerable<(float Height, List<SceneNode> Nodes)> levels, JsonObject fields)
    {
        List<SceneNode> nodes = [.. root.Tree];
        JsonNode[] forms = [.. levels.Select(level => new JsonObject { ["height"] = level.Height, ["renderers"] = List(nodes.Where(level.Nodes.Contains)) })];
        root.With(nameof(LodGroup), new JsonObject { ["levels"] = new JsonArray(forms) });

        fields["VehiclePhysic"] = "@:RigidBody";
        fields["mainTFAttachedRigdody"] = "@:RigidBody";
        fields["mainBody"] = Needed("MainBody");
        foreach (string part in Parts)
            fields[part] = Needed(part);
        foreach (SceneNode part in TrackParts.Select(Find).OfType<SceneNode>())
            fields[part.Name] = part.Reference;
        foreach (SceneNode group in Groups.Select(Find).OfType<SceneNode>())
            fields[group.Name] = List(group.Children);

        fields["HitBoxs"] = List(nodes.Where(static node => node.Component("HitBox") is not null));
        fields["InternalModules"] = List(nodes.Where(static node => node.Component("InternalModule") is not null));

        // Only renderers that are visible: neither those of plates and modules, nor those of the track link that the game copies.
        fields["renderers"] = List(nodes.Where(static node => node.Component("MeshRenderer")?["materials"] is not null && !node.Path.Contains("/TrackLink/")));
        return root.With(nameof(VehicleComponentsReferenceManager), fields);

        SceneNode? Find(string name) => nodes.Find(node => node.Name == name);
        string Needed(string name) => Find(name)?.Reference ?? throw new InvalidOperationException($"The model has no '{name}', which the game needs.");
    }

    public static JsonArray List(IEnumerable<SceneNode> nodes) => new([.. nodes.Select(static node => (JsonNode)node.Reference)]);
}
