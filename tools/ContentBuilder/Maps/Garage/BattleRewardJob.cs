using System.Text.Json.Nodes;
using Vantrel.Core;

namespace Vantrel.ContentBuilder;

/// <summary>Makes the stage on which players see what a battle has brought them: a hall of the garage, or the open sky for an aircraft.</summary>
public sealed class BattleRewardJob : ContentJob
{
    /// <summary>The game looks for a map of this name.</summary>
    private const string Id = "battlereward";

    public override string Name => $"maps/{Id}";
    public override int Version => 10;
    public override float TypicalSeconds => 8;

    public override void Build(JobOutput output)
    {
        Vector3 eye = new(-7.6f, 2.3f, 11), aim = new(0, 1.4f, 2.4f);
        SceneNode stage = new SceneNode("Stage").With("BattleRewardSceneBehavior", new JsonObject
        {
            ["mainCameraObject"] = "@Stage/Camera",
            ["vehicleTransform"] = "@Stage/Vehicle",
            ["boatTransform"] = "@Dock/StartPoint",
            ["groundObjects"] = new JsonArray("@Res", "@Light", "@Dock"),
            ["airSkyBox"] = "@Stage/Sky"
        });
        stage.Add("Vehicle");
        stage.Add(new SceneNode("Sky") { IsActive = false }).With("SceneSky", []);
        stage.Add(new SceneNode("Camera") { Position = eye, Turn = Turn.Angles(Turn.Look(aim - eye)) })
            .With("Camera", new JsonObject { ["FieldOfView"] = 40, ["Far"] = 200 })
            .With("GameCameraComponent", []);

        output.Write($"BuiltInRes/maps/{Id}.client", new GarageHall(stage).WithDock([]).Pack());
        output.Write($"BuiltInRes/maps/{Id}.mapdata", RecordBundle.Pack(new MapData
        {
            Name = Id,
            guid = Id,
            mapName = Id,
            localizedMapName = TextKey.Of("map_garage"),
            mapSeason = MapData.Season.Universal,
            supportModes = [],
            renderPiplineType = MapData.RenderPiplineType.RPN,
            buildInfo = new MapData.BuildInfo { sceneName = Id, assetBundleName = $"{Id}.client" },
            mapSupportVehicleTypes = [EMapSupportVehicleType.Ground]
        }));
    }
}
