/*
 * Supplies small valid input files as byte arrays for tests that feed them, whole or damaged, to
 * readers. Some come from the game's data folder, others are made in memory by the game's writers
 * or byte by byte. InBundles unpacks what Built finds, Json serialises what Fill has filled, and
 * Replay puts Map and the first of Designs into a new recording. Script, Designs and the parsed
 * map are shared between callers, so changing them changes later samples.
 */
using System.Collections;
using System.Reflection;
using System.Text;
using Frontend.Runtime.Impl.GameImpl.Extension;
using Network.Replay;
using ProtoBuf;
using SkiaSharp;
using Vantrel.Core;
using Vantrel.Core.Data;
using Vantrel.Core.Replay;
using Vantrel.Engine;

namespace Vantrel.Tests.Fuzzing;

/// <summary>Files of many kinds, small enough to be read many thousand times.</summary>
internal static class Samples
{
    /// <summary>
    /// The size is an exclusive bound. The count applies per search pattern, so two patterns can
    /// give up to 24 files.
    /// </summary>
    private const int MaxFileBytes = 20_000, MaxFiles = 12;

    /// <summary>Uses many parts of the language and of its library, but nothing of the game's.</summary>
    public static byte[] Script { get; } = Encoding.UTF8.GetBytes("""
        local t, total = {}, 0
        for i = 1, 20 do t[i] = string.format("%5.2f %s %q", i / 3, "a" .. i, "b\n") end
        table.sort(t, function(a, b) return a > b end)
        local text = table.concat(t, ",", 1, 20)
        for word, number in text:gmatch("(%a+)(%d*)") do total = total + #word + (tonumber(number) or 0) end
        text = text:gsub("%s+", "_"):rep(3, "-"):sub(-50, 40):upper():reverse()
        local co = coroutine.wrap(function(a) while a < 5 do a = a + coroutine.yield(a) end return a end)
        co(1) co(3) co(1)
        local ok, problem = pcall(function() error({ code = 7 }) end)
        local meta = setmetatable({}, { __index = function(_, k) return k .. "!" end, __len = function() return 3 end, __concat = function() return "c" end })
        for p, c in utf8.codes("Żółw") do total = total + utf8.char(c):byte() + p end
        local packed = string.pack("<i4s2d", 7, "abc", 1.5)
        local a, b, c = string.unpack("<i4s2d", packed)
        table.move(t, 1, 10, 5) table.insert(t, 3, "x") table.remove(t, 1)
        local f = load("return ... + 1") total = total + f(math.floor(2.5)) + math.random(1, 10) + select("#", table.unpack(t)) + (7 // 2) ~ 3 << 2
        goto done
        ::done::
        return total, meta.x, #meta, os.time() > 0 and problem.code
        """);

    private static DIYMapUserDefined? _map;

    /// <summary>
    /// Read when the class is initialised, so a missing example breaks the whole class. Replay
    /// depends on the order, as it takes the first.
    /// </summary>
    public static IEnumerable<byte[]> Designs { get; } = [.. ((string[])["Wasp", "Twins", "Mongrel"]).Select(static name => File.ReadAllBytes(Path.Combine(GamePaths.GameData, "examples", name + ".yaml")))];

    /// <summary>A record with something in most of its lists.</summary>
    public static byte[] Json<T>() where T : new() => RecordJson.WriteBytes(Fill(new T())!);

    /// <summary>Files of the game's own packages, the smallest of each kind.</summary>
    public static byte[][] Built(params string[] patterns) =>
    [
        .. patterns.SelectMany(static pattern => Directory.EnumerateFiles(Path.Combine(GamePaths.GameData, "BuiltInRes"), pattern, SearchOption.AllDirectories)
            .Select(static path => new FileInfo(path)).Where(static file => file.Length < MaxFileBytes).OrderBy(static file => file.Length).ThenBy(static file => file.Name, StringComparer.Ordinal).Take(MaxFiles))
            .Select(static file => File.ReadAllBytes(file.FullName))
    ];

    /// <summary>
    /// The size limit applies twice, to the bundle through Built and to each unpacked file: a
    /// bundle of 5,000 bytes can still lose an entry of 30,000.
    /// </summary>
    public static byte[][] InBundles(string ending, params string[] patterns) => [.. Built(patterns).SelectMany(file =>
    {
        using var bundle = new BundleFile(new MemoryStream(file));
        // ToArray reads the entries while the bundle is open; a lazy sequence would run after its
        // disposal.
        return bundle.Paths.Where(path => path.EndsWith(ending) && path != "bundle.json").Select(bundle.Read).ToArray();
    }).Where(static content => content.Length < MaxFileBytes)];

    /// <summary>A few items of the example map, without its ground.</summary>
    public static DIYMapUserDefined Map()
    {
        DIYMapUserDefined map = _map ??= Yaml.Read<DIYMapUserDefined>(File.ReadAllText(Path.Combine(GamePaths.GameData, "examples/maps/Gull Harbour.yaml")))!;
        // Trims the cached object itself, and repeating that changes nothing. At least one rule
        // must pass, because the folder below refers to the first one left.
        map.rules = [.. map.rules.Where(static rule => rule.itemJson.Length < 2000).DistinctBy(static rule => rule.itemGuid).Take(8)];
        map.extraInfos = [.. map.extraInfos.Take(2)];
        map.folders = [new DIYMapFolder("Folder") { memberRuleGuids = [map.rules[0].ruleGuid] }];
        return map;
    }

