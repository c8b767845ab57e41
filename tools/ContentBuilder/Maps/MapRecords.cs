using Vantrel.Core;
using Vantrel.Data;

namespace Vantrel.ContentBuilder;

/// <summary>Fills in the records of a map: its catalogue entry, and the zones that its game modes are fought over.</summary>
public sealed class MapRecords(MapFile file, MapPlan plan, GroundMaps ground, IReadOnlyList<Tree> trees)
{
    private const int OutlineCorners = 16;

    public void Write(JobOutput output)
    {
        PngTexture fromAbove = MapPicture.FromAbove(file, ground, plan, trees);
        output.Write($"BuiltInRes/maps/{file.Id}.mapdata", RecordBundle.Pack(Map(fromAbove)));
        output.Write($"BuiltInRes/maps/{file.Id}_thumbnail.sprite", PictureBundle(MapPicture.ForCards(fromAbove)));
        output.Write($"BuiltInRes/maps/{file.Id}.bytes", ConfigBinaryFormatter.Write(Zones()));
        output.Write($"BuiltInRes/maps/{file.Id}-war-zone.bytes", ConfigBinaryFormatter.Write(WarZone()));
    }

    private MapData Map(PngTexture fromAbove) => new()
    {
        Name = file.Id,
        guid = file.Id,
        mapName = file.Id,
        version = file.Version,
        localizedMapName = TextKey.Of($"map_{file.Id}"),
        isForPractice = file.Range is not null,
        mapSeason = file.Season,
        supportModes = [MapData.Mode.InfiniteMode, MapData.Mode.HostRandom, MapData.Mode.PlayField,
            .. file.Workshop is null ? Array.Empty<MapData.Mode>() : [MapData.Mode.VehicleDIY]],
        renderPiplineType = MapData.RenderPiplineType.RPN,
        buildInfo = new MapData.BuildInfo { sceneName = file.Id, assetBundleName = $"{file.Id}.client" },
        streamingThumbnail = new AssetProp { assetGUID = file.Id },
        sceneCameraPos = Overlook.pos,
        sceneCameraRot = Turn.Euler(Overlook.eulerAngle),
        mapSupportVehicleTypes = file.Sea is null ? [.. MapData.DefaultVehicles] : [.. MapData.DefaultVehicles, EMapSupportVehicleType.Ship],
        miniMapData = new MiniMapData
        {
            Name = $"{file.Id}-minimap",
            resolution = fromAbove.Width,
            batchSize = file.Size,
            batchs = [new MiniMapBatch { startPoint = new Vector3(-file.Size / 2, 0, -file.Size / 2) }],
            miniMapTextures = [fromAbove]
        }
    };

    private CaptureZoneModeConfig Zones()
    {
        ZoneFile[] bases = [.. file.Zones.Where(zone => zone.Base)], others = [.. file.Zones.Where(zone => !zone.Base)];
        return new CaptureZoneModeConfig
        {
            guid = $"capture-zones-{file.Id}",
            mapGuid = file.Id,
            displayName = TextKey.Of($"map_{file.Id}"),
            captureZones = [.. file.Zones.Select(zone => MakeZone(zone, zone == bases[0], zone == bases[^1]))],
            // Nobody can capture a base, so that no side is ever without a place to return to.
            zoneChains = [.. bases.SelectMany(from => others.Select(to => new ZoneChain { fromZone = from.Name, toZone = to.Name }))],
            backgroundCameraTransformInfo = Overlook
        };
    }

    /// <summary>The zones between the bases. They belong to nobody at first.</summary>
    private WarZoneModeConfig WarZone() => new()
    {
        guid = $"war-zone-{file.Id}",
        warZoneName = file.Id,
        mapGuid = file.Id,
        displayName = TextKey.Of($"map_{file.Id}"),
        captureZones = [.. file.Zones.Where(zone => !zone.Base).Select((zone, i) => new WarZoneCaptureZone
        {
            zoneCapturePoint = new ZoneCapturePoint { pointName = $"{(char)('A' + i)}", position = ground.OnGround(zone.At), radius = zone.Radius }
        })],
        backgroundCameraTransformInfo = Overlook
    };

    /// <summary>Camera pose high above the south, with all zones between the score bar and the bar with which the player enters the battle.</summary>
    private TransformInfo Overlook
    {
        get
        {
            // Angles below the horizon in degrees: of the camera, of the far end of all zones, and of their near end.
            const float pitch = 52, far = 33, near = 70;
            float south = file.Zones.Min(static zone => zone.At.Y - zone.Radius), north = file.Zones.Max(static zone => zone.At.Y + zone.Radius);
            float height = (north - south) / (Reach(far) - Reach(near));
            Vector3 middle = file.Zones.Aggregate(Vector3.Zero, (sum, zone) => sum + ground.OnGround(zone.At)) / file.Zones.Count();
            return new TransformInfo { pos = new Vector3(middle.X, middle.Y + height, south - height * Reach(near)), eulerAngle = new Vector3(pitch, 0, 0) };

            static float Reach(float degrees) => 1 / Tan(degrees * Matrices.Degree);
        }
    }

    private CaptureZone MakeZone(ZoneFile zone, bool isRed, bool isBlue) => new()
    {
        zonePoints = [.. Enumerable.Range(0, OutlineCorners).Select(i => ground.OnGround(zone.At + zone.Radius * DirectionOf(i * 2 * PI / OutlineCorners)))],
        zoneCapturePoint = new ZoneCapturePoint
        {
            pointName = zone.Name,
            position = ground.OnGround(zone.At),
            radius = zone.Radius,
            defaultOwner = isRed ? TeamManager.Team.red : isBlue ? TeamManager.Team.blue : TeamManager.Team.none
        },
        spawnTransformInfos = [.. plan.Points.Where(point => point.Zone == zone.Name).Select(point => new TransformInfo
        {
            pos = ground.OnGround(point.Place),
            eulerAngle = new Vector3(0, HeadingOf(zone.Base ? -point.Place : point.Place - zone.At), 0)
        })]
    };

    private static byte[] PictureBundle(PngTexture picture)
    {
        const string path = "picture.png";
        var bundle = new BundleBuilder(path);
        bundle.Add(path, picture.Png);
        return bundle.ToBytes();
    }

    private static Vector2 DirectionOf(float angle) => new(Sin(angle), Cos(angle));

    private static float HeadingOf(Vector2 direction) => Atan2(direction.X, direction.Y) / Matrices.Degree;
}
