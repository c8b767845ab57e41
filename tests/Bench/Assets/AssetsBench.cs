using System.Diagnostics;
using System.IO.Compression;
using System.Security.Cryptography;
using Vantrel.Core;
using Vantrel.Core.AssetSystem;
using Vantrel.Engine;

namespace Vantrel.Bench.Assets;

/// <summary>Measures the cost of many mods at a start, and of installing a large one during the game. Headless, in wall-clock time.</summary>
internal sealed class AssetsBench : Benchmark
{
    private const int Vehicles = 500, ArchiveMegabytes = 200, FileMegabytes = 10;
    private const double FrameSeconds = 1.0 / 60;

    public override string Name => "assets";
    public override string Summary => "the scan of 500 vehicles without and with the cache; the longest frame while 200 MB are installed";

    public override void Run(Options options)
    {
        var metrics = new BenchMetrics(Name);
        UiToolkit.Start(() => new GameTheme());
        TypeNames.AddAll(typeof(GameStart).Assembly);
        DirectoryInfo many = WriteVehicles();
        string cache = Path.Combine(GamePaths.Mods, ResourceConsts.ASSET_CACHE_DIR);

        // Not measured: the first run also compiles the code.
        Play(static (_, _) => { });
        Directory.Delete(cache, recursive: true);
        Play((_, scan) => metrics.Add("scan.cold", scan, "ms"));
        Play((host, scan) =>
        {
            metrics.Add("scan.warm", scan, "ms");
            FileInfo archive = WriteArchive();
            var clock = Stopwatch.StartNew();
            Task<ResolvedPackage?> installing = AssetSys.InstallPackageArchiveAsync(ResourceConsts.GetModDir(), archive, "", "installed");
            metrics.Add("install.frame.max", RunUntil(host, () => installing.IsCompleted), "ms");
            metrics.Add("install", clock.Elapsed.TotalMilliseconds, "ms");
            Directory.Delete(installing.GetAwaiter().GetResult()!.PackageName, recursive: true);
        });
        many.Delete(recursive: true);
    }

    /// <param name="then">Gets the running game, and the milliseconds that its scan has taken.</param>
    private static void Play(Action<SceneHost, double> then)
    {
        using var host = new SceneHost(new WallClock());
        GameStart.Boot();
        RunUntil(host, static () => AssetSys.Registry is not null);
        var clock = Stopwatch.StartNew();
        RunUntil(host, static () => AssetSys.Entry!.IsInitialized);
        double scan = clock.Elapsed.TotalMilliseconds;
        RunUntil(host, static () => UDocUIManager.Instance.IsUIShown(UDocUIEnum.LOGIN_PANEL));
        VtrEventManager.FastDispatchEvent<LoginSkipEvent>();
        RunUntil(host, static () => AbstractStartUp.IsRuntimeLoaded);
        if (VehicleInfoManager.Instance.GetAllDriveableVehicleList(ignoreModule: true).Count < Vehicles)
            throw new InvalidOperationException("Vehicles are missing.");
        then(host, scan);
    }

    /// <summary>Runs the game as on a 60 Hz display.</summary>
    /// <returns>The milliseconds of work in the longest frame.</returns>
    private static double RunUntil(SceneHost host, Func<bool> condition)
    {
        double longest = 0, end = host.RealNow + 120;
        while (!condition())
        {
            double start = host.RealNow;
            if (start > end)
                throw new TimeoutException("The game does not get on.");
            host.StepFrame((float)FrameSeconds);
            longest = Math.Max(longest, host.RealNow - start);
            SpinWait.SpinUntil(() => !host.IsFrameRendered || host.RealNow - start >= FrameSeconds);
        }

        return longest * 1000;
    }

    private static DirectoryInfo WriteVehicles()
    {
        DirectoryInfo folder = ResourceConsts.GetModDir().CreateSubdirectory("Universal_many");
        for (int i = 0; i < Vehicles; i++)
        {
            var bundle = new BundleWriter("entry.json");
            bundle.Add("entry.json", RecordJson.WriteBytes(new VehicleInfo { vehicleName = $"Tank {i}", assetGuid = $"tank{i}", rank = 1 + i % 10 }));
            File.WriteAllBytes(Path.Combine(folder.FullName, $"tank{i}.vehicleinfo"), bundle.ToBytes());
        }

        return folder;
    }

    private static FileInfo WriteArchive()
    {
        var file = new FileInfo(Path.Combine(GamePaths.User, "Universal_large.modpack"));
        using var archive = new ZipArchive(file.Create(), ZipArchiveMode.Create);
        Add(ModPackageInfo.FileName, RecordJson.WriteBytes(new ModPackageInfo { guid = "large" }));
        byte[] content = RandomNumberGenerator.GetBytes(FileMegabytes << 20);
        for (int i = 0; i < ArchiveMegabytes / FileMegabytes; i++)
            Add($"model{i}.clientextramesh", content);
        return file;

        void Add(string name, byte[] bytes)
        {
            using Stream entry = archive.CreateEntry(name, CompressionLevel.Fastest).Open();
            entry.Write(bytes);
        }
    }
}
