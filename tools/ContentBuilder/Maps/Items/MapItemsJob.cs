using System.Text.Json.Nodes;
using Vantrel.Core;
using Vantrel.Core.Data;

namespace Vantrel.ContentBuilder;

/// <summary>Makes items that players can put on their maps, and the catalogue of these items.</summary>
/// <param name="wreck">The vehicle that a wreck is made of.</param>
public sealed class MapItemsJob(string wreck) : ContentJob
{
    private const string TreeFile = "model.node.json";

    private static readonly string[] Works = ["Warehouse", "Hangar", "Tower", "WaterTower", "Lighthouse", "Crane", "Quay", "Crates", "Rails", "Wagon", "TankWagon"];
    private static readonly string[] Street = ["Road", "RoadBend", "Crossroads", "Track", "Paving", "Fence", "Gate", "Wall", "Pole", "Fountain"];
    private static readonly string[] Defences = ["Bunker", "Sandbags", "TankTrap"];

    public override string Name => "maps/items";
    public override int Version => 10;
    public override IReadOnlyList<string> Inputs => [wreck];
    public override float TypicalSeconds => 25;

    /// <summary>The GUID by which designs refer to an item. It must never change.</summary>
    public static string GuidOf(string name) => Guid.Parse(HashUtil.GetHash($"map item {name}")).ToString();

    public override void Build(JobOutput output)
    {
        var items = new List<DIYMapBaseData>();
        string[] houses = [.. Enum.GetNames<HouseStyle>(), "Shed", "Windmill", "Church", "Ruin", .. Blueprints.TownHouses.Take(6).Select(static house => house.Name)];
        AddStructures(houses, "houses");
        AddStructures(Works, "works");
        AddStructures(Street, "street");
        items.Add(Lamp(output));
        items.Add(BakedItems.Bridge(output));
        AddStructures(Defences, "defences");
        items.Add(BakedItems.Wreck(output, wreck));
        AddStructures([.. Blueprints.Boulders.Select(static rock => rock.Name), "Crag", "Haystack", "Ploughed", "Stubble", "Grain"], "land");
        items.AddRange(PlantItems.Write(output));
        foreach ((string name, float mass, StructureMeshBuilder model, ConvexBody body) in DynamicProps.All)
            items.Add(Loose(output, name, mass, model, body));
        items.AddRange(MapGrounds.Write(output));
        items.AddRange(MapSkies.Write(output));
        items.AddRange(MapSigns.Write(output));

        const string main = "map-items.json";
        var bundle = new BundleBuilder(main);
        bundle.Add(main, (JsonObject)RecordBundle.Embed<RecordAsset>(new DIYMapDataBuildAssemble { buildGuid = "tarnhold.map-items", buildMap = [.. items] }, bundle));
        output.Write("BuiltInRes/maps/map-items.diymapassemble", bundle.ToBytes());

        void AddStructures(string[] names, string category) => items.AddRange(names.Select(name => Structure(output, Blueprints.Named(name), category)));
    }

    /// <summary>Sets an item's name, GUID, texts, category, icon and size.</summary>
    internal static T Described<T>(T item, string name, string category, Bounds room, Texture? icon) where T : DIYMapBaseData
    {
        (item.Name, item.itemGUID, item.icon) = ($"map-item-{name}", GuidOf(name), icon);
        (item.displayName, item.description, item.tag) = (TextKey.Of($"map_item_{name}"), TextKey.Of($"map_about_{category}"), TextKey.Of($"map_category_{category}"));
        (item.worldBoundsCenter, item.worldBoundsSize) = (room.Center, room.Size);
        item.renderType = MapData.RenderPiplineType.RPN;
        return item;
    }

    /// <summary>Packs a model, with the lists of its renderers and colliders.</summary>
    internal static void WriteModel(JobOutput output, DIYMapBaseData item, SceneNode root, BundleBuilder bundle,
        string reference = nameof(DIYMapBaseReference), JsonObject? fields = null)
    {
        fields ??= [];
        fields["renderers"] = All("MeshRenderer");
        fields["colliders"] = All("MeshCollider", "BoxCollider");
        fields["lods"] = All(nameof(LodGroup));
        root.With(reference, fields);
        bundle.Add(TreeFile, root.ToJson());
        output.Write($"BuiltInRes/maps/{item.ABLoadUri}", bundle.ToBytes());

        // Ruins, which are inactive, and triggers are left out: they come into play later, by themselves.
        JsonArray All(params string[] types) =>
            new([.. root.Tree.Where(node => node.IsActive && types.Any(type => node.Component(type) is { } part && (bool?)part["isTrigger"] != true))
                .Select(static node => (JsonNode)node.Reference)]);
    }

    internal static BundleBuilder NewBundle() => new(TreeFile, CountrysideJob.Bundle, BuildingsJob.Bundle);

    private static DIYMapPropData Structure(JobOutput output, Blueprint kind, string category)
    {
        Bounds room = Bounds.Of([.. kind.Model?.Build(kind.Name).Positions ?? kind.Solids.SelectMany(static body => body.Corners())]);
        PngTexture icon = kind.Model is { } model ? ItemPicture.Draw(kind.Name, model)
            : PartPicture.Draw(kind.Name, BakedItems.Above(new HouseShapes(new Shapes()).Build(Enum.Parse<HouseStyle>(kind.Name)), -0.3f), HouseShapes.Paint);
        DIYMapPropData item = Described(new DIYMapPropData { isStaticBatching = kind.Fall == BuildingDestroyType.Static }, kind.Name, category, room, icon);
        WriteModel(output, item, Standing(kind), NewBundle());
        return item;
    }

    /// <summary>Makes the street lamp, which is so thin that the editor also marks it with a sign.</summary>
    private static DIYMapComponentHolderData Lamp(JobOutput output)
    {
        Blueprint kind = Blueprints.Lamp;
        PngTexture icon = ItemPicture.Draw(kind.Name, kind.Model!);
        var item = new DIYMapComponentHolderData { holderType = eMapComponentHolderType.IconProp, holderIcon = MapSigns.Lamp };
        WriteModel(output, Described(item, kind.Name, "street", Bounds.Of(kind.Model!.Build(kind.Name).Positions), icon), Standing(kind), NewBundle());
        return item;
    }

    private static SceneNode Standing(Blueprint kind)
    {
        SceneNode root = Root(kind.Name);
        new StructureNodes(root.Add("Structure", layer: SceneLayers.BuildingLayer), "Structure").Add(new Structure(kind, Vector2.Zero, 0, Height: 0));
        return root;
    }

    /// <summary>An item that vehicles can push about.</summary>
    private static DIYMapPropData Loose(JobOutput output, string name, float mass, StructureMeshBuilder model, ConvexBody body)
    {
        Mesh mesh = model.Build(name);
        DIYMapPropData item = Described(new DIYMapPropData(), name, "loose", Bounds.Of([.. mesh.Positions]), ItemPicture.Draw(name, model));
        BundleBuilder bundle = NewBundle();
        SceneNode root = Root(name).With("MeshRenderer", BuildingsJob.Shown(bundle.Add("model.glb", mesh), model.Materials))
            .With("MeshCollider", new JsonObject { ["mesh"] = bundle.Add("solid.glb", MeshMaker.Make("collider", body.Faces(), Matrix4x4.Identity)), ["convex"] = true })
            .With("RigidBody", new JsonObject { ["mass"] = mass });
        WriteModel(output, item, root, bundle);
        return item;
    }

    private static SceneNode Root(string name) => new(name) { Layer = SceneLayers.BuildingLayer };
}
