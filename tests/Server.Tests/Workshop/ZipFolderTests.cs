using System.IO.Compression;
using System.Text;
using Xunit;

namespace Vantrel.Tests;

public sealed class ZipFolderTests : IDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory("tarnhold-zip").FullName;

    public void Dispose() => Directory.Delete(_folder, recursive: true);

    /// <summary>The packer of Windows does not state its encoding, and neither do some tools that use UTF-8.</summary>
    [Fact]
    public void Names_without_a_mark_do_not_become_one()
    {
        string archive = Path.Combine(_folder, "archive.zip"), target = Path.Combine(_folder, "out");
        foreach (Encoding encoding in new[] { CodePagesEncodingProvider.Instance.GetEncoding(866)!, ZipNameEncoding.Instance })
        {
            using (var zip = new ZipArchive(File.Create(archive), ZipArchiveMode.Create, leaveOpen: false, encoding))
            {
                zip.CreateEntry("ИС.modpack");
                zip.CreateEntry("КВ.modpack");
            }

            ZipFolder.Unpack(archive, target, static (name, fault) => Assert.Fail($"{name} {fault}"), TestContext.Current.CancellationToken);
            Assert.True(Directory.GetFiles(target).Length >= 2);
        }

        // On a Russian Windows, both encodings give the same names.
        Assert.Contains(Directory.GetFiles(target).Length, new[] { 2, 4 });
        Assert.True(File.Exists(Path.Combine(target, "КВ.modpack")));
    }

    /// <summary>For a list of millions, the library would take gigabytes before anybody could count them.</summary>
    [Fact]
    public void A_list_of_too_many_files_is_not_read_to_its_end()
    {
        const int files = 400_000;
        var archive = new MemoryStream();
        var to = new BinaryWriter(archive);
        for (int i = 0; i < files; i++)
        {
            to.Write(0x02014b50);
            to.Write(new byte[24]);
            to.Write((ushort)1);
            to.Write(new byte[16]);
            to.Write((byte)'a');
        }

        int length = (int)archive.Length;
        to.Write(0x06054b50);
        to.Write(0);
        to.Write(ushort.MaxValue);
        to.Write(ushort.MaxValue);
        to.Write(length);
        to.Write(0);
        to.Write((ushort)0);
        long before = GC.GetAllocatedBytesForCurrentThread();
        Assert.Throws<InvalidDataException>(() => UntrustedZip.Open(archive));
        Assert.InRange(GC.GetAllocatedBytesForCurrentThread() - before, 0, 200 << 20);
    }

    /// <summary>A list of files can name the same bytes many times: whatever copies them one by one takes many times the archive's size.</summary>
    [Fact]
    public void Files_that_share_their_bytes_are_refused()
    {
        var archive = new MemoryStream();
        using (var zip = new ZipArchive(archive, ZipArchiveMode.Create, leaveOpen: true))
        {
            foreach (string name in new[] { "a", "b" })
            {
                using Stream file = zip.CreateEntry(name, CompressionLevel.NoCompression).Open();
                file.Write(new byte[1000]);
            }
        }

        UntrustedZip.Open(new MemoryStream(archive.ToArray())).Dispose();

        // Drop the first file, so that the list names the second one twice.
        byte[] bytes = archive.ToArray();
        int second = bytes.AsSpan(4).IndexOf("PK\x03\x04"u8) + 4, list = bytes.AsSpan().IndexOf("PK\x01\x02"u8), next = bytes.AsSpan(list + 4).IndexOf("PK\x01\x02"u8) + list + 4;
        BitConverter.TryWriteBytes(bytes.AsSpan(next + 42), 0);
        BitConverter.TryWriteBytes(bytes.AsSpan(bytes.Length - 6), list - second);
        Assert.Throws<InvalidDataException>(() => UntrustedZip.Open(new MemoryStream([.. bytes[second..]])));
    }

    /// <summary>The name of one file in an archive can contain thousands of folders.</summary>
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
