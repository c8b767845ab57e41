/*
 * Turns a player's room settings into the OneRoom record that describes the room to the lobby. The
 * methods for the single modes all go through CreateStandardRoom, then use With to fill in the
 * part for their mode. CreateStandardRoom works in two passes: it packs and measures every design,
 * then uploads them one after another through ChunkBinaryMessageManager. A null result passes
 * through each layer unchanged, and the step that failed has already shown the message, so callers
 * need not show another.
 */
using Frontend.Runtime.Impl.GameImpl.Extension;
using GServerCrossPlatformGameImplSharedLibs.Message;
using Network.Battle;
using Network.Common;
using Network.Lobby;
using Vantrel.Data;

namespace Frontend.Runtime.Impl.GameImpl.Helper.Payload;

/// <summary>The player's settings for a room, for all modes.</summary>
/// <param name="AviationCd">Seconds without aircraft after the loss of one.</param>
public sealed record StandRoomParameter(
    string RoomName, string RoomDescription, MapData MapData, List<VehicleInfo> VehicleInfos, uint BotNumber, float AviationCd, uint KillForAviation);

/// <summary>
/// Holds no map, since the configuration found by this GUID names its own.
/// </summary>
public sealed record CaptureZoneRoomParameter(string ConfigGuid);

/// <summary>
/// Builds the description of a room for the lobby. Players' vehicles and maps are uploaded first, so that all participants can download
/// them. Returns null on failure; the player is told why.
/// </summary>
public static class LobbyCreateRoomPayloadHelper
{
    /// <summary>
    /// Applies to one vehicle after compression: 10 &lt;&lt; 20 is 10,485,760 bytes. A map is bound
    /// only by what the vehicles leave of the total.
    /// </summary>
    private const int MaxDesignBytes = 10 << 20;

    /// <summary>Seconds that a player must wait between two vehicles in a battle for zones.</summary>
    private const float CoolDownTime = 10;

    public static async Task<OneRoom?> CreateStandardRoom(StandRoomParameter parameter)
    {
        var designs = new RoomUserDefinedData();

        // Check the size of all designs before the first upload.
        var vehicles = new List<byte[]>();
        byte[]? ground = null;
        // Budget in bytes shared by all designs of the room. Each vehicle reduces it, and the map
        // gets the rest.
        int left = MessageBounds.DESIGN_MEGABYTES << 20;
        // The designs in this record are still empty here. They are filled by the uploads at the
        // end, so the room is complete only when the method returns it.
        var room = new OneRoom
        {
            RoomInfo = new RoomMiscInfo { RoomName = parameter.RoomName, RoomDescription = parameter.RoomDescription },
            MapInfo = parameter.MapData.ToLobby(isDiy: parameter.MapData is DIYMapData),
            GameModeInfo = GameDataManager.CurGameData.ToLobby(),
            BattleModeSetting = new BattleModeSetting
            {
                BaseGameBattleSetting = new BaseGameBattleSetting { BotNumber = parameter.BotNumber, AviationCd = parameter.AviationCd, KillForAviation = parameter.KillForAviation }
            },
            OptUserDefinedData = designs
        };
        foreach (VehicleInfo vehicle in parameter.VehicleInfos)
        {
            // Every vehicle is listed here, but only designed ones add an upload, so the two lists
            // do not share indexes. With a stock, a designed, a stock and a designed vehicle,
            // there are four entries here and two uploads, the second of which belongs to the
            // fourth vehicle.
            room.VehicleInfos.Add(vehicle.ToLobby(isDiy: vehicle is AbstractDIYVehicleInfo));
            if (vehicle is not AbstractDIYVehicleInfo designed)
                continue;

            if (await designed.AsyncGetUserDefined() is not { } design)
            {
                GameErrorCodeHelper.Handle(ErrorCode.ErrorCodeInvalidData);
                return null;
            }

            byte[] packed = await Pack(design.ToLobby(vehicle.GetLoadGUID()));
            // The smaller limit decides. If earlier vehicles have left 4 MB, a design of 6 MB is
            // refused although it is below the limit for one vehicle.
            if (packed.Length > Math.Min(left, MaxDesignBytes))
                return Refuse(vehicle.GetDisplayName());

            left -= packed.Length;
            vehicles.Add(packed);
        }

        if (parameter.MapData is DIYMapData map)
        {
            if (map.Read() is not { } design)
            {
                GameErrorCodeHelper.Handle(ErrorCode.ErrorCodeInvalidData);
                return null;
            }

            // Packed after the vehicles, so if everything together is too large but the vehicles
            // fit, the map is the one named in the message.
            ground = await Pack(design.ToLobby());
            if (ground.Length > left)
                return Refuse(map.GetDisplayName());
        }

        // Clear only after all checks, so that a refused room leaves the earlier chunks alone, and
        // before the first upload, because each upload adds its chunks to the same store. Clearing
        // later would make this game download its own designs again.
        ChunkBinaryMessageManager.Instance.ClearUploadedChunks();
        foreach (byte[] packed in vehicles)
        {
            // Uploads run one at a time, which keeps the blobs in the order of the designed
            // vehicles. The first failure abandons the room.
            if (await Upload(packed) is not { } blob)
                return null;
            designs.UserDefineLists.Add(blob);
        }

        // Without a designed map the room is ready. Otherwise the upload's result is stored and
        // tested in one step, and null means that it failed.
        return ground is null || (designs.MapUserDefined = await Upload(ground)) is not null ? room : null;
    }

