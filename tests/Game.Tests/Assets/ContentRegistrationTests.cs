/*
 * Tests how content enters the running game: AssetSystemEntry finds packages below a test folder
 * and tells registrars about files that come and go, and ConfigManager keeps the configuration
 * records among them. A test writes its packages, calls Bootstrap with its registrars, resolves
 * the packages and then runs the first scan. After that scan, resolving again is enough to report
 * changes. Finish steps the game while such a task runs, and the registrars note what they are
 * told in one shared story that is compared as text.
 */
using System.Buffers.Binary;
using System.Text;
using Vantrel.Core;
using Vantrel.Core.AssetSystem;
using Vantrel.Data;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.Assets;

public sealed class ContentRegistrationTests : IDisposable
{
    /// <summary>
    /// Both managers are reached through their static Instance, so they must exist before the asset
    /// system starts to report to them.
    /// </summary>
    private readonly HeadlessGame _game = HeadlessGame.Start(1, () => Scene.Create("managers").Add<ConfigManager>().Object.Add<ModErrorMgr>());
    private readonly TestPackages _files = new();
    /// <summary>
    /// Holds the events in the order in which they came. For example, "1+4.map/c" means that a
    /// registrar of order 1 was told that 4.map of package c was added.
    /// </summary>
    private readonly List<string> _story = [];

    static ContentRegistrationTests() => TypeNames.AddAll(typeof(ContentRegistrationTests).Assembly);

    public void Dispose()
    {
        // The asset system is started and stopped through static methods, so it would outlive the
        // test if it were not shut down here.
        AssetSystemEntry.Shutdown();
        _game.Dispose();
    }

    [Fact]
    public async Task Content_comes_in_by_its_order_and_leaves_with_its_package()
    {
        _files.Add("a", TestPackages.Info("a"), "1.MAP", "2.tank", "2.tank.bak");
        _files.Add("b", TestPackages.Info("b"), "2.tank", "3.tank");
        // The registrar of order 0 stands second, so the story shows that LoadOrder decides and
        // not the place in this list.
        AssetSystemEntry system = Bootstrap(new Registrar("*.map", 1, _story), new Registrar("*.tank", 0, _story), new Registrar("?.tank", 1, _story));
        await Finish(system.ResolveAndApplyAsync());
        var progress = new List<QueryProgress>();
        await Finish(system.RunInitialScanAsync(progress.Add));
        // 1.MAP matches "*.map" because case is ignored, and 2.tank.bak matches no pattern. Both
        // packages bring 2.tank, but only that of a is reported, since a comes first.
        Assert.Equal("0+2.tank/a 0+3.tank/b 1+1.MAP/a 1+2.tank/a 1+3.tank/b", string.Join(' ', _story));
        // The progress counts registrars: it begins with none done and ends with all three.
        Assert.Equal((0, 3, "complete"), (progress[0].Done, progress[^1].Done, progress[^1].CurrentPattern));
        // The log names a failed registrar for the developer and for the player, and also the bundle that two packages bring.
        Assert.Equal([true, false, false, false, false], _game.Errors.Select(error => error.Contains("'2.tank' shadowed")));
        Assert.Contains(ModErrorMgr.Instance.GetErrors("b"), static error => error is BundleNameCollisionError);

        _story.Clear();
        _files.Root.GetDirectories("a")[0].Delete(recursive: true);
        _files.Add("c", TestPackages.Info("c"), "4.map");
        // No second scan is needed: removals are reported first and additions after them, both by
        // LoadOrder. 3.tank of b has not changed and is not mentioned.
        await Finish(system.ResolveAndApplyAsync(["c"]));
        // Content that the removed package had shadowed now counts.
        Assert.Equal("0-2.tank/a 1-1.MAP/a 1-2.tank/a 0+2.tank/b 1+4.map/c 1+2.tank/b", string.Join(' ', _story));
        // With a gone, b no longer shares a name with another package, so its error has to
        // disappear.
        Assert.DoesNotContain(ModErrorMgr.Instance.GetErrors("b"), static error => error is BundleNameCollisionError);
        Assert.Equal("c", Assert.Single(system.Packages.GetNewlyInstalledViews()).Metadata.guid);
    }

