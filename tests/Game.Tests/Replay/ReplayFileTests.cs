/*
 * Checks the replay file format and the classes that read it: the bytes of the layout, the order
 * of records and chunks, the refusal of damaged files, the memory budget, the sampling of poses
 * and the playback stream. Files are mostly made in memory by Write, which runs a real
 * ReplayFileWriter and closes it, since the index and the footer come last. Damaged files are cut
 * or changed from Good, or put together by hand in Bomb when the writer would not produce them.
 */
using System.Buffers.Binary;
using System.IO.Compression;
using Network.Replay;
using ProtoBuf;
using Vantrel.Core.Replay;
using Vantrel.Engine;
using Xunit;
using Battle = Network.Battle;

namespace Vantrel.Tests;

public sealed class ReplayFileTests
{
    [Fact]
    public void Others_can_walk_a_file_with_nothing_but_its_layout()
    {
        // A keyframe begins a chunk, so these three records make three chunks: the damage event
        // alone, then one for each keyframe.
        byte[] file = Write(writer =>
        {
            writer.WriteMessage(5, ReplayMsgType.ReplayMsgTypeDamage, new ReplayDamageEvent { AttackerEntityId = -1, VictimEntityId = 7 });
            writer.WriteMessage(10000, ReplayMsgType.ReplayMsgTypeKeyframe, new ReplayKeyframe());
            writer.WriteMessage(20000, ReplayMsgType.ReplayMsgTypeKeyframe, new ReplayKeyframe());
        });

        Assert.Equal("THRP"u8, file.AsSpan(file.Length - 4));
        // The file ends with twelve bytes: the place of the index as eight bytes, little endian,
        // then the four letters.
        int index = (int)BinaryPrimitives.ReadInt64LittleEndian(file.AsSpan(file.Length - 12));

        // The last entry of the index has a keyframe; after the entries come the keyframes' times, packed.
        ReadOnlySpan<byte> entries = file.AsSpan(index + 1, file[index]);
        // The index must reach exactly to the footer. Its length fits into one byte here because
        // it is below 128; a longer one would take several.
        Assert.Equal(file.Length - 12, index + 1 + entries.Length);
        // The times are varints, seven bits to a byte with the lowest first: 90 4E is 16 + 78 *
        // 128 = 10000, and A0 9C 01 is 32 + 28 * 128 + 16384 = 20000.
        Assert.EndsWith("2001" + "1205904EA09C01", Convert.ToHexString(entries));

        // The first chunk follows the header: start 5, end 5, one record, its length, packed.
        int chunk = 1 + file[0];
        // Seven bytes are compared, up to the tag of the packed length. The length itself is the
        // next byte, at chunk + 8, and is left out because it depends on the compression.
        Assert.Equal("0805" + "1005" + "1801" + "20", Convert.ToHexString(file.AsSpan(chunk + 1, 7)));
        int payload = chunk + 1 + file[chunk];
        // The stream gets just the payload, so the bytes of the next chunk can't be taken for a
        // part of this one.
        using var gzip = new GZipStream(new MemoryStream(file, payload, file[chunk + 8]), CompressionMode.Decompress);
        var unpacked = new MemoryStream();
        gzip.CopyTo(unpacked);

        // The length; time 5, type 8, and a body: -1 takes ten bytes.
        Assert.Equal("13" + "0805" + "1008" + "1A0D" + "08FFFFFFFFFFFFFFFFFF01" + "1007", Convert.ToHexString(unpacked.ToArray()));
    }