    public static async Task<OneRoom?> CreateTotalWarRoom(StandRoomParameter parameter, bool isEndless, bool isPve) => With(await CreateStandardRoom(parameter), mode =>
    {
        mode.BattleMode = EBattleMode.EBattleModeTotalWar;
        mode.OptTotalWarSetting = new TotalWarGameBattleSetting { IsEndless = isEndless, IsPve = isPve };
    });

    public static async Task<OneRoom?> CreatePartyRoom(StandRoomParameter parameter, bool canFire) => With(await CreateStandardRoom(parameter), mode =>
    {
        mode.BattleMode = EBattleMode.EBattleModeParty;
        mode.OptPartyGameBattleSetting = new PartyGameBattleSetting { CanFire = canFire };
    });

    /// <summary>Describes a battle for zones. The zones belong to a map, which the room then uses.</summary>
    public static async Task<OneRoom?> CreateCaptureZoneRoom(StandRoomParameter parameter, CaptureZoneRoomParameter zones)
    {
        // Both lookups come before any packing or upload, so an unknown configuration or map costs
        // no transfer.
        if (ConfigManager.Instance.GetConfig<CaptureZoneModeConfig>(zones.ConfigGuid) is not { } config || MapDataManager.Instance.GetMapDataByGuid(config.mapGuid) is not { } map)
        {
            GameErrorCodeHelper.Handle(ErrorCode.ErrorCodeInvalidData);
            return null;
        }

        // Copies the settings with the map replaced, so the map that the caller passed in is
        // ignored.
        return With(await CreateStandardRoom(parameter with { MapData = map }), mode =>
        {
            mode.BattleMode = EBattleMode.EBattleModeCaptureZone;
            mode.OptCaptureZoneGameBattleSetting = new CaptureZoneGameBattleSetting { ZoneConfig = config.ToBattle(zones.ConfigGuid), VehicleCoolDownTime = CoolDownTime };
        });
    }

    /// <summary>
    /// Skips the callback if the room could not be built. The setting is not null otherwise,
    /// because CreateStandardRoom always creates it.
    /// </summary>
    private static OneRoom? With(OneRoom? room, Action<BattleModeSetting> choose)
    {
        if (room is not null)
            choose(room.BattleModeSetting!);
        return room;
    }

    private static CaptureZoneConfig ToBattle(this CaptureZoneModeConfig config, string guid)
    {
        var record = new CaptureZoneConfig { ConfigGuid = guid };
        record.CaptureZones.AddRange(config.captureZones.Select(static zone =>
        {
            var made = new Network.Battle.CaptureZone
            {
                ZoneCapturePoint = new Network.Battle.ZoneCapturePoint
                {
                    DefaultOwner = zone.zoneCapturePoint.defaultOwner.ToBattle(),
                    PointName = zone.zoneCapturePoint.pointName,
                    Position = zone.zoneCapturePoint.position.ToBattle(),
                    Radius = zone.zoneCapturePoint.radius
                }
            };
            // Spawn angles are stored as Euler angles in the configuration and are converted to
            // the rotation that the record carries.
            made.SpawnTransforms.AddRange(zone.spawnTransformInfos.Select(static place =>
                new Network.Battle.Transform { Position = place.pos.ToBattle(), Rotation = Turn.Euler(place.eulerAngle).ToBattle() }));
            return made;
        }));
        record.ZoneChains.AddRange(config.zoneChains.Select(static chain => new Network.Battle.ZoneChain { FromZone = chain.fromZone, ToZone = chain.toZone }));
        return record;
    }

    /// <summary>
    /// Always returns null, so that callers can show the message and leave in one statement.
    /// </summary>
    private static OneRoom? Refuse(string tooLarge)
    {
        GameDialog.ShowToast(LocalizationManager.Format("FilePayLoadOverLimit", tooLarge));
        return null;
    }

    /// <summary>
    /// Serialises first, then compresses, so the limits above are compared with the compressed
    /// size.
    /// </summary>
    private static Task<byte[]> Pack<T>(T design) where T : WireRecord => Work.Run(() => GZipUtil.Compress(Wire.Write(design)));

    private static async Task<BinaryData?> Upload(byte[] packed)
    {
        // The room carries only the ordered hashes, not the data. A design of 250,000 bytes is cut
        // into chunks of 102,400, 102,400 and 45,200 bytes and gives three hashes. Their order
        // must be kept, since a download joins the chunks in that order.
        if (await ChunkBinaryMessageManager.Instance.AddChunkBinary(packed) is { } transfer)
            return new BinaryData { HashLists = [.. transfer.CompletedHashList] };

        GameErrorCodeHelper.Handle(ErrorCode.ErrorCodeInvalidData);
        return null;
    }
}
