using System.Text;
using SkiaSharp;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests;

/// <summary>Every reader of files and packets gets torn and altered ones, and may only say that the data is bad.</summary>
public sealed class DamagedFilesTests
{
    private const int Alterations = 3000;

    private static readonly Dictionary<string, (byte[] Good, Action<byte[]> Read)> Readers = new()
    {
        ["bundle"] = (SmallBundle(), ReadBundle),
        ["GLB"] = (GlbWriter.Write(GlbTests.SmallSoldier()), static data => GlbReader.Read(data)),
        ["DDS"] = (DdsFile.Write(TextureFileTests.Noise(new TextureInfo(8, 8, PixelFormat.Bc7) { MipCount = 4 })), static data => DdsFile.Read(data)),
        ["PNG"] = (SmallPicture(), static data => PictureFile.Read(data))
    };

    public static TheoryData<string> Names => [.. Readers.Keys];

    [Theory, MemberData(nameof(Names))]
    public void Damaged_data_is_reported_as_such(string reader)
    {
        (byte[] good, Action<byte[]> read) = Readers[reader];
        read(good);

        for (int length = 0; length < good.Length; length += 1 + good.Length / 500)
            Try(good[..length], $"cut to {length} of {good.Length} bytes");

        var random = new Random(7);
        for (int i = 0; i < Alterations; i++)
        {
            byte[] altered = [.. good];
            for (int change = random.Next(1, 4); change > 0; change--)
            {
                // Extreme values do more harm than random ones: huge counts, negative offsets.
                int at = random.Next(altered.Length);
                altered[at] = random.Next(4) switch { 0 => 0, 1 => 0xFF, 2 => 0x7F, _ => (byte)random.Next(256) };
            }

            Try(altered, $"alteration {i}");
        }

        void Try(byte[] data, string what)
        {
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

    private static void ReadBundle(byte[] data)
    {
        using var bundle = new BundleFile(new MemoryStream(data));
        foreach (string path in bundle.Paths)
            bundle.Read(path);
    }
}