    [Fact]
    public void Records_come_back_in_their_order_and_a_keyframe_begins_a_chunk()
    {
        byte[] file = Write(writer =>
        {
            // Thirty records of 10000 bytes and more don't fit into one chunk: the first is closed
            // after the record at 27. The keyframe at 30 then opens a third, though the second
            // holds only three records.
            writer.WriteMessage(0, ReplayMsgType.ReplayMsgTypeKeyframe, new ReplayKeyframe());
            for (uint time = 1; time <= 30; time++)
                writer.WriteMessage(time, ReplayMsgType.ReplayMsgTypeVehicleSpawned, new ReplayVehicleSpawned { CamoData = new byte[10000] });
            writer.WriteMessage(30, ReplayMsgType.ReplayMsgTypeKeyframe, new ReplayKeyframe());
        });

        using var reader = new ReplayFileReader(new MemoryStream(file));
        Assert.Equal([(0u, 27u, true), (28u, 30u, false), (30u, 30u, true)], reader.Index.Chunks.Select(c => (c.StartMs, c.EndMs, c.HasKeyframe)));
        Assert.Equal([0u, 30u], reader.Index.KeyframeTimesMs!);
        Assert.Equal([0u, .. Enumerable.Range(1, 30).Select(t => (uint)t), 30u], reader.ReadAll().Select(e => e.TimeMs));
        // A seek has to start from a keyframe. Time 29 lies in the second chunk, which has none,
        // so the search goes back to chunk 0; at 30 the third chunk has its own.
        Assert.Equal([0, 0, 2], new uint[] { 0, 29, 30 }.Select(reader.FindSeekChunk));
    }

    /// <summary>Players keep their replays, so old ones must remain readable.</summary>
    [Fact]
    public void A_battle_that_was_recorded_long_ago_can_still_be_read_to_the_last_byte()
    {
        using var reader = new ReplayFileReader(File.OpenRead(Path.Combine(AppContext.BaseDirectory, "Data/Replay/skirmish.threc")));
        Assert.Equal(("Skirmish", "proving-ground", 150), (reader.Header.GameModeId, reader.Header.MapGuid, reader.Header.PoseIntervalMs));
        var seen = new SortedSet<uint>();
        foreach (ReplayEnvelope envelope in reader.ReadAll())
        {
            seen.Add(envelope.MsgType);
            // Decoding and encoding again must give the same bytes. A type that is not listed
            // gives null, which differs from its body.
            Assert.Equal(envelope.Body, (ReplayMsgType)envelope.MsgType switch
            {
                ReplayMsgType.ReplayMsgTypeVehicleSpawned => Again<ReplayVehicleSpawned>(envelope),
                ReplayMsgType.ReplayMsgTypeVehicleRemoved => Again<ReplayVehicleRemoved>(envelope),
                ReplayMsgType.ReplayMsgTypeTankPose => Again<ReplayTankPose>(envelope),
                ReplayMsgType.ReplayMsgTypeFire => Again<ReplayFireEvent>(envelope),
                ReplayMsgType.ReplayMsgTypeBulletSpawned => Again<ReplayBulletSpawned>(envelope),
                ReplayMsgType.ReplayMsgTypeDamage => Again<ReplayDamageEvent>(envelope),
                ReplayMsgType.ReplayMsgTypeBuffApplied => Again<ReplayBuffApplied>(envelope),
                ReplayMsgType.ReplayMsgTypeBuffRemoved => Again<ReplayBuffRemoved>(envelope),
                ReplayMsgType.ReplayMsgTypeModeScore => Again<ReplayModeScore>(envelope),
                ReplayMsgType.ReplayMsgTypeKeyframe => Again<ReplayKeyframe>(envelope),
                ReplayMsgType.ReplayMsgTypeCameraControl => Again<ReplayCameraControlFrame>(envelope),
                ReplayMsgType.ReplayMsgTypeModuleStateChanged => Again<ReplayModuleStateChanged>(envelope),
                ReplayMsgType.ReplayMsgTypeProjectilePose => Again<ReplayProjectilePose>(envelope),
                ReplayMsgType.ReplayMsgTypeProjectileRemoved => Again<ReplayProjectileRemoved>(envelope),
                _ => null
            });
        }

        // As many types as the switch lists, so each of them has been tried on real data.
        Assert.Equal(14, seen.Count);

        // Decodes a record and encodes it again. Its class must declare all fields, since others would be copied unread.
        static byte[] Again<T>(ReplayEnvelope envelope) where T : WireRecord, new()
        {
            T record = ReplayFileFormat.DecodeBody<T>(envelope);
            Assert.Null(((IExtensible)record).GetExtensionObject(createIfMissing: false));
            return Wire.Write(record);
        }
    }

