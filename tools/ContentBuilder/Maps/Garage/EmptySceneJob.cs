using System.Text.Json.Nodes;
using Vantrel.Core;

namespace Vantrel.ContentBuilder;

/// <summary>Makes the map with light and sky and nothing else, for whoever brings a stage of their own.</summary>
public sealed class EmptySceneJob : ContentJob
{
    /// <summary>The game looks for a map of this very name.</summary>
    private const string MapName = "Empty-Scene", Id = "empty-scene", TreeFile = "scene.node.json";

    public override string Name => $"maps/{Id}";
    public override int Version => 1;
    public override float UsualSeconds => 0.1f;

    public override void Build(JobOutput output)
    {
        var root = new SceneNode(Id);
        root.Add("Light").With("Atmosphere", [])
            .Add(new SceneNode("Sun") { Turn = new Vector3(38, 150, 0) })
            .With("Light", new JsonObject { ["Kind"] = (int)LightKind.Directional, ["Color"] = new JsonArray(1, 0.95f, 0.87f, 1), ["Intensity"] = 2.4f });
        var bundle = new BundleContent(TreeFile);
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
