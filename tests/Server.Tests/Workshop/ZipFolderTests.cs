using System.IO.Compression;
using Xunit;

namespace Vantrel.Tests;

public sealed class ZipFolderTests : IDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory("tarnhold-zip").FullName;

    public void Dispose() => Directory.Delete(_folder, recursive: true);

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
