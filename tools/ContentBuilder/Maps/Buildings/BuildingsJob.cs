using System.Text.Json.Nodes;
using Vantrel.Core;

namespace Vantrel.ContentBuilder;

/// <summary>
/// Makes the files of <see cref="Blueprints"/> that all maps share: models, ruins, debris and clips of collapsing; also the brush for craters.
/// </summary>
public sealed class BuildingsJob : ContentJob
{
    public const string Bundle = "buildings", Falls = "falls.glb", FallController = "falls.json";

    private const int BrushCells = 32;

    public override string Name => $"maps/{Bundle}";
    public override int Version => 10;
    public override float TypicalSeconds => 4;

    /// <summary>A reference from another bundle to a file of this one.</summary>
    public static JsonObject Use(string path) => new() { ["$ref"] = $"{Bundle}#{path}" };

    public static string ModelOf(Blueprint kind) => $"{kind.Name}/model.glb";
    public static string RuinOf(Blueprint kind) => $"{kind.Name}/ruin.glb";
    public static string SolidOf(Blueprint kind, int part) => $"{kind.Name}/solid{part}.glb";
    public static string PiecesOf(Blueprint kind) => $"{kind.Name}/pieces.json";

    /// <summary>The fields of a renderer.</summary>
    public static JsonObject Shown(JsonObject mesh, IEnumerable<BuildingMaterial> stuffs) => new()
    {
        ["mesh"] = mesh,
        ["materials"] = new JsonArray([.. stuffs.Select(material => Use(MaterialOf(material)))])
    };

    public override void Build(JobOutput output)
    {
        var bundle = new BundleBuilder(FallController);
        Parallel.ForEach(Enum.GetValues<BuildingMaterial>(), material => bundle.Add(MaterialOf(material), BuildingTextures.Material(material, bundle)));
        bundle.Add(Falls, GlbWriter.Write(Wreckage.Falls()));
        bundle.Add(FallController, Wreckage.Controller(Falls));
        foreach (Blueprint kind in Blueprints.All)
        {
            if (kind.Model is { } model)
                bundle.Add(ModelOf(kind), model.Build(kind.Name));
            foreach ((int part, ConvexBody solid) in kind.Solids.Index())
                bundle.Add(SolidOf(kind, part), MeshMaker.Make("collider", solid.Faces(), Matrix4x4.Identity));
            if (kind.Fall == BuildingDestroyType.ByModelReplace)
                bundle.Add(RuinOf(kind), Wreckage.Ruin(kind).Build($"ruin of {kind.Name}"));
            if (kind.Fall == BuildingDestroyType.ByPhysics)
                AddPieces(kind, bundle, output);
        }

        output.Write($"BuiltInRes/maps/{Bundle}", bundle.ToBytes());
        output.Write($"BuiltInRes/core/{TerrainManager.BrushName}", Brush());
    }

    private static string MaterialOf(BuildingMaterial material) => $"stuff/{material}.mat.json";

    /// <summary>Packs the debris into a bundle of its own, which is loaded when it is first needed.</summary>
    private static void AddPieces(Blueprint kind, BundleBuilder shared, JobOutput output)
    {
        const string tree = "pieces.node.json";
        var data = new BuildingCollapseData { itemGUID = kind.Name.ToLowerInvariant() };
        shared.Add(PiecesOf(kind), RecordJson.WriteBytes(data));

        var bundle = new BundleBuilder(tree, Bundle);
        SceneNode root = new SceneNode($"pieces of {kind.Name}").With(nameof(Debris), []);
        foreach ((int i, (Finish finish, Vector3 position, Vector3 turn, Vector3 size)) in Wreckage.Pieces(kind).Index())
        {
            root.Add(new SceneNode($"{i}") { Position = position, Turn = turn })
                .With("MeshRenderer", Shown(bundle.Add($"piece{i}.glb", new StructureMeshBuilder().Box(finish, Vector3.Zero, size).Build("piece")), [finish.Material]));
        }

        bundle.Add(tree, root.ToJson());
        output.Write($"BuiltInRes/maps/{data.ABLoadUrl}", bundle.ToBytes());
    }

    /// <summary>The brush for craters: a round hollow with a soft rim.</summary>
    private static byte[] Brush()
    {
        const string path = "softbrush.heights";
        var bundle = new BundleBuilder(path);
        bundle.Add(path, HeightFieldFile.Write(new ScalarGrid(2, BrushCells, position => Noise.SmoothStep(1, 0.1f, position.Length())).Grid));
        return bundle.ToBytes();
    }
}
