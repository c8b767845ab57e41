using System.Text.Json.Nodes;
using Vantrel.Core;
using Vantrel.Core.Data;

namespace Vantrel.ContentBuilder;

/// <summary>The grounds that players shape, each of three surfaces, and the brushes that shape them.</summary>
public static class MapGrounds
{
    private const int BrushTexels = 64;

    /// <summary>How often a surface repeats along a side of the ground at a texture scale of 1.</summary>
    private static readonly Vector2 Tiling = new(110), RockTiling = new(60);

    /// <summary>Linear colours of what is level, what lies low and what is steep.</summary>
    private static readonly (string Name, ThirdLayer Third, int Level, int Low, Vector3 LevelColour, Vector3 LowColour, Vector3 SteepColour)[] Kinds =
    [
        ("Meadow", ThirdLayer.Crops, 0, 1, new(0.108f, 0.12f, 0.047f), new(0.27f, 0.22f, 0.14f), new(0.15f, 0.14f, 0.125f)),
        ("Desert", ThirdLayer.Crops, 1, 1, new(0.42f, 0.3f, 0.17f), new(0.36f, 0.25f, 0.14f), new(0.34f, 0.2f, 0.12f)),
        ("Snowfield", ThirdLayer.Snow, 2, 1, new(0.44f, 0.46f, 0.495f), new(0.3f, 0.3f, 0.31f), new(0.2f, 0.2f, 0.21f))
    ];

    /// <summary>Plants that serve as grass: how high they are, and the tint of their green. Snow has none.</summary>
    private static readonly Dictionary<string, (Plant Kind, float Height, Vector3 Tint)[]> Grass = new()
    {
        ["Meadow"] = [(Plant.Weeds, 0.42f, new(0.7f, 0.8f, 0.8f)), (Plant.Reed, 0.36f, new(0.78f, 0.85f, 0.75f)), (Plant.Reed, 0.5f, new(0.7f, 0.8f, 0.75f))],
        ["Desert"] = [(Plant.Reed, 0.45f, new(3.4f, 1.9f, 2)), (Plant.Reed, 0.3f, new(3, 1.8f, 2))]
    };

    public static IEnumerable<DIYMapBaseData> Write(JobOutput output)
    {
        Texture[] brushes = [.. Brushes()];
        foreach ((string name, ThirdLayer third, int level, int low, Vector3 levelColour, Vector3 lowColour, Vector3 steepColour) in Kinds)
        {
            (Picture Colours, Picture Normals)[] details = GroundDetails.Paint(third);
            BundleBuilder bundle = MapItemsJob.NewBundle();
            var fields = new JsonObject { ["mottlingTex"] = CountrysideJob.Use(CountrysideJob.Mottling) };
            Add("grass", level, levelColour);
            Add("sand", low, lowColour);
            Add("cliff", 3, steepColour);
            DIYMapTerrainData ground = MapItemsJob.Described(new DIYMapTerrainData { grassTiling = Tiling, sandTiling = Tiling, cliffTiling = RockTiling, brushTextures = brushes },
                name, "grounds", new Bounds(Vector3.Zero, new Vector3(500, 0, 500)), Icon(name, levelColour, lowColour, steepColour));
            var root = new SceneNode(name) { Layer = SceneLayers.TerrainLayer };
            if (Grass.TryGetValue(name, out (Plant, float, Vector3)[]? plants))
                fields["grassRenderer"] = AddGrass(root, plants, bundle);
            MapItemsJob.WriteModel(output, ground, root, bundle, nameof(DIYMapTerrainReference), fields);
            yield return ground;

            // The detail tiles suit any colour, because their middle grey changes nothing. Their relief decides where layers meet.
            void Add(string layer, int detail, Vector3 colour)
            {
                (Picture grain, Picture normals) = details[detail];
                Picture tinted = Picture.Of(grain.Width, grain.Height, (x, y) => new Vector4(Vector3.Min(colour * 2 * grain[x, y].AsVector3(), Vector3.One), grain[x, y].W));
                fields[$"{layer}Tex"] = bundle.Add($"{layer}.dds", TextureCompressor.Colour($"{name} {layer}", tinted, TextureWrap.Repeat));
                fields[$"{layer}NormalTex"] = bundle.Add($"{layer}-normal.dds", TextureCompressor.Normals($"{name} {layer} normals", normals, TextureWrap.Repeat));
            }
        }
    }

