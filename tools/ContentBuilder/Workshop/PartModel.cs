using System.Text.Json.Nodes;
using Vantrel.Core;

namespace Vantrel.ContentBuilder;

/// <summary>Writes models that share one painted texture, each as a bundle of its own: players load only those that they use.</summary>
public sealed class PartModel
{
    private const string TreeFile = "model.node.json";

    /// <summary>LOD thresholds: the fraction of the screen's height down to which each level is drawn.</summary>
    private static readonly float[] LevelHeights = [0.06f, 0.02f, 0.006f, 0];

    private readonly BundleBuilder _bundle;
    private readonly TextureAtlas _atlas;
    private readonly JsonObject _paint;

    /// <param name="paintBundle">Made by <see cref="PackPaint"/> from the same texture.</param>
    public PartModel(string name, TextureAtlas atlas, string paintBundle)
    {
        _bundle = new BundleBuilder(TreeFile, paintBundle);
        _atlas = atlas;
        _paint = new JsonObject { ["$ref"] = $"{paintBundle}#paint.mat.json" };
        Root = new SceneNode(name) { Layer = SceneLayers.VehicleRig };
    }

    public SceneNode Root { get; }

    public static byte[] PackPaint(TextureAtlas atlas)
    {
        var bundle = new BundleBuilder("paint.mat.json");
        new MaterialMaker(bundle).Add("paint", atlas.ToPicture, "vehiclelit");
        return bundle.ToBytes();
    }

    /// <summary>Shows a shape in all its levels of detail.</summary>
    public void Show(SceneNode node, string name, ChartMesh shape)
    {
        var levels = new JsonArray();
        for (int level = 0; level < ChartMesh.LevelCount; level++)
        {
            if (MeshMaker.Make(name, shape, level, _atlas.UvOf, Matrix4x4.Identity) is not { } mesh)
                break;

            SceneNode holder = level == 0 ? node : node.Add($"Lod{level}", layer: SceneLayers.VehicleRig);
            holder.With("MeshRenderer", new JsonObject { ["mesh"] = _bundle.Add($"{name}{level}.glb", mesh), ["materials"] = new JsonArray(_paint.DeepClone()) });
            levels.Add(new JsonObject { ["height"] = LevelHeights[level], ["renderers"] = new JsonArray(holder.Reference) });
        }

        // The last level stays, however small the model gets.
        levels[^1]!["height"] = 0;
        node.With(nameof(LodGroup), new JsonObject { ["levels"] = levels });
    }

    /// <summary>Adds an invisible plate or module that shells hit.</summary>
    public SceneNode AddHidden(SceneNode parent, string name, int layer, Mesh mesh)
    {
        JsonObject reference = _bundle.Add($"hidden/{name}{parent.Count(name)}.glb", mesh);
        return parent.Add(name, layer: layer)
            .With("MeshCollider", new JsonObject { ["mesh"] = reference })
            .With("MeshRenderer", new JsonObject { ["mesh"] = reference.DeepClone() });
    }

    /// <summary>Adds a collider against the world.</summary>
    public void AddCollider(SceneNode node, ConvexBody body)
    {
        Mesh mesh = MeshMaker.Make($"{node.Name}Collider", body.Faces(), Matrix4x4.Identity);
        node.With("MeshCollider", new JsonObject { ["mesh"] = _bundle.Add($"{mesh.Name}.glb", mesh), ["convex"] = true });
    }

    public byte[] ToBytes()
    {
        _bundle.Add(TreeFile, Root.ToJson());
        return _bundle.ToBytes();
    }
}
