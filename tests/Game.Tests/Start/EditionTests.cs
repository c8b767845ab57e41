/*
 * Starts games with different editions, packages and console commands, and checks what each start
 * leaves in static state and on disk. The flags of GameDataManager and the hooks of the package
 * system are static, so they outlive a game unless something resets them; the tests check or do
 * this themselves. Tests in need of particular folders create them before the start, because the
 * start itself reads or deletes them.
 */
using Frontend.Runtime.Impl.WorkshopImpl;
using Vantrel.Core;
using Vantrel.Core.AssetSystem;
using Vantrel.Engine;
using Vantrel.Core.Delegate;
using Vantrel.Tests.Assets;
using Vantrel.Tests.Garage;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.Starting;

public sealed class EditionTests : IDisposable
{
    /// <summary>
    /// xUnit creates the class anew for each test case, so each case has its own home and Dispose
    /// ends it.
    /// </summary>
    private readonly OwnHome _home = new();

    public void Dispose() => _home.Dispose();

    [Fact]
    public void An_edition_ends_with_its_game()
    {
        // A block instead of a using declaration, because the last assertion must run after the
        // game has been disposed.
        using (HeadlessGame game = OwnHome.Start(Edition.FromArguments(["--mobile", "--supervised", "--definition"])))
        {
            Assert.True(GameDataManager.isMobile && GameDataManager.isSupervisedVersion && GameDataManager.IsDEGraphic);
            Assert.Empty(game.Errors);
        }

        // Negating the joined flags demands that all three are false; a single one left on fails
        // the test.
        Assert.False(GameDataManager.isMobile || GameDataManager.isSupervisedVersion || GameDataManager.IsDEGraphic);
    }

    [Fact]
    public void The_editor_goes_straight_into_the_garage_and_logs_its_start_file_by_file()
    {
        using HeadlessGame game = HeadlessGame.Start(1, () => GameStart.Boot(new Edition { IsEditor = true }));
        game.RunUntil(() => UDocUIManager.Instance.IsUIShown(UDocUIEnum.GARAGE_PANEL), atMostSeconds: 30);
        GarageVisit.WaitForVehicle(game);
        Assert.True(GameDataManager.DebugUnlockAllGunMarks);
        Assert.True(AssetShaderManager.IsValid);   // a vehicle would also work with the manager of an earlier game
        // Assert.Single returns the only element, so this start must log exactly one error, and it
        // must be this one.
        Assert.StartsWith("Bypass cleaning the bank", Assert.Single(game.Errors));

        StartupLog log = StartupLog.Instance;
        // Leaves room for one more file: "the last" still gets one, "too late" does not. The file
        // with the highest number must therefore hold "the last".
        log.maxLogSinceStartup = log.currentLog + 1;
        EngineLog.Info("the last");
        EngineLog.Info("too late");
        // The files are expected to be numbered from 1 without gaps, so the last number equals
        // their count.
        Assert.Equal(log.currentLog, _home.FilesIn(ResourceConsts.LOGS_DIR).Length);
        Assert.Contains("Message:the last \n", File.ReadAllText(Path.Combine(log.logFolder, $"startup-{log.currentLog}.log")));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Provisional_packages_stand_in_until_the_workshop_has_delivered(bool hasDelivered)
    {
        var scripts = new TestPackages();
        // The package "early" exists only in the provisional folder, so resolving it proves that
        // this folder was used.
        new TestPackages(Directory.CreateDirectory(AssetBundleManager.GetResFolder(scripts.Root) + "provisional")).Add("early", TestPackages.Info("early"));
        DirectoryInfo legacy = Directory.CreateDirectory(Path.Combine(GamePaths.User, "HotFix", "old"));
        AssetHotFixEntry.GetOverrideHotFixConfig = () => new AssetHotFixConfig { luaEnvFolder = scripts.Root.FullName };
        // Answers false until the workshop has registered, even when hasDelivered is true, so
        // asking too early counts as not delivered.
        NetworkDelegateUtil.CheckAllForceFilesInstalledDelegate = () => WorkshopService.Registered is not null && hasDelivered;
        try
        {
            using HeadlessGame game = OwnHome.Start();
            // Without a delivery "early" must be resolved; after one it must be absent.
            Assert.Equal(!hasDelivered, AssetSys.Packages!.TryGetResolved("early", out _));
            Assert.False(Directory.Exists(legacy.FullName));
            Assert.Empty(game.Errors);
        }
        finally
        {
            // The hooks would otherwise reach the games of later tests. The game is disposed at
            // the end of the try block, before they are cleared.
            AssetHotFixEntry.GetOverrideHotFixConfig = null;
            NetworkDelegateUtil.CheckAllForceFilesInstalledDelegate = null;
        }
    }

    [Fact]
    public void Downloaded_updates_are_deleted_only_after_both_questions()
    {
        string legacy = Directory.CreateDirectory(Path.Combine(GamePaths.User, "HotFix")).FullName;
        using HeadlessGame game = HeadlessGame.StartAsPlayer(1);
        game.Click(game.View<LoginPanel_ViewBinding>().CleanHotFixButton);
        for (int question = 0; question < 2; question++)
        {
            game.Run(0.5f);
            // Checked before each answer, so the first confirmation alone must not delete the
            // folder.
            Assert.True(Directory.Exists(legacy));
            game.Click(game.View<GameDialog_ViewBinding>().ConfirmButton);
        }

        Assert.False(Directory.Exists(legacy));
    }

    [Fact]
    public void The_console_looks_into_bundles_and_loads_scenes()
    {
        using HeadlessGame game = OwnHome.Start();
        var lines = new List<string>();
        GameLog.Enabled = true;
        GameLog.OnLogReceived += entry => lines.Add(entry.Message);
        AssetSys.Metrics!.SetEnabled(true);
        foreach (string command in (string[])["asset.stats", "asset.dump", "asset.leaks", "asset.pack emblems.atlas", "asset.flush", "AtlasStatus", "SrpBatcher", "Network sand", "Network prod"])
            GameLog.ExecuteCommand(command);
        // One message per command keeps the indexes aligned: lines[1] answers asset.dump and
        // lines[3] answers asset.pack.
        Assert.Equal(9, lines.Count);
        Assert.Contains("\nemblems.atlas\t1\t", lines[1]);
        Assert.EndsWith("Retention : Pinned", lines[3]);

        // An object from before the load; that it is gone shows that the new scene replaced the
        // old one instead of joining it.
        SceneObject old = Scene.Create("old map");
        GameLog.ExecuteCommand("LoadScene Empty-Scene");
        game.Run(2);
        Assert.True(old.IsGone);
        Assert.NotNull(Scene.Find("Empty-Scene"));
        Assert.Empty(game.Errors);
    }
}