    /// <summary>
    /// Adds the grass of a ground. All its nodes are inactive: the game copies this object when it needs grass, and the plants in it only tell how
    /// grass looks.
    /// </summary>
    private static string AddGrass(SceneNode root, (Plant Kind, float Height, Vector3 Tint)[] plants, BundleBuilder bundle)
    {
        SceneNode grass = root.Add(new SceneNode("Grass") { IsActive = false });
        foreach ((int i, (Plant kind, float height, Vector3 tint)) in plants.Index())
        {
            JsonObject leaves = PlantItems.Leaves($"grass{i}", Color.FromLinear(tint), isCard: false, bundle);
            grass.Add(new SceneNode($"{kind}{i}") { Scale = height, IsActive = false })
                .With("MeshRenderer", MapModel.Shown(CountrysideJob.Use(CountrysideJob.PathOf(kind, level: 1)), leaves));
        }

        grass.With(nameof(PrefabGrassRenderer), new JsonObject
        {
            ["prefabGrasses"] = new JsonArray([.. grass.Children.Select(static plant => JsonValue.Create(plant.Reference))])
        });
        return grass.Reference;
    }

    /// <summary>Icon of a ground: a hill in its three colours.</summary>
    private static PngTexture Icon(string name, Vector3 level, Vector3 low, Vector3 steep)
    {
        const int side = 192;
        return PngTexture.Of(name, Picture.Of(side, side, (x, y) =>
        {
            Vector2 at = new Vector2(x, y) / side;
            float hill = 0.3f + 0.42f * Exp(-Pow((at.X - 0.6f) / 0.2f, 2)) + 0.03f * Noise.Flat(at * 9, 1, 2);
            if (at.Y > hill)
                return Vector4.Zero;

            Vector3 colour = at.Y < 0.16f + 0.05f * Noise.Flat(at * 7, 1, 2) ? low : Abs(at.X - 0.42f) < 0.07f && at.Y > 0.3f ? steep : level;
            Color shown = Color.FromLinear(colour * (1.25f + 0.9f * (at.Y - hill)));
            return new Vector4(shown.R, shown.G, shown.B, 1);
        }));
    }

    /// <summary>Brush masks: white has the full effect, black none.</summary>
    private static IEnumerable<PngTexture> Brushes()
    {
        yield return Brush("soft", static at => Noise.SmoothStep(1, 0, at.Length()));
        yield return Brush("hard", static at => Noise.SmoothStep(1, 0.85f, at.Length()));
        yield return Brush("square", static at => Noise.SmoothStep(1, 0.85f, Max(Abs(at.X), Abs(at.Y))));
        yield return Brush("ridge", static at => Noise.SmoothStep(1, 0, Abs(at.X) * 3) * Noise.SmoothStep(1, 0.7f, Abs(at.Y)));
        yield return Brush("ring", static at => Noise.SmoothStep(0.35f, 0, Abs(at.Length() - 0.62f)));
        yield return Brush("rough", static at => Noise.SmoothStep(1, 0.1f, at.Length()) * Noise.Flat(at * 5 + new Vector2(9), 1, 4));

        static PngTexture Brush(string name, Func<Vector2, float> shape) => PngTexture.Of($"brush-{name}", Picture.Of(BrushTexels, BrushTexels, (x, y) =>
            new Vector4(new Vector3(shape((new Vector2(x, y) + new Vector2(0.5f)) / BrushTexels * 2 - Vector2.One)), 1)));
    }
}
