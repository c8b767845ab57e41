/*
 * Lists the readers that are tested with damaged input, each with valid samples and a call that
 * reads one altered file. A row is chosen by name from All, its factory builds the samples, and
 * Read is then run on the variants. A reader may accept a variant or refuse it with
 * BadDataException; results are mostly thrown away, because only other exceptions count. Where a
 * checksum, signature or compression would stop most variants early, the inner content is altered
 * and Pack wraps it again. The Look methods go a step further and use a design that passes
 * validation.
 */
using System.Net.WebSockets;
using System.Text;
using Frontend.Runtime.Impl.GameImpl.Extension;
using Network.Lobby;
using Network.Replay;
using Vantrel.ContentBuilder;
using Vantrel.Core;
using Vantrel.Core.AssetSystem;
using Vantrel.Core.Data;
using Vantrel.Core.GameMode.Campaign;
using Vantrel.Core.Replay;
using Vantrel.Data;
using Vantrel.Engine;
using Vantrel.Server;
using Vantrel.Tests.Assets;
using Vantrel.Tests.Vehicle.Crew;

namespace Vantrel.Tests.Fuzzing;

/// <summary>A reader of untrusted bytes.</summary>
/// <param name="Files">Valid samples, from which <see cref="Mutator"/> makes others.</param>
/// <param name="Read">May throw <see cref="BadDataException"/> and nothing else.</param>
/// <param name="Pack">Wraps altered content in a valid file. Null if the files themselves are altered.</param>
internal sealed record FuzzTarget(byte[][] Files, Action<byte[]> Read, Func<byte[], byte[]>? Pack = null)
{
    /// <summary>Usual number of altered files. Lower for slow readers.</summary>
    public int Rounds { get; init; } = 200;
}

/// <summary>
/// Readers of untrusted bytes. A new reader needs a new row here, or in <c>DamagedFilesTests</c> if it belongs to the engine.
/// <c>HostileTests</c> sends messages with odd content to the server.
/// </summary>
internal static class FuzzTargets
{
    /// <summary>
    /// One folder with fixed file names inside, so reads that go through it must run one after
    /// another.
    /// </summary>
    private static readonly string Scratch = TestHome.NewFolder();
    /// <summary>
    /// Wraps the sample body and opens the altered ones, so both ends use the same key.
    /// </summary>
    private static readonly WebEnvelope Web = new(WebEnvelope.DefaultKey, WebEnvelope.DefaultIv);