    [Fact]
    public void Poses_of_hours_fit_into_a_replay_and_all_else_up_to_a_gigabyte()
    {
        // One budget for all three checks, so their order matters. The tank poses, nearly 16 GB,
        // are not held against the limit; 63 other records of 16 MB make 1008 MB, and the next
        // would reach 1024.
        var measure = new ReplayMemoryBudget();
        byte[] body = new byte[16 << 20];
        Assert.True(Fits(1000, ReplayMsgType.ReplayMsgTypeTankPose));
        Assert.True(Fits(63, ReplayMsgType.ReplayMsgTypeProjectilePose));
        Assert.False(Fits(1, ReplayMsgType.ReplayMsgTypeProjectilePose));

        // The same envelope is offered again and again, so the test itself needs only one body.
        // All stops at the first refusal.
        bool Fits(int records, ReplayMsgType type) => Enumerable.Repeat(new ReplayEnvelope { MsgType = (uint)type, Body = body }, records).All(record => measure.TryAdd(record));
    }

    /// <summary>
    /// Each case names a part of the expected message and makes its file on demand. The first file
    /// begins with a length of 7 &lt;&lt; 28, about 1.9 billion, followed by two bytes. The version
    /// is the third byte, after the header's length and the field's tag. In the last case the
    /// single zero reads as one empty message, so the second of the two promised is missing.
    /// </summary>
    public static TheoryData<string, Func<byte[]>> BadFiles => new()
    {
        { "it ends within", () => [0x80, 0x80, 0x80, 0x80, 0x07, 1, 2] },
        { "Missing replay header", () => [] },
        { "footer magic", () => Good[..^20] },
        { "format version 12 is not supported; expected 13", () => [.. Good[..2], 12, .. Good[3..]] },
        { "it ends too early", () => [.. Good[..^12], .. BitConverter.GetBytes(long.MaxValue), .. Good[^4..]] },
        { "cannot be unpacked", () => Changed(Good.Length / 2) },
        { "unpacks to more than 64 MB", () => Bomb(Wire.MaxRecordLength + 1, count: 1) },
        { "claims", () => Bomb(Wire.MaxRecordLength / 2, count: uint.MaxValue) },
        { "truncated at message 1/2", () => Bomb(1, count: 2) }
    };

    [Theory, MemberData(nameof(BadFiles))]
    public void A_bad_file_is_refused_before_it_costs_anything(string message, Func<byte[]> bytes)
    {
        byte[] file = bytes();
        // Counted from here, so that making the file, which takes 64 MB itself for a bomb, is not
        // charged to the reader.
        long before = GC.GetAllocatedBytesForCurrentThread();
        var refusal = Assert.Throws<BadDataException>(() =>
        {
            using var reader = new ReplayFileReader(new MemoryStream(file));
            foreach (ReplayEnvelope envelope in reader.ReadAll())
                GC.KeepAlive(envelope);
        });
        Assert.Contains(message, refusal.Message);
        // Some 320 MB are allowed, far less than the lengths and counts that the files claim would
        // take.
        Assert.InRange(GC.GetAllocatedBytesForCurrentThread() - before, 0, 5L * Wire.MaxRecordLength);
    }

    /// <summary>
    /// Time, the samples expected on both sides, and the progress between them. The samples lie at
    /// 50, 100, 100 and 200. Time 75 is halfway from sample 0 to 1; 100 starts from the later of
    /// the two samples there; before the first and from the last on, the same sample stands on both
    /// sides with progress 0.
    /// </summary>
    public static TheoryData<double, int, int, float> Times => new()
    {
        { 0, 0, 0, 0 }, { 50, 0, 0, 0 }, { 75, 0, 1, 0.5f }, { 100, 2, 3, 0 }, { 150, 2, 3, 0.5f }, { 200, 3, 3, 0 }, { 999, 3, 3, 0 }
    };

