/*
 * Keeps the content of messages within sizes that servers and games can handle. There are two
 * ways: the Clamp methods shorten texts in place and accept the message, while the validating
 * methods refuse it and give a short reason for the log. LongestBody comes before both, as it
 * needs only the type of message. CleanLooks instead builds a new object from the parts it knows.
 * For rooms, ValidateAndClamp leads through Fault, which mixes both ways: it checks the structure,
 * cleans the names, then checks numbers, zones and finally the designs.
 */
using Network.Battle;
using Network.Common;
using Network.Lobby;
using Network.MessageID;

namespace GServerCrossPlatformGameImplSharedLibs.Message;

/// <summary>Limits for texts, lists and blobs. Texts count in UTF-16 units.</summary>
public static class MessageBounds
{
    public const int NICK_NAME = 64;
    public const int CHAT_TEXT = 500;
    public const int ROOM_NAME = 128;
    public const int ROOM_DESCRIPTION = 512;
    public const int MAINTAIN_TEXT = 2000;
    public const int MOTTO = 128;
    public const int AVATAR_FIELD = 256;
    public const int REPORT_REASON = 512;
    public const int GUID = 256;
    public const int DISPLAY_NAME = 256;
    public const int SHARE_CODE = 512;
    public const int PASSWORD = 128;
    public const int EMAIL = 320;
    public const int DEVICE_UID = 256;
    public const int DEVICE_META = 1024;
    public const int APP_VERSION = 128;
    public const int ACCESS_TOKEN = 8192;
    /// <summary>
    /// Applies to the vehicles of a room and also to the number of designs in its user-defined
    /// data.
    /// </summary>
    public const int MAX_VEHICLE_INFOS = 4096;
    /// <summary>
    /// Applies to the hash list of each design and of the map separately; MAX_USER_DEFINED then
    /// limits them all together.
    /// </summary>
    public const int MAX_HASH_LIST = 1024;

    /// <summary>
    /// Maximum bytes of a room's hash lists, as each report from the room contains them. The largest allowed designs need much less.
    /// </summary>
    public const int MAX_USER_DEFINED = 24 << 10;

    /// <summary>Limit for all designs and maps in one player's rooms, by a server's default settings.</summary>
    public const int DESIGN_MEGABYTES = 64;
    public const int MAX_REPORTERS = 32;
    public const int MAX_MAGIC_LINK_BYTES = 4096;
    public const int MAX_BINARY_UPLOAD_BYTES = 1_048_576;
    public const int MAX_BOT_NUMBER = 128;
    public const int MAX_PICK_VEHICLES = 64;
    public const int MAX_ZONES = 128;
    public const int ZONE_NAME = 64;
    public const int MAX_ZONE_CHAINS = 1024;
    /// <summary>
    /// Spawn places of all zones of a room together, not of each: with the full 128 zones, that is
    /// 16 per zone on average.
    /// </summary>
    public const int MAX_ZONE_PLACES = 2048;
    public const int MAX_EQUIPMENT = 3;
    /// <summary>
    /// Also the end of the range of slot ids, which run from 0 to 14.
    /// </summary>
    public const int MAX_DECALS = 15;

    /// <summary>Four colours of a pattern for each of spring, summer and winter.</summary>
    private const int MaxCamoColors = 12;

    /// <summary>Longest body that a game needs for this type of message. Checked before the body is deserialized.</summary>
    public static int LongestBody(MessageID kind) => kind switch
    {
        MessageID.CMD_CREATE_ROOM or MessageID.CMD_UPLOAD_BINARY or MessageID.CMD_JOIN_MATCH or MessageID.CMD_UPLOAD_BATTLE_SCENE => LinkPeer.MaxReliableLength,
        MessageID.CMD_PLAYER_JOIN_VEHICLE or MessageID.CMD_HOST_PLAYER_DAMAGE_REPLAY => 64 << 10,
        MessageID.CMD_LOG_IN or MessageID.CMD_JOIN_BATTLE_ROOM or MessageID.CMD_REFRESH_AVATAR => 32 << 10,
        MessageID.CMD_GLOBAL_CHAT or MessageID.CMD_CHAT or MessageID.CMD_REPORT_USER => 8 << 10,
        MessageID.CMD_CONTROLLER_MODULE_AMMUNITION_COUNT or MessageID.CMD_CONTROLLER_FIRE_SYSTEM_AMMUNITION_COUNT => 8 << 10,

        // All others fit into a datagram, even when they are forwarded.
        _ => 1000
    };

    /// <summary>
    /// Null becomes an empty text, so fields are never null after clamping. A text that fits is
    /// returned as it is, without a copy.
    /// </summary>
    public static string Clamp(string? text, int max) => text is null ? "" : text.Length <= max ? text : text[..max];

