using System.Text.Json.Nodes;
using Vantrel.Core;

namespace Vantrel.ContentBuilder;

/// <summary>
/// Makes a small map file "*.rfl": a scene with ground, a wall and two starts, without layers or ways. It lies
/// beside the packages, for the tests and as a pattern.
/// </summary>
public sealed class LooseMapJob : ContentJob
{
    private const string TreeFile = "scene.node.json";

    public override string Name => "samples/yard";
    public override int Version => 1;
    public override IReadOnlyList<string> Inputs => [];
    public override float TypicalSeconds => 0.1f;

    public override void Build(JobOutput output)
    {
        var bundle = new BundleBuilder(TreeFile);
        JsonObject material = bundle.Add("gravel.mat.json", new JsonObject
        {
            ["shader"] = "lit",
            ["values"] = new JsonObject { ["_BaseColor"] = new JsonArray(0.45f, 0.42f, 0.36f, 1) }
        });
        var root = new SceneNode("yard");
        AddBlock("Ground", new Vector3(0, -1, 0), new Vector3(300, 2, 300));
        AddBlock("Wall", new Vector3(0, 3, 0), new Vector3(60, 6, 4));
        root.Add(new SceneNode("Start A") { Position = new Vector3(0, 0, -100), Tag = SceneTags.TeamAStartPoint });
        root.Add(new SceneNode("Start B") { Position = new Vector3(0, 0, 100), Turn = new Vector3(0, 180, 0), Tag = SceneTags.TeamBStartPoint });
        bundle.Add(TreeFile, root.ToJson());
        output.Write("samples/yard.rfl", bundle.ToBytes());

        void AddBlock(string name, Vector3 middle, Vector3 size) => root.Add(name, middle)
            .With(nameof(BoxCollider), new JsonObject { ["size"] = SceneNode.Vector(size) })
            .With(nameof(MeshRenderer), MapModel.Shown(bundle.Add($"{name}.glb", MeshMaker.Make(name, ConvexBody.Box(Vector3.Zero, size).Faces(), Matrix4x4.Identity)), material));
    }
}
