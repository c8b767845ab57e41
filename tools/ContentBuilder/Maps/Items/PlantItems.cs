using System.Text.Json.Nodes;
using Vantrel.Core;
using Vantrel.Core.Data;

namespace Vantrel.ContentBuilder;

/// <summary>Single plants, hedges and groves that players put on their maps. In a battle most of their plants join the <see cref="PlantBatcher"/>.</summary>
public static class PlantItems
{
    private static readonly (Plant Kind, float Height)[] Singles =
    [
        (Plant.Fir, 14), (Plant.OldFir, 20), (Plant.Oak, 13), (Plant.Lime, 15), (Plant.Ash, 14), (Plant.Birch, 12), (Plant.Poplar, 19), (Plant.Willow, 9), (Plant.Apple, 5),
        (Plant.Bush, 2.2f), (Plant.Hawthorn, 2.5f), (Plant.Reed, 1.8f), (Plant.Weeds, 0.8f)
    ];

    /// <summary>Groves of twenty trees each, with their kinds of trees.</summary>
    private static readonly (string Name, Plant[] Kinds)[] Groves =
    [
        ("FirGrove", [Plant.Fir, Plant.OldFir, Plant.Fir]), ("OakGrove", [Plant.Oak, Plant.Lime, Plant.Ash]), ("BirchGrove", [Plant.Birch, Plant.Birch, Plant.Ash, Plant.Birch])
    ];

    /// <summary>One plant of an item: its foot, and how high it is.</summary>
    private readonly record struct Place(Plant Kind, Vector3 Foot, float Height, float Turn);

    /// <summary>Height of a single plant that is not stretched.</summary>
    public static float HeightOf(Plant kind) => Singles.First(single => single.Kind == kind).Height;

    public static IEnumerable<DIYMapBaseData> Write(JobOutput output)
    {
        var cards = new PlantBillboards(new FoliagePicture());
        Dictionary<Plant, (PlantShape Shape, PlantShape Card)> grown = [];
        foreach ((Plant kind, _) in Singles)
        {
            PlantShape shape = PlantShapes.Grow(kind, isFine: true);
            grown.Add(kind, (shape, cards.Add(kind, shape)));
        }

        foreach ((Plant kind, float height) in Singles)
            yield return Item($"{kind}", [new Place(kind, Vector3.Zero, height, 0)], null);
        foreach ((int i, (string name, Plant[] kinds)) in Groves.Index())
            yield return Item(name, [.. Grove(kinds, new Rand(300 + (ulong)i))], new Bounds(new(-9, 0, -9), new(9, 9, 9)));
        yield return Item("Hedge", [.. Hedge()], new Bounds(new(-3.2f, 0, -0.75f), new(3.2f, 2, 0.75f)));
        WriteWoods(output);

        DIYMapPropData Item(string name, Place[] places, Bounds? thicket)
        {
            Bounds room = Bounds.Of([.. places.SelectMany(place => grown[place.Kind].Shape.Vertices.Select(corner => place.Foot + corner.Position * place.Height))]);
            PngTexture icon = ItemPicture.Draw(name, [.. places.Select(place => (grown[place.Kind].Card, place.Foot, place.Height))], cards);
            DIYMapPropData item = MapItemsJob.Described(new DIYMapPropData(), name, "plants", room, icon);
            BundleBuilder bundle = MapItemsJob.NewBundle();
            var root = new SceneNode(name);
            foreach (IGrouping<Plant, Place> kind in places.GroupBy(static place => place.Kind))
                Add(root, kind, bundle);

            // Bots do not see through a thicket.
            if (thicket is { } box)
                root.Add("Thicket", layer: SceneLayers.ViewObstacleLayer).With("BoxCollider", new JsonObject
                {
                    ["center"] = SceneNode.Vector(box.Center),
                    ["size"] = SceneNode.Vector(box.Size)
                });
            MapItemsJob.WriteModel(output, item, root, bundle);
            return item;
        }
    }