    /// <summary>Cleans and shortens names and other texts that are shown in one line, see <see cref="PlayerText"/>.</summary>
    public static string ClampName(string? name, int max) => Clamp(PlayerText.CleanLine(name), max);

    /// <summary>
    /// Null counts as within the limit here and in the other overloads, so optional fields pass.
    /// Where a value is required, the caller has to check for null itself. The maximum itself is
    /// still allowed.
    /// </summary>
    public static bool IsWithin(string? text, int max) => text is null || text.Length <= max;

    public static bool IsWithin(byte[]? bytes, int max) => bytes is null || bytes.Length <= max;

    public static bool IsWithin<T>(IReadOnlyCollection<T>? list, int max) => list is null || list.Count <= max;

    /// <summary>
    /// Changes the object in place. Only the nickname goes through ClampName, since it is shown to
    /// others as a line; the e-mail address and device id are merely cut, so their characters stay
    /// as they were sent.
    /// </summary>
    public static void ClampAccountInfo(AccountInfo account)
    {
        account.NickName = ClampName(account.NickName, NICK_NAME);
        account.Email = Clamp(account.Email, EMAIL);
        account.DeviceUid = Clamp(account.DeviceUid, DEVICE_UID);
    }

    /// <summary>
    /// Limits the same identifying fields as ClampAccountInfo, and the device's description. Other
    /// fields of the message are not touched, so a new text field needs its own line here.
    /// </summary>
    public static void ClampLogInAccount(LogInAccount account)
    {
        account.Email = Clamp(account.Email, EMAIL);
        account.DeviceUid = Clamp(account.DeviceUid, DEVICE_UID);
        account.DeviceMeta = Clamp(account.DeviceMeta, DEVICE_META);
    }

    /// <summary>
    /// The motto is free text that players write, so it is cleaned as well as cut. The other fields
    /// are only cut.
    /// </summary>
    public static void ClampAvatarInfo(AvatarInfo avatar)
    {
        avatar.Avatar = Clamp(avatar.Avatar, AVATAR_FIELD);
        avatar.AvatarFrame = Clamp(avatar.AvatarFrame, AVATAR_FIELD);
        avatar.AvatarBackground = Clamp(avatar.AvatarBackground, AVATAR_FIELD);
        avatar.AvatarTitle = Clamp(avatar.AvatarTitle, AVATAR_FIELD);
        avatar.NationFlag = Clamp(avatar.NationFlag, AVATAR_FIELD);
        avatar.Motto = ClampName(avatar.Motto, MOTTO);
    }

