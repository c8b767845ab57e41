/*
 * Packs the example mod once for the whole class and then follows it through the game: dropped as
 * a zip and driven, replaced by a smaller version, installed and deleted ten times over, and
 * loaded from an index. The fixture Packed builds both forms before the first test, and hands out
 * the archive as bytes and the indexed form as a folder. Tests that install drop those bytes into
 * their own home, so they cannot disturb one another. EnterWithExample brings the tank into a
 * battle, and Fight wraps it for the test that counts what stays in memory.
 */
using System.IO.Compression;
using System.Numerics;
using System.Runtime.CompilerServices;
using Vantrel.ContentBuilder;
using Vantrel.Core;
using Vantrel.Core.AssetSystem;
using Vantrel.Engine;
using Vantrel.Data;
using Vantrel.Tests.GameMode;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.Assets;

/// <summary>The example, from its sources to the battlefield.</summary>
public sealed class ExampleModTests(ExampleModTests.Packed example) : IClassFixture<ExampleModTests.Packed>, IDisposable
{
    private const string Tank = "example_su85m", Archive = "Universal_ExampleMod.modpack";

    private readonly OwnHome _home = new();

    /// <summary>
    /// Looked up anew at each read, so a test sees the replacement after an installation, and null
    /// once the package has gone.
    /// </summary>
    private static VehicleInfo? Example => VehicleInfoManager.Instance.GetVehicleInfoByGuid(Tank, checkKey: true);

    public void Dispose() => _home.Dispose();

    [Fact]
    public async Task Dropped_into_the_mod_folder_its_tank_drives_after_one_start()
    {
        // The modpack lies inside another zip, so one start has to unpack two layers before the
        // tank is known.
        _home.Drop("download.zip", OwnHome.Zip((Archive, example.Modpack)));
        using var field = new Battlefield();
        HeadlessGame game = field.Game;
        Assert.Equal((true, "Tarnhold", 640, 1u), (Example!.isExtraFile, Example.GetLoadedBundleInfo()!.author, Example.thumbnail!.Width, Example.GetVersion()));
        Assert.Single(BuiltInVehicleQueueManager.Instance.MatchVehicleQueue, queue => queue.isReadOnly && queue.vehicleGuids.Contains(Tank));

        // The sparks awaited below carry BlueSparks in their name, which shows that hits draw on
        // this pool instead of the game's.
        CommonDataManager.Instance.GetBaseGraphic().poolOverrideGuid = "example.su85m.effects";
        VehicleInitSystem tank = EnterWithExample(field);
        Vector3 start = tank.GetPosition();
        game.Hold(Key.W);
        game.Run(5);
        Assert.True(Vector3.Distance(start, tank.GetPosition()) > 10);

        // The condition itself creates an object at each check, until one comes from the mod's
        // pool or five seconds have passed.
        game.RunUntil(() => PoolManager.CreateObject("ArmorHit_Big", start) is { Name: var name } && name.Contains("BlueSparks"), atMostSeconds: 5);
        ResourceTableConfig table = Assert.Single(ConfigManager.Instance.GetConfigList<ResourceTableConfig>(EConfigType.ResourceTable), static table => table.guid == "example.su85m.table");
        AssetPoolRef barrier = await game.RunUntilCompleted(AssetPoolManager.Instance.LoadAsset(table.guid, table.resourceTableInfos[0].asset.GetFileName()));
        Assert.NotNull(barrier.go!.Get<BoxCollider>());
        // The release has to come before the second load: only then can the pool hand out the same
        // object again, which the next assertion demands.
        AssetPoolManager.Instance.ReleaseAsset(barrier);
        Assert.Same(barrier.go, (await AssetPoolManager.Instance.LoadAsset(table.guid, barrier.fileName!)).go);
        Assert.Empty(game.Errors);
    }

    [Fact]
    public async Task A_version_without_the_rest_leaves_only_the_tank()
    {
        _home.Drop(Archive, example.Modpack);
        using HeadlessGame game = OwnHome.Start();
        VehicleInfo first = Example!;
        // Taken before the second installation, because the game brings queues and packs of its
        // own and only the difference of one counts.
        int queues = BuiltInVehicleQueueManager.Instance.MatchVehicleQueue.Count, packs = ExternalPoolResourceManager.Instance.GetIdentifiers().Count;

        FileInfo second = _home.Drop(Archive, example.Modpack);
        // An archive opened for update is written back when it is disposed, so this block must end
        // before the installation reads the file. ToList is needed because deleting changes the
        // collection being walked.
        using (ZipArchive archive = ZipFile.Open(second.FullName, ZipArchiveMode.Update))
            archive.Entries.Where(entry => !entry.Name.StartsWith(Tank) && entry.Name != ModPackageInfo.FileName).ToList().ForEach(entry => entry.Delete());
        Assert.NotNull(await game.RunUntilCompleted(AssetSys.InstallPackageArchiveAsync(_home.Mods, second, "", "installed")));

        Assert.NotNull(Example);
        Assert.NotSame(first, Example);
        Assert.Equal((queues - 1, packs - 1), (BuiltInVehicleQueueManager.Instance.MatchVehicleQueue.Count, ExternalPoolResourceManager.Instance.GetIdentifiers().Count));
        Assert.Null(ConfigManager.Instance.GetConfig<ResourceTableConfig>("example.su85m.table"));
        Assert.Empty(game.Errors);
    }