    /// <summary>
    /// The values are factories, so samples are built only for the row that runs, and with a game
    /// that has its data loaded. Several formats have more than one row, one for each layer.
    /// Altering a packed profile mostly tests the unpacking, while the unpacked row reaches the
    /// JSON reader behind it. In the same way, the bundle rows alter either the whole file or one
    /// entry inside it, and the message rows either the whole message or its content. For a new
    /// format with an outer layer, add a row for the inside as well.
    /// </summary>
    public static Dictionary<string, Func<HeadlessGame, FuzzTarget>> All { get; } = new()
    {
        ["profile"] = static _ => new([ProfileFormat.Pack(OldProfile)], static file => RecordJson.Read<CommonData>(ProfileFormat.Unpack(file))),
        ["profile, unpacked"] = static _ => new([OldProfile], static json => RecordJson.Read<CommonData>(json)),
        ["achievements"] = static _ => new([Samples.Json<AchievementData>()], static json => RecordJson.Read<AchievementData>(json)),

        ["package"] = static _ => new([File.ReadAllBytes(Path.Combine(GamePaths.GameData, "samples/Universal_Harlequin.modpack"))], Unpack),
        ["package description"] = static _ => new([Samples.Json<ModPackageInfo>()], static json => RecordJson.Read<ModPackageInfo>(json)),
        ["bundle"] = static game => new(Samples.Built("*.mat", "*.prefab", "*.vehicleinfo", "*.sprite"), file => ReadBundle(game, file)),
        ["record in a bundle"] = static game => new(Samples.InBundles(".json", "*.vehicleinfo", "*.crew", "*.mapdata", "*.ui"), file => ReadBundle(game, file), static json => Bundle("a.json", json)),
        ["material in a bundle"] = static game => new(Samples.InBundles(".mat.json", "*.mat", "*.prefab", "*.effectsheets"), file => ReadBundle(game, file), static json => Bundle("a.mat.json", json)),
        ["tree in a bundle"] = static game => new(Samples.InBundles(".node.json", "*.prefab", "*.track", "*.client"), file => ReadBundle(game, file), static json => Bundle("a.node.json", json)),
        ["configuration"] = static _ => new(Samples.Built("*.bytes"), ReadConfiguration),

        ["cache, vehicle"] = static _ => Cached(new VehicleInfoProtoCacheCodec(), VehicleInfoManager.Instance.GetVehicleInfoByGuid("t34_85", checkKey: true)!),
        ["cache, map"] = static _ => Cached(new MapDataCacheCodec(), MapDataManager.Instance.GetMapDataByGuid("proving-ground")!),
        ["cache, list of bundles"] = static _ => Cached(new BundleManifestCacheCodec(), new BundleManifestSnapshot { Dependencies = { ["a"] = ["b", "c"], ["b"] = [] } }),

        ["design"] = static _ => new([.. Samples.Designs, .. Samples.Designs.Select(static file => DesignFile.Write(DesignFile.Read(file)!))], static file => Look(DesignFile.Read(file))),
        ["design from a room"] = static _ => new([.. Samples.Designs.Select(static file => Wire.Write(DesignFile.Read(file)!.ToLobby("")))], static file => Look(Wire.Read<RoomUserDefined>(file).ToQuelt())),
        ["design, packed"] = static _ => new([.. Samples.Designs.Select(static file => GZipUtil.Compress(Wire.Write(DesignFile.Read(file)!.ToLobby(""))))], static file => Wire.Read<RoomUserDefined>(GZipUtil.Decompress(file, Wire.MaxRecordLength))),
        ["design on the web"] = static _ => new([.. Samples.Designs.Select(static file => RecordJson.WriteBytes(DesignFile.Read(file)!))], static json =>
        {
            // The same text goes through both readers, the short summary and the full design, as
            // each may trip over different damage.
            DesignSummary.Read(json, DesignForm.Json, WorkshopNetwork.Lobby.EUgcType.EUgcTypeVehicle);
            Look(RecordJson.Read<DIYUserDefined>(json));
        }),

        ["map"] = static _ => new([Encoding.UTF8.GetBytes(Yaml.Write(Samples.Map()))], static file => Look(Yaml.Read<DIYMapUserDefined>(Encoding.UTF8.GetString(file), isStrict: true))),
        ["map in a package"] = static _ => new([RecordJson.WriteBytes(new UserMapPackage { userDefine = Samples.Map() })], static file => Look(RecordJson.Read<UserMapPackage>(file).userDefine)),
        ["map from a room"] = static _ => new([Wire.Write(Samples.Map().ToLobby())], static file => Look(Wire.Read<RoomMapUserDefined>(file).ToQuelt())),
        ["campaign"] = static _ => new([.. Directory.GetFiles(ExampleCampaigns.Folder).Select(File.ReadAllBytes)], static json =>
            CampaignCompiler.Compile(RecordJson.Read<CommonData.HistoricalPreset>(json).campaign, hasInitialForces: true)),

        ["model"] = static _ => new([VehicleLookTests.WriteModel()], static file => ModelImporter.Read(file)),
        ["model, description"] = static _ => Described(VehicleLookTests.WriteModel(), static file => ModelImporter.Read(file)),
        ["avatar"] = static _ => new([ForeignAvatarTests.Avatar(1.7f, isOld: false), ForeignAvatarTests.Avatar(1.7f, isOld: true)], static file => VrmReader.Read(file)),
        ["avatar, description"] = static _ => Described(ForeignAvatarTests.Avatar(1.7f, isOld: false), static file => VrmReader.Read(file)),
        ["old avatar, description"] = static _ => Described(ForeignAvatarTests.Avatar(1.7f, isOld: true), static file => VrmReader.Read(file)),
        ["picture"] = static _ => new(Samples.Pictures(), static file => ImageFile.Read(file)),
        ["picture of a mask"] = static _ => new([Samples.Tga(isPacked: false), Samples.Tga(isPacked: true)], static file => ImageFile.ReadTga(file)),
        ["picture on the web"] = static _ => new(Samples.Pictures()[..2], static file => ThumbnailEncoder.Of(ImageValidator.Decode(file, "picture"))),
        ["sight"] = static _ => new([Samples.Json<UserSightData>()], static json => RecordJson.Fill(new UserSightData(), json)),
        ["skin"] = static _ => new([Samples.Json<SkinSchema>()], static json => RecordJson.Read<SkinSchema>(json)),

        ["replay"] = static _ => new([Samples.Replay(isPacked: true)], Play),
        ["replay, unpacked"] = static _ => new([Samples.Replay(isPacked: false)], Play),
        ["script"] = static _ => new([Samples.Script], RunScript) { Rounds = 50 },

        ["datagram"] = static _ => new(FakeUdpLink.Record(), FakeUdpLink.Receive),
        ["message"] = static _ => new(Samples.Messages(Network.MessageID.MessageTypes.NameToId.Keys), static file => MessageCodec.Unpack(file)),
        ["message, content"] = static _ => new([.. Samples.Messages(Network.MessageID.MessageTypes.NameToId.Keys).Select(MessageContent.Open)], static file => MessageCodec.Unpack(file), MessageContent.Close),
        ["workshop message, content"] = static _ => new([.. Samples.Messages(WorkshopNetwork.MessageID.MessageTypes.NameToId.Keys).Select(MessageContent.Open)], static file => MessageCodec.UnpackWorkshop(file), MessageContent.Close),

        ["web body"] = static _ => new([Encoding.UTF8.GetBytes(Web.WrapJson("{\"a\":1}")), Encoding.UTF8.GetBytes(WebJson.Write(new ServerResponse<UserInfo> { content = new UserInfo { id = "a" } }))], static body =>
        {
            string text = Encoding.UTF8.GetString(body);
            // The two samples take different ways: the wrapped one is decrypted first, the plain
            // one is read as it is. Damage to the wrapping can also turn the first kind into the
            // second.
            if (WebEnvelope.IsEnvelope(text, out string? content))
                text = Web.DecryptFromBase64(content);
            WebJson.Read<ServerResponse<UserInfo>>(text);
        }),
        ["socket frame"] = static _ => new([Samples.Frame("42[\"dm:send\",{\"to\":\"a\"}]"), Samples.Frame("42/chat,7[\"x\",null]"), Samples.Frame("0{\"sid\":\"a\",\"pingInterval\":25000}")], ReadFrames),
        ["socket message"] = static _ => new([Encoding.UTF8.GetBytes("2/chat,7[\"dm:send\",{\"to\":\"a\"}]")], static text =>
        {
            // Only events and acknowledgements carry an array to read. Text that is no packet, or
            // a packet without data, is a normal result and ends here.
            if (SocketPacket.TryRead(Encoding.UTF8.GetString(text), out SocketPacket packet) && packet is { Data: not null, Type: SocketPacket.Event or SocketPacket.Ack })
                packet.ReadArray();
        })
    };

