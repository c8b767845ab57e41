/*
 * Checks that SparePieces finds a design again by number and hash, and that a damaged or
 * unreadable file counts as missing until a good copy is kept.
 */
using System.IO.Hashing;
using Microsoft.Extensions.Time.Testing;
using Vantrel.Server;
using Xunit;

namespace Vantrel.Tests;

public sealed class SparePiecesTests : IDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory("tarnhold-spares").FullName;

    public void Dispose() => Directory.Delete(_folder, recursive: true);

    [Fact]
    public async Task A_damaged_copy_is_mended_by_the_next_one_and_one_that_cannot_be_read_is_gone()
    {
        byte[] design = [1, 2, 3];
        uint hash = XxHash32.HashToUInt32(design);
        var spares = new SparePieces(_folder, static () => 100, new FakeTimeProvider());
        spares.Keep(7, [(hash, design)]);
        Assert.Equal(design, await spares.FindAsync(7, hash));

        string file = Assert.Single(Directory.GetFiles(_folder));
        // The length stays the same and only the last byte changes, so the damage shows only in
        // the content.
        File.WriteAllBytes(file, [1, 2, 4]);
        Assert.Null(await spares.FindAsync(7, hash));
        // Keep must replace the damaged file, although one already exists.
        spares.Keep(7, [(hash, design)]);
        Assert.Equal(design, await spares.FindAsync(7, hash));

        // FileShare.None locks others out while the stream is open. FindAsync must return null
        // then, not throw.
        await using (new FileStream(file, FileMode.Open, FileAccess.ReadWrite, FileShare.None))
            Assert.Null(await spares.FindAsync(7, hash));
    }
}
