/*
 * Checks how wire records are written, read, numbered and recycled. The broad tests loop over
 * Records, which reflection collects, and let FilledRecord supply the values, so a new record type
 * is tested without a change here. The others pin exact bytes or texts for a few chosen records.
 * DecodeRaw has protoc decode a record without its schema, and AssertNew compares a recycled
 * record with a fresh one.
 */
using System.Collections;
using System.Diagnostics;
using System.Reflection;
using System.Text.Json;
using GServerSharedLibs.Message.Recycle;
using Network.Battle;
using Network.Common;
using Network.Lobby;
using ProtoBuf;
using Xunit;

namespace Vantrel.Tests;

public sealed class RecordTests
{
    /// <summary>
    /// Abstract bases are left out because the tests create an instance of each type.
    /// </summary>
    private static readonly Type[] Records =
        [.. typeof(WireRecord).Assembly.GetTypes().Where(static type => type.IsSubclassOf(typeof(WireRecord)) && !type.IsAbstract)];

    [Fact]
    public void Every_field_of_every_record_survives_serialization()
    {
        foreach (Type type in Records)
        {
            object sent = FilledRecord.Of(type), received = Activator.CreateInstance(type)!;
            var stream = new MemoryStream();
            WireModel.Model.Serialize(stream, sent);
            byte[] bytes = stream.ToArray();
            // Reads into an instance that already exists, so values its constructor sets are still
            // there unless the bytes replace them.
            WireModel.Model.Deserialize(bytes.AsSpan(), received);
            Assert.Equal(JsonSerializer.Serialize(sent, type), JsonSerializer.Serialize(received, type));
            long room = long.MaxValue;
            Assert.True(RecordSchema.Of(type).TryValidate(bytes, ref room));
            // The bytes hold known fields only, so filtering must give them back unchanged, in the
            // same order.
            Assert.Equal(bytes, RecordSchema.Of(type).WithoutUnknown(bytes));
        }
    }

    [Fact]
    public void Only_servers_and_replays_get_what_a_newer_game_says_beyond_the_known_fields()
    {
        var order = new CmdCreateRoom { Password = "p", OneRoom = new OneRoom { RoomInfo = new RoomMiscInfo { RoomName = "r" }, VehicleInfos = { new VehicleMiscInfo { Guid = "v" } } } };
        byte[] plain = MessageCodec.Pack(order);
        // Adds an unknown field 900 to the message and to the records nested in it, down to a list
        // item, because the filter has to reach each level. Unpack must keep all four, while
        // UnpackUntrusted must lead back to the plain bytes.
        foreach (WireRecord part in new WireRecord[] { order, order.OneRoom, order.OneRoom.RoomInfo, order.OneRoom.VehicleInfos[0] })
            Extensible.AppendValue(part, 900, new byte[20_000]);
        byte[] padded = MessageCodec.Pack(order);
        Assert.Equal(padded, MessageCodec.Pack(MessageCodec.Unpack(padded)));
        Assert.Equal(plain, MessageCodec.Pack(MessageCodec.UnpackUntrusted(padded)));
    }

    [Fact]
    public void A_recycled_record_has_its_default_values()
    {
        foreach (Type type in Records.Where(static type => type.IsSubclassOf(typeof(PooledRecord))))
        {
            // Starts from a record without defaults, as a field that recycling forgets would
            // otherwise go unnoticed.
            object record = FilledRecord.Of(type);
            ((PooledRecord)record).OnRecycled(isNested: true);
            AssertNew(record, type.Name);
        }
    }

    [Fact]
    public void Recycling_a_sent_message_keeps_the_records_it_refers_to()
    {
        // With isNested false, the message's own number goes back to 0, but the transform it
        // refers to keeps its PackTime of 3, since others may still hold that record.
        var move = new CmdPlayerVehicleTransformMove { VehicleId = 7, VehicleTransform = VehicleTransform.Default(3) };
        move.OnRecycled(isNested: false);
        Assert.Equal(0u, move.VehicleId);
        Assert.Equal(3, move.VehicleTransform.PackTime);
    }

    /// <summary>A message without an ID cannot be sent.</summary>
    [Fact]
    public void Every_message_has_an_ID()
    {
        // The two tables together are compared as a set with the records named Cmd, Rsp or Rpc.
        // The test thus fails for such a record without an ID, and also for an ID whose type is
        // not among them.
        IEnumerable<Type> numbered = Network.MessageID.MessageTypes.NameToId.Keys.Concat(WorkshopNetwork.MessageID.MessageTypes.NameToId.Keys);
        Assert.Equal(
            Records.Where(static type => type.Name.StartsWith("Cmd") || type.Name.StartsWith("Rsp") || type.Name.StartsWith("Rpc")).ToHashSet(),
            numbered.ToHashSet());
    }

    [Fact]
    public void Optional_fields_set_to_zero_or_empty_are_written()
    {
        // A tag is the field number times 8 plus the wire type: 0x1A is field 3 with a length,
        // here 0, and 0x18 is field 3 as a varint. The last line reads 0x10, which is field 2, so
        // the target in field 3 counts as never set.
        Assert.Equal([0x1A, 0], Wire.Write(new CmdChat { Text = "" }));
        Assert.Equal([0x18, 0], Wire.Write(new CmdPlayerRadarLock { TargetVehicleId = 0 }));
        Assert.False(Wire.Read<CmdPlayerRadarLock>([0x10, 1]).ShouldSerializeTargetVehicleId());
    }

