#pragma warning disable RS0030 // The code that runs the frames cannot wait for one.
using System.Diagnostics;
using System.IO.Compression;
using System.Net;
using System.Net.Sockets;
using System.Text;
using Frontend.Runtime.Impl.WorkshopImpl;
using Frontend.Runtime.Impl.WorkshopImpl.Extension;
using Frontend.Runtime.Impl.WorkshopImpl.Helper.Payload;
using Frontend.Runtime.Impl.WorkshopImpl.Query;
using SkiaSharp;
using Vantrel.Bench.Net;
using Vantrel.Core;
using Vantrel.Core.AssetSystem;
using Vantrel.Engine;
using WorkshopNetwork.Common;

namespace Vantrel.Bench.Services;

/// <summary>
/// A workshop with thousands of packages: measures how soon its list appears, and whether the game stutters while everything arrives at once.
/// </summary>
internal sealed class PackagesBench : Benchmark
{
    private const int Packages = 5000, Covers = 20, LargeSize = 200 << 20;
    private const string Large = "bench.large";
    private static readonly TimeSpan FrameLength = TimeSpan.FromMilliseconds(20);

    public override string Name => "packages";
    public override string Summary => "5,000 packages on a server of this machine: the first page, and the longest frame while a large one arrives";

    public override void Run(Options options)
    {
        DirectoryInfo samples = Directory.CreateTempSubdirectory("tarnhold-bench-samples-");
        try
        {
            WriteSamples(samples.FullName);
            string web = $"http://127.0.0.1:{FreePort()}";
            using var server = new ServerProcess("--Workshop:Samples", samples.FullName, "--urls", web, "--Web:RequestsPerSecond", "100000");
            Servers.Configure(["--server", web]);
            PrivacyPromptCtrl.Accept();
            using HeadlessGame game = HeadlessGame.Start(1, isPaced: true);
            game.RunUntil(static () => AbstractStartUp.IsRuntimeLoaded && WorkshopService.Instance.ModPackageList.Count > 0, atMostSeconds: 120);
            game.Run(5);

            var metrics = new BenchMetrics(Name);
            metrics.Add("list.first", FirstPage(game), "ms");
            List<double> frames = Arrivals(game);
            metrics.Add("frame.max", frames.Max(), "ms");
            metrics.AddSpread("frame", frames, "ms");
        }
        finally
        {
            samples.Delete(recursive: true);
        }
    }

    /// <summary>Time to load the whole list and find its first page.</summary>
    private static double FirstPage(HeadlessGame game)
    {
        long start = Stopwatch.GetTimestamp();
        Task<WorkshopQueryResult<WorkshopModPackagePage>> page = new HttpWorkshopQueryProvider().QueryPackagesAsync(0, null);
        while (!page.IsCompleted)
            game.Host.StepFrame(0.001f);
        double time = Stopwatch.GetElapsedTime(start).TotalMilliseconds;
        if (page.Result.Value.Items.Count != Covers)
            throw new InvalidOperationException($"The first page has {page.Result.Value.Items.Count} packages.");
        return time;
    }

    /// <summary>CPU time of each frame while the list, its covers and a large package arrive.</summary>
    private static List<double> Arrivals(HeadlessGame game)
    {
        // Show another page first: afterwards the code is compiled and the screen loaded, and the covers are cleared again.
        UDocUIManager.Instance.ShowGameComponentUI(UDocUIEnum.NET_WORKSHOP);
        game.Run(3);
        SendWorkshopMessageHelper.CmdQueryModPackage(1, "");
        game.Run(2);
        RemoteImageCache.Default.ClearUnused();

        SendWorkshopMessageHelper.CmdQueryModPackage(0, "");
        Task<WorkshopQueryResult<WorkshopModPackagePage>> list = new HttpWorkshopQueryProvider().QueryPackagesAsync(0, null);
        var large = new ModPackageFileMeta { Guid = Large, Version = 1, Platform = LobbyExtension.AssetTargets[0] };
        WorkshopService.Instance.Remote.SubscribeAsync(new ModPackageQueryInfo { FileMeta = large }).Forget("The large package");

        var frames = new List<double>();
        long begin = Stopwatch.GetTimestamp();
        while (!list.IsCompleted || WorkshopService.Instance.Subs.GetInstalled().Count == 0)
        {
            if (Stopwatch.GetElapsedTime(begin).TotalSeconds > 120)
                throw new TimeoutException("The large package did not arrive.");

            long start = Stopwatch.GetTimestamp();
            double before = ThreadCpuClock.Milliseconds;
            game.Host.StepFrame((float)FrameLength.TotalSeconds);
            frames.Add(ThreadCpuClock.Milliseconds - before);
            TimeSpan passed = Stopwatch.GetElapsedTime(start);
            if (passed < FrameLength)
                Thread.Sleep(FrameLength - passed);
        }

        return frames;
    }

    /// <summary>Only the newest packages, which come first in the list, have covers.</summary>
    private static void WriteSamples(string folder)
    {
        var list = new SampleList();
        byte[] noise = new byte[LargeSize];
        new Random(1).NextBytes(noise);
        Pack(folder, Large, noise);
        list.packages.Add(new SamplePackage { file = Large });
        for (int i = 1; i < Packages; i++)
        {
            string guid = $"bench.{i}";
            Pack(folder, guid, noise.AsSpan(i, 100));
            var sample = new SamplePackage { file = guid };
            if (i >= Packages - Covers)
            {
                sample.pictures.Add($"{i}.jpg");
                File.WriteAllBytes(Path.Combine(folder, $"{i}.jpg"), Cover(i));
            }

            list.packages.Add(sample);
        }

        File.WriteAllText(Path.Combine(folder, SampleList.FileName), WebJson.Write(list));
    }

    private static void Pack(string folder, string guid, ReadOnlySpan<byte> content)
    {
        using ZipArchive zip = ZipFile.Open(Path.Combine(folder, guid), ZipArchiveMode.Create);
        var info = new ModPackageInfo { guid = guid, modName = $"Package {guid}", description = "One of very many.", modVersion = 1, buildTarget = "Universal", author = "Bench" };
        using (Stream entry = zip.CreateEntry("package.json").Open())
            entry.Write(Encoding.UTF8.GetBytes(WebJson.Write(info)));
        using (Stream entry = zip.CreateEntry("content.bin", CompressionLevel.NoCompression).Open())
            entry.Write(content);
    }

    private static byte[] Cover(int number)
    {
        using var picture = new SKBitmap(1280, 720);
        picture.Erase(SKColor.FromHsv(number * 18 % 360, 60, 70));
        using SKData file = picture.Encode(SKEncodedImageFormat.Jpeg, 90);
        return file.ToArray();
    }

    private static int FreePort()
    {
        using var socket = new Socket(SocketType.Stream, ProtocolType.Tcp);
        socket.Bind(new IPEndPoint(IPAddress.Loopback, 0));
        return ((IPEndPoint)socket.LocalEndPoint!).Port;
    }
}
