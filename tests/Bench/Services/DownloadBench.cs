/*
 * Serves the same random bytes from two local servers, downloads them in segments from both, and
 * reports the rate. The hash is computed before the clock starts, so the time covers the download
 * and the downloader's own check.
 */
using System.Diagnostics;
using System.IO.Hashing;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Tests;

namespace Vantrel.Bench.Services;

/// <summary>Measures the download of a package from two mirrors on this machine, including its hash.</summary>
internal sealed class DownloadBench : Benchmark
{
    private const int Size = 512 << 20;

    public override string Name => "download";
    public override string Summary => "512 MiB from two mirrors on this machine, checked";

    public override void Run(Options options)
    {
        byte[] file = new byte[Size];
        // The fixed seed gives the same content in each run.
        new Random(1).NextBytes(file);
        HashVerify hash = HashVerify.XxHash32(XxHash32.HashToUInt32(file));
        using FileServer first = new(file), second = new(file);
        using var downloader = new FileDownloader(new SocketsHttpHandler());

        string target = Path.Combine(GamePaths.User, "download.bin");
        long start = Stopwatch.GetTimestamp();
        DownloadResult result = downloader.DownloadSegmentedAsync([first.Url, second.Url], target, hash).GetAwaiter().GetResult();
        double seconds = Stopwatch.GetElapsedTime(start).TotalSeconds;
        // A failed download throws, so its time is never reported as a rate.
        if (result != DownloadResult.Succeed)
            throw new InvalidOperationException($"The download ended as {result}.");

        // Counts in millions of bytes, not MiB: 536,870,912 bytes in 2 seconds give about 268
        // MB/s.
        new BenchMetrics(Name).Add("rate", Size / 1e6 / seconds, "MB/s");
    }
}