    /// <summary>
    /// Read again on each access, so every row gets an array of its own.
    /// </summary>
    private static byte[] OldProfile => File.ReadAllBytes(Path.Combine(AppContext.BaseDirectory, "Data/Profile/old-profile.json"));

    /// <summary>
    /// The unpacker works on paths, so the altered bytes are first written over the archive of the
    /// previous round.
    /// </summary>
    private static void Unpack(byte[] file)
    {
        string archive = Path.Combine(Scratch, "archive"), folder = Path.Combine(Scratch, "unpacked");
        File.WriteAllBytes(archive, file);
        try
        {
            ZipFolder.Unpack(archive, folder, static (_, _) => { });
        }
        finally
        {
            // Runs after a refusal, too, so that the next round does not find files of this one.
            // The folder may be missing if the archive was refused before anything was written.
            if (Directory.Exists(folder))
                Directory.Delete(folder, recursive: true);
        }
    }

    /// <summary>
    /// The read is asynchronous, and the game waits for its result, so an exception from the reader
    /// surfaces here.
    /// </summary>
    private static void ReadBundle(HeadlessGame game, byte[] file) => game.ResultOf(new AssetReader().ReadAsync("strange", () => new BundleFile(new MemoryStream(file))));

    /// <summary>
    /// Makes a bundle with a single entry. The ending of the path tells the rows apart: .json,
    /// .mat.json and .node.json stand for a record, a material and a tree.
    /// </summary>
    private static byte[] Bundle(string path, byte[] content)
    {
        var bundle = new BundleWriter(path);
        bundle.Add(path, content);
        return bundle.ToBytes();
    }

    private static void ReadConfiguration(byte[] file)
    {
        var stream = new MemoryStream(file);
        BinaryHeader header = ConfigBinaryFormatter.GetBinaryHeader(stream);
        // A file without the game's block gives null, which is accepted; only a block that was
        // found is deserialized.
        if (ConfigBinaryFormatter.GetBinaryBlockBytes(stream, header, ConfigBinaryFormatter.GAME_CONFIG_CONST) is { } json)
            ConfigBinaryFormatter.Deserialize(json);
    }

    /// <summary>An entry of another device is ignored as a whole, so the content is altered before it is signed.</summary>
    private static FuzzTarget Cached<T>(CacheCodec<T> codec, T asset) where T : class =>
        new([AssetCacheCrypto.Decrypt(codec.Serialize(asset)!)], file => codec.Deserialize(file), AssetCacheCrypto.Encrypt);

