/*
 * Checks the game's own packages in a headless game: how models are loaded, shared, unloaded and
 * painted, and what happens when a mod beside them is broken or takes their names. The tests write
 * their mods into the game's real mod folder, which Dispose empties again. Two tests feed in files
 * spoilt by Damage, and demand that the errors point at the culprit while the rest still works.
 */
using Vantrel.Core;
using Vantrel.Core.AssetSystem;
using Vantrel.Engine;
using Vantrel.Tests.Garage;
using Xunit;

namespace Vantrel.Tests.Assets;

/// <summary>The packages that come with the game, alone and beside bad neighbours.</summary>
public sealed class GamePackagesTests : IDisposable
{
    private const string Tank = "panther_g_pre.clientextramesh";
    /// <summary>
    /// Variants below this number are truncated, and those from it upwards have bytes overwritten.
    /// Damage and the assertions on errors both rely on this border.
    /// </summary>
    private const int Cuts = 10;

    private readonly DirectoryInfo _mods = new(GamePaths.Mods);

    public void Dispose()
    {
        // The folder is created again at once, so the next test finds it present and empty.
        _mods.Delete(recursive: true);
        _mods.Create();
    }

    [Theory]
    [InlineData("""{"guid":"n","dependencies":[null]}""")]
    [InlineData("""{"guid":"n","fileManifests":[{"n":"a","d":[null]}]}""")]
    [InlineData("""{"guid":"n","localizedModName":{"items":[null]}}""")]
    public void A_hole_in_a_list_of_a_package_is_named_and_the_game_starts(string metadata)
    {
        File.WriteAllText(Path.Combine(_mods.CreateSubdirectory("Universal_holes").FullName, "package.json"), metadata);
        using HeadlessGame game = HeadlessGame.Start(1);
        game.RunUntil(() => AbstractStartUp.IsRuntimeLoaded, atMostSeconds: 20);
        // One error is demanded, and it must name both the position of the null in its list and
        // the folder of the package.
        Assert.Matches("item 0.*Universal_holes", Assert.Single(game.Errors));
    }

    [Fact]
    public async Task A_model_that_is_not_there_is_given_up_after_eight_rounds()
    {
        using HeadlessGame game = HeadlessGame.Start(1);
        game.RunUntil(() => AbstractStartUp.IsRuntimeLoaded, atMostSeconds: 20);
        Task<CacheLease<IAssetHandle<SceneObject>>?> asked = VehicleModelManager.Instance.AcquireAsync("nothing", highPriority: false);
        game.RunUntil(() => asked.IsCompleted, atMostSeconds: 10);

        Assert.Null(await asked);
        // Earlier attempts may have logged errors too, so only the last one is compared.
        Assert.EndsWith("gave up on nothing after 8 attempts", game.Errors[^1]);
        Assert.False(VehicleModelManager.Instance.IsResident("nothing"));
    }

    [Fact]
    public async Task A_tank_is_loaded_once_for_all_copies_and_goes_when_memory_is_short()
    {
        using HeadlessGame game = HeadlessGame.Start(1);
        game.RunUntil(() => AbstractStartUp.IsRuntimeLoaded, atMostSeconds: 20);

        // Wait for more than a minute, as effects stay loaded that long after the game has read their metadata.
        game.Run(65);
        // Measured after the wait, as the counts below are compared with this state and effects
        // unloaded in between would distort them.
        int bundles = AssetSys.Scheduler!.LoadedBundles, handles = AssetSys.Metrics!.ActiveAssetHandles;
        Assert.NotEmpty(AssetSys.Packages!.Resolved);
        Assert.Empty(AssetSys.Packages.Unresolved);

        // Three requests for one model, the last with high priority. No frame runs before the next
        // line, so the model counts as resident from the request on, not only when it has loaded.
        Task<CacheLease<IAssetHandle<SceneObject>>?>[] asked = [.. Enumerable.Range(0, 3).Select(i => VehicleModelManager.Instance.AcquireAsync(Tank, i == 2))];
        Assert.True(VehicleModelManager.Instance.IsResident(Tank));
        game.RunUntil(() => asked.All(load => load.IsCompleted), atMostSeconds: 10);
        CacheLease<IAssetHandle<SceneObject>>[] leases = (await Task.WhenAll(asked))!;
        // Three leases share one bundle, one handle and one cache entry.
        Assert.Equal((1, 1, 1), (AssetSys.Scheduler.LoadedBundles - bundles, AssetSys.Metrics.ActiveAssetHandles - handles, VehicleModelManager.Instance.ResidentCount));

        foreach (CacheLease<IAssetHandle<SceneObject>> lease in leases)
        {
            SceneObject tank = Scene.Instantiate(lease.Data.Asset);
            // The lease passes to the copy, so destroying the copy ends it. The test releases none
            // itself, and the model could not be unloaded later if one were still held.
            tank.Add<VehicleModelRef>().Init(lease);
            Assert.NotNull(tank.GetBelow<MeshRenderer>());
            tank.Destroy();
        }

        // Without a lease the model survives 100 seconds, so time alone does not unload it. High
        // memory pressure then does so within one second.
        game.Run(100);
        Assert.True(VehicleModelManager.Instance.IsResident(Tank));
        MemoryPressureManager.Instance.DebugOverride = MemoryPressureLevel.High;
        game.Run(1);

        // When memory is short, effects that have not been used for long may be unloaded as well.
        Assert.False(VehicleModelManager.Instance.IsResident(Tank));
        Assert.InRange(AssetSys.Scheduler.LoadedBundles, 0, bundles);
        Assert.InRange(AssetSys.Metrics.ActiveAssetHandles, 0, handles);
        Assert.Empty(game.Errors);
    }

