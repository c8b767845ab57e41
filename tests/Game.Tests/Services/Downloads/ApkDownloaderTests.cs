/*
 * Runs the package downloader against a local server that hands out a 50,000 byte file in five
 * chunks. ListAsync builds the chunk list and sends it through the downloader's own fetch, then
 * RunAsync downloads, merges and validates while it moves a fake clock. The server's request log,
 * the last progress report and the queue of stages show what the downloader did. The cache folder
 * is common to the tests, so the constructor empties it first.
 */
using System.Collections.Concurrent;
using System.Security.Cryptography;
using Microsoft.Extensions.Time.Testing;
using Vantrel.Core;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.Services;

public sealed class ApkDownloaderTests : IDisposable
{
    private readonly byte[] _file = new byte[50_000];
    private readonly FileServer _server;
    private readonly FakeTimeProvider _time = new();
    private readonly ApkDownloader _downloader;
    private readonly ConcurrentQueue<DownloadStage> _stages = [];
    private readonly string _target = Path.Combine(Directory.CreateTempSubdirectory("package").FullName, "game.apk");
    private FileDownloaderProgressReport? _progress;

    public ApkDownloaderTests()
    {
        new Random(5).NextBytes(_file);
        _server = new FileServer(_file);
        _server.Answer = request => _server.ServeRange(request, ChunkOf(request));
        _downloader = new ApkDownloader(new SocketsHttpHandler(), _time);
        // Chunks left by an earlier test would be taken up again and change the requests that are
        // counted.
        if (Directory.Exists(ApkDownloader.CacheFolder))
            Directory.Delete(ApkDownloader.CacheFolder, recursive: true);
    }

    public void Dispose()
    {
        _downloader.Dispose();
        _server.Dispose();
        Directory.Delete(Path.GetDirectoryName(_target)!, recursive: true);
    }

    [Fact]
    public async Task Chunks_are_joined_in_the_order_of_the_list_and_used_again_after_a_cut()
    {
        ApkFileDetails list = await ListAsync();
        Directory.CreateDirectory(ApkDownloader.CacheFolder);
        // Chunk 0 lies there complete and chunk 1 with its first 100 bytes. So chunk 0 is not
        // requested, and chunk 1 only from byte 100 on.
        await File.WriteAllBytesAsync(Path.Combine(ApkDownloader.CacheFolder, "part0"), _file[..10_000]);
        await File.WriteAllBytesAsync(Path.Combine(ApkDownloader.CacheFolder, "part1"), _file[10_000..10_100]);
        _server.Requests.Clear();
        Assert.True(await RunAsync(list));

        Assert.Equal(_file, await File.ReadAllBytesAsync(_target));
        // Sorted, because the order in which the chunks are requested is not part of the check.
        Assert.Equal(["GET /1 100-", "GET /2", "GET /3", "GET /4"], _server.Requests.Order());
        Assert.Equal(1, _progress!.ProgressPercentage);
        Assert.Empty(Directory.GetFiles(ApkDownloader.CacheFolder));

        // The finished target only needs validation: the second run adds one Validate stage and no
        // request.
        Assert.True(await RunAsync(list));
        Assert.Equal([DownloadStage.Downloading, DownloadStage.Merge, DownloadStage.Validate, DownloadStage.Validate], _stages);
        Assert.Equal(4, _server.Requests.Count);
    }

    [Fact]
    public async Task A_chunk_that_never_comes_ends_the_download_after_three_attempts()
    {
        ApkFileDetails list = await ListAsync();
        _server.Answer = request => request.Path == "/2" ? request.SendAsync("500 Error", default) : _server.ServeRange(request, ChunkOf(request));
        Assert.False(await RunAsync(list));
        Assert.Equal(3, _server.Requests.Count(static request => request == "GET /2"));
        // Four of the five chunks arrived, which is 0.8. The target must not exist when a chunk is
        // missing.
        Assert.Equal(0.8f, _progress!.ProgressPercentage);
        Assert.False(File.Exists(_target));
    }

    [Theory]
    [InlineData("../../evil")]
    [InlineData("..\\evil")]
    [InlineData("/tmp/evil")]
    public async Task A_chunk_stays_in_its_folder_and_within_its_size(string name)
    {
        ApkFileDetails list = await ListAsync();
        // Whatever folder the name asks for, only its last part, "evil", is used inside the cache
        // folder. Chunk 1 declares 50 bytes but is served 10,000, so the run has to fail.
        list.parts[0].file_name = name;
        list.parts[1].size = 50;
        Assert.False(await RunAsync(list));
        Assert.True(File.Exists(Path.Combine(ApkDownloader.CacheFolder, "evil")));
    }

    /// <summary>
    /// The path is the chunk's index: "/2" gives bytes 20,000 to 29,999.
    /// </summary>
    private byte[] ChunkOf(FileServer.Request request) => _file.AsSpan(int.Parse(request.Path[1..]) * 10_000, 10_000).ToArray();

    private async Task<bool> RunAsync(ApkFileDetails list)
    {
        Task<bool> run = _downloader.DownloadAndMergeFilesAsync(list, _target, default, progress => _progress = progress, _stages.Enqueue);
        // The downloader's waits run on the fake clock. Each 5 ms of real time moves it by a
        // second, so pauses between attempts pass quickly; without this they would not end.
        while (await Task.WhenAny(run, Task.Delay(5)) != run)
            _time.Advance(TimeSpan.FromSeconds(1));
        return await run;
    }

    private async Task<ApkFileDetails> ListAsync()
    {
        var list = new ApkFileDetails { file_name = "game.apk", file_md5 = Md5(_file) };
        for (int i = 0; i < 5; i++)
        {
            byte[] chunk = _file[(i * 10_000)..((i + 1) * 10_000)];
            // The part numbers fall from 9 to 5 while the list runs forward, so a merge sorted by
            // number would produce the wrong file.
            list.parts.Add(new DownloadFileInfo { part_number = 9 - i, file_name = $"part{i}", url = _server.Url.Replace("file.bin", $"{i}"), size = chunk.Length, file_md5 = Md5(chunk) });
        }

        Func<FileServer.Request, Task> before = _server.Answer;
        // The usual answer reads a chunk index from the path and can't serve the list, so it is
        // replaced for this one fetch. Clearing the log afterwards keeps the fetch out of the
        // tests' counts.
        _server.Answer = request => request.SendAsync("200 OK", System.Text.Encoding.UTF8.GetBytes(WebJson.Write(list)));
        ApkFileDetails read = await _downloader.FetchFileListAsync(_server.Url);
        _server.Answer = before;
        _server.Requests.Clear();
        return read;
    }

    private static string Md5(byte[] bytes) => Convert.ToHexStringLower(MD5.HashData(bytes));
}
