using Vantrel.Core;

namespace Vantrel.ContentBuilder;

/// <summary>Makes a map in which players build vehicles and try them out.</summary>
public sealed class ApronJob : ContentJob
{
    /// <summary>The vehicle workshop looks for a map of this very name.</summary>
    private const string MapName = "Prototype", Id = "prototype";

    public override string Name => $"maps/{Id}";
    public override int Version => 2;
    public override float TypicalSeconds => 8;

    public override void Build(JobOutput output)
    {
        output.Write($"BuiltInRes/maps/{Id}.client", GarageHall.Apron());
        output.Write($"BuiltInRes/maps/{Id}.mapdata", RecordBundle.Pack(new MapData
        {
            Name = Id,
            guid = Id,
            mapName = MapName,
            localizedMapName = TextKey.Of($"map_{Id}"),
            mapSeason = MapData.Season.Universal,
            supportModes = [MapData.Mode.VehicleDIY],
            renderPiplineType = MapData.RenderPiplineType.RPN,
            buildInfo = new MapData.BuildInfo { sceneName = Id, assetBundleName = $"{Id}.client" },
            sceneCameraPos = new Vector3(-8, 3, 10),
            sceneCameraRot = Turn.Look(new Vector3(8, -2, -10)),
            mapSupportVehicleTypes = [.. MapData.DefaultVehicles, EMapSupportVehicleType.Ship]
        }));
    }
}
