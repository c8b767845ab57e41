/*
 * Checks that bundles survive packing and unpacking, and that BundleFile refuses dangerous
 * archives as soon as it is constructed. The first test packs with BundleWriter. The others build
 * raw archives with Zip, which puts a manifest next to whatever paths and contents the case wants,
 * so bad entries do not have to pass the writer first.
 */
using System.IO.Compression;
using System.Text;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests;

public sealed class BundleTests
{
    [Fact]
    public void A_bundle_gives_back_what_was_packed_and_does_not_depend_on_the_order()
    {
        byte[] picture = [.. Enumerable.Range(0, 3000).Select(i => (byte)(i * 7))];
        byte[] text = Encoding.UTF8.GetBytes(string.Concat(Enumerable.Repeat("{\"a\":1}", 500)));

        var one = new BundleWriter("tank.json", "zinc.mat", "lit.mat");
        one.Add("tank.json", text);
        one.Add("paint/hull.dds", picture);
        var other = new BundleWriter("tank.json", "lit.mat", "zinc.mat");
        other.Add("paint/hull.dds", picture);
        other.Add("tank.json", text);
        byte[] bytes = one.ToBytes();
        Assert.Equal(bytes, other.ToBytes());
        // The input is 6500 bytes. With both files compressed the result would be far below 3000,
        // with neither above 6500, so the range means that just one of them was compressed.
        Assert.InRange(bytes.Length, 3000, 4000);

        using var bundle = new BundleFile(new MemoryStream(bytes));
        Assert.Equal("tank.json", bundle.Main);
        Assert.Equal(["lit.mat", "zinc.mat"], bundle.Needs);
        Assert.Equal(text, bundle.Read("tank.json"));
        Assert.Equal(picture, bundle.Read("paint/hull.dds"));
        Assert.Equal(picture[..128], bundle.ReadStart("paint/hull.dds", 128));
    }

    [Theory]
    [InlineData("../outside.json")]
    [InlineData("a/../../outside.json")]
    [InlineData("/etc/passwd")]
    [InlineData("C:/x.json")]
    [InlineData("a\\b.json")]
    [InlineData("MAIN.json")] // the same file on systems that ignore case
    public void Paths_that_could_leave_the_bundle_or_clash_are_refused(string path) =>
        Assert.Throws<BadDataException>(() => new BundleFile(Zip(("main.json", [1]), (path, [1]))));

    /// <summary>
    /// Eight MiB of zeros shrink to about a thousandth. No file is read here, so the constructor
    /// itself must notice.
    /// </summary>
    [Fact]
    public void An_archive_that_explodes_is_refused_before_anything_is_unpacked() =>
        Assert.Throws<BadDataException>(() => new BundleFile(Zip(("main.json", new byte[8 << 20]))));

    private static MemoryStream Zip(params (string Path, byte[] Content)[] files)
    {
        var stream = new MemoryStream();
        // Disposing the archive writes its directory, so this block must end before the stream is
        // rewound; leaveOpen keeps the stream usable after that.
        using (var archive = new ZipArchive(stream, ZipArchiveMode.Create, leaveOpen: true))
        {
            foreach ((string path, byte[] content) in files.Append((BundleManifest.Path, new BundleManifest(1, "main.json", []).ToJson())))
            {
                using Stream entry = archive.CreateEntry(path).Open();
                entry.Write(content);
            }
        }

        stream.Position = 0;
        return stream;
    }
}
