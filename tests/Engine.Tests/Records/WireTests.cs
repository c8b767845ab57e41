/*
 * Checks the protobuf bytes that Wire writes and the messages it must refuse. Records pairs sample
 * objects with their expected bytes, and further tests cover unknown fields and merging. The rest
 * send messages with false lengths, huge counts or deep nesting, and most of these measure the
 * memory taken until the refusal. The record classes at the end define the fields, so their
 * numbers and types are part of the expected bytes.
 */
using ProtoBuf;
using Vantrel.Protocol;
using Xunit;

namespace Vantrel.Tests;

public sealed class WireTests
{
    /// <summary>
    /// Default and null values are left out, so a new Player has no bytes at all. An empty item or
    /// pose still counts as present: 2A is field 5 with type 2, and 00 is its length.
    /// </summary>
    public static TheoryData<Player, string> Records => new()
    {
        { new Player(), "" },
        { new Player { Name = null!, Items = { new Item() }, Pose = new Pose() }, "2A00" + "3200" },
        {
            Everything,
            // Written by hand from the encoding: key (field * 8 + type), then a varint, fixed bytes, or a length and its bytes.
            "08" + "FBFFFFFFFFFFFFFFFF01" + "1202C3BC" + "1802" + "220D" + "01" + "AC02" + "FFFFFFFFFFFFFFFFFF01" +
            "2A03" + "0A0161" + "2A00" + "320E" + "0D0000C03F" + "1100000000000000C0" + "3A020708" + "4206" + "0A016B" + "120109"
        }
    };

    /// <summary>
    /// Negative integers take ten bytes as varints. The packed scores 1, 300 and -1 therefore need
    /// 1 + 2 + 10 = 13 bytes, which is the 0D after key 22.
    /// </summary>
    internal static Player Everything => new()
    {
        Uid = -5,
        Name = "ü",
        Team = Team.Blue,
        Scores = { 1, 300, -1 },
        Items = { new Item { Guid = "a" }, new Item() },
        Pose = new Pose { X = 1.5f, Time = -2 },
        Body = [7, 8],
        Loads = { ["k"] = [9] }
    };

    [Theory, MemberData(nameof(Records))]
    public void Records_have_the_bytes_that_servers_expect(Player record, string bytes)
    {
        Wire.Warm(typeof(WireTests));
        Assert.Equal(bytes, Convert.ToHexString(Wire.Write(record)));
        // Reading and writing again must give the same bytes, so a field that is lost on reading
        // shows up here.
        Assert.Equal(bytes, Convert.ToHexString(Wire.Write(Wire.Read<Player>(Convert.FromHexString(bytes)))));
    }

    [Fact]
    public void An_older_reader_hands_on_what_it_does_not_know_and_forgets_it_when_recycled()
    {
        byte[] sent = Wire.Write(new Player { Uid = 3, Name = "new", Items = { new Item { Guid = "x" } } });
        // OldPlayer declares only field 1. Name and items must be carried along as unknown fields,
        // or the bytes below would differ.
        var old = Wire.Read<OldPlayer>(sent);
        Assert.Equal(3, old.Uid);
        Assert.Equal(sent, Wire.Write(old));

        old.OnRecycled(isNested: true);
        Assert.Empty(Wire.Write(old));
    }

    [Fact]
    public void Merging_replaces_values_and_lengthens_lists()
    {
        var player = new Player { Uid = 1, Name = "stays", Scores = { 1 } };
        // The message holds no name, so the old one stays. Uid is overwritten, and the 2 is
        // appended to the scores.
        Wire.Merge(Wire.Write(new Player { Uid = 2, Scores = { 2 } }), player);
        Assert.Equal((2, "stays"), (player.Uid, player.Name));
        Assert.Equal([1, 2], player.Scores);
    }

    [Fact]
    public void Lengths_that_nothing_follows_allocate_nothing()
    {
        // Lengths that exceed the data: field 7 with two billion bytes; field 4 with as many packed numbers; an item and an entry whose values end
        // beyond their own length.
        byte[][] lies =
        [
            [0x3A, 0xFF, 0xFF, 0xFF, 0xFF, 0x07, 1], [0x22, 0xFF, 0xFF, 0xFF, 0xFF, 0x07, 1],
            [0x2A, 3, 0x0A, 0xFF, 0xFF, 0xFF, 0xFF, 0x01, 1], [0x42, 3, 0x0A, 0xFF, 0xFF, 0xFF, 0xFF, 0x01, 1]
        ];
        // Reading a good message first gets one-time preparations out of the way, so that they do
        // not count in the measurement.
        Wire.Read<Player>(Wire.Write(Everything));
        foreach (byte[] lie in lies)
        {
            // The counter covers this thread only, so tests running beside this one do not disturb
            // it. The limit of 1 MiB is far below the two billion bytes that are claimed.
            long before = GC.GetAllocatedBytesForCurrentThread();
            Assert.Throws<BadDataException>(() => Wire.Read<Player>(lie));
            Assert.InRange(GC.GetAllocatedBytesForCurrentThread() - before, 0, 1 << 20);
        }
    }