    [Theory]
    [InlineData(EVehicleShader.Lit, "vehiclelit")]
    [InlineData(EVehicleShader.UnLit, "unlit")]
    public async Task A_tank_keeps_its_pictures_in_the_shader_that_the_player_chose(EVehicleShader choice, string shader)
    {
        using HeadlessGame game = HeadlessGame.Start(1);
        CommonDataManager.Instance.GetRPNGraphic().vehicleShader = choice;
        Task<SceneObject?> making = SimpleResourceManager.Instance.InstantiateSceneScopedAsync(Tank);
        game.RunUntil(() => making.IsCompleted, atMostSeconds: 10);
        SceneObject tank = (await making)!;
        MeshRenderer hull = tank.GetBelow<MeshRenderer>()!;
        // Kept because painting replaces the renderer's material, and the texture of the old one
        // is compared below.
        Material before = hull.Material!;
        List<MeshRenderer> all = tank.Collect<MeshRenderer>();

        Task painting = BaseInitSystem.ApplySRPMat(null, all, isSmoothness: true, []);
        game.RunUntil(() => painting.IsCompleted, atMostSeconds: 10);
        await painting;
        Assert.Equal(shader, hull.Material!.Shader.Name);
        Assert.NotSame(before, hull.Material);
        // The new material must refer to the very same texture object, so the picture is carried
        // over and not loaded again.
        Assert.Same(before.GetTexture(ShaderProperty.Id("_BaseMap")), hull.Material.GetTexture(ShaderProperty.Id("_BaseMap")));
        // Shapes on the hit box layer are in the painted list as well, yet must end up without a
        // material.
        Assert.All(all.Where(shape => shape.Object.Layer is SceneLayers.HitBoxLayer), plate => Assert.Null(plate.Material));
        Assert.Empty(game.Errors);
    }

    [Fact]
    public async Task A_mod_that_calls_itself_like_the_game_changes_nothing_and_is_named()
    {
        // The mod claims a guid in the style of the game's packages, and brings a file under the
        // name of one of the game's tanks.
        ModPackageInfo info = TestPackages.Info("tarnhold.vehicles");
        info.modName = "Better tanks";
        new TestPackages(_mods).Add("Universal_rude", info, Tank);
        using HeadlessGame game = HeadlessGame.Start(1);

        Task<SceneObject?> load = new SimpleResourceManager(AssetSys.Scheduler!).LoadAssetAsync<SceneObject>(Tank);
        game.RunUntil(() => load.IsCompleted, atMostSeconds: 10);
        Assert.Equal("panther_g", (await load)!.Name);

        // CanRemove picks out the player's packages. The mod stays resolved under its display
        // name, although its colliding bundle is refused.
        IModPackageView mod = Assert.Single(AssetSys.Packages!.GetResolvedViews(), package => package.Origin.CanRemove);
        Assert.Equal("Better tanks", mod.GetDisplayName("EN"));
        Assert.Equal(Tank, Assert.IsType<BundleNameCollisionError>(Assert.Single(ModErrorMgr.Instance.GetErrors(mod.Metadata.guid))).BundleName);
        Assert.Contains("Universal_rude", Assert.Single(game.Errors));
    }