    [Fact]
    public async Task Ten_battles_with_the_mod_coming_and_going_leave_as_much_as_two()
    {
        using var field = new Battlefield();
        // Weak references let the test count materials without keeping them alive itself.
        var materials = new List<WeakReference<Material>>();
        var left = new List<(int Handles, int Bundles, int Materials)>();
        for (int battle = 0; battle < 10; battle++)
        {
            ResolvedPackage? package = await field.Game.RunUntilCompleted(AssetSys.InstallPackageArchiveAsync(_home.Mods, _home.Drop(Archive, example.Modpack), "", "installed"));
            Fight(field, materials);
            // The package is removed as a player would do it, by deleting its folder. The game
            // learns of that through the rescan.
            Directory.Delete(package!.PackageName, recursive: true);
            await field.Game.RunUntilCompleted(AssetSys.RescanAsync());
            Assert.Null(Example);

            await field.Game.RunUntilCompleted(AssetBundleManager.AsyncLoadScene(MapDataManager.Instance.GetGarageMap()));
            GC.Collect();
            // A material that outlives its battle can be recorded again in the next one, so
            // Distinct counts it once however many weak references lead to it.
            left.Add((AssetSys.Metrics!.ActiveAssetHandles, AssetSys.Scheduler!.LoadedBundles,
                materials.Select(static weak => weak.TryGetTarget(out Material? living) ? living : null).OfType<Material>().Distinct().Count()));
        }

        // Without recorded materials their count would be zero each time, and the comparison would
        // prove nothing about them.
        Assert.NotEmpty(materials);
        // The first two battles may leave things loaded, but the eight after them may add nothing.
        // One leaked handle per battle would make the last count eight higher than left[1].
        Assert.Equal(left[1], left[^1]);
        Assert.Empty(field.Game.Errors);
    }

    [Fact]
    public async Task With_an_index_and_a_manifest_bundle_it_is_found_and_knows_what_needs_what()
    {
        using HeadlessGame game = HeadlessGame.Start(1, () => { });
        // The game was started with an empty setup, so the test bootstraps the asset system itself
        // and has to shut it down in the finally block.
        AssetSystemEntry system = AssetSystemEntry.Bootstrap(new AssetSystemConfig { BuiltInTarget = example.Output }, []);
        try
        {
            var core = new TestPackages();
            core.Add("core", TestPackages.Info("tarnhold.core"));
            await game.RunUntilCompleted(system.RegisterExternalPackagesAsync(core.Root.GetDirectories()));
            Assert.True(system.Packages.TryGetResolved("example.su85m", out ResolvedPackage? package));
            // The metadata lists no files, so the dependency that brings in the second bundle
            // below must be known from the manifest bundle.
            Assert.Empty(package.Metadata.fileManifests);

            using IAssetHandle<PoolResource>? pack = await game.RunUntilCompleted(AssetSys.LoadAsync<PoolResource>("example.pooldata"));
            Assert.Equal((2, 2), (pack!.Asset.spawnReses.Count, system.Scheduler.LoadedBundles));
            Assert.Empty(game.Errors);
        }
        finally
        {
            AssetSystemEntry.Shutdown();
        }
    }

    private static VehicleInitSystem EnterWithExample(Battlefield field)
    {
        field.Enter(new PlainMode(), "proving-ground");
        Vector3 place = PointManager.Instance.GetTeamAPoints()[0].Transform.Position;
        VehicleInitSystem tank = CreateVehicleUtility.CreateTankPlayer(Example!, place + Vector3.UnitY, Quaternion.Identity);
        field.Game.RunUntil(() => tank.IsLoaded, atMostSeconds: 20);
        return tank;
    }

    /// <summary>Fights in a method of its own, so that no reference from the battle stays on the stack.</summary>
    [MethodImpl(MethodImplOptions.NoInlining)]
    private static void Fight(Battlefield field, List<WeakReference<Material>> materials)
    {
        // The materials are collected while the battle still runs, and are kept only as weak
        // references when the method returns.
        materials.AddRange(EnterWithExample(field).Object.Collect<MeshRenderer>(inactive: true)
            .Select(static shape => shape.Material).OfType<Material>().Distinct().Select(static material => new WeakReference<Material>(material)));
        field.Game.Run(1);
        field.Leave();
    }

    /// <summary>Building the tank takes seconds, so all tests share the packages.</summary>
    public sealed class Packed : IAsyncLifetime
    {
        public string Output { get; } = TestHome.NewFolder();
        public byte[] Modpack { get; private set; } = [];

        public async ValueTask InitializeAsync()
        {
            TypeNames.AddAll(typeof(GameStart).Assembly);
            string source = Path.Combine(GamePaths.GameData, "..", "..", "examples", "ExampleMod");
            using var terminal = new Terminal();
            var archive = new ModPacker(source, Output);
            // Pack returns its errors. An example that cannot be packed therefore fails here,
            // before a test runs.
            Assert.Empty(await archive.Pack(terminal));
            Assert.Empty(await new ModPacker(source, Output) { Form = PackageForm.BuiltIn, WithManifestBundle = true }.Pack(terminal));
            Modpack = File.ReadAllBytes(archive.Result);
        }

        public ValueTask DisposeAsync() => ValueTask.CompletedTask;
    }
}
