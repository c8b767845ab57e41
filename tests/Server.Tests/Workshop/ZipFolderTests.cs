using System.IO.Compression;
using System.Text;
using Xunit;

namespace Vantrel.Tests;

public sealed class ZipFolderTests : IDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory("tarnhold-zip").FullName;

    public void Dispose() => Directory.Delete(_folder, recursive: true);

    /// <summary>The packer of Windows does not say how it writes names, and neither do tools that write them as everybody does today.</summary>
    [Fact]
    public void Names_without_a_mark_do_not_become_one()
    {
        string archive = Path.Combine(_folder, "archive.zip"), target = Path.Combine(_folder, "out");
        foreach (Encoding encoding in new[] { CodePagesEncodingProvider.Instance.GetEncoding(866)!, ZipNames.Instance })
        {
            using (var zip = new ZipArchive(File.Create(archive), ZipArchiveMode.Create, leaveOpen: false, encoding))
            {
                zip.CreateEntry("ИС.modpack");
                zip.CreateEntry("КВ.modpack");
            }

            ZipFolder.Unpack(archive, target, static (name, fault) => Assert.Fail($"{name} {fault}"), TestContext.Current.CancellationToken);
            Assert.True(Directory.GetFiles(target).Length >= 2);
        }

        // On a Russian Windows both mean the same.
        Assert.Contains(Directory.GetFiles(target).Length, new[] { 2, 4 });
        Assert.True(File.Exists(Path.Combine(target, "КВ.modpack")));
    }

    /// <summary>A few bytes of an archive can name thousands of folders.</summary>
    [Theory, InlineData(1, 30, true), InlineData(1, 40, false), InlineData(3000, 20, false)]
    public void Folders_cost_as_much_as_files(int files, int depth, bool isUnpacked)
    {
        string archive = Path.Combine(_folder, "archive.zip"), target = Path.Combine(_folder, "out");
        using (ZipArchive zip = ZipFile.Open(archive, ZipArchiveMode.Create))
        {
            for (int i = 0; i < files; i++)
                zip.CreateEntry($"{i}/{string.Concat(Enumerable.Repeat("a/", depth))}file");
        }

        Exception? refusal = Record.Exception(() => ZipFolder.Unpack(archive, target, static (name, fault) => Assert.Fail($"{name} {fault}"), TestContext.Current.CancellationToken));
        Assert.Equal((isUnpacked, isUnpacked), (refusal is null, Directory.Exists(target)));
        Assert.True(isUnpacked || refusal is BadDataException);
    }
}
