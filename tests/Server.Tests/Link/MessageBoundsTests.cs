/*
 * Checks how MessageBounds treats what clients send: a room is accepted or refused with a reason,
 * names are reduced to one line, and a vehicle's looks are cut down. The room test builds one
 * valid room, lets a row of Rooms alter it, then compares the result and the fault text. Rooms and
 * looks that break a limit are handled differently: the room is refused, while CleanLooks returns
 * a reduced copy of the state.
 */
using GServerCrossPlatformGameImplSharedLibs.Message;
using Network.Battle;
using Network.Lobby;
using Xunit;

namespace Vantrel.Tests;

public sealed class MessageBoundsTests
{
    /// <summary>
    /// Pairs the expected fault text with the change that causes it; an empty text means that the
    /// room must pass. Some rows stand on both sides of a limit: 128 bots pass and 129 do not. The
    /// last two rows count 8 for each entry, so 4000 entries make 32000 and are refused, while 2500
    /// make 20000 and stay below 24576.
    /// </summary>
    public static TheoryData<string, Action<OneRoom>> Rooms() => new()
    {
        { "", _ => { } },
        { "", room => room.BattleModeSetting!.BaseGameBattleSetting!.BotNumber = 128 },
        { "bot_number=129>128", room => room.BattleModeSetting!.BaseGameBattleSetting!.BotNumber = 129 },
        { "aviation_cd=-1", room => room.BattleModeSetting!.BaseGameBattleSetting!.AviationCd = -1 },
        { "repair_time_coff=NaN", room => room.GameModeInfo = new GameModeInfo { RepairTimeCoff = float.NaN } },
        { "map_info_null", room => room.MapInfo = null },
        { "map_info_fields", room => room.MapInfo!.Guid = new string('x', 257) },
        { "vehicle_infos=4097>4096", room => room.VehicleInfos.AddRange(Enumerable.Repeat(new VehicleMiscInfo(), 4097)) },
        { "zones=129, chains=0", room => Zones(room).CaptureZones.AddRange(Enumerable.Repeat(new CaptureZone(), 129)) },
        { "zones=0, chains=1025", room => Zones(room).ZoneChains.AddRange(Enumerable.Repeat(new ZoneChain(), 1025)) },
        {
            "zone_places=2049>2048", room =>
            {
                // A single zone is enough to break this limit, so the row does not touch the limit
                // on zones.
                var zone = new CaptureZone();
                zone.SpawnTransforms.AddRange(Enumerable.Repeat(new Transform(), 2049));
                Zones(room).CaptureZones.Add(zone);
            }
        },
        { "vehicle_info_fields", room => room.VehicleInfos.Add(new VehicleMiscInfo { DiyShareCode = new string('x', 513) }) },
        { "user_define_hash_list=1025>1024", room => room.OptUserDefinedData = new RoomUserDefinedData { UserDefineLists = { new BinaryData { HashLists = new uint[1025] } } } },
        { "map_user_defined_hash_list=1025>1024", room => room.OptUserDefinedData = new RoomUserDefinedData { MapUserDefined = new BinaryData { HashLists = new uint[1025] } } },
        { "", room => (room.OptUserDefinedData = new RoomUserDefinedData()).UserDefineLists.AddRange(Enumerable.Repeat(new BinaryData { HashLists = [uint.MaxValue] }, 2500)) },
        { "user_defined=32000>24576", room => (room.OptUserDefinedData = new RoomUserDefinedData()).UserDefineLists.AddRange(Enumerable.Repeat(new BinaryData { HashLists = [uint.MaxValue] }, 4000)) }
    };

    /// <summary>
    /// Puts a new, empty zone configuration into the room and returns it for the row to fill. A
    /// second call on the same room would discard what the first one added.
    /// </summary>
    private static CaptureZoneConfig Zones(OneRoom room) =>
        (room.BattleModeSetting!.OptCaptureZoneGameBattleSetting = new CaptureZoneGameBattleSetting { ZoneConfig = new CaptureZoneConfig() }).ZoneConfig;

