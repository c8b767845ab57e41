/*
 * Downloads a random file of 41 pieces through FileDownloader from local mirrors, and checks the
 * result, the file on disk, its sidecar, the requests and the log. A test first creates its
 * mirrors with Mirror, since Urls lists those that exist at that moment, and may replace a
 * mirror's Answer to make it misbehave. Where the downloader has to wait, the test passes a fake
 * clock and advances it in a loop until the download ends. The log is static, so the constructor
 * hooks into it and Dispose restores it.
 */
using System.Collections.Concurrent;
using System.IO.Hashing;
using Microsoft.Extensions.Time.Testing;
using Vantrel.Core;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.Services;

/// <summary>Downloads of a file in pieces, also from bad mirrors.</summary>
public sealed class SegmentedTransferTests : IDisposable
{
    private const int Piece = 64 * 1024;

    /// <summary>
    /// 40 full pieces and a rest of 123 bytes make 41 pieces and 2621563 bytes. The rest covers a
    /// last piece that is shorter than the others.
    /// </summary>
    private readonly byte[] _file = new byte[40 * Piece + 123];
    private readonly string _folder = Directory.CreateTempSubdirectory("downloads").FullName;
    private readonly List<FileServer> _mirrors = [];
    /// <summary>
    /// Messages may be logged on other threads than the test's, hence a concurrent queue.
    /// </summary>
    private readonly ConcurrentQueue<string> _log = [];
    private readonly bool _wasLogging = GameLog.Enabled;

    public SegmentedTransferTests()
    {
        // The fixed seed gives the same bytes in each run.
        new Random(27).NextBytes(_file);
        GameLog.Recorded += Note;
        GameLog.Enabled = true;
    }

    /// <summary>
    /// The folder "new" does not exist at first, so the downloader has to create it. Tests that
    /// prepare a file beforehand create it themselves.
    /// </summary>
    private string Target => Path.Combine(_folder, "new", "package.bin");
    private string Sidecar => Target + FileDownloader.SidecarExtension;
    private HashVerify Right => HashVerify.XxHash32(XxHash32.HashToUInt32(_file));

    public void Dispose()
    {
        GameLog.Recorded -= Note;
        GameLog.Enabled = _wasLogging;
        foreach (FileServer mirror in _mirrors)
            mirror.Dispose();
        Directory.Delete(_folder, recursive: true);
    }

    [Fact]
    public async Task A_file_arrives_whole_though_one_mirror_stalls_one_ignores_ranges_and_one_sends_wrong_bytes()
    {
        FileServer sound = Mirror(), stalling = Mirror(), whole = Mirror(), wrong = Mirror();
        // The request for bytes 0-0 asks for the size. It is answered, so that this mirror takes
        // part; its pieces then hang until the request ends.
        stalling.Answer = request => request.From == 0 && request.To == 0 ? stalling.ServeRange(request) : Task.Delay(Timeout.Infinite, request.End);
        whole.Answer = request => request.SendAsync("200 OK", _file);
        byte[] garbage = new byte[_file.Length];
        // The ranges are right but the bytes are all zero, so no check of a single answer can
        // notice.
        wrong.Answer = request => wrong.ServeRange(request, garbage);

        // The clock moves only in the loop below: one second for about 5 ms of real time, which
        // leaves the local servers time to answer while the waits of the downloader pass quickly.
        var time = new FakeTimeProvider { AutoAdvanceAmount = TimeSpan.Zero };
        using var downloader = new FileDownloader(new SocketsHttpHandler(), time);
        Task<DownloadResult> download = downloader.DownloadSegmentedAsync(Urls, Target, Right, pieceSize: Piece);
        while (await Task.WhenAny(download, Task.Delay(5)) != download)
            time.Advance(TimeSpan.FromSeconds(1));

        Assert.Equal(DownloadResult.Succeed, await download);
        Assert.Equal(_file, await File.ReadAllBytesAsync(Target));
        Assert.False(File.Exists(Sidecar));
        Assert.Equal((_file.Length, _file.Length, 1f), (downloader.DownloadedBytes, downloader.TotalBytes, downloader.Progress));

        // Wrong bytes are only found in the whole file. It is downloaded again from the first mirror alone.
        Assert.True(sound.Pieces > 41);
        Assert.Single(_log, line => line == $"Whole-file hash mismatch for {Target}; retrying from {sound.Url} alone");
        Assert.Contains(_log, static line => line.EndsWith("status 200 instead of 206"));
    }