    [Fact]
    public void The_port_of_a_listener_is_reported_as_in_use()
    {
        // Port 0 lets the system pick a free port, which listener.Port then tells. The listener
        // stays open until the test ends, so the port is taken during the check.
        using var listener = new UdpListener("somebody", 0, System.Net.IPAddress.Loopback);
        Assert.True(WorkshopNetwork.Common.PortUtil.IsPortInUse(listener.Port));
    }

    /// <summary>Programs in other languages read the same fields by the same numbers.</summary>
    [Fact]
    public void Field_numbers_match_what_protoc_decodes()
    {
        var login = new CmdLogIn
        {
            AppVerInfo = new AppVerInfo { BattleLibVersion = 21, LobbyLibVersion = 9 },
            LoginLogInAccount = new LogInAccount { DeviceUid = "d" },
            Region = Region.RegionEurope
        };
        // Each entry is a field number and its value, with braces around a nested record: 3:3 is
        // the region in field 3.
        Assert.Equal("1{1:21 2:9} 2{1:\"d\"} 3:3", DecodeRaw(login));

        var room = new OneRoom
        {
            RoomInfo = new RoomMiscInfo { RoomName = "r" },
            VehicleInfos = { new VehicleMiscInfo { Guid = "v", DiyShareCode = "", VehicleType = EVehicleType.EVehicleTypeFlight } },
            BattleModeSetting = new BattleModeSetting
            {
                BattleMode = EBattleMode.EBattleModeParty,
                OptPartyGameBattleSetting = new PartyGameBattleSetting { CanFire = true }
            },
            OptUserDefinedData = new RoomUserDefinedData { MapUserDefined = new BinaryData { HashLists = [1, 2, 3] } }
        };
        // Without a schema, protoc prints bytes as text with octal escapes, so 1, 2, 3 becomes
        // \001\002\003. The empty share code must still appear, as 5:"".
        Assert.Equal("1{1:\"r\"} 3{1:\"v\" 5:\"\" 7:2} 5{1:4 6{1:1}} 6{2{1:\"\\001\\002\\003\"}}", DecodeRaw(room));

        var snapshot = new BattleSnapshot
        {
            NetworkTime = 1,
            TankVehicleStates =
            {
                new TankVehicleState
                {
                    VehicleId = 5,
                    VehicleTransform = VehicleTransform.Default(2),
                    RadarState = new FlightRadarState { LockedTargetVehicleId = 0 }
                }
            },
            GameModeState = new GameModeState { OptTotalWarGameModeState = new TotalWarGameModeState { LeftTime = 1 } }
        };
        // Fixed-size numbers appear as their raw bits: 0x3ff0000000000000 is the double 1,
        // 0x3f800000 the float 1 and 0x4000000000000000 the double 2. The lock on vehicle 0 must
        // show up as 3:0.
        Assert.Equal(
            "1:0x3ff0000000000000 4{1:5 4{1:\"\" 2{4:0x3f800000} 3:\"\" 4:\"\" 6:0x4000000000000000} 14{3:0}} 6{2{1:0x3ff0000000000000}}",
            DecodeRaw(snapshot));
    }

    // Returns protoc's output in one line, without unnecessary spaces.
    private static string DecodeRaw<T>(T record) where T : WireRecord
    {
        Process protoc;
        try
        {
            protoc = Process.Start(new ProcessStartInfo("protoc", "--decode_raw") { RedirectStandardInput = true, RedirectStandardOutput = true })!;
        }
        catch (System.ComponentModel.Win32Exception)
        {
            // Skip ends the test by throwing, but the compiler does not know that. Without the
            // throw below it, protoc would count as unassigned further down.
            Assert.Skip("needs protoc, from the package protobuf-compiler");
            throw;
        }

        using (protoc)
        {
            Wire.Write(record, protoc.StandardInput.BaseStream);
            // Protoc reads to the end of its input before it prints, so without closing it here
            // ReadToEnd would wait forever.
            protoc.StandardInput.Close();
            // Line breaks and indents shrink to single spaces first, so the replacements below see
            // one form only: "1 { 1: 21 }" becomes "1{1:21}". Texts in the tested records must not
            // contain such patterns themselves.
            string text = string.Join(' ', protoc.StandardOutput.ReadToEnd().Split((char[])[' ', '\n'], StringSplitOptions.RemoveEmptyEntries));
            return text.Replace(": ", ":").Replace(" {", "{").Replace("{ ", "{").Replace(" }", "}");
        }
    }

    /// <summary>
    /// Goes through the public properties, not just the serialized ones; the name grows into a path
    /// such as Type.Field, to show where a value was left.
    /// </summary>
    private static void AssertNew(object record, string name)
    {
        object fresh = Activator.CreateInstance(record.GetType())!;
        foreach (PropertyInfo field in record.GetType().GetProperties(BindingFlags.Public | BindingFlags.Instance))
        {
            object? value = field.GetValue(record);
            // A nested record may stay in place where a fresh parent has null, as long as it is
            // itself like new. In the same way, an emptied collection passes for a missing one.
            if (value is WireRecord)
                AssertNew(value, $"{name}.{field.Name}");
            else
                Assert.True(Equals(value, field.GetValue(fresh)) || value is ICollection { Count: 0 }, $"{name}.{field.Name} is still {value}");
        }
    }
}