    [Theory, MemberData(nameof(Times))]
    public void A_time_lies_between_two_samples_whatever_was_asked_before(double time, int from, int to, float progress)
    {
        var timeline = new ReplayPoseTimeline<string>();
        // Without samples there is nothing to give, and the timeline says so instead of throwing.
        Assert.False(timeline.TrySample(time, out _, out _, out _));

        timeline.Configure([(50, "0"), (100, "1"), (100, "2"), (200, "3")]);
        // Earlier questions in the last gap (199) and in the first (51) must not change the
        // answer, whether time then goes forwards or backwards.
        foreach (double earlier in new[] { time, 199, 51 })
        {
            timeline.TrySample(earlier, out _, out _, out _);
            Assert.True(timeline.TrySample(time, out string a, out string b, out float part));
            Assert.Equal((from.ToString(), to.ToString(), progress), (a, b, part));
        }
    }

    [Fact]
    public void Playback_finds_every_pose_though_it_keeps_few_and_skips_what_is_no_place()
    {
        string path = Path.GetTempFileName();
        File.WriteAllBytes(path, Write(writer =>
        {
            writer.WriteMessage(0, ReplayMsgType.ReplayMsgTypeCameraControl, new ReplayCameraControlFrame { WorldPosition = new(), WorldRotation = Battle.Quaternion.Identity });
            for (uint second = 0; second < 100; second++)
            {
                // One shot before the keyframe and one after it, at the same time: only their
                // order in the file tells which of them the keyframe includes.
                writer.WriteMessage(second * 1000, ReplayMsgType.ReplayMsgTypeFire, new ReplayFireEvent { FireId = 1 });
                writer.WriteMessage(second * 1000, ReplayMsgType.ReplayMsgTypeKeyframe, new ReplayKeyframe());
                writer.WriteMessage(second * 1000, ReplayMsgType.ReplayMsgTypeFire, new ReplayFireEvent { FireId = 2 });
                writer.WriteMessage(second * 1000, ReplayMsgType.ReplayMsgTypeTankPose, Pose(second));
                // Neither this pose nor the one without a position may become a sample. If one
                // did, the interpolation over the rest of the second would fail.
                writer.WriteMessage(second * 1000 + 500, ReplayMsgType.ReplayMsgTypeTankPose, Pose(float.NaN));
                writer.WriteMessage(second * 1000 + 600, ReplayMsgType.ReplayMsgTypeTankPose, new ReplayTankPose { EntityId = 3 });
                writer.WriteMessage(second * 1000 + 700, ReplayMsgType.ReplayMsgTypeProjectileRemoved, new ReplayProjectileRemoved { BulletUid = second });
            }
        }));

        var stream = new ReplayPlaybackStream();
        Assert.True(stream.Load(path));
        // The times jump between the ends of the file, so poses that were dropped have to be read
        // again. X equals the second: 50.25 lies a quarter of the way from 50 to 51.
        foreach (double second in new[] { 0, 50.25, 99, 1.5, 98.75 })
        {
            Assert.True(stream.TrySampleTank(3, second * 1000, out ReplayTankPose from, out ReplayTankPose to, out float progress));
            Assert.Equal(second, float.Lerp(from.Position!.X, to.Position!.X, progress), 0.001);
            // Unit 3 is a tank, and its number must not be found among the projectiles.
            Assert.False(stream.TrySampleFlight(3, second * 1000, out _, out _, out _));
        }

        List<uint> seen = [];
        // The event at 97700 itself is passed over. Pumping includes its end: 98699 stops short of
        // the event at 98700, which comes with the second call, while the one at 99700 is still
        // delivered. Keyframes and poses are not handed out as events.
        stream.SeekCursorTo(97700);
        stream.PumpEvents(98699, envelope => seen.Add(envelope.TimeMs));
        stream.PumpEvents(99700, envelope => seen.Add(envelope.TimeMs));
        Assert.Equal([98000u, 98000u, 98700u, 99000u, 99000u, 99700u], seen);
        Assert.True(stream.IsExhausted(stream.TotalMs));
        // The last keyframe at or before the time is given, here the one at 1000.
        Assert.NotNull(stream.GetKeyframeAt(1999, out uint keyframeMs));
        Assert.Equal(1000u, keyframeMs);

        // Of the events at the keyframe's own time, the keyframe includes only those that came before it.
        List<int> shots = [];
        stream.SeekCursorTo(keyframeMs);
        stream.PumpEvents(keyframeMs, envelope => shots.Add(ReplayFileFormat.DecodeBody<ReplayFireEvent>(envelope).FireId));
        Assert.Equal([2], shots);

        // The file belongs to the player, who may delete it now; afterwards the stream must not hold it either.
        File.Delete(path);
        stream.Clear();
        Assert.Null(stream.Header);
    }

