using System.Text.Json.Nodes;
using Vantrel.Core;
using Vantrel.Core.Data;

namespace Vantrel.ContentBuilder;

/// <summary>Makes everything that players can put on their maps, and the catalogue of it.</summary>
public sealed class MapItemsJob : ContentJob
{
    private const string TreeFile = "model.node.json";

    private static readonly string[] Works = ["Warehouse", "Hangar", "Tower", "WaterTower", "Lighthouse", "Crane", "Quay", "Crates", "Rails", "Wagon", "TankWagon"];
    private static readonly string[] Street = ["Road", "Fence", "Gate", "Wall", "Pole", "Lamp", "Fountain"];
    private static readonly string[] Defences = ["Bunker", "Sandbags", "TankTrap"];

    private static readonly (Plant Kind, float Height)[] Plants =
    [
        (Plant.Fir, 14), (Plant.OldFir, 20), (Plant.Oak, 13), (Plant.Lime, 15), (Plant.Ash, 14), (Plant.Birch, 12), (Plant.Poplar, 19), (Plant.Willow, 9), (Plant.Apple, 5),
        (Plant.Bush, 2.2f), (Plant.Hawthorn, 2.5f), (Plant.Reed, 1.8f), (Plant.Weeds, 0.8f), (Plant.FirGrove, 22), (Plant.OakGrove, 20)
    ];

    public override string Name => "maps/items";
    public override int Version => 1;
    public override float UsualSeconds => 12;

    /// <summary>Designs name an item by this: it never changes.</summary>
    public static string GuidOf(string name) => Guid.Parse(HashUtil.GetHash($"map item {name}")).ToString();

    public override void Build(JobOutput output)
    {
        var items = new List<DIYMapBaseData>();
        string[] houses = [.. Enum.GetNames<HouseStyle>(), "Shed", "Windmill", "Church", .. Blueprints.TownHouses.Take(6).Select(static house => house.Name)];
        AddStructures(houses, "houses");
        AddStructures(Works, "works");
        AddStructures(Street, "street");
        AddStructures(Defences, "defences");
        AddStructures([.. Blueprints.Boulders.Select(static rock => rock.Name), "Haystack"], "land");
        AddPlants();
        foreach ((string name, float mass, Mason model, ConvexBody body) in LooseThings.All)
            items.Add(Loose(output, name, mass, model, body));
        items.AddRange(MapGrounds.Write(output));
        items.AddRange(MapSigns.Write(output));

        const string main = "map-items.json";
        var bundle = new BundleContent(main);
        bundle.Add(main, (JsonObject)RecordBundle.Embed<RecordAsset>(new DIYMapDataBuildAssemble { buildGuid = "tarnhold.map-items", buildMap = [.. items] }, bundle));
        output.Write("BuiltInRes/maps/map-items.diymapassemble", bundle.ToBytes());

        void AddStructures(string[] names, string category) => items.AddRange(names.Select(name => Structure(output, Blueprints.Named(name), category)));

        void AddPlants()
        {
            var cards = new PlantCards(new FoliagePicture());
            foreach ((Plant kind, float height) in Plants)
            {
                PlantShape shape = PlantShapes.Grow(kind, isFine: true);
                cards.Add(kind, shape);
                items.Add(Tree(output, kind, height, Bounds.Of([.. shape.Corners.Select(corner => corner.Position * height)]), ItemPicture.Draw(kind, cards)));
            }
        }
    }

    /// <summary>Fills in what lists show of an item.</summary>
    internal static T Described<T>(T item, string name, string category, Bounds room, Texture? icon) where T : DIYMapBaseData
    {
        (item.Name, item.itemGUID, item.icon) = ($"map-item-{name}", GuidOf(name), icon);
        (item.displayName, item.description, item.tag) = (ChassisJob.Text($"map_item_{name}"), ChassisJob.Text($"map_about_{category}"), ChassisJob.Text($"map_category_{category}"));
        (item.worldBoundsCenter, item.worldBoundsSize) = (room.Center, room.Size);
        item.renderType = MapData.RenderPiplineType.RPN;
        return item;
    }

    /// <summary>Packs a model, with the list of what is to be seen and touched in it.</summary>
    internal static void WriteModel(JobOutput output, DIYMapBaseData item, SceneNode root, BundleContent bundle, string reference = nameof(DIYMapBaseReference), JsonObject? fields = null)
    {
        fields ??= [];
        fields["renderers"] = All("MeshRenderer");
        fields["colliders"] = All("MeshCollider", "BoxCollider");
        fields["lods"] = All(nameof(LodGroup));
        root.With(reference, fields);
        bundle.Add(TreeFile, root.ToJson());
        output.Write($"BuiltInRes/maps/{item.ABLoadUri}", bundle.ToBytes());

        // Ruins and triggers come into play later, by themselves.
        JsonArray All(params string[] types) =>
            new([.. root.Tree.Where(node => node.IsActive && types.Any(type => node.Component(type) is { } part && (bool?)part["isTrigger"] != true)).Select(static node => (JsonNode)node.Reference)]);
    }

