using System.Text.Json.Nodes;

namespace Vantrel.ContentBuilder;

/// <summary>Makes what all maps in the open share: the grain of the ground, plants, houses, ripples and clouds.</summary>
public sealed class CountrysideJob : ContentJob
{
    public const string Bundle = "countryside";

    // What maps find in it.
    public const string Details = "details.dds", DetailNormals = "detail-normals.dds", Mottling = "mottling.dds", Ripples = "ripples.dds", Clouds = "clouds.dds";
    public const string Leaves = "leaves.mat.json", Cards = "cards.mat.json", Houses = "houses.mat.json", Timber = "timber.mat.json";

    private const int HouseTexels = 2048;

    public override string Name => $"maps/{Bundle}";
    public override int Version => 3;
    public override float UsualSeconds => 20;

    /// <summary>How a map's scene names a file of this bundle.</summary>
    public static JsonObject Use(string path) => new() { ["$ref"] = $"{Bundle}#{path}" };

    public static string PathOf(Plant plant, int level) => $"plants/{plant}{level}.glb";

    public static string PathOf(HouseStyle style) => $"houses/{style}.glb";

    public override void Build(JobOutput output)
    {
        var bundle = new BundleContent(Mottling);
        Parallel.Invoke(() => AddGround(bundle), () => AddPlants(bundle), () => AddHouses(bundle));
        bundle.Add(Ripples, TexturePacker.Normals("ripples", WaterPictures.Ripples(), TextureWrap.Repeat));
        bundle.Add(Clouds, TexturePacker.Plain("clouds", CloudPicture.Paint(), PixelFormat.Rg8, TextureWrap.Repeat));
        bundle.Add(Timber, new JsonObject { ["shader"] = "lit", ["values"] = new JsonObject { ["_Smoothness"] = 0.1f }, ["keywords"] = new JsonArray("_GIVES_WAY") });
        output.Write($"BuiltInRes/maps/{Bundle}", bundle.ToBytes());
    }

    private static void AddGround(BundleContent bundle)
    {
        (Picture Colours, Picture Normals)[] details = GroundDetails.Paint();
        bundle.Add(Details, TexturePacker.Masks("details", [.. details.Select(detail => detail.Colours)], TextureWrap.Repeat));
        bundle.Add(DetailNormals, TexturePacker.Normals("detail normals", [.. details.Select(detail => detail.Normals)], TextureWrap.Repeat));
        bundle.Add(Mottling, TexturePacker.Plain("mottling", GroundDetails.Mottling(), PixelFormat.Rgba8, TextureWrap.Repeat));
    }

    private static void AddPlants(BundleContent bundle)
    {
        var foliage = new FoliagePicture();
        var cards = new PlantCards(foliage);
        foreach (Plant plant in Enum.GetValues<Plant>())
        {
            PlantShape fine = PlantShapes.Grow(plant, isFine: true);
            PlantShape[] levels = [fine, PlantShapes.Grow(plant, isFine: false), cards.Add(plant, fine)];
            for (int level = 0; level < levels.Length; level++)
                bundle.Add(PathOf(plant, level), levels[level].ToMesh($"{plant}{level}"));
        }

        bundle.Add(Leaves, new JsonObject
        {
            ["shader"] = "plant",
            ["values"] = new JsonObject { ["_BaseMap"] = bundle.Add("leaves.dds", TexturePacker.Colour("leaves", foliage.Picture)) }
        });
        bundle.Add(Cards, new JsonObject
        {
            ["shader"] = "plant",
            ["values"] = new JsonObject
            {
                ["_BaseMap"] = bundle.Add("cards.dds", TexturePacker.Colour("cards", cards.Colours)),
                ["_BumpMap"] = bundle.Add("card-normals.dds", TexturePacker.Normals("card normals", cards.Normals))
            },
            ["keywords"] = new JsonArray("_CARD")
        });
    }

    private static void AddHouses(BundleContent bundle)
    {
        var shapes = new HouseShapes(new Shapes());
        HouseStyle[] styles = Enum.GetValues<HouseStyle>();
        ChartMesh[] houses = [.. styles.Select(shapes.Build)];

        // Baked apart from each other, since each stands alone.
        TextureAtlas atlas = TextureAtlas.Bake(HouseTexels, new PaintShop(HouseShapes.Paint), houses);
        new MaterialMaker(bundle).Add("houses", atlas.ToPicture);
        foreach ((HouseStyle style, ChartMesh house) in styles.Zip(houses))
            bundle.Add(PathOf(style), MeshMaker.Make($"{style}", house, 0, atlas.Place, Matrix4x4.Identity)!);
    }
}