    [Fact]
    public async Task After_a_cut_only_the_missing_pieces_are_fetched()
    {
        FileServer mirror = Mirror();
        using var cancel = new CancellationTokenSource();
        mirror.Answer = async request =>
        {
            // Cancels from the 20th piece on but still serves it, so the cut comes while pieces
            // are under way.
            if (mirror.Pieces >= 20)
                await cancel.CancelAsync();
            await mirror.ServeRange(request);
        };
        Assert.Equal(DownloadResult.Canceled, await DownloadAsync(Right, cancel.Token));
        // The file has its full length despite the gaps, so its size does not tell whether it is
        // complete. The sidecar does.
        Assert.Equal(_file.Length, new FileInfo(Target).Length);
        byte[] sidecar = await File.ReadAllBytesAsync(Sidecar);
        // The header takes 21 bytes: 4 for the mark, 1 for the version, 8 for the length, 4 for
        // the piece size and 4 for the count. Each bit after it stands for a finished piece. How
        // many there are depends on timing, hence the range below.
        int missing = 41 - sidecar.Skip(21).Sum(static bits => int.PopCount(bits));
        Assert.InRange(missing, 10, 40);

        mirror.Answer = mirror.ServeRange;
        mirror.Requests.Clear();
        Assert.Equal(DownloadResult.Succeed, await DownloadAsync(Right));
        Assert.Equal(missing, mirror.Pieces);
        Assert.Equal(_file, await File.ReadAllBytesAsync(Target));

        // The file exists now, so the game only asks for its size.
        mirror.Requests.Clear();
        Assert.Equal(DownloadResult.Succeed, await DownloadAsync(Right));
        Assert.Equal(0, mirror.Pieces);
    }

    [Theory]
    [InlineData("another piece size")]
    [InlineData("another version")]
    [InlineData("a byte too many")]
    [InlineData("a file one byte short")]
    public async Task A_sidecar_that_does_not_fit_is_not_believed(string fault)
    {
        FileServer mirror = Mirror();
        Directory.CreateDirectory(Path.GetDirectoryName(Target)!);
        // The file holds zeros, while the sidecar below claims that it is complete: five bytes of
        // 255 and a 1 set 5 * 8 + 1 = 41 bits. If the sidecar were believed, the zeros would stay.
        await File.WriteAllBytesAsync(Target, new byte[_file.Length - (fault == "a file one byte short" ? 1 : 0)]);
        byte[] sidecar = [.. "OSEG"u8, 1, .. BitConverter.GetBytes((long)_file.Length), .. BitConverter.GetBytes(Piece), .. BitConverter.GetBytes(41), 255, 255, 255, 255, 255, 1];
        switch (fault)
        {
            // Byte 13 is the lowest byte of the piece size, after 4 + 1 + 8 others. Byte 4 is the
            // version.
            case "another piece size": sidecar[13]++; break;
            case "another version": sidecar[4]++; break;
            case "a byte too many": sidecar = [.. sidecar, 0]; break;
        }

        await File.WriteAllBytesAsync(Sidecar, sidecar);
        // No expected hash is passed, so nothing but the refusal of the sidecar can lead to the
        // right bytes.
        Assert.Equal(DownloadResult.Succeed, await DownloadAsync(default));
        Assert.Equal(_file, await File.ReadAllBytesAsync(Target));
    }

    [Fact]
    public async Task With_hashes_for_the_pieces_only_the_damaged_one_is_fetched_again()
    {
        FileServer mirror = Mirror();
        uint[] hashes = [.. _file.Chunk(Piece).Select(static piece => XxHash32.HashToUInt32(piece))];
        Directory.CreateDirectory(Path.GetDirectoryName(Target)!);
        byte[] damaged = [.. _file];
        // Changes the first byte of piece 1. There is no sidecar, so the damage can be found by
        // the hashes alone.
        damaged[Piece]++;
        await File.WriteAllBytesAsync(Target, damaged);

        using var downloader = new FileDownloader(new SocketsHttpHandler());
        Assert.Equal(DownloadResult.Succeed, await downloader.DownloadSegmentedAsync([mirror.Url], Target, default, hashes, Piece));
        // One request for the size, then one for bytes 65536-131071. The pieces whose hash fits
        // are kept.
        Assert.Equal(["GET /file.bin 0-0", $"GET /file.bin {Piece}-{2 * Piece - 1}"], mirror.Requests);
        Assert.Equal(_file, await File.ReadAllBytesAsync(Target));
    }

    [Fact]
    public async Task A_file_that_stays_wrong_is_deleted_and_never_taken_for_finished()
    {
        Mirror();
        Assert.Equal(DownloadResult.HashMismatch, await DownloadAsync(HashVerify.XxHash32(1)));
        // Neither the file nor a sidecar may remain, or a later start could take the wrong bytes
        // for a finished or resumable download.
        Assert.Empty(Directory.GetFiles(Path.GetDirectoryName(Target)!));
        Assert.Empty(_log);
    }