    internal static BundleContent NewBundle() => new(TreeFile, CountrysideJob.Bundle, BuildingsJob.Bundle);

    private static DIYMapPropData Structure(JobOutput output, Blueprint kind, string category)
    {
        Bounds room = Bounds.Of([.. kind.Model?.Build(kind.Name).Positions ?? kind.Solids.SelectMany(static body => body.Corners())]);
        DrawnPicture icon = ItemPicture.Draw(kind.Name, kind.Model ?? Blueprint.Shell(kind.Size with { X = kind.Size.Z, Z = kind.Size.X }, 0.85f, kind.Walls, kind.Roof));
        DIYMapPropData item = Described(new DIYMapPropData { isStaticBatching = kind.Fall == BuildingDestroyType.Static }, kind.Name, category, room, icon);
        SceneNode root = Root(kind.Name);
        new StructureNodes(root.Add("Structure", layer: SceneLayers.BuildingLayer), "Structure").Add(new Structure(kind, Vector2.Zero, 0, Height: 0));
        WriteModel(output, item, root, NewBundle());
        return item;
    }

    /// <summary>In the three forms of the built-in woods. One with a trunk falls when a hull strikes it.</summary>
    private static DIYMapPropData Tree(JobOutput output, Plant plant, float height, Bounds room, DrawnPicture icon)
    {
        DIYMapPropData item = Described(new DIYMapPropData(), $"{plant}", "plants", room, icon);
        BundleContent bundle = NewBundle();
        SceneNode root = Root($"{plant}");
        if (new Tree(default, height, plant).HasTrunk)
        {
            var trunk = new Blueprint($"{plant}", new Vector3(0.4f, height, 0.4f), null) { Fall = BuildingDestroyType.ByCollapseAnimator };
            new StructureNodes(root.Add("Structure", layer: SceneLayers.BuildingLayer), "Structure").Add(new Structure(trunk, Vector2.Zero, 0, Height: 0), Show);
        }
        else
        {
            Show(root.Add("Plant"));
        }

        WriteModel(output, item, root, bundle);
        return item;

        void Show(SceneNode parent)
        {
            JsonObject leaves = Leaves(isCard: false), card = Leaves(isCard: true);
            SceneNode crown = parent.Add(new SceneNode("Crown") { Scale = height, Layer = SceneLayers.BuildingLayer });
            var levels = new JsonArray();
            foreach ((int level, float least) in new[] { 0.3f, 0.12f, 0 }.Index())
            {
                SceneNode form = crown.Add($"Lod{level}", layer: SceneLayers.BuildingLayer)
                    .With("MeshRenderer", MapModel.Shown(CountrysideJob.Use(CountrysideJob.PathOf(plant, level)), level == 2 ? card : leaves));
                levels.Add(new JsonObject { ["height"] = least, ["renderers"] = new JsonArray(form.Reference) });
            }

            crown.With(nameof(LodGroup), new JsonObject { ["levels"] = levels });
        }

        JsonObject Leaves(bool isCard)
        {
            Color tint = Color.FromLinear(PlantShapes.TintOf(plant, MapData.Season.Summer));
            var values = new JsonObject { ["_BaseMap"] = CountrysideJob.Use(isCard ? CountrysideJob.CardPicture : CountrysideJob.LeafPicture), ["_LeafColor"] = new JsonArray(tint.R, tint.G, tint.B, 1) };
            if (isCard)
                values["_BumpMap"] = CountrysideJob.Use(CountrysideJob.CardNormals);
            return bundle.Add($"leaves{(isCard ? "-card" : "")}.mat.json", new JsonObject { ["shader"] = "plant", ["values"] = values, ["keywords"] = isCard ? new JsonArray("_CARD") : [] });
        }
    }

    /// <summary>Something that can be pushed about.</summary>
    private static DIYMapPropData Loose(JobOutput output, string name, float mass, Mason model, ConvexBody body)
    {
        Mesh mesh = model.Build(name);
        DIYMapPropData item = Described(new DIYMapPropData(), name, "loose", Bounds.Of([.. mesh.Positions]), ItemPicture.Draw(name, model));
        BundleContent bundle = NewBundle();
        SceneNode root = Root(name).With("MeshRenderer", BuildingsJob.Shown(bundle.Add("model.glb", mesh), model.Stuffs))
            .With("MeshCollider", new JsonObject { ["mesh"] = bundle.Add("solid.glb", MeshMaker.Make("collider", body.Faces(), Matrix4x4.Identity)), ["convex"] = true })
            .With("RigidBody", new JsonObject { ["mass"] = mass });
        WriteModel(output, item, root, bundle);
        return item;
    }

    private static SceneNode Root(string name) => new(name) { Layer = SceneLayers.BuildingLayer };
}
