/*
 * Tests the spare copies of design pieces that ChunkBackup keeps on disk, found again by an owner
 * number and the piece's hash. Whatever goes wrong with a file or the disk, a lookup must return
 * null and not throw.
 */
using System.IO.Hashing;
using Microsoft.Extensions.Logging.Abstractions;
using Microsoft.Extensions.Options;
using Microsoft.Extensions.Time.Testing;
using Vantrel.Server;
using Xunit;

namespace Vantrel.Tests;

public sealed class ChunkBackupTests : IDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory("tarnhold-spares").FullName;

    public void Dispose() => Directory.Delete(_folder, recursive: true);

    [Fact]
    public async Task A_damaged_copy_is_mended_by_the_next_one_and_one_that_cannot_be_read_is_gone()
    {
        byte[] design = [1, 2, 3];
        uint hash = XxHash32.HashToUInt32(design);
        var backup = new ChunkBackup(_folder, static () => 1 << 20, TestCluster.Disk, new FakeTimeProvider());
        backup.Keep(7, 1, [(hash, design)]);
        Assert.Equal(design, await backup.FindAsync(7, hash));

        string file = Assert.Single(Directory.GetFiles(_folder));
        // The changed byte no longer fits the hash, so the copy counts as missing. Keep must then
        // write the piece again, although it has stored it before.
        File.WriteAllBytes(file, [1, 2, 4]);
        Assert.Null(await backup.FindAsync(7, hash));
        backup.Keep(7, 1, [(hash, design)]);
        Assert.Equal(design, await backup.FindAsync(7, hash));

        // The exclusive handle makes reading fail for as long as it is open.
        await using (new FileStream(file, FileMode.Open, FileAccess.ReadWrite, FileShare.None))
            Assert.Null(await backup.FindAsync(7, hash));

        // Tiny pieces would use up the files of a small disk.
        backup.Keep(8, 1, [.. Enumerable.Range(0, 100).Select(static number => (XxHash32.HashToUInt32([(byte)number]), new[] { (byte)number }))]);
        // The result does not matter. Keep is not awaited, so this lookup comes between it and the
        // counting of files.
        await backup.FindAsync(8, hash);
        // All files count, including the one from above: 100 more pieces must not lead to 101
        // files.
        Assert.Equal(16, Directory.GetFiles(_folder).Length);

        // Asks for so much free space that nothing may be stored.
        var full = new DiskSpace(Options.Create(new FileSettings { RoomToLeave = int.MaxValue }), TimeProvider.System, NullLogger<DiskSpace>.Instance);
        backup = new ChunkBackup(_folder, static () => 1 << 20, full, new FakeTimeProvider());
        backup.Keep(9, 1, [(hash, design)]);
        Assert.Null(await backup.FindAsync(9, hash));
    }
}
