using System.Text.Json.Nodes;
using Vantrel.Core;

namespace Vantrel.ContentBuilder;

/// <summary>Puts structures into a scene, each with the parts that <see cref="Building"/> looks for.</summary>
/// <param name="path">Leads from the scene's root to the parent.</param>
/// <param name="ground">Not needed for structures that know their height.</param>
public sealed class StructureNodes(SceneNode parent, string path, GroundMaps? ground = null)
{
    /// <summary>
    /// Distance in metres by which a trigger extends past the walls, so that the walls are gone before the fastest hull reaches them.
    /// </summary>
    private const float TriggerReach = 1.3f;

    private readonly Dictionary<Blueprint, BuildingMaterial[]> _ruinStuffs = [];

    /// <returns>A reference to the structure, for other nodes of the scene.</returns>
    public JsonObject Add(Structure structure)
    {
        Blueprint kind = structure.Kind;
        string name = $"{kind.Name} {parent.Children.Count}", own = $"{path}/{name}";
        SceneNode node = parent.Add(new SceneNode(name) { Position = structure.Foot(ground), Turn = new Vector3(0, structure.Facing, 0), Layer = SceneLayers.BuildingLayer });
        var building = new JsonObject { ["SerializedID"] = parent.Children.Count, ["DestroyType"] = (int)kind.Fall, ["Health"] = kind.Health };
        if (kind.Fall == BuildingDestroyType.Static)
        {
            AddModel(node, kind);
        }
        else
        {
            SceneNode parts = node.Add("Parts");
            AddModel(parts.Add("MainModel", layer: SceneLayers.BuildingLayer), kind);
            AddFall(parts, $"{own}/Parts", kind, building);
        }

        node.With(nameof(Building), building);
        return Reference(own);
    }

    /// <summary>Adds the model of a tree that a vehicle has knocked over, for <see cref="FallingTrees"/>.</summary>
    public JsonObject AddFallingTree()
    {
        const string name = "falling tree";
        SceneNode node = parent.Add(new SceneNode(name) { IsActive = false }), parts = node.Add("Parts").With(nameof(Animator), Falls());
        parts.Add("MainModel").Add("Crown").With("MeshRenderer", []);
        node.With(nameof(Building), new JsonObject { ["DestroyType"] = (int)BuildingDestroyType.ByCollapseAnimator, ["CollapseAnimation"] = Reference($"{path}/{name}/Parts") });
        return Reference($"{path}/{name}");
    }

    private static JsonObject Reference(string path) => new() { ["$ref"] = $"@{path}" };

    private static JsonObject Falls() => new() { ["Controller"] = BuildingsJob.Use(BuildingsJob.FallController) };

    private static JsonObject Box(Vector3 centre, Vector3 size, bool isTrigger = false) =>
        new() { ["center"] = SceneNode.Vector(centre), ["size"] = SceneNode.Vector(size), ["isTrigger"] = isTrigger };

    private static void AddModel(SceneNode node, Blueprint kind)
    {
        node.With("MeshRenderer", kind.Model is { } model
            ? BuildingsJob.Shown(BuildingsJob.Use(BuildingsJob.ModelOf(kind)), model.Materials)
            : MapModel.Shown(CountrysideJob.Use(CountrysideJob.PathOf(Enum.Parse<HouseStyle>(kind.Name))), CountrysideJob.Use(CountrysideJob.Houses)));
        for (int part = 0; part < kind.Solids.Length; part++)
            node.With("MeshCollider", new JsonObject { ["mesh"] = BuildingsJob.Use(BuildingsJob.SolidOf(kind, part)), ["convex"] = true });
    }

    private void AddFall(SceneNode parts, string partsPath, Blueprint kind, JsonObject building)
    {
        if (kind.Fall is BuildingDestroyType.ByModelReplace or BuildingDestroyType.ByPhysics)
            building["DestroyEffectType"] = (int)BuildingDestroyEffectType.BuildingDestroy;

        switch (kind.Fall)
        {
            case BuildingDestroyType.ByModelReplace:
                // These buildings get no trigger, since vehicles do not push them over.
                if (!_ruinStuffs.TryGetValue(kind, out BuildingMaterial[]? stuffs))
                    _ruinStuffs.Add(kind, stuffs = [.. Wreckage.Ruin(kind).Materials]);
                Bounds cover = Bounds.Of([.. Wreckage.RuinSolid(kind).Corners()]);
                parts.Add(new SceneNode("DestroyedModel") { Layer = SceneLayers.BuildingLayer, IsActive = false })
                    .With("MeshRenderer", BuildingsJob.Shown(BuildingsJob.Use(BuildingsJob.RuinOf(kind)), stuffs)).With("BoxCollider", Box(cover.Center, cover.Size));
                return;
            case BuildingDestroyType.ByPhysics:
                building["collapseData"] = BuildingsJob.Use(BuildingsJob.PiecesOf(kind));
                break;
            case BuildingDestroyType.ByCollapseAnimator:
                parts.With(nameof(Animator), Falls());
                building["CollapseAnimation"] = Reference(partsPath);
                break;
            default:
                parts.With(nameof(AnimationPlayer), new JsonObject { ["Clips"] = new JsonArray(BuildingsJob.Use($"{BuildingsJob.Falls}/FastCollapse")) });
                building["CollapseAnimationClip"] = Reference(partsPath);
                break;
        }

        float reach = kind.Solids.Length > 0 ? 2 * TriggerReach : 0.3f;
        parts.Add("CollisionTrigger", layer: SceneLayers.CollapseTriggerLayer)
            .With("BoxCollider", Box(new Vector3(0, 1, 0), new Vector3(kind.Size.X + reach, 3, kind.Size.Z + reach), isTrigger: true)).With(nameof(TriggerProxy), []);
        building["triggerProxies"] = new JsonArray(Reference($"{partsPath}/CollisionTrigger"));
    }
}