    /// <summary>
    /// Empty items, numbers in a list, empty entries, unknown fields, and bytes that come again and again: each takes far more memory than bytes
    /// in the message.
    /// </summary>
    [Theory]
    [InlineData("", "2A00", 4 << 20)]
    [InlineData("2280808008", "00", 16 << 20)]
    [InlineData("", "4200", 4 << 20)]
    [InlineData("", "7801", 1 << 19)]
    [InlineData("", "3A0107", 1 << 16)]
    public void A_message_that_would_take_far_more_memory_than_it_is_long_is_refused_unread(string start, string part, int times)
    {
        // The start comes once, then the part again and again. In 2280808008 the length is 16 <<
        // 20, which matches the zeros that follow: each is one byte here but four as an int in the
        // list.
        byte[] message = [.. Convert.FromHexString(start), .. Enumerable.Repeat(Convert.FromHexString(part), times).SelectMany(static bytes => bytes)];
        Wire.Read<Player>(Wire.Write(Everything));
        long before = GC.GetAllocatedBytesForCurrentThread();
        Assert.Throws<BadDataException>(() => Wire.Read<Player>(message));
        // So little may be allocated that the refusal must come before the list or the records are
        // built up.
        Assert.InRange(GC.GetAllocatedBytesForCurrentThread() - before, 0, 1 << 20);
    }

    [Fact]
    public void Large_messages_that_hold_something_pass()
    {
        // The counterpart of the refusals: this message is large as well, but its bytes are mostly
        // content, so the memory it needs is in proportion to its length.
        var crowd = new Player { Scores = { 1 }, Body = new byte[32 << 20] };
        crowd.Items.AddRange(Enumerable.Range(0, 200_000).Select(static i => new Item { Guid = i.ToString("D32") }));
        crowd.Scores.AddRange(Enumerable.Range(0, 200_000));
        Assert.Equal(200_000, Wire.Read<Player>(Wire.Write(crowd)).Items.Count);
    }

    [Fact]
    public void Endless_nesting_is_refused()
    {
        byte[] bytes = [];
        for (int depth = 0; depth < 5000; depth++)
        {
            var outer = new MemoryStream();
            // 0x12 is field 2 with type 2, the Inner of an Item. Each round wraps the bytes so far
            // in one more item.
            outer.WriteByte(0x12);
            // Writes the length as a varint, the lowest seven bits first, with 128 added while
            // more follow: 300 becomes AC 02.
            for (int length = bytes.Length; ; length >>= 7)
            {
                outer.WriteByte((byte)(length > 127 ? length & 127 | 128 : length));
                if (length <= 127)
                    break;
            }

            outer.Write(bytes);
            bytes = outer.ToArray();
        }

        Assert.Throws<BadDataException>(() => Wire.Read<Item>(bytes));
    }

    public enum Team { Unspecified, Red, Blue }

    [ProtoContract]
    public sealed class Item : WireRecord
    {
        [ProtoMember(1)] public string Guid { get; set; } = "";
        [ProtoMember(2)] public Item? Inner { get; set; }
    }

    [ProtoContract]
    public sealed class Pose : WireRecord
    {
        [ProtoMember(1)] public float X { get; set; }
        [ProtoMember(2)] public double Time { get; set; }
    }

    /// <summary>
    /// The numbers fix the keys in the bytes, so changing one breaks the expected text. The lists
    /// have no setter and are filled in place.
    /// </summary>
    [ProtoContract]
    public sealed class Player : WireRecord
    {
        [ProtoMember(1)] public int Uid { get; set; }
        [ProtoMember(2)] public string Name { get; set; } = "";
        [ProtoMember(3)] public Team Team { get; set; }
        [ProtoMember(4)] public List<int> Scores { get; } = [];
        [ProtoMember(5)] public List<Item> Items { get; } = [];
        [ProtoMember(6)] public Pose? Pose { get; set; }
        [ProtoMember(7)] public byte[]? Body { get; set; }
        [ProtoMember(8)] public Dictionary<string, byte[]> Loads { get; } = [];
    }

    [ProtoContract]
    public sealed class OldPlayer : WireRecord
    {
        [ProtoMember(1)] public int Uid { get; set; }

        /// <summary>
        /// The base call drops the unknown fields that were kept, and the override must reset its
        /// own. Without both, a recycled record would carry old data into its next use.
        /// </summary>
        public override void OnRecycled(bool isNested)
        {
            base.OnRecycled(isNested);
            Uid = 0;
        }
    }
}
