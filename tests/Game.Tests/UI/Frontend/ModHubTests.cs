/*
 * Follows mods from a package file dropped into a private home folder to the installed panel, the
 * mod hub, the vehicle in the garage and their removal from disk. Packages are dropped before the
 * game begins, so that the start itself installs them. Two kinds are used: the built sample, which
 * works, and "Lacking", which names a package that isn't there and therefore fails. The last test
 * covers the cache file for vehicle mods, which is read at the start and written with a delay.
 */
using System.Formats.Nrbf;
using Avalonia.Controls;
using Avalonia.VisualTree;
using Vantrel.ContentBuilder;
using Vantrel.Core;
using Vantrel.Core.AssetSystem;
using Vantrel.Engine;
using Vantrel.Tests.Assets;
using Vantrel.Tests.Garage;
using Vantrel.Tests.UI.Framework;
using Xunit;
using static Vantrel.Tests.Garage.GarageVisit;

namespace Vantrel.Tests.UI.Frontend;

/// <summary>Mods are installed, listed and removed.</summary>
public sealed class ModHubTests : IDisposable
{
    private const string Sample = "Harlequin", Tank = "panther_g";

    private readonly OwnHome _home = new();

    public void Dispose() => _home.Dispose();

    [Fact]
    public void A_mod_is_announced_worn_deleted_and_not_missed()
    {
        DropSample();
        DropLacking();
        // The block ends the first game before the second one begins below, so the second has to
        // find everything on disk.
        using (HeadlessGame game = Begin())
        {
            game.Run(0.3f);
            ModInstalledPanel_ViewBinding news = game.View<ModInstalledPanel_ViewBinding>();
            Assert.Equal([Sample, "Lacking"], Names(news.ModList, "mi-item-name").Order());
            Assert.Single(Names(news.ModList, "mi-item-desc"), static text => text.Contains("the absent"));
            game.Click(news.CloseButton);
            Assert.Contains(TechTreeManager.Instance.GetTechTreeList(), static tree => tree.guid == SampleModJob.Id);
            Wear(game);

            string[] before = Folders();
            UDocUIManager.Instance.ShowGameComponentUI(UDocUIEnum.MOD_HUB);
            game.Run(0.2f);
            ModHub_ViewBinding hub = game.View<ModHub_ViewBinding>();
            game.Click(hub.SelectAllButton);
            Assert.Equal("2 / 2", hub.SelectionCountLabel.Text);
            // Select all takes in just the two dropped mods; at least four further entries have
            // ticks that are disabled and can't be chosen.
            Assert.True(hub.ModList.GetVisualDescendants().OfType<Toggle>().Count(static tick => !tick.IsEnabled) >= 4);

            // Both mods are ticked, yet only the one whose name is clicked may be deleted. The
            // count then goes from 2 / 2 to 1 / 1, and exactly one folder is missing.
            game.ScrollAndClick(Labels(hub.ModList, "mod-item-name").Single(static label => label.Text == Sample));
            game.Click(hub.DeleteButton);
            game.Click(game.View<GameDialog_ViewBinding>().ConfirmButton);
            game.RunUntil(() => hub.SelectionCountLabel.Text == "1 / 1", atMostSeconds: 20);
            Assert.Contains(Sample, Assert.Single(before.Except(Folders())));
        }

        using HeadlessGame next = Begin();
        // The tank was painted and saved in Wear. Without the mod it has to appear with neither
        // pattern nor decal, and the lost paint must raise no error; only "Lacking", which is
        // still installed, may complain about "absent".
        Assert.Equal((false, 0), LooksOf(next.Show(Tank)));
        Assert.DoesNotContain(next.Errors, static error => !error.Contains("absent"));
    }

    [Fact]
    public void An_installation_that_fails_while_the_game_runs_is_reported_at_once()
    {
        ModPackageInfo lacking = DropLacking();
        using HeadlessGame game = Begin();
        // Closes the report from the start, so that the panel checked at the end can only come
        // from the second attempt.
        game.Click(game.View<ModInstalledPanel_ViewBinding>().CloseButton);
        Assert.False(UDocUIManager.Instance.IsUIShown(UDocUIEnum.MOD_INSTALLED_PANEL));
        _ = game.RunUntilCompleted(AssetSys.Entry!.ResolveAndApplyAsync([lacking.guid], TestContext.Current.CancellationToken));
        game.Run(0.3f);
        Assert.Equal(["Lacking"], Names(game.View<ModInstalledPanel_ViewBinding>().ModList, "mi-item-name"));
    }