    [Fact]
    public async Task The_name_of_a_lost_bundle_passes_to_a_bundle_and_not_to_a_loose_file()
    {
        _files.Add("a", TestPackages.Info("a"), "1.tank");
        _files.Add("b", TestPackages.Info("b"));
        // Plain text under a bundle's name. Package b comes before c, so a search by name alone
        // would choose this file.
        File.WriteAllText(Path.Combine(_files.Root.FullName, "b", "1.tank"), "loose");
        _files.Add("c", TestPackages.Info("c"), "1.tank");
        AssetSystemEntry system = Bootstrap();
        await Finish(system.ResolveAndApplyAsync());
        _files.Root.GetDirectories("a")[0].Delete(recursive: true);
        await Finish(system.ResolveAndApplyAsync());
        Assert.True(system.Scheduler.TryFindBundle("1.tank", out ResolvedPackage? owner, out _));
        Assert.Equal("c", owner.Metadata.guid);
    }

    [Fact]
    public async Task Configuration_records_come_with_their_pictures()
    {
        var bundle = new BundleWriter("card.txt");
        bundle.Add("card.txt", "a picture"u8.ToArray());
        // The first record carries a bundle with its picture, the second is disabled and the third
        // repeats the guid of the first. Only the first may enter the list; the third is reported,
        // the second is not.
        await Register(
            ("on.bytes", ConfigBinaryFormatter.Write(new TestMode { guid = "on", zones = 3 }, bundle.ToBytes())),
            ("off.bytes", ConfigBinaryFormatter.Write(new TestMode { guid = "off", isEnable = false })),
            ("twin.bytes", ConfigBinaryFormatter.Write(new TestMode { guid = "on" })));

        TestMode mode = Assert.Single(ConfigManager.Instance.GetConfigList<TestMode>(EConfigType.WarZone));
        // The twin has no zones set, so the value 3 shows that the first record was kept.
        Assert.Equal(3, mode.zones);
        Assert.Same(mode, ConfigManager.Instance.GetConfig<TestMode>("on"));
        // The second name is not in the record's bundle. It gives null and no error, as the single
        // error below is that of the twin.
        Task<FileAsset?> card = mode.LoadAssetAsync<FileAsset>("card.txt"), other = mode.LoadAssetAsync<FileAsset>("other.txt");
        await Finish(Task.WhenAll(card, other));
        Assert.Equal(("a picture", null), ((await card)!.Text, await other));
        Assert.Contains("twin.bytes", Assert.Single(_game.Errors));
    }

    [Fact]
    public async Task Configuration_of_strangers_is_checked_before_it_is_believed()
    {
        byte[] good = ConfigBinaryFormatter.Write(new TestMode { guid = "good" });
        byte[] endless = [.. good];
        // Overwrites the first four bytes with the largest int, 2,147,483,647, which must be
        // refused and not simply believed.
        BinaryPrimitives.WriteInt32LittleEndian(endless, int.MaxValue);
        (string Name, byte[] Content)[] bad =
        [
            ("empty.bytes", []),
            ("cut.bytes", good[..60]),
            ("endless.bytes", endless),
            ("nameless.bytes", Changed(("\"good\"", "\"\"    "))),
            ("hollow.bytes", Changed(("good", "emty"))[..4110]),
            ("stranger.bytes", Changed(("good", "evil"), ("Test.Mode", "System.IO")))
        ];
        // The valid record is registered together with the broken ones, so it also shows that a
        // failure does not keep other files out.
        await Register([("good.bytes", good), .. bad]);

        Assert.Equal("good", Assert.Single(ConfigManager.Instance.GetConfigList<TestMode>(EConfigType.WarZone)).guid);
        // One error for each broken file, and by the next check each names its file.
        Assert.Equal(bad.Length, _game.Errors.Count);
        Assert.All(bad, file => Assert.Contains(_game.Errors, error => error.Contains(file.Name)));

        // Latin-1 turns each byte into one character and back, so bytes that are not text survive.
        // The replacements have the length of what they replace, such as "Test.Mode" and
        // "System.IO" with nine characters each, so just the content changes and all positions
        // stay valid.
        byte[] Changed(params (string From, string To)[] changes) =>
            Encoding.Latin1.GetBytes(changes.Aggregate(Encoding.Latin1.GetString(good), (text, change) => text.Replace(change.From, change.To)));
    }

