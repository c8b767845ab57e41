using System.Text.Json.Nodes;
using Vantrel.Core;

namespace Vantrel.ContentBuilder;

// Ground, water and plants.
public sealed partial class MapModel
{
    private const int MaxTexelsAround = 2048;

    /// <summary>The map, the land around it and the land to the horizon, each coarser than the one that it surrounds.</summary>
    private void AddGround(SceneNode parent)
    {
        JsonObject heights = _bundle.Add("ground.heights", HeightFieldFile.Write(_ground.Heights));
        parent.Add("Ground", new Vector3(-_file.Size / 2, 0, -_file.Size / 2), SceneLayers.TerrainLayer)
            .With("TerrainCollider", new JsonObject { ["field"] = heights })
            .With("TerrainRenderer", new JsonObject { ["Field"] = heights.DeepClone(), ["Look"] = AddLook("ground", _ground) })
            .With(nameof(TerrainManager), []);

        // Aircraft fly beyond the map's border, so the surroundings need colliders. The land at the horizon has none.
        (SceneNode surroundings, JsonObject around) = AddBackdrop("Surroundings",
            new GroundMaps(_use.Around, Math.Min(MaxTexelsAround, 2 * _ground.Heights.CellsX), new GroundCover(_file, _use).At), _file.Size);
        surroundings.With("TerrainCollider", new JsonObject { ["field"] = around.DeepClone() });
        AddBackdrop("Horizon", HorizonLand.Of(_file, _use), _use.Size);

        (SceneNode, JsonObject) AddBackdrop(string name, GroundMaps land, float within)
        {
            JsonObject field = _bundle.Add($"{name}.heights", HeightFieldFile.Write(LandUse.Below(land.Land, within)));
            return (parent.Add(name, new Vector3(-land.Size / 2, 0, -land.Size / 2), SceneLayers.TerrainLayer).With("TerrainRenderer", new JsonObject
            {
                ["IsBackdrop"] = true,
                ["Field"] = field,
                ["Look"] = AddLook(name, land)
            }), field);
        }
    }

    private JsonObject AddLook(string name, GroundMaps ground)
    {
        // Ambient occlusion beneath the crowns of tall plants. Painted on, it holds at any distance and costs the game nothing.
        foreach (Tree tree in _trees.Where(tree => tree.IsTall && ground.Size <= _use.Size))
        {
            float reach = 1.2f + tree.Height * 0.36f;
            ground.Paint(tree.Place, reach, (cover, off) => cover * (1 - 0.4f * Noise.SmoothStep(1, 0.25f, off.Length() / reach)));
        }

        ThirdLayer third = GroundCover.LayerOf(_file);
        return _bundle.Add($"{name}.json", new JsonObject
        {
            ["$type"] = "TerrainLook",
            ["Colors"] = _bundle.Add($"{name}-colours.dds", TextureCompressor.Colour($"{name} colours", ground.Colours())),
            ["Normals"] = _bundle.Add($"{name}-normals.dds", TextureCompressor.Plain($"{name} normals", ground.Normals(), PixelFormat.Rg8)),
            ["Cover"] = _bundle.Add($"{name}-cover.dds", TextureCompressor.Plain($"{name} cover", ground.SplatMap(), PixelFormat.Rgba8)),
            ["Details"] = CountrysideJob.Use(CountrysideJob.DetailsOf(third)),
            ["DetailNormals"] = CountrysideJob.Use(CountrysideJob.DetailNormalsOf(third)),
            ["Mottling"] = CountrysideJob.Use(CountrysideJob.Mottling),
            ["Layers"] = new JsonArray([.. GroundDetails.Layers(third).Select(layer => new JsonObject
            {
                ["Name"] = layer.Name,
                ["TileSize"] = layer.TileSize,
                ["GrassHeight"] = layer.GrassHeight
            })])
        });
    }

    private void AddWater(SceneNode parent)
    {
        if (_file.Sea is null && _file.River is null)
            return;

        SceneNode water = parent.Add("Water", new Vector3(0, Land.WaterLevel, 0));
        JsonObject depths = _bundle.Add("water-depth.dds", TextureCompressor.Plain("water depth", WaterPictures.Depth(_ground.Heights), PixelFormat.Rg8));
        if (_file.Sea is not null)
        {
            water.With(nameof(DefaultOceanComponent), []).With(nameof(SeaFloor), new JsonObject { ["depths"] = depths, ["size"] = _file.Size });
            return;
        }

        float half = _use.Size / 2;
        List<Vector3> surface = [new(-half, 0, -half), new(-half, 0, half), new(half, 0, half), new(half, 0, -half)];
        JsonObject material = _bundle.Add("water.mat.json", new JsonObject
        {
            ["shader"] = "water",
            ["values"] = new JsonObject
            {
                ["_DepthMap"] = depths,
                ["_BankMap"] = _bundle.Add("banks.dds", TextureCompressor.Plain("banks", WaterPictures.Banks(_ground, _trees), PixelFormat.Rgba8)),
                ["_Ripples"] = CountrysideJob.Use(CountrysideJob.Ripples),
                ["_Deepest"] = WaterPictures.MaxDepth,
                ["_HighestBank"] = WaterPictures.MaxBankHeight,
                ["_MapSize"] = _file.Size
            }
        });
        water.With("MeshRenderer", Shown(_bundle.Add("water.glb", MeshMaker.Make("water", [surface], Matrix4x4.Identity)), material)).With(nameof(SceneOceanComponent), []);
    }

    private void AddPlants(SceneNode parent, JsonObject fallingTree)
    {
        IGrouping<Plant, Tree>[] kinds = [.. _trees.GroupBy(tree => tree.Kind)];
        JsonObject cover = _bundle.Add("plants.json", new JsonObject
        {
            ["$type"] = "PlantCover",
            ["Kinds"] = new JsonArray([.. kinds.Select(kind => new JsonObject
            {
                ["Name"] = $"{kind.Key}",
                ["Levels"] = new JsonArray([.. Enumerable.Range(0, 3).Select(level => CountrysideJob.Use(CountrysideJob.PathOf(kind.Key, level)))]),
                ["Material"] = AddLeaves(kind.Key, isCard: false),
                ["CardMaterial"] = AddLeaves(kind.Key, isCard: true),
                ["Places"] = new JsonArray([.. kind.SelectMany(NumbersOf).Select(number => JsonValue.Create(Round(number, 2)))])
            })])
        });
        parent.Add("Plants").With("PlantRenderer", new JsonObject { ["Cover"] = cover }).With(nameof(FallingTrees), new JsonObject
        {
            ["template"] = fallingTree,
            ["kinds"] = new JsonArray([.. kinds.Where(kind => kind.First().HasTrunk).Select(kind => JsonValue.Create($"{kind.Key}"))])
        });
    }

    private JsonObject AddLeaves(Plant plant, bool isCard) =>
        PlantItems.Leaves($"plants/{plant}{(isCard ? "-card" : "")}", Color.FromLinear(PlantShapes.TintOf(plant, _file.Season)), isCard, _bundle);

    /// <summary>Foot and height of a tree. A grove stands deeper in the ground, which may slope below its whole width.</summary>
    private float[] NumbersOf(Tree tree) =>
        [tree.Place.X, _use.Height(tree.Place) - (tree.Kind is Plant.FirGrove or Plant.OakGrove ? 3 : 0.08f), tree.Place.Y, tree.Height];
}