    [Theory]
    [InlineData("200 OK", "status 200 instead of 206")]
    [InlineData("short", "short body 100/65536")]
    [InlineData("other range", "content-range mismatch: bytes 1-65536/2621563")]
    [InlineData("other length", "content-range mismatch: bytes 0-65535/7654321")]
    public async Task A_mirror_that_fails_three_times_is_given_up(string answer, string reason)
    {
        FileServer mirror = Mirror();
        mirror.Answer = async request =>
        {
            ReadOnlyMemory<byte> piece = _file.AsMemory(0, Piece);
            // The question for the size is answered properly, so that the failure happens at a
            // piece and not before the transfer begins.
            if (request.To == 0)
                await mirror.ServeRange(request);
            else if (answer == "200 OK")
                await request.SendAsync("200 OK", _file);
            else if (answer == "short")
            {
                // The header promises the whole piece, but 100 bytes follow. The range is right,
                // so the length of the body has to be checked too.
                await request.SendAsync("206 Partial Content", piece[..100], $"Content-Range: bytes 0-{Piece - 1}/{_file.Length}\r\n", length: 100);
                request.Close();
            }
            else
                await request.SendAsync("206 Partial Content", piece, $"Content-Range: {reason.Split(": ")[1]}\r\n");
        };
        var time = new FakeTimeProvider();
        using var downloader = new FileDownloader(new SocketsHttpHandler(), time);
        // With one fetch at a time the failures come one after another, so exactly three requests
        // are made. Parallel fetches could already have sent more.
        Task<DownloadResult> download = downloader.DownloadSegmentedAsync(Urls, Target, default, pieceSize: Piece, maxParallel: 1);
        while (await Task.WhenAny(download, Task.Delay(5)) != download)
            time.Advance(TimeSpan.FromSeconds(1));

        Assert.Equal(DownloadResult.Failed, await download);
        Assert.Equal(3, mirror.Pieces);
        // The sidecar survives a failure, so that a later download can go on from it.
        Assert.True(File.Exists(Sidecar));
        Assert.Equal(reason, _log.First(static line => line.StartsWith("Piece 0")).Split(" failed: ")[1]);
    }

    [Fact]
    public async Task No_mirror_decides_how_much_of_the_disk_is_taken()
    {
        FileServer mirror = Mirror();
        // Claims a file of about 100 GB and sends one byte. The download must fail before a file
        // of that size is created.
        mirror.Answer = static request => request.SendAsync("206 Partial Content", new byte[1], "Content-Range: bytes 0-0/99999999999\r\n");
        Assert.Equal(DownloadResult.Failed, await DownloadAsync(default));
        Assert.False(File.Exists(Target));

        mirror.Answer = static request => request.SendAsync("503 Service Unavailable", default);
        Assert.Equal(DownloadResult.Failed, await DownloadAsync(default));
        Assert.Contains(_log, static line => line.EndsWith("File size could not be resolved on any host"));
        mirror.Answer = static request => request.SendAsync("404 Not Found", default);
        Assert.Equal(DownloadResult.NotFound, await DownloadAsync(default));
        using var downloader = new FileDownloader(new SocketsHttpHandler());
        // An empty list of mirrors is a mistake of the caller and throws, unlike the failures of a
        // server, which are returned as results.
        await Assert.ThrowsAsync<ArgumentException>(() => downloader.DownloadSegmentedAsync([], Target, default));
        // A cancel before the start still counts: the next download of this downloader ends at
        // once.
        downloader.Cancel();
        Assert.Equal(DownloadResult.Canceled, await downloader.DownloadSegmentedAsync(Urls, Target, default));
    }

    /// <summary>
    /// In these cases the size stays between 1 MiB, even for 10 bytes, and 16 MiB. 2000 &lt;&lt; 20
    /// still fits an int; 2048 &lt;&lt; 20 would overflow before it becomes a long.
    /// </summary>
    [Theory]
    [InlineData(10, 8, 1 << 20)]
    [InlineData(100 << 20, 8, 4 << 20)]
    [InlineData(1 << 30, 8, 16 << 20)]
    [InlineData(2000 << 20, 1, 16 << 20)]
    public void Pieces_grow_with_the_file(long total, int parallel, int size) => Assert.Equal(size, SegmentedTransfer.PickPieceSize(total, parallel));

    /// <summary>
    /// The order is that of creation. It matters, because the first mirror is the one used alone
    /// after a wrong hash.
    /// </summary>
    private string[] Urls => [.. _mirrors.Select(static mirror => mirror.Url)];

    private FileServer Mirror()
    {
        _mirrors.Add(new FileServer(_file));
        return _mirrors[^1];
    }

    /// <summary>
    /// Uses a new downloader for each call, so a second download can know of the first only through
    /// the files on disk.
    /// </summary>
    private async Task<DownloadResult> DownloadAsync(HashVerify hash, CancellationToken token = default)
    {
        using var downloader = new FileDownloader(new SocketsHttpHandler());
        return await downloader.DownloadSegmentedAsync(Urls, Target, hash, pieceSize: Piece, externalToken: token);
    }

    private void Note(LogEntry entry)
    {
        if (entry.Module == LogModule.Network)
            _log.Enqueue(entry.Message);
    }
}