    [Fact]
    public async Task Loose_records_count_after_a_reload_and_changed_ones_after_a_full_one()
    {
        ConfigManager configs = ConfigManager.Instance;
        string loose = Path.Combine(_files.Root.CreateSubdirectory("my/modes").FullName, "loose.bytes");
        configs.AddFolder(_files.Root);
        Write(zones: 1);
        // The file lies two folders below the added one, so the search has to go into subfolders.
        configs.Reload(isFullReload: false);
        Assert.Equal(1, configs.GetConfig<TestMode>("loose")!.zones);
        await Register(("packed.bytes", ConfigBinaryFormatter.Write(new TestMode { guid = "packed" })));

        Write(zones: 2);
        configs.Reload(isFullReload: false);
        // A simple reload keeps a record that it already knows, so the new value 2 is not seen
        // until the full reload.
        Assert.Equal(1, configs.GetConfig<TestMode>("loose")!.zones);
        configs.Reload(isFullReload: true);
        Assert.Equal(2, configs.GetConfig<TestMode>("loose")!.zones);
        // This record came through a registrar. The full reload must not lose it, nor report it as
        // a duplicate, although its file also lies below the added folder.
        Assert.NotNull(configs.GetConfig<TestMode>("packed"));
        Assert.Empty(_game.Errors);

        void Write(int zones) => File.WriteAllBytes(loose, ConfigBinaryFormatter.Write(new TestMode { guid = "loose", zones = zones }));
    }

    [Fact]
    public async Task A_record_without_a_bundle_is_read_and_a_broken_one_named()
    {
        _files.Add("mod", TestPackages.Info("mod"));
        File.WriteAllText(Path.Combine(_files.Root.FullName, "mod", "good.mode"), """{"zones": 4}""");
        // The text breaks off before the value, so the JSON cannot be parsed.
        File.WriteAllText(Path.Combine(_files.Root.FullName, "mod", "bad.mode"), """{"zones": """);
        // InitializeAsync resolves the packages and runs the first scan in one call.
        await Finish(Bootstrap(new ModeRegistrar(_story)).InitializeAsync());
        Assert.Equal(["4 zones"], _story);
        Assert.StartsWith("[AssetSystem] ModeRegistrar failed to parse bad.mode: ", _game.Errors[0]);
        // The player's message is filed under the package that owns the broken file.
        Assert.StartsWith("bad.mode: ", Assert.Single(ModErrorMgr.Instance.GetErrors("mod")).Message);
    }

    private async Task Register(params (string Name, byte[] Content)[] files)
    {
        // The package is created empty and its files are written directly, because their exact
        // bytes matter. They must be there before the packages are resolved.
        _files.Add("mod", TestPackages.Info("mod"));
        foreach ((string name, byte[] content) in files)
            File.WriteAllBytes(Path.Combine(_files.Root.FullName, "mod", name), content);
        AssetSystemEntry system = Bootstrap(new ConfigRegistrar());
        await Finish(system.ResolveAndApplyAsync());
        await Finish(system.RunInitialScanAsync());
    }

    private AssetSystemEntry Bootstrap(params IAssetRegistrar[] registrars)
    {
        var config = new AssetSystemConfig();
        // The root is searched again at each resolve, so packages that are added or deleted after
        // this call are noticed.
        config.ModRoots.Add(_files.Root);
        return AssetSystemEntry.Bootstrap(config, registrars);
    }

    /// <summary>
    /// Gives up stepping after 5 seconds of game time. The task itself is returned, so that
    /// awaiting it throws the error of a failed one.
    /// </summary>
    private Task Finish(Task task)
    {
        _game.RunUntil(() => task.IsCompleted, atMostSeconds: 5);
        return task;
    }

    /// <summary>
    /// The stored name appears in the written bytes, where the test of strangers' records replaces
    /// it by another.
    /// </summary>
    [StoredName("Test.Mode")]
    public sealed class TestMode : SerializedGameConfig
    {
        public int zones;

        public override EConfigType GetConfigType() => EConfigType.WarZone;
    }

    private sealed class ModeRegistrar(List<string> story) : JsonFileRegistrar<TestMode>
    {
        public override string FilePattern => "*.mode";

        /// <summary>
        /// Reached only for files that were parsed: bad.mode leaves no line in the story.
        /// </summary>
        protected override void OnRecordLoaded(RegistrarContext context, TestMode record) => story.Add($"{record.zones} zones");
    }

    private sealed class Registrar(string pattern, int order, List<string> story) : IAssetRegistrar
    {
        public string FilePattern => pattern;
        public int LoadOrder => order;

        public Task OnFileAddedAsync(RegistrarContext context, CancellationToken token)
        {
            Note('+', context);
            // The event is noted before the failure, so the story names the file all the same.
            // This registrar fails for 2.tank and 3.tank; two log lines each make four of the five
            // errors in the first test.
            return pattern == "?.tank" ? Task.FromException(new IOException("no space")) : Task.CompletedTask;
        }

        public void OnFileRemoved(RegistrarContext context) => Note('-', context);

        private void Note(char what, RegistrarContext context) => story.Add($"{order}{what}{context.File.Name}/{context.OwnerPackage.Metadata.guid}");
    }
}