    /// <summary>
    /// Copies a vehicle's looks and equipment, and limits their texts and lists: other players' games have to load, draw and count all of it.
    /// </summary>
    public static VehicleInfoState CleanLooks(VehicleInfoState looks)
    {
        // Starting from an empty object means that only what is copied below gets through, and
        // that the caller's object remains unchanged. A new field of the message is dropped until
        // it is added here.
        var clean = new VehicleInfoState { VehicleGuid = Clamp(looks.VehicleGuid, GUID) };
        // Supplies are optional: if the sender left them out, they stay unset in the copy, instead
        // of becoming an object full of zeros. The same holds for camouflage and gun mark below.
        if (looks.TankJoinInfo is { } supplies)
        {
            clean.TankJoinInfo = new TankJoinInfo
            {
                SmokeCount = supplies.SmokeCount,
                SmokeInterval = supplies.SmokeInterval,
                FireExtinguisherCount = supplies.FireExtinguisherCount,
                FireExtinguisherInterval = supplies.FireExtinguisherInterval
            };
        }

        // Duplicates go before the limit applies, so they use up no place: A, A, B, C, D becomes
        // A, B, C. The order of the rest is kept.
        clean.EquipmentGuids.AddRange(looks.EquipmentGuids.Distinct().Take(MAX_EQUIPMENT).Select(static guid => Clamp(guid, GUID)));
        // Slots outside the range are dropped, and of several entries for one slot the first wins.
        // So at most MAX_DECALS entries remain, without a separate limit on their number.
        clean.DecalSlotStates.AddRange(looks.DecalSlotStates.Where(static slot => slot.SlotId is >= 0 and < MAX_DECALS).DistinctBy(static slot => slot.SlotId).Select(static slot => new VehicleDecalSlotState
        {
            SlotId = slot.SlotId,
            DecalGuid = Clamp(slot.DecalGuid, GUID),
            ItemGuid = Clamp(slot.ItemGuid, GUID),
            AttachedIndex = slot.AttachedIndex,
            LocalPosition = Copy(slot.LocalPosition),
            LocalEulerAngles = Copy(slot.LocalEulerAngles),
            LocalScale = Copy(slot.LocalScale)
        }));

        if (looks.OptVehicleCamouflageState is { } camo)
        {
            clean.OptVehicleCamouflageState = new VehicleCamouflageState
            {
                SpringCamo = Clamp(camo.SpringCamo, DISPLAY_NAME),
                SummerCamo = Clamp(camo.SummerCamo, DISPLAY_NAME),
                WinterCamo = Clamp(camo.WinterCamo, DISPLAY_NAME),
                SpringDirtRange = camo.SpringDirtRange,
                SummerDirtRange = camo.SummerDirtRange,
                WinterDirtRange = camo.WinterDirtRange,
                SpringCamoIntensity = camo.SpringCamoIntensity,
                SummerCamoIntensity = camo.SummerCamoIntensity,
                WinterCamoIntensity = camo.WinterCamoIntensity
            };
            // Colours beyond the twelfth are dropped without refusing the vehicle. Each one is
            // copied into a new object, so the copy shares none with the source.
            clean.OptVehicleCamouflageState.CamoMaskColors.AddRange(camo.CamoMaskColors.Take(MaxCamoColors).Select(static own =>
                new CamoMaskColorState { Channel = own.Channel, R = own.R, G = own.G, B = own.B, A = own.A, Season = own.Season }));
        }

        if (looks.OptVehicleGunMarkState is { } mark)
        {
            clean.OptVehicleGunMarkState = new VehicleGunMarkState
            {
                GunMarkDataGuid = Clamp(mark.GunMarkDataGuid, GUID),
                VariantIndex = mark.VariantIndex,
                ForwardOffset = mark.ForwardOffset,
                Scale = mark.Scale,
                VerticalOffset = mark.VerticalOffset
            };
        }

        return clean;

        // Gives the copy vectors of its own, so that later changes to the source do not reach it;
        // a missing vector stays missing.
        static Vector3? Copy(Vector3? vector) => vector is null ? null : new Vector3(vector);
    }

    /// <summary>
    /// Null is accepted, because the room's description is an optional part. The description is
    /// cleaned like a name, which turns line breaks into blanks and leaves a single line.
    /// </summary>
    public static void ClampRoomInfo(RoomMiscInfo? room)
    {
        if (room is null)
            return;

        room.RoomName = ClampName(room.RoomName, ROOM_NAME);
        room.RoomDescription = ClampName(room.RoomDescription, ROOM_DESCRIPTION);
    }

    /// <summary>
    /// The object has to be there, but its version text may be missing, since IsWithin accepts
    /// null.
    /// </summary>
    public static bool IsValid(AppVerInfo? version) => version is not null && IsWithin(version.AppVersion, APP_VERSION);

    /// <summary>
    /// Refuses texts that are too long instead of cutting them: a shortened GUID or share code
    /// would name something else or nothing. This serves as the test for each vehicle in a room, so
    /// a null entry in the list is refused too.
    /// </summary>
    public static bool IsValid(VehicleMiscInfo? vehicle) => vehicle is not null && IsNamed(vehicle.Guid, vehicle.DefaultDisplayName, vehicle.DiyShareCode);

    public static bool IsValid(MapMiscInfo? map) => map is not null && IsNamed(map.Guid, map.DefaultDisplayName, map.DiyShareCode);

    /// <summary>Shortens the room's name and description, and refuses it if anything else is out of bounds.</summary>
    /// <param name="reason">For the log.</param>
    public static bool ValidateAndClamp(OneRoom? room, out string reason)
    {
        // An empty reason means that the room is accepted. The names may already have been changed
        // when a later check refuses the room, so a refused object is not in its first state.
        reason = Fault(room);
        return reason.Length == 0;
    }

    /// <summary>
    /// Checks designs on their own, by the same rules as within a room. It changes nothing, and
    /// accepts null as no designs.
    /// </summary>
    public static bool ValidateUserDefinedData(RoomUserDefinedData? data, out string reason)
    {
        reason = Fault(data);
        return reason.Length == 0;
    }