    /// <summary>
    /// Made once and shared, so it must not be changed in place. The sine makes the poses differ,
    /// which keeps the packed data large enough for the middle of the file to lie within it.
    /// </summary>
    private static byte[] Good { get; } = Write(writer =>
    {
        for (uint i = 0; i < 1000; i++)
            writer.WriteMessage(i, ReplayMsgType.ReplayMsgTypeTankPose, Pose(MathF.Sin(i)));
    });

    private static byte[] Write(Action<ReplayFileWriter> records)
    {
        var file = new MemoryStream();
        // The writer must be closed before the bytes are taken, as closing it completes the file.
        // ToArray still works if that closes the memory stream too.
        using (var writer = new ReplayFileWriter(file, compressChunks: true))
        {
            writer.WriteHeader(new ReplayHeader());
            records(writer);
        }

        return file.ToArray();
    }

    private static byte[] Changed(int place)
    {
        // A copy, since the other cases use Good as well. The change flips a single bit.
        byte[] file = [.. Good];
        file[place] ^= 0x10;
        return file;
    }

    /// <summary>A file whose only chunk unpacks to this many zeros.</summary>
    private static byte[] Bomb(int length, uint count)
    {
        var packed = new MemoryStream();
        // The inner braces of this using matter: gzip writes its last bytes on closing, and the
        // packed length is read only afterwards. The stream stays open for copying.
        using (var gzip = new GZipStream(packed, CompressionLevel.Fastest, leaveOpen: true))
            gzip.Write(new byte[length]);

        var file = new MemoryStream();
        Prefixed(new ReplayHeader { FormatVersion = ReplayFileFormat.FormatVersion });
        // Both places are noted just before the part they point to is written: the index entry
        // needs the start of the chunk, the footer that of the index.
        ulong chunk = (ulong)file.Position;
        Prefixed(new ReplayChunkHeader { MsgCount = count, ByteLen = (uint)packed.Length, Compressed = true });
        packed.WriteTo(file);
        long index = file.Position;
        Prefixed(new ReplayChunkIndex { Chunks = { new ReplayChunkIndexEntry { FileOffset = chunk } } });
        file.Write(BitConverter.GetBytes(index));
        file.Write("THRP"u8);
        return file.ToArray();

        // Writes the length as one byte, which is a valid varint only up to 127. The few fields
        // set here stay below that.
        void Prefixed<T>(T record) where T : WireRecord
        {
            byte[] bytes = Wire.Write(record);
            file.WriteByte((byte)bytes.Length);
            file.Write(bytes);
        }
    }

    /// <summary>
    /// The number 3 is the one that the playback test asks for.
    /// </summary>
    private static ReplayTankPose Pose(float x) =>
        new() { EntityId = 3, Position = new Battle.Vector3(x, 0, 0), Rotation = Battle.Quaternion.Identity };
}