    [Theory, MemberData(nameof(Rooms))]
    public void A_room_out_of_bounds_is_refused_with_the_reason(string reason, Action<OneRoom> alter)
    {
        // The name is longer than the 128 characters allowed, so that rooms which pass also show
        // the clamping.
        var room = new OneRoom
        {
            RoomInfo = new RoomMiscInfo { RoomName = new string('n', 200) },
            MapInfo = new MapMiscInfo { Guid = "map" },
            BattleModeSetting = new BattleModeSetting { BaseGameBattleSetting = new BaseGameBattleSetting() }
        };
        alter(room);
        Assert.Equal(reason.Length == 0, MessageBounds.ValidateAndClamp(room, out string fault));
        Assert.Equal(reason, fault);
        // A name that is too long is no reason to refuse the room; it is cut in place from 200 to
        // 128 characters.
        if (reason.Length == 0)
            Assert.Equal(128, room.RoomInfo.RoomName.Length);
    }

    /// <summary>
    /// A run of spaces, tabs and line breaks becomes one space, and the ends are trimmed. Combining
    /// marks are composed with their letter. The joiners U+200C and U+200D must survive although
    /// they are invisible, because Persian words and joined emoji need them.
    /// </summary>
    [Theory]
    [InlineData(" Come\r\n\n\tin ", "Come in")]
    [InlineData("a\0b\u202Ec\u200Bd", "abcd")]
    [InlineData("Nguye\u0302\u0303n", "Nguy\u1EC5n")]
    [InlineData("می\u200Cخواهم 👨\u200D👩\u200D👧", "می\u200Cخواهم 👨\u200D👩\u200D👧")]
    public void Names_are_reduced_to_one_line_without_invisible_characters(string name, string shown) => Assert.Equal(shown, MessageBounds.ClampName(name, MessageBounds.ROOM_NAME));

    /// <summary>
    /// More would be unfair, and slow for others: each piece of equipment is an advantage, and each decal draws the hull once more.
    /// </summary>
    [Fact]
    public void A_vehicle_has_no_more_equipment_and_decals_than_the_garage_allows()
    {
        // The repeated "liner" must not use up a place: of the 63 entries, the first three
        // different ones remain.
        var looks = new VehicleInfoState { EquipmentGuids = { "liner", "liner", "rammer" }, OptVehicleCamouflageState = new VehicleCamouflageState { SummerCamo = new string('x', 300) } };
        looks.EquipmentGuids.AddRange(Enumerable.Range(0, 60).Select(static i => $"{i}"));
        // The remainder keeps the sign in C#, so the slots run from -5 to 19 and then repeat. Only
        // slots 0 to 14 are kept, each with the first decal that names it: slot 0 keeps "0", not
        // "20".
        looks.DecalSlotStates.AddRange(Enumerable.Range(-5, 2000).Select(static i => new VehicleDecalSlotState { SlotId = i % 20, DecalGuid = $"{i}", LocalScale = new Vector3(1, 2, 3) }));
        looks.OptVehicleCamouflageState.CamoMaskColors.AddRange(Enumerable.Repeat(new CamoMaskColorState { G = 1 }, 1000));

        VehicleInfoState clean = MessageBounds.CleanLooks(looks);
        Assert.Equal(["liner", "rammer", "0"], clean.EquipmentGuids);
        Assert.Equal(Enumerable.Range(0, 15).Select(static i => (i, $"{i}", 3f)), clean.DecalSlotStates.Select(static slot => (slot.SlotId, slot.DecalGuid, slot.LocalScale!.Z)));
        Assert.Equal((256, 12), (clean.OptVehicleCamouflageState!.SummerCamo.Length, clean.OptVehicleCamouflageState.CamoMaskColors.Count));
    }
}