    [Fact]
    public void The_widgets_of_the_gallery_delete_a_mod_and_lead_into_battle()
    {
        DropSample();
        using HeadlessGame game = Begin();
        game.Click(game.View<ModInstalledPanel_ViewBinding>().CloseButton);
        Control page = UiGallery.BuildMenu();
        game.Ui().Open(page, UiBand.Screens, 20);
        game.Run(0.1f);
        game.Click(Labels(page, "cellName").Single(static label => label.Text == Sample));
        game.Click(page.Part<Button>("deleteModBtn"));
        // Deletion goes on after the click, so the test waits for the row to vanish before it
        // looks at the folders.
        game.RunUntil(() => !Names(page, "cellName").Contains(Sample), atMostSeconds: 20);
        Assert.DoesNotContain(Folders(), static folder => folder.Contains(Sample));

        game.Click(page.Part<Button>("hPModeToggle"));
        game.Click(page.Part<Button>("startBattleBtn"));
        game.RunUntil(() => UDocUIManager.Instance.IsUIShown(UDocUIEnum.BATTLE_CONFIG), atMostSeconds: 5);
        Assert.Equal(EDamageMode.HealthBased, GameDataManager.DamageMode);
        game.Ui().Close(page);
        Assert.Empty(game.Errors);
    }

    [Fact]
    public void The_cache_of_vehicles_survives_garbage_and_is_written_in_the_old_format()
    {
        Directory.CreateDirectory(GamePaths.User);
        // Puts text in place of the cache before the start. The game has to report this once,
        // naming the file, and go on with an empty list.
        File.WriteAllText(ModCacheManager.FilePath, "no records at all");
        using HeadlessGame game = OwnHome.Start();
        ModCacheManager cache = ModCacheManager.Instance;
        Assert.Empty(cache.VehicleInfoCache.fileMd5);
        Assert.Contains("vehicle_mods.pack", Assert.Single(game.Errors));

        // The src of the first record is the cache file itself, which exists, while "gone"
        // doesn't; only the first may be written. The letter ä shows that text beyond ASCII
        // survives the round trip.
        cache.SaveFile(null, new() { src = ModCacheManager.FilePath, md5 = "1", vehicleInfo = "ä" });
        cache.SaveFile(null, new() { src = "gone", md5 = "2" });
        // Saving is put off, so the game has to run for a little over a second before the file is
        // read.
        game.Run(1.1f);
        // Reads the file without the game's own code. A List in the binary format of .NET stores
        // its length in the private field _size, so 1 means a single record.
        using (FileStream file = File.OpenRead(ModCacheManager.FilePath))
            Assert.Equal(1, NrbfDecoder.DecodeClassRecord(file).GetClassRecord("fileMd5")!.GetInt32("_size"));
        // Clear empties only the memory; the next access has to read the record back from the
        // file.
        cache.Clear();
        Assert.Equal("ä", Assert.Single(cache.VehicleInfoCache.fileMd5).vehicleInfo);
    }

    /// <summary>
    /// Checks that the sample brought its sight and gun mark, then puts its paint and a decal on
    /// the tank and saves them. The final check proves that they were visible, without which their
    /// absence later would say nothing.
    /// </summary>
    private static void Wear(HeadlessGame game)
    {
        Assert.Contains(UserSightDataManager.Instance.UserSightDataList, static sight => sight.GetGuid() == SampleModJob.Id);
        Assert.Contains(GunMarkManager.Instance.GetAllGunMarks(), static mark => mark.guid == SampleModJob.Id);
        VehicleCamoData paint = AchievementManager.Instance.GetVehicleCamoData(TestField.Info(Tank).GetVehicleName());
        // All three seasons get the paint, so the result doesn't depend on which one the garage
        // shows.
        paint.springCamo = paint.summerCamo = paint.winterCamo = Sample;
        AchievementManager.Instance.CreateVehicleDecalPlacementData(Tank).slots = [new() { decalGuid = "Diamond" }];
        AchievementManager.Instance.SaveStorage();
        Assert.Equal((true, 1), LooksOf(game.Show(Tank)));
    }

    /// <summary>
    /// The tank has to be a VehicleInitSystem, or the cast throws. One part with the camouflage
    /// keyword is enough for HasPattern, and parts without a material count as plain.
    /// </summary>
    private static (bool HasPattern, int Decals) LooksOf(BaseInitSystem tank)
    {
        List<DecalProjector> decals = tank.Object.Collect<DecalProjector>();
        return (((VehicleInitSystem)tank).vehicleComponents.renderers.Exists(static part => part.Material?.HasKeyword("_KEYWORD_ENABLE_CAMO") == true), decals.Count);
    }

    /// <summary>
    /// Drops a package whose info names "absent", which no test here provides. Its guid is needed
    /// by the test that repeats the installation.
    /// </summary>
    private ModPackageInfo DropLacking()
    {
        ModPackageInfo lacking = TestPackages.Info("lacking", "absent");
        (lacking.modName, lacking.buildTarget) = ("Lacking", "Universal");
        _home.Drop("Universal_Lacking.modpack", OwnHome.Modpack(lacking, "note.txt"));
        return lacking;
    }

    private void DropSample() => _home.Drop(Path.GetFileName(SampleModJob.Result), File.ReadAllBytes(Path.Combine(GamePaths.GameData, SampleModJob.Result)));

    private string[] Folders() => [.. _home.Mods.GetDirectories().Select(static folder => folder.Name)];
}
