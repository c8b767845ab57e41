using System.Text.Json.Nodes;
using Vantrel.Core;

namespace Vantrel.ContentBuilder;

/// <summary>Makes a place in which players look at their vehicles.</summary>
public sealed class GarageJob : ContentJob
{
    private readonly string _id;
    private readonly Func<byte[]> _makeScene;

    private GarageJob(string id, Func<byte[]> makeScene) => (_id, _makeScene) = (id, makeScene);

    public override string Name => $"maps/{_id}";
    public override int Version => 11;
    public override float TypicalSeconds => 8;

    private static JsonObject OnLand => StartFor(ESpaceType.OnGround, ESpaceType.InAir);
    private static JsonObject OnWater => StartFor(ESpaceType.OnWater);

    /// <summary>Jobs for all garages. The map "garage" is the default one.</summary>
    public static IEnumerable<GarageJob> All() =>
    [
        new("garage", static () => new GarageHall(new SceneNode("StartPoint").With(nameof(GarageDefaultStartPoint), OnLand)).WithDock(OnWater).Pack()),
        new("quay", static () => GarageHall.Quay(OnLand, OnWater, parked: "pt76"))
    ];

    public override void Build(JobOutput output)
    {
        output.Write($"BuiltInRes/maps/{_id}.client", _makeScene());
        output.Write($"BuiltInRes/maps/{_id}.mapdata", RecordBundle.Pack(new MapData
        {
            Name = _id,
            guid = _id,
            mapName = _id,
            localizedMapName = TextKey.Of($"map_{_id}"),
            mapSeason = MapData.Season.Universal,
            supportModes = [MapData.Mode.Garage],
            renderPiplineType = MapData.RenderPiplineType.RPN,
            buildInfo = new MapData.BuildInfo { sceneName = _id, assetBundleName = $"{_id}.client" },
            sceneCameraPos = new Vector3(-8, 3, 10),
            sceneCameraRot = Turn.Look(new Vector3(8, -2, -10)),
            mapSupportVehicleTypes = [.. MapData.DefaultVehicles, EMapSupportVehicleType.Ship]
        }));
    }

    private static JsonObject StartFor(params ESpaceType[] kinds) => new() { ["spaceTypes"] = new JsonArray([.. kinds.Select(kind => (JsonNode)(int)kind)]) };
}