    /// <summary>Alters only the JSON text of a GLB file, and appends the binary chunk anew, since a longer text would move it.</summary>
    private static FuzzTarget Described(byte[] glb, Action<byte[]> read)
    {
        // A GLB file has a header of 12 bytes, then 8 bytes with the length and type of the first
        // chunk, so its text starts at 20.
        const int head = 20;
        // Offset 12, the length of the JSON chunk.
        int length = BitConverter.ToInt32(glb, head - 8);
        // Skips the text and the 8 bytes that introduce the binary chunk. With a text of 100
        // bytes, it fills 20 to 119 and the binary data starts at 128.
        byte[] binary = glb[(head + length + 8)..];
        return new([glb[head..(head + length)]], read, json => TestGlb.Join(json, binary));
    }

    /// <summary>Checks a design, and uses it if it passes, as the game does.</summary>
    private static void Look(DIYUserDefined? design)
    {
        // Nothing to read and a fault found by the validator are both proper refusals. What gets
        // past this line must work in all the calls below.
        if (design is null || DesignValidator.FindFault(design) is not null)
            return;

        design.GetRank();
        design.GetLoadGuid();
        foreach (DIYUserDefined.Rule rule in design.rules)
            rule.GetDisplayName();
        // Writing covers values that can be read but not stored again.
        DesignFile.Write(design);
    }

    private static void Look(DIYMapUserDefined? design)
    {
        // The same contract as for vehicles: a map that the validator accepts must give its name,
        // vehicle types and id, and be writable.
        if (design is null || MapDesignValidator.FindFault(design) is not null)
            return;

        var map = new DIYMapData { userDefined = design };
        map.GetMapName();
        map.GetMapSupportVehicleTypes();
        map.GetUUID();
        Yaml.Write(design);
    }

    /// <summary>
    /// Plays a recording as a viewer would: samples, a jump, the events up to the end, a keyframe
    /// and the designs inside. Each of these reads parts of the file that loading alone may not
    /// touch.
    /// </summary>
    private static void Play(byte[] file)
    {
        string path = Path.Combine(Scratch, "replay");
        File.WriteAllBytes(path, file);
        var stream = new ReplayPlaybackStream();
        // A file that is refused on loading returns false and needs no more checks.
        if (!stream.Load(path))
            return;

        // Ten moments from 0 to 4,500 ms for four units, whether or not the recording contains
        // them, so that missing units and times past its end are asked for as well.
        for (double time = 0; time < 5000; time += 500)
        {
            for (int unit = 0; unit < 4; unit++)
            {
                stream.TrySampleTank(unit, time, out _, out _, out _);
                stream.TrySampleFlight(unit, time, out _, out _, out _);
            }
        }

        // The cursor is moved before the events are pumped, so they start from a position reached
        // by seeking, not from the beginning.
        stream.SeekCursorTo(100);
        stream.PumpEvents(stream.TotalMs, static _ => { });
        stream.GetKeyframeAt(1000, out _);
        Look(stream.MapDesign);
        // The stream is cleared even if the vehicle's design turns out to be unreadable.
        try
        {
            Look(stream.GetVehicleDesign(1));
        }
        finally
        {
            stream.Clear();
        }
    }

    /// <summary>
    /// An altered script usually fails to compile or stops with an error, so LuaException is an
    /// expected end. Any other exception counts against the host.
    /// </summary>
    private static void RunScript(byte[] text)
    {
        // A small change can make a script loop for ever, so each call gets 0.05 seconds. This is
        // also why the row uses only 50 rounds.
        using var host = new LuaHost { SecondsPerCall = 0.05 };
        try
        {
            host.Run(text, "strange", host.CreateGlobals(), new LuaOwner("stranger"));
        }
        catch (LuaException)
        {
        }
    }

    /// <summary>
    /// Reads as the client does, from a stream that holds all frames and then ends. A
    /// WebSocketException is the expected answer to a broken frame.
    /// </summary>
    private static void ReadFrames(byte[] frames)
    {
        using WebSocket socket = WebSocket.CreateFromStream(new MemoryStream(frames), new WebSocketCreationOptions { IsServer = false });
        // Messages are limited to 65,536, so a damaged length cannot ask for more.
        var reader = new SocketReader(socket, longest: 1 << 16);
        try
        {
            // Blocks on each message, which is fine for a stream in memory, and stops when the
            // reader returns null.
            while (reader.NextAsync(default).GetAwaiter().GetResult() is { } text)
            {
                // The first character belongs to the outer protocol and is cut off: 42["x"]
                // becomes 2["x"], which is an event. The length is checked first, since an empty
                // text has no character to cut.
                if (text.Length > 0 && SocketPacket.TryRead(text[1..], out SocketPacket packet) && packet.Type == SocketPacket.Event)
                    packet.ReadArray();
            }
        }
        catch (WebSocketException)
        {
        }
    }
}