    public static byte[][] Pictures()
    {
        using var bitmap = new SKBitmap(9, 5);
        bitmap.Erase(SKColors.Olive);
        bitmap.SetPixel(3, 3, SKColors.Red);
        return [.. ((SKEncodedImageFormat[])[SKEncodedImageFormat.Png, SKEncodedImageFormat.Jpeg, SKEncodedImageFormat.Webp]).Select(format => bitmap.Encode(format, 90).ToArray())];
    }

    public static byte[] Tga(bool isPacked)
    {
        // The 18 header bytes of a TGA file: type 10 is run-length encoded and 2 is plain,
        // followed by width 8 and height 4 as little-endian pairs and 32 bits per pixel.
        byte[] head = [0, 0, (byte)(isPacked ? 10 : 2), 0, 0, 0, 0, 0, 0, 0, 0, 0, 8, 0, 4, 0, 32, 8];
        // The high bit of 0x87 marks a run and the low seven bits hold its length less one, so the
        // pixel 1, 2, 3, 4 appears eight times. Four runs fill the 8 by 4 pixels, which take 128
        // bytes in the plain form.
        return [.. head, .. isPacked ? Enumerable.Repeat((byte[])[0x87, 1, 2, 3, 4], 4).SelectMany(static run => run) : new byte[8 * 4 * 4]];
    }

    /// <summary>The first seconds of a recorded battle, with a map and a vehicle from players.</summary>
    public static byte[] Replay(bool isPacked)
    {
        using var reader = new ReplayFileReader(File.OpenRead(Path.Combine(AppContext.BaseDirectory, "Data/Replay/skirmish.threc")));
        var file = new MemoryStream();
        // The writer is disposed before ToArray, so that whatever it writes on closing is in the
        // result.
        using (var writer = new ReplayFileWriter(file, isPacked))
        {
            writer.WriteHeader(reader.Header);
            writer.WriteMessage(0, ReplayMsgType.ReplayMsgTypeMapDesign, Map().ToLobby());
            writer.WriteMessage(0, ReplayMsgType.ReplayMsgTypeVehicleDesign, DesignFile.Read(Designs.First())!.ToLobby(""));
            writer.WriteMessage(0, ReplayMsgType.ReplayMsgTypeSky, new ReplaySky { HasWeather = true, Year = 2022, CloudWindOffsetKm = 1, ElapsedSeconds = 1 });
            writer.WriteMessage(0, ReplayMsgType.ReplayMsgTypeFall, new ReplayFall { Position = new(1, 2, 3), Push = new(1, 2, 3), Speed = 9 });
            writer.WriteMessage(0, ReplayMsgType.ReplayMsgTypeSmoke, new ReplaySmoke { Position = new(1, 2, 3), Duration = 20, Scale = 1 });
            // Recorded messages keep their own times and follow the five added at time 0.
            // AnyRecord carries their undeclared fields through, so their types need not be known
            // here.
            foreach (ReplayEnvelope envelope in reader.ReadAll().Take(150))
                writer.WriteMessage(envelope.TimeMs, (ReplayMsgType)envelope.MsgType, Wire.Read<AnyRecord>(envelope.Body));
        }

        return file.ToArray();
    }

    public static byte[][] Messages(IEnumerable<Type> types) => [.. types.Select(static type => MessageCodec.Pack((WireRecord)FilledRecord.Of(type)))];

    /// <summary>A WebSocket frame, as a server sends it.</summary>
    public static byte[] Frame(string text)
    {
        byte[] bytes = Encoding.UTF8.GetBytes(text);
        // The length has a single byte, in which 126 and 127 would announce a longer field, so the
        // text may take at most 125 bytes in UTF-8. "hi" gives 81 02 68 69.
        return [0x81, (byte)bytes.Length, .. bytes];
    }

    /// <summary>
    /// Puts an item into the lists and arrays among the public fields, fills that item the same
    /// way, and returns the object it was given, or null for null. A type that contains itself
    /// through such lists would recurse without end.
    /// </summary>
    private static object? Fill(object? record)
    {
        foreach (FieldInfo field in record?.GetType().GetFields(BindingFlags.Public | BindingFlags.Instance) ?? [])
        {
            object? value = field.GetValue(record);
            Type? element = field.FieldType.IsArray ? field.FieldType.GetElementType() : value is IList ? field.FieldType.GetGenericArguments()[0] : null;
            // Also skips fields that are no list, or a null one, as element is null then. Value
            // types pass without a constructor: a List<int> gets a 0.
            if (element == typeof(string) || element?.GetConstructor(Type.EmptyTypes) is null && element?.IsValueType != true)
                continue;

            object item = Fill(Activator.CreateInstance(element))!;
            // An empty array has no slot to fill, so one of length 1 replaces it. The field is
            // read again below to get the new array.
            if (value is Array)
                field.SetValue(record, Array.CreateInstance(element, 1));
            IList list = (IList)field.GetValue(record)!;
            if (list.IsFixedSize)
                list[0] = item;
            else
                list.Add(item);
        }

        return record;
    }

    /// <summary>A record that declares no fields, so it keeps them all.</summary>
    [ProtoContract] public sealed class AnyRecord : WireRecord;
}
