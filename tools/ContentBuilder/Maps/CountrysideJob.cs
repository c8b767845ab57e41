using System.Text.Json.Nodes;

namespace Vantrel.ContentBuilder;

/// <summary>Makes what all maps in the open share: the grain of the ground, plants, houses, ripples and clouds.</summary>
public sealed class CountrysideJob : ContentJob
{
    public const string Bundle = "countryside";

    // Files of this bundle that other bundles use.
    public const string LeafPicture = "leaves.dds", CardPicture = "cards.dds", CardNormals = "card-normals.dds", Mottling = "mottling.dds",
        Ripples = "ripples.dds", Clouds = "clouds.dds";
    public const string Houses = "houses.mat.json", Timber = "timber.mat.json", Wire = "wire.mat.json";

    private const int HouseTexels = 2048;

    public override string Name => $"maps/{Bundle}";
    public override int Version => 7;
    public override float TypicalSeconds => 20;
    public override int Megabytes => 500;

    /// <summary>A reference to a file of this bundle.</summary>
    public static JsonObject Use(string path) => new() { ["$ref"] = $"{Bundle}#{path}" };

    public static string DetailsOf(ThirdLayer third) => $"details/{third}.dds";
    public static string DetailNormalsOf(ThirdLayer third) => $"details/{third}-normals.dds";

    public static string PathOf(Plant plant, int level) => $"plants/{plant}{level}.glb";

    public static string PathOf(HouseStyle style) => $"houses/{style}.glb";

    public override void Build(JobOutput output)
    {
        var bundle = new BundleBuilder(Mottling);
        Parallel.Invoke(() => AddGround(bundle), () => AddPlants(bundle), () => AddHouses(bundle));
        bundle.Add(Ripples, TextureCompressor.Normals("ripples", WaterPictures.Ripples(), TextureWrap.Repeat));
        bundle.Add(Clouds, TextureCompressor.Plain("clouds", CloudPicture.Paint(), PixelFormat.Rg8, TextureWrap.Repeat));
        bundle.Add(Timber, new JsonObject { ["shader"] = "lit", ["values"] = new JsonObject { ["_Smoothness"] = 0.1f }, ["keywords"] = new JsonArray("_GIVES_WAY") });
        bundle.Add(Wire, new JsonObject { ["shader"] = "lit", ["values"] = new JsonObject { ["_Smoothness"] = 0.1f }, ["keywords"] = new JsonArray("_GIVES_WAY", "_THREAD") });
        output.Write($"BuiltInRes/maps/{Bundle}", bundle.ToBytes());
    }

    private static void AddGround(BundleBuilder bundle)
    {
        Parallel.ForEach(Enum.GetValues<ThirdLayer>(), third =>
        {
            (Picture Colours, Picture Normals)[] details = GroundDetails.Paint(third);
            bundle.Add(DetailsOf(third), TextureCompressor.Masks("details", [.. details.Select(detail => detail.Colours)], TextureWrap.Repeat));
            bundle.Add(DetailNormalsOf(third), TextureCompressor.Normals("detail normals", [.. details.Select(detail => detail.Normals)], TextureWrap.Repeat));
        });
        bundle.Add(Mottling, TextureCompressor.Plain("mottling", GroundDetails.Mottling(), PixelFormat.Rgba8, TextureWrap.Repeat));
    }

    private static void AddPlants(BundleBuilder bundle)
    {
        var foliage = new FoliagePicture();
        var cards = new PlantBillboards(foliage);
        foreach (Plant plant in Enum.GetValues<Plant>())
        {
            PlantShape fine = PlantShapes.Grow(plant, isFine: true);
            PlantShape[] levels = [fine, PlantShapes.Grow(plant, isFine: false), cards.Add(plant, fine)];
            for (int level = 0; level < levels.Length; level++)
                bundle.Add(PathOf(plant, level), levels[level].ToMesh($"{plant}{level}"));
        }

        bundle.Add(LeafPicture, TextureCompressor.Colour("leaves", foliage.Picture));
        bundle.Add(CardPicture, TextureCompressor.Colour("cards", cards.Colours));
        bundle.Add(CardNormals, TextureCompressor.Normals("card normals", cards.Normals));
    }

    private static void AddHouses(BundleBuilder bundle)
    {
        var shapes = new HouseShapes(new Shapes());
        HouseStyle[] styles = Enum.GetValues<HouseStyle>();
        ChartMesh[] houses = [.. styles.Select(shapes.Build)];

        // Each house stands alone, so each is baked without the shade of the others.
        TextureAtlas atlas = TextureAtlas.Bake(HouseTexels, new PaintShop(HouseShapes.Paint), houses);
        new MaterialMaker(bundle).Add("houses", atlas.ToPicture);
        foreach ((HouseStyle style, ChartMesh house) in styles.Zip(houses))
            bundle.Add(PathOf(style), MeshMaker.Make($"{style}", house, 0, atlas.UvOf, Matrix4x4.Identity)!);
    }
}
