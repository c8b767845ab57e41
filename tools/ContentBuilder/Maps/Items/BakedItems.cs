using System.Text.Json.Nodes;
using Vantrel.Core;
using Vantrel.Core.Data;

namespace Vantrel.ContentBuilder;

/// <summary>Map items with a surface of their own, as vehicles have it.</summary>
public static class BakedItems
{
    private const int WreckTexels = 1024;

    /// <summary>Burnt paint: rust where the fire was hot, soot elsewhere.</summary>
    private static readonly PaintFile Burnt = new(new Vector3(0.085f, 0.046f, 0.03f), [new(0.026f, 0.023f, 0.021f)], Dust: 0.35f, Wear: 0.1f);

    /// <summary>LOD levels, each with the fraction of the screen's height down to which it is drawn.</summary>
    private static readonly (int Level, float Height)[] Levels = [(1, 0.3f), (2, 0.06f), (3, 0)];

    /// <summary>Three arches of stone over a river that the player digs. The deck lies at the height of its banks.</summary>
    public static DIYMapPropData Bridge(JobOutput output)
    {
        // The deck is raised a little, or level ground would show through it.
        const float raised = 0.08f;
        var bridge = new Bridge(new Vector3(0, raised, 0), Facing: 0, Length: 36, Slope: 0, Spans: 3);
        BundleBuilder bundle = MapItemsJob.NewBundle();
        var root = new SceneNode("Bridge") { Layer = SceneLayers.BuildingLayer };
        root.Add(bridge.Pack("Structure", "bridge", bundle));

        var whole = new ChartMesh();
        ChartMesh span = bridge.Span(new Shapes());
        foreach (int i in new[] { -1, 0, 1 })
            whole.Add(span, Matrices.At(0, 0, i * bridge.Length / bridge.Spans));
        DIYMapPropData item = MapItemsJob.Described(new DIYMapPropData { isStaticBatching = true }, "Bridge", "street", Room(whole),
            PartPicture.Draw("Bridge", Above(whole, -5.5f), HouseShapes.Paint));
        MapItemsJob.WriteModel(output, item, root, bundle);
        return item;
    }

    /// <summary>A tank that has burnt out, its turret lifted off the ring.</summary>
    public static DIYMapPropData Wreck(JobOutput output, string vehicleFile)
    {
        Tank tank = TankBuilder.Build(SourceFile.Read<VehicleFile>(vehicleFile));
        Matrix4x4 thrown = Matrices.At(-tank.Main.Ring) * Matrices.TurnY(38) * Matrices.TurnZ(-9) * Matrices.TurnX(5)
            * Matrices.At(tank.Main.Ring + new Vector3(0.45f, 0.1f, -0.35f));
        Matrix4x4 sunk = Matrices.TurnZ(2.5f) * Matrices.At(0, -0.12f, 0);
        (ChartMesh lower, ChartMesh upper) = tank.ShadeGroups();
        ChartMesh wreck = lower.Transformed(sunk);
        wreck.Add(upper, thrown * sunk);

        BundleBuilder bundle = MapItemsJob.NewBundle();
        TextureAtlas atlas = TextureAtlas.Bake(WreckTexels, new PaintShop(Burnt), wreck);
        JsonObject material = new MaterialMaker(bundle).Add("burnt", atlas.ToPicture);
        var root = new SceneNode("Wreck") { Layer = SceneLayers.BuildingLayer };
        SceneNode hull = root.Add("Structure", layer: SceneLayers.BuildingLayer).With(nameof(Building), new JsonObject { ["DestroyType"] = (int)BuildingDestroyType.Static });
        var levels = new JsonArray();
        foreach ((int level, float height) in Levels)
        {
            SceneNode form = hull.Add($"Lod{level}", layer: SceneLayers.BuildingLayer)
                .With("MeshRenderer", MapModel.Shown(bundle.Add($"wreck{level}.glb", MeshMaker.Make("wreck", wreck, level, atlas.UvOf, Matrix4x4.Identity)!), material));
            levels.Add(new JsonObject { ["height"] = height, ["renderers"] = new JsonArray(form.Reference) });
        }

        hull.With(nameof(LodGroup), new JsonObject { ["levels"] = levels });
        foreach ((int i, ConvexBody solid) in tank.Hull.Bodies.Select(body => body.Moved(sunk)).Concat(tank.Main.Turret.Bodies.Select(body => body.Moved(thrown * sunk))).Index())
            hull.With("MeshCollider", new JsonObject { ["mesh"] = bundle.Add($"solid{i}.glb", MeshMaker.Make("collider", solid.Faces(), Matrix4x4.Identity)), ["convex"] = true });

        DIYMapPropData item = MapItemsJob.Described(new DIYMapPropData { isStaticBatching = true }, "Wreck", "defences", Room(wreck), PartPicture.Draw("Wreck", wreck, Burnt));
        MapItemsJob.WriteModel(output, item, root, bundle);
        return item;
    }

    private static Bounds Room(ChartMesh shape) => Bounds.Of([.. shape.Vertices.Select(static vertex => vertex.Position)]);

    /// <summary>Cuts off what lies deep in the ground, for pictures.</summary>
    public static ChartMesh Above(ChartMesh shape, float height)
    {
        ChartMesh rest = shape.Transformed(Matrix4x4.Identity);
        for (int i = 0; i < rest.Vertices.Count; i++)
            rest.Vertices[i] = rest.Vertices[i] with { Position = rest.Vertices[i].Position with { Y = Max(rest.Vertices[i].Position.Y, height) } };
        return rest;
    }
}
