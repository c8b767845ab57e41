/*
 * Runs each reader in the Readers table over one good sample and many damaged versions of it. The
 * table pairs the sample bytes with the call that reads them, and Names hands its keys to the
 * theory, so a new entry there becomes a new test case. Each case reads the sample whole, then cut
 * short, then altered by Mutator, and the local function Try judges the outcome.
 */
using System.Text;
using SkiaSharp;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests;

/// <summary>Fuzzes the engine's readers of files and packets with truncated and altered data. Readers may fail only with the report that data is bad.</summary>
public sealed class DamagedFilesTests
{
    private const int Alterations = 3000;

    private const string SmallTree = """
        {"name":"Crate","tag":"Untagged","layer":16,"pos":[1,2,3],"rot":[0,90,0],"active":false,"components":[{"$type":"Test.Paint","mesh":null}],
         "children":[{"name":"Lid","scale":2,"set":{":Test.Paint.mesh":null}}]}
        """;

    private static readonly Dictionary<string, (byte[] Good, Action<byte[]> Read)> Readers = new()
    {
        ["bundle"] = (SmallBundle(), ReadBundle),
        ["GLB"] = (GlbWriter.Write(GlbTests.SmallSoldier()), static data => GlbReader.Read(data)),
        ["DDS"] = (DdsFile.Write(TextureFileTests.Noise(new TextureInfo(8, 8, PixelFormat.Bc7) { MipCount = 4 })), static data => DdsFile.Read(data)),
        ["PNG"] = (SmallPicture(), static data => ImageFile.Read(data)),
        ["WAV"] = (SoundRig.Wav(static t => t, 0.01f, channels: 2).Content, static data => SoundFiles.Read(data, loops: true, toMono: true)),
        ["OGG"] = (SoundFilesTests.Ogg(static t => t, 0.05f), static data => SoundFiles.Read(data, loops: true, toMono: false)),
        ["record JSON"] = (Encoding.UTF8.GetBytes(RecordJsonTests.Saved), static data => RecordJson.Read<RecordJsonTests.Profile>(data)),
        ["web JSON"] = (Encoding.UTF8.GetBytes(RecordJsonTests.Saved), static data => WebJson.Read<RecordJsonTests.Profile>(Encoding.UTF8.GetString(data))),
        ["YAML"] = (Encoding.UTF8.GetBytes(YamlTests.Saved), static data => Yaml.Read<YamlTests.Design>(Encoding.UTF8.GetString(data))),
        ["wire record"] = (Wire.Write(WireTests.Everything), static data => Wire.Read<WireTests.Player>(data)),
        ["tree"] = (Encoding.UTF8.GetBytes(SmallTree), ReadTree)
    };

    public static TheoryData<string> Names => [.. Readers.Keys];

    [Theory, MemberData(nameof(Names))]
    public void Damaged_data_is_reported_as_such(string reader)
    {
        (byte[] good, Action<byte[]> read) = Readers[reader];
        // The undamaged sample has to be read without an exception first; otherwise a reader that
        // refuses everything would pass.
        read(good);

        // Samples under 500 bytes are cut at every length from zero up, longer ones at 500 places
        // at most: 2000 bytes give a step of 5 and so 400 cuts.
        for (int length = 0; length < good.Length; length += 1 + good.Length / 500)
            Try(good[..length], $"cut to {length} of {good.Length} bytes");

        for (int round = 0; round < Mutator.Rounds(Alterations); round++)
            Try(Mutator.Alter([good], round), $"round {round}");

        void Try(byte[] data, string what)
        {
            // Damaged data may still be readable, so a normal return is as good as a
            // BadDataException. Anything else fails the test, and the message names the reader and
            // the cut or round that caused it.
            try
            {
                read(data);
            }
            catch (BadDataException)
            {
            }
            catch (Exception e)
            {
                Assert.Fail($"{reader}, {what}: {e}");
            }
        }
    }

    private static byte[] SmallBundle()
    {
        var writer = new BundleWriter("a.txt", "other");
        writer.Add("a.txt", Encoding.UTF8.GetBytes("aaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaa"));
        writer.Add("b.wav", new byte[40]);
        return writer.ToBytes();
    }

    private static byte[] SmallPicture()
    {
        using var bitmap = new SKBitmap(9, 5);
        bitmap.Erase(SKColors.Olive);
        return bitmap.Encode(SKEncodedImageFormat.Png, 100).ToArray();
    }

    private static void ReadTree(byte[] data)
    {
        using var host = new SceneHost(new StepClock());
        // Builds the tree as well as parsing it, so that creating the objects from odd values is
        // tested too. Problems passed to the callback are dropped; just exceptions count.
        SceneFile.Parse(data, "crate").Build(report: static _ => { });
    }

    private static void ReadBundle(byte[] data)
    {
        using var bundle = new BundleFile(new MemoryStream(data));
        // Reads each file as well, so that damage in the contents counts and not just damage that
        // shows on opening.
        foreach (string path in bundle.Paths)
            bundle.Read(path);
    }
}