    private static IEnumerable<Place> Grove(Plant[] kinds, Rand random)
    {
        const int trees = 20;
        const float spacing = 2.9f;
        for (int i = 0; i < trees; i++)
        {
            Plant kind = kinds[i % kinds.Length];
            Vector2 position = new Vector2(Cos(i * 2.4f), Sin(i * 2.4f)) * spacing * Sqrt(i) + random.InCircle() * 0.9f;
            yield return new Place(kind, new Vector3(position.X, -0.1f, position.Y), HeightOf(kind) * random.Range(0.72f, 1.15f), random.Range(0, 360f));
        }
    }

    private static IEnumerable<Place> Hedge()
    {
        const int bushes = 6;
        var random = new Rand(310);
        for (int i = 0; i < bushes; i++)
            yield return new Place(i % 3 == 1 ? Plant.Bush : Plant.Hawthorn,
                new Vector3((i - (bushes - 1) / 2f) * 1.1f, -0.1f, random.Range(-0.2f, 0.2f)), random.Range(1.9f, 2.5f), random.Range(0, 360f));
    }

    private static void Add(SceneNode root, IGrouping<Plant, Place> plants, BundleBuilder bundle)
    {
        Color tint = Color.FromLinear(PlantShapes.TintOf(plants.Key, MapData.Season.Summer));
        JsonObject leaves = Leaves($"{plants.Key}", tint, isCard: false, bundle), card = Leaves($"{plants.Key}-card", tint, isCard: true, bundle);
        foreach (Place place in plants)
        {
            root.Add(new SceneNode($"{plants.Key}") { Position = place.Foot, Turn = new Vector3(0, place.Turn, 0), Scale = place.Height })
                .With("MeshRenderer", MapModel.Shown(Mesh(0), leaves)).With(nameof(MapPlant), new JsonObject
                {
                    ["kind"] = $"{plants.Key}",
                    ["coarser"] = new JsonArray(Mesh(1), Mesh(2)),
                    ["card"] = card.DeepClone()
                });
        }

        JsonObject Mesh(int level) => CountrysideJob.Use(CountrysideJob.PathOf(plants.Key, level));
    }

    /// <param name="tint">Colour by which the green of the leaves is multiplied.</param>
    internal static JsonObject Leaves(string name, Color tint, bool isCard, BundleBuilder bundle)
    {
        var values = new JsonObject
        {
            ["_BaseMap"] = CountrysideJob.Use(isCard ? CountrysideJob.CardPicture : CountrysideJob.LeafPicture),
            ["_LeafColor"] = new JsonArray(tint.R, tint.G, tint.B, 1)
        };
        if (isCard)
            values["_BumpMap"] = CountrysideJob.Use(CountrysideJob.CardNormals);
        return bundle.Add($"{name}.mat.json", new JsonObject { ["shader"] = "plant", ["values"] = values, ["keywords"] = isCard ? new JsonArray("_CARD") : [] });
    }

    /// <summary>The object that collects the plants of a map. It is filled before it becomes active.</summary>
    private static void WriteWoods(JobOutput output)
    {
        const string tree = "woods.node.json";
        var bundle = new BundleBuilder(tree, BuildingsJob.Bundle);
        var root = new SceneNode("Woods") { IsActive = false };
        root.With("PlantRenderer", []).With(nameof(FallingTrees), new JsonObject
        {
            ["template"] = new StructureNodes(root.Add("Fallen"), "Fallen").AddFallingTree(),
            ["kinds"] = new JsonArray([.. Enum.GetValues<Plant>().Where(static kind => new Tree(default, 0, kind).HasTrunk).Select(static kind => JsonValue.Create($"{kind}"))])
        });
        bundle.Add(tree, root.ToJson());
        output.Write($"BuiltInRes/maps/{PlantBatcher.Template}", bundle.ToBytes());
    }
}
