using System.Text.Json.Nodes;
using Vantrel.Core;

namespace Vantrel.ContentBuilder;

/// <summary>Makes an empty map with light and sky.</summary>
public sealed class EmptySceneJob : ContentJob
{
    /// <summary>The game looks for a map of this very name.</summary>
    private const string MapName = "Empty-Scene", Id = "empty-scene", TreeFile = "scene.node.json";

    /// <summary>
    /// A clear afternoon south of the equator. The sun stands on the northern side, as does the camera that shows commanders.
    /// </summary>
    private const float Hour = 15.2f, Latitude = -46;
    private const int Summer = 15;

    /// <summary>Size in metres of the area with distant shadows. Larger maps have none at their edges.</summary>
    private const float ShadedSize = 1200;

    public override string Name => $"maps/{Id}";
    public override int Version => 4;
    public override float TypicalSeconds => 0.1f;

    public override void Build(JobOutput output)
    {
        var root = new SceneNode(Id);
        root.Add("Sky").With("SceneSky", new JsonObject
        {
            ["hour"] = Hour,
            ["latitude"] = Latitude,
            ["dayOfYear"] = Summer,
            ["size"] = new JsonArray(ShadedSize, 200, ShadedSize),
            ["clouds"] = CountrysideJob.Use(CountrysideJob.Clouds)
        });

        // A navigation mesh that is built at run time is removed together with the scene.
        root.With("NavMeshSurface", []);
        var bundle = new BundleBuilder(TreeFile, CountrysideJob.Bundle);
        MapModel.AddVolume(root, bundle);
        bundle.Add(TreeFile, root.ToJson());
        output.Write($"BuiltInRes/maps/{Id}.client", bundle.ToBytes());
        output.Write($"BuiltInRes/maps/{Id}.mapdata", RecordBundle.Pack(new MapData
        {
            Name = Id,
            guid = Id,
            mapName = MapName,
            localizedMapName = new LocalizedName(MapName),
            mapSeason = MapData.Season.Universal,
            supportModes = [],
            renderPiplineType = MapData.RenderPiplineType.RPN,
            buildInfo = new MapData.BuildInfo { sceneName = Id, assetBundleName = $"{Id}.client" },
            mapSupportVehicleTypes = [EMapSupportVehicleType.Ground, EMapSupportVehicleType.Aero]
        }));
    }
}