    /// <summary>
    /// Returns the first fault found, or an empty text. The order matters: the checks for null and
    /// for valid vehicles protect the accesses that follow, and the cheap counts come before the
    /// serialization at the end.
    /// </summary>
    private static string Fault(OneRoom? room)
    {
        if (room is null)
            return "room_null";
        if (room.MapInfo is null)
            return "map_info_null";
        if (room.BattleModeSetting is null)
            return "battle_mode_setting_null";
        if (!IsValid(room.MapInfo))
            return "map_info_fields";
        if (room.VehicleInfos.Count > MAX_VEHICLE_INFOS)
            return $"vehicle_infos={room.VehicleInfos.Count}>{MAX_VEHICLE_INFOS}";
        if (!room.VehicleInfos.TrueForAll(IsValid))
            return "vehicle_info_fields";

        // IsValid has already measured the display names as they were sent, so one of 300 units
        // was refused above and is not shortened here. This step only has to clean them. The
        // room's own name and description, in contrast, are cut to size by ClampRoomInfo.
        room.MapInfo.DefaultDisplayName = ClampName(room.MapInfo.DefaultDisplayName, DISPLAY_NAME);
        foreach (VehicleMiscInfo vehicle in room.VehicleInfos)
            vehicle.DefaultDisplayName = ClampName(vehicle.DefaultDisplayName, DISPLAY_NAME);
        ClampRoomInfo(room.RoomInfo);

        if (room.BattleModeSetting.BaseGameBattleSetting is { } battle)
        {
            if (battle.BotNumber > MAX_BOT_NUMBER)
                return $"bot_number={battle.BotNumber}>{MAX_BOT_NUMBER}";
            // NaN, infinity and negative values are refused, while zero is allowed.
            if (!IsTime(battle.AviationCd))
                return $"aviation_cd={battle.AviationCd}";
        }

        // Rooms without zones skip these checks, since any link of this chain may be missing.
        if (room.BattleModeSetting.OptCaptureZoneGameBattleSetting?.ZoneConfig is { } zones)
        {
            if (!IsWithin(zones.CaptureZones, MAX_ZONES) || !IsWithin(zones.ZoneChains, MAX_ZONE_CHAINS))
                return $"zones={zones.CaptureZones.Count}, chains={zones.ZoneChains.Count}";
            // A zone without a capture point, or with an unnamed one, passes. A name that is too
            // long refuses the room.
            if (!zones.CaptureZones.TrueForAll(static zone => IsWithin(zone.ZoneCapturePoint?.PointName, ZONE_NAME)))
                return "zone_name";
            // Adds up the places of all zones, and keeps the sum for the message. The number of
            // zones is limited above, but each could still bring a long list.
            if (zones.CaptureZones.Sum(static zone => zone.SpawnTransforms.Count) is > MAX_ZONE_PLACES and var places)
                return $"zone_places={places}>{MAX_ZONE_PLACES}";
        }

        if (room.GameModeInfo is { } rules && !IsTime(rules.RepairTimeCoff))
            return $"repair_time_coff={rules.RepairTimeCoff}";
        return Fault(room.OptUserDefinedData);
    }

    /// <summary>
    /// Null is no fault, as rooms without designs leave this out.
    /// </summary>
    private static string Fault(RoomUserDefinedData? data)
    {
        if (data is null)
            return "";
        if (data.UserDefineLists.Count > MAX_VEHICLE_INFOS)
            return $"user_define_lists={data.UserDefineLists.Count}>{MAX_VEHICLE_INFOS}";

        foreach (BinaryData? design in data.UserDefineLists)
        {
            // Comes before the limit on the hash list, which reads the entry.
            if (design is null)
                return "user_define_null";
            if (!IsWithin(design.HashLists, MAX_HASH_LIST))
                return $"user_define_hash_list={design.HashLists!.Length}>{MAX_HASH_LIST}";
        }

        // A missing map, or one without a hash list, passes as null. So both are known to exist
        // where the message reads the length.
        if (!IsWithin(data.MapUserDefined?.HashLists, MAX_HASH_LIST))
            return $"map_user_defined_hash_list={data.MapUserDefined!.HashLists!.Length}>{MAX_HASH_LIST}";
        // Measures the data as serialized, since many lists can each be within bounds and still be
        // too much together. The limit is 24 × 1024 = 24576 bytes, and exactly that many still
        // pass.
        return Wire.Write(data).Length is > MAX_USER_DEFINED and var length ? $"user_defined={length}>{MAX_USER_DEFINED}" : "";
    }

    /// <summary>
    /// The three texts by which vehicles and maps are identified and shown, each with its own
    /// limit. Null passes for each of them.
    /// </summary>
    private static bool IsNamed(string guid, string name, string shareCode) =>
        IsWithin(guid, GUID) && IsWithin(name, DISPLAY_NAME) && IsWithin(shareCode, SHARE_CODE);

    /// <summary>
    /// The test for finite numbers refuses positive infinity, which the comparison with zero alone
    /// would let through.
    /// </summary>
    private static bool IsTime(float seconds) => float.IsFinite(seconds) && seconds >= 0;
}