    [Fact]
    public void The_garage_opens_beside_damaged_files_of_every_kind_that_packages_bring()
    {
        string[] own = Directory.GetFiles(Path.Combine(GamePaths.GameData, ResourceConsts.BUILT_IN_DIR), "*", SearchOption.AllDirectories);
        string folder = _mods.CreateSubdirectory("Universal_ruin").FullName;
        var random = new Rand(5);
        var cut = new List<string>();
        foreach (string pattern in CoreRegistrars.All.Select(static registrar => registrar.FilePattern))
        {
            // The slice drops the asterisk, so "*.txt" would look for names ending in ".txt". The
            // smallest match serves as the sample, and a kind of which the game has no file is
            // skipped.
            if (own.Where(path => path.EndsWith(pattern[1..], StringComparison.Ordinal)).MinBy(static path => new FileInfo(path).Length) is not { } sample)
                continue;

            byte[] whole = File.ReadAllBytes(sample);
            // Of 15 variants, 0 to 9 are truncated and must be reported. Variants 10 to 14 have as
            // many bytes overwritten, which may do no harm, so they are not added to the list.
            for (int i = 0; i < 15; i++)
            {
                string name = pattern.Replace("*", $"ruin{i}");
                File.WriteAllBytes(Path.Combine(folder, name), Damage(whole, i, random));
                if (i < Cuts)
                    cut.Add(name);
            }
        }

        using HeadlessGame game = GarageVisit.Begin();
        // Guards against all patterns having been skipped, in which case the next assertion would
        // pass without checking a file.
        Assert.NotEmpty(cut);
        Assert.All(cut, name => Assert.Contains(game.Errors, error => error.Contains(name)));
        // The converse of the line above: no error may concern anything else. Both the folder and
        // the damaged files have "ruin" in their names.
        Assert.All(game.Errors, error => Assert.Contains("ruin", error));
    }

    /// <summary>
    /// Truncates a file of a package at ten places, and then alters its bytes. Other packages must still load, and errors must name the file or its
    /// package.
    /// </summary>
    [Theory]
    [InlineData("package.json")]
    [InlineData("bad.txt")]
    public async Task A_damaged_file_harms_nobody_else(string name)
    {
        var files = new TestPackages(_mods);
        files.Add("Universal_good", TestPackages.Info("good"), "good.txt");
        files.Add("Universal_bad", TestPackages.Info("bad"), "bad.txt needs other.txt", "other.txt");
        string path = Path.Combine(_mods.FullName, "Universal_bad", name);
        // Read once before the loop, so each round damages the intact file and not the result of
        // the round before.
        byte[] whole = File.ReadAllBytes(path);
        var random = new Rand(5);

        for (int i = 0; i < 40; i++)
        {
            File.WriteAllBytes(path, Damage(whole, i, random));

            using HeadlessGame game = HeadlessGame.Start(1, () => Scene.Create("root").Add<ModErrorMgr>());
            var config = new AssetSystemConfig();
            config.ModRoots.Add(_mods);
            AssetSystemEntry system = AssetSystemEntry.Bootstrap(config, []);
            Task resolving = system.ResolveAndApplyAsync();
            game.RunUntil(() => resolving.IsCompleted, atMostSeconds: 5);
            await resolving;
            Task<IAssetHandle<FileAsset>?> good = system.Scheduler.LoadAssetAsync<FileAsset>("good.txt"), bad = system.Scheduler.LoadAssetAsync<FileAsset>("bad.txt");
            game.RunUntil(() => good.IsCompleted && bad.IsCompleted, atMostSeconds: 5);
            AssetSystemEntry.Shutdown();

            Assert.Equal("good.txt of Universal_good", (await good)!.Asset.Text);
            // An error about a truncated file must name that file. After changed bytes it is
            // enough that the package is named.
            Assert.All(game.Errors, error => Assert.Contains(i < Cuts ? name : "Universal_bad", error));
            // Changed bytes can go unnoticed, so an error is demanded for truncated files only.
            Assert.True(i >= Cuts || game.Errors.Count > 0);
        }
    }

    /// <summary>The first variants truncate the file, the later ones change more and more of its bytes.</summary>
    private static byte[] Damage(byte[] whole, int way, Rand random)
    {
        // A file of 200 bytes keeps 60 of them at way 3, and none at way 0. From way 10 on the
        // spread makes a full copy, so the caller's array stays intact.
        byte[] damaged = way < Cuts ? whole[..(whole.Length * way / Cuts)] : [.. whole];
        // Way 12 overwrites up to 12 bytes, as a position can be drawn twice. Truncated files must
        // get no changes, because positions are drawn from the full length and could lie beyond
        // their end.
        for (int changes = way < Cuts ? 0 : way; changes > 0; changes--)
            damaged[random.Range(0, whole.Length)] = (byte)random.Next();
        return damaged;
    }
}
