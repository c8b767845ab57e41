using System.Text.Json.Nodes;
using Vantrel.Core;

namespace Vantrel.ContentBuilder;

/// <summary>Makes the hall in which players look at their vehicles.</summary>
public sealed class GarageJob : ContentJob
{
    /// <summary>The game looks for a map of this very name.</summary>
    private const string Id = "garage";

    public override string Name => $"maps/{Id}";
    public override int Version => 7;
    public override float UsualSeconds => 8;

    public override void Build(JobOutput output)
    {
        output.Write($"BuiltInRes/maps/{Id}.client", new GarageHall(StartFor(ESpaceType.OnGround, ESpaceType.InAir)).WithShipyard(StartFor(ESpaceType.OnWater)).Pack());
        output.Write($"BuiltInRes/maps/{Id}.mapdata", RecordBundle.Pack(new MapData
        {
            Name = Id,
            guid = Id,
            mapName = Id,
            localizedMapName = new LocalizedName { isLocalizeTable = true, localizeTableKey = "map_garage" },
            mapSeason = MapData.Season.None,
            supportModes = [MapData.Mode.Garage],
            renderPiplineType = MapData.RenderPiplineType.RPN,
            buildInfo = new MapData.BuildInfo { sceneName = Id, assetBundleName = $"{Id}.client" },
            sceneCameraPos = new Vector3(-8, 3, 10),
            sceneCameraRot = Turn.Look(new Vector3(8, -2, -10)),
            mapSupportVehicleTypes = [.. MapData.DefaultVehicles, EMapSupportVehicleType.Ship]
        }));
    }

    private static SceneNode StartFor(params ESpaceType[] kinds) =>
        new SceneNode("StartPoint").With("GarageDefaultStartPoint", new JsonObject { ["spaceTypes"] = new JsonArray([.. kinds.Select(kind => (JsonNode)(int)kind)]) });
}
