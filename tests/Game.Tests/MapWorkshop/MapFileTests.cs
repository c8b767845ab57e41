/*
 * Drives the map editor mode, then looks at what it left on disk. A test opens a MapHome, enters
 * the mode, lets BuildField place four items and saves them as a YAML file. It then changes files
 * behind the game's back and calls Restart, so that the next look at the store shows what was read
 * from disk. Store and Folder are shared by the tests and looked up at each use. Most tests end
 * with a look at the collected game errors, because a problem that was only logged would otherwise
 * go unnoticed.
 */
using System.IO.Compression;
using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.AssetSystem;
using Vantrel.Core.Data;
using Vantrel.Core.GameMode;
using Vantrel.Engine;
using Vantrel.Tests.Assets;
using Vantrel.Tests.GameMode;
using Vantrel.Tests.UI.Framework;
using WorkshopNetwork.Lobby;
using Xunit;

namespace Vantrel.Tests.MapWorkshop;

/// <summary>Maps as files: named oddly, damaged, on a full disk, and on their way to other players.</summary>
public sealed class MapFileTests
{
    /// <summary>
    /// Looked up at each use, because a reference kept in a test would outlive the restart in its
    /// middle.
    /// </summary>
    private static UserDIYMapDataManager Store => UserDIYMapDataManager.Instance;
    /// <summary>
    /// CreateDirectory also returns a folder that exists already, so a test may write here before
    /// any map was saved.
    /// </summary>
    private static DirectoryInfo Folder => Directory.CreateDirectory(Path.Combine(GamePaths.Saves, "maps"));

    [Fact]
    public void Any_name_stays_within_the_folder_or_is_refused()
    {
        // 200 characters stay below the usual limit of 255 for a file name, but in UTF-8 each of
        // these letters takes two bytes, which makes 400.
        string tooLong = new('Ж', 200);
        // "My Map" has to stay last, since its entry is replaced through names[^1] after the
        // overwrite.
        string[] names = ["../x", "CON", @"C:\x", "a/b", "...", "My Map"];
        using var home = new MapHome();
        MapDIYGameMode mode = home.Enter();
        home.BuildField();
        // Taken before the first save, so that Except leaves just the files which the saves have
        // created.
        string[] before = EveryFile();
        // The pattern "is var saved" keeps the result, so that a failure shows the message of the
        // refused name.
        Assert.All(names, name => Assert.True(mode.SaveMapChecked(name, overwrite: false) is var saved && saved.Ok, saved.Message));

        // Another spelling of an existing file's name means the same file.
        Assert.False(mode.SaveMapChecked("MyMap", overwrite: false).Ok);
        Assert.True(mode.SaveMapChecked("MyMap", overwrite: true).Ok);
        names[^1] = "MyMap";
        // The lookup ignores case and spaces, so "My map" finds "MyMap". For a map of the player
        // the guid equals its name here.
        Assert.Equal("MyMap", MapDataManager.Instance.GetMapDataByGuid("My map")?.GetGuid());
        Assert.Equal(["MyMap"], MapDataManager.Instance.GetMapList().Select(static map => map.GetMapName()).Where(static name => name.StartsWith("My")));
        Assert.False(mode.SaveMapChecked(tooLong, overwrite: false).Ok);
        Assert.Contains(tooLong, PlayerHands.OpenView<GameDialog_ViewBinding>().MessageLabel.Text);
        Assert.All(EveryFile().Except(before), file => Assert.Equal(Folder.FullName, Path.GetDirectoryName(file)));
        // A refusal reaches the player in the dialog and the log exactly once.
        Assert.Single(home.Game.Errors, error => error.Contains(tooLong));
        home.Leave();
        home.Restart();
        // The names come back as typed, although "a/b" cannot be a file name, so they must be read
        // from the content. Both sides are sorted, which makes the order of the files irrelevant.
        Assert.Equal(names.Order(), Store.GetDIYUserDefines().Select(static design => design.definedName).Order());
        // The refused name had left one error before the restart, so the list has started anew and
        // reading the files added nothing.
        Assert.Empty(home.Game.Errors);

        // Searches from the parent of the saves folder, so that a file which "../x" put beside the
        // maps folder is found too.
        static string[] EveryFile() => Directory.GetFiles(Path.GetDirectoryName(GamePaths.Saves)!, "*.yaml", SearchOption.AllDirectories);
    }

    [Fact]
    public void What_cannot_be_written_leaves_the_old_file()
    {
        using var home = new MapHome();
        MapDIYGameMode mode = home.Enter();
        home.BuildField();
        Assert.True(mode.SaveMapChecked("Hill", overwrite: false).Ok);
        string path = Path.Combine(Folder.FullName, "Hill.yaml");
        byte[] before = File.ReadAllBytes(path);

        // Level ground has thousands of heights without information, which take no space.
        Assert.InRange(before.Length, 1, 10_000);

        // This folder stands in the way of the new file, which fails as on a full disk.
        Directory.CreateDirectory(path + ".new");
        // A fifth item makes the map differ from the saved one. If the save went through, both the
        // bytes and the rule count below would change.
        home.Place("Crates", new Vector3(5, 0, 5));
        mode.SaveMap("Hill", overwriteWithoutConfirm: true);
        Assert.Contains("Hill", PlayerHands.OpenView<GameDialog_ViewBinding>().MessageLabel.Text);
        Assert.Equal(before, File.ReadAllBytes(path));
        // The store must still hold the four saved rules. Otherwise the game would offer a map
        // that is lost at the next start.
        Assert.Equal(4, Store.GetUserDefine("Hill")!.rules.Count);
        Assert.Single(home.Game.Errors, static error => error.Contains("Hill"));
    }

    [Fact]
    public void Broken_designs_are_named_and_the_others_load()
    {
        using var home = new MapHome();
        MapDIYGameMode mode = home.Enter();
        home.BuildField();
        Assert.True(mode.SaveMapChecked("Good", overwrite: false).Ok);
        string good = File.ReadAllText(Path.Combine(Folder.FullName, "Good.yaml"));
        File.WriteAllText(Path.Combine(Folder.FullName, "Cut.yaml"), good[..(good.Length / 2)]);
        File.WriteAllText(Path.Combine(Folder.FullName, "Stranger.yaml"), good + "\nsecret: 1\n");
        // The file is valid YAML and is listed after the restart. Its 20,001 rules are refused
        // later, when the map is loaded.
        Write(new DIYMapUserDefined { definedName = "Huge", rules = [.. Enumerable.Range(0, 20_001).Select(static _ => new DIYMapUserDefined.Rule())] });
        DIYMapUserDefined.Rule itself = DIYMapCreateUtil.CreateRule(MapHome.Item("SubScene"), Vector3.Zero, Vector3.Zero, Vector3.One);
        // The only item of this map picks the map itself, so loading it without a check for cycles
        // would not end.
        itself.itemJson = """{"pickMapDataName":"Snake","localScale":{"x":1,"y":1,"z":1}}""";
        Write(new DIYMapUserDefined { definedName = "Snake", rules = [itself] });
        home.Leave();
        // Saved to storage before the restart, so that the setting for the broken map has to
        // survive being read again.
        CommonDataManager.Instance.GetGarageMapInfoList().Add(new CommonData.GarageMapInfo { mapGuid = "Cut" });
        CommonDataManager.Instance.SaveStorage();
        home.Restart();

        // The message names the line of the mistake, and the player's garage settings for a broken map are kept.
        Assert.Contains(LocalizationManager.Format("LineOfFile", Path.Combine(Folder.FullName, "Stranger.yaml"), good.Split('\n').Length + 1), GameDialog.Question);
        Assert.Equal("Cut", Assert.Single(CommonDataManager.Instance.GetGarageMapInfoList()).mapGuid);
        Assert.Equal(["Good", "Huge", "Snake"], Store.GetDIYUserDefines().Select(static design => design.definedName));
        // "Cut.yaml" ends in the middle of its text. It gets an error of its own, so one broken
        // file hides neither the other nor the designs that load.
        Assert.Single(home.Game.Errors, static error => error.Contains("Cut.yaml"));
        Assert.Single(home.Game.Errors, static error => error.Contains("Stranger.yaml"));

        mode = home.Enter();
        home.Ask(mode.LoadMapByNameAsync("Good"));
        // Ask passes the exception on to the caller. The refusal must leave the loaded map alone,
        // which the next line shows: "Good" is still current with its four items.
        Assert.Throws<BadDataException>(() => home.Ask(mode.LoadMapByNameAsync("Huge")));
        Assert.Equal((4, "Good"), (mode.RegisteredItems.Count, mode.CurrentMapName.Get()));

        // The player may repair the old file by hand, but the new one keeps the map's name.
        home.Place("Crates", new Vector3(5, 0, 5));
        // Succeeds without permission to overwrite, since the broken file was not loaded as a map.
        // Its text is moved to "Cut_2.yaml" and not lost.
        Assert.True(mode.SaveMapChecked("Cut", overwrite: false).Ok);
        string old = Path.Combine(Folder.FullName, "Cut_2.yaml");
        Assert.Equal(good[..(good.Length / 2)], File.ReadAllText(old));
        // Now two files claim the name "Cut": the repaired one with four rules and the new one
        // with five. The count at the end tells which of them won.
        File.WriteAllText(old, good.Replace("Good", "Cut"));
        home.Ask(mode.LoadMapByNameAsync("Snake"));
        Assert.Single(home.Game.Errors, static error => error.Contains("Snake"));
        // "Cut.yaml", "Stranger.yaml" and "Snake" make three. The exception for "Huge" went to the
        // caller and adds no entry.
        Assert.Equal(3, home.Game.Errors.Count);
        home.Leave();
        home.Restart();
        Assert.Equal(5, Store.GetUserDefine("Cut")!.rules.Count);

        // Writes straight to disk, past the checks of the editor, and names the file after the
        // design.
        static void Write(DIYMapUserDefined design) => File.WriteAllText(Path.Combine(Folder.FullName, design.definedName + ".yaml"), Yaml.Write(design));
    }

    [Fact]
    public void What_the_player_works_on_comes_before_copies_and_packages()
    {
        using var home = new MapHome();
        MapDIYGameMode mode = home.Enter();
        home.BuildField();
        Assert.True(mode.SaveMapChecked("Hill", overwrite: false).Ok);
        string path = Path.Combine(Folder.FullName, "Hill.yaml"), before = File.ReadAllText(path);
        // In ordinal order one copy sorts before "Hill.yaml" and the other after it, so taking the
        // first or the last file would pick a wrong one. All three contain the same name and guid.
        string[] copies = [Path.Combine(Folder.FullName, "Hill - Copy.yaml"), Path.Combine(Folder.FullName, "Old hill.yaml")];
        foreach (string copy in copies)
            File.Copy(path, copy);
        home.Leave();
        home.Restart();
        mode = home.Enter();
        home.Ask(mode.LoadMapByNameAsync("Hill"));
        home.Place("Crates", new Vector3(5, 0, 5));
        Assert.True(mode.SaveMapChecked("Hill", overwrite: true).Ok);
        home.Leave();
        home.Restart();
        Assert.All(copies, copy => Assert.Equal(before, File.ReadAllText(copy)));
        // The three files give one design, and it is the one with the added fifth item. The copies
        // still have four.
        Assert.Equal(5, Assert.Single(Store.GetDIYUserDefines()).rules.Count);

        // A package may contain the same map, or a different one with the same name.
        MapDataManager catalogue = MapDataManager.Instance;
        // Both are read from the four-rule text. The twin keeps the guid of the player's map,
        // while the stranger shares just its name.
        DIYMapData twin = Pack("Mine"), stranger = Pack("Ben's maps");
        stranger.userDefined.guid = "another";
        catalogue.AddPackedDIYMap(twin);
        catalogue.AddPackedDIYMap(stranger);
        Assert.Equal(5, Find("Hill")?.userDefined.rules.Count);
        // The twin is the same map and is not offered again. The stranger is offered with its
        // package name, to tell the two apart.
        Assert.Equal(["Hill", "Hill (Ben's maps)"], Offered());

        // The selected map stays selected while others are added or removed. Old profiles may refer to it by name.
        string chosen = stranger.GetGuid();
        Assert.Same(stranger, Find(chosen));
        // With the player's map gone, the name leads to the twin, and after the twin's removal to
        // the stranger. The stranger's own guid finds it throughout.
        Store.DeleteDIYUserDefined("Hill");
        Assert.Same(twin, Find("Hill"));
        catalogue.RemovePackedDIYMap(twin);
        Assert.Same(stranger, Find("Hill"));
        Assert.Same(stranger, Find(chosen));
        // No other map has this name any more, so the package name is dropped from the label.
        Assert.Equal(["Hill"], Offered());

        DIYMapData Pack(string package)
        {
            // Parsed anew for each package, so that changing the guid of one map leaves the other
            // as it was.
            var map = new DIYMapData { userDefined = Yaml.Read<DIYMapUserDefined>(before)! };
            map.SetLoadedBundleInfo(new LoadedBundleInfo { name = package, author = "Ben" });
            return map;
        }

        DIYMapData? Find(string guid) => catalogue.GetMapDataByGuid(guid) as DIYMapData;
        IEnumerable<string> Offered() => catalogue.GetMapList(MapData.Mode.InfiniteMode).Select(static map => map.GetDisplayName()).Where(static name => name.StartsWith("Hill"));
    }

    [Fact]
    public void A_map_called_like_one_of_the_game_does_not_take_its_place()
    {
        string[] names = ["Coast", "coast", "Garage", "Prototype", "Empty-Scene"];
        using var home = new MapHome();
        MapDataManager catalogue = MapDataManager.Instance;
        MapData[] before = [.. names.Select(name => catalogue.GetMapData(name)!)];
        MapDIYGameMode mode = home.Enter();
        home.BuildField();
        // Overwriting is allowed because "coast" is another spelling of the "Coast" saved just
        // before, and would be refused otherwise.
        Assert.All(names, name => Assert.True(mode.SaveMapChecked(name, overwrite: true) is var saved && saved.Ok, saved.Message));
        Assert.Equal(before, names.Select(name => catalogue.GetMapData(name)!));
        Assert.IsNotType<DIYMapData>(catalogue.GetMapDataByGuid("coast"));

        List<MapData> own = catalogue.GetMapList().FindAll(static map => map is DIYMapData);
        // Assert.All passes on an empty list, so this makes sure that there is something to check.
        Assert.NotEmpty(own);
        // Having lost the plain name to the game's map, each own map must still be reachable by
        // its guid. Otherwise it could be listed but not played.
        Assert.All(own, map => Assert.Same(map, catalogue.GetMapDataByGuid(map.GetGuid())));
        home.Leave();
        home.Game.Enter(new PlainMode(), own[0]);
        Assert.Empty(home.Game.Errors);
    }

    [Fact]
    public void The_finest_navigation_ends()
    {
        using var home = new MapHome();
        MapDIYGameMode mode = home.Enter();
        home.BuildField();
        DIYMapItemComponent settings = home.Place("Navigation");
        home.Ask(mode.SetItemPropertiesAsync(settings.ruleGuid, """{"voxelSize":0.01,"tileSize":16}"""));
        // The call returns its result directly, so a build that does not end would hang the test
        // right here.
        Assert.True(mode.RebuildNavMesh().Ok);
        Assert.NotEmpty(NavMesh.Triangulation.Vertices);
        Assert.Empty(home.Game.Errors);
    }

    [Fact]
    public void A_package_brings_the_map_to_another_home()
    {
        // The colon and the slash become underscores in both file names, while the map itself
        // keeps its name and is found by it in the other home.
        const string name = "Gift: 1/2";
        byte[] archive;
        // The block closes the first home before the second opens, so the bytes of the archive are
        // all that passes between them.
        using (var home = new MapHome())
        {
            MapDIYGameMode mode = home.Enter();
            home.BuildField();
            Assert.True(mode.SaveMapChecked(name, overwrite: false).Ok);
            mode.ExportMap();
            string path = Path.Combine(AssetBundleManager.GetExportPackageFolder().FullName, "Universal_Gift_ 1_2.modpack");
            // ExportMap returns nothing to wait for. The archive is read as soon as it exists, so
            // it must appear under this name complete.
            home.Game.RunUntil(() => File.Exists(path), atMostSeconds: 20);
            archive = File.ReadAllBytes(path);
            using ZipArchive zip = ZipFile.OpenRead(path);
            Assert.Equal(["package.json", "Gift_ 1_2.usermap"], zip.Entries.Select(static entry => entry.FullName));
        }

        using var other = new MapHome();
        File.WriteAllBytes(Path.Combine(ResourceConsts.GetModDir().CreateSubdirectory(ResourceConsts.INSTALLS_DIR).FullName, "gift.modpack"), archive);
        other.Restart();
        // A packaged map belongs to the catalogue and not to the player's own designs.
        Assert.Empty(Store.GetDIYUserDefines());
        other.Game.Enter(new PlainMode(), MapDataManager.Instance.GetMapDataByGuid(name));
        // The spawn zone comes from the built field, which proves that the content of the map
        // arrived and not just its name.
        Assert.Single(PointManager.Instance.GetSpawnZones(TeamManager.Team.red, ESpawnPointType.OnGround));
        other.Leave();

        Task removal = ModRemoval.DeletePackagesAsync(AssetBundleManager.GetPackageInfos(isResolvedPackage: true));
        // Frames must go on while the task runs, as it may wait for the game.
        other.Game.RunUntil(() => removal.IsCompleted, atMostSeconds: 20);
        Assert.DoesNotContain(MapDataManager.Instance.GetMapList(), static map => map.GetDisplayName() == name);
        Assert.Empty(other.Game.Errors);
    }

    /// <summary>The file was changed outside, or saved by a second window.</summary>
    [Theory]
    [InlineData("Hill", "OverrideChangedFile")]
    [InlineData("New", "OverrideSaveFile")]
    public void What_was_changed_by_hand_is_replaced_only_if_the_player_says_so(string name, string question)
    {
        using var home = new MapHome();
        MapDIYGameMode mode = home.Enter();
        home.BuildField();
        Assert.True(mode.SaveMapChecked("Hill", overwrite: false).Ok);
        string path = Path.Combine(Folder.FullName, $"{name}.yaml");
        // AppendAllText creates a missing file. "Hill" is therefore a saved map with a changed
        // end, and "New" a file which the editor has not written.
        File.AppendAllText(path, "# by hand\n");
        // The flag skips the usual question, but not the one about a file whose content the editor
        // does not know.
        mode.SaveMap(name, overwriteWithoutConfirm: true);
        Assert.Equal(LocalizationManager.Format(question, name), GameDialog.Question);
        Assert.EndsWith("# by hand\n", File.ReadAllText(path));
        home.Game.Click(PlayerHands.OpenView<GameDialog_ViewBinding>().ConfirmButton);
        Assert.DoesNotContain("# by hand", File.ReadAllText(path));
        // The file is now as the editor wrote it, so the same call asks nothing.
        mode.SaveMap(name, overwriteWithoutConfirm: true);
        Assert.Null(GameDialog.Question);
    }

    /// <summary>Items that are not installed count as well, since they come back with their package.</summary>
    [Fact]
    public void A_full_map_takes_no_more_things()
    {
        using var home = new MapHome();
        MapDIYGameMode mode = home.Enter();
        // One less than the limit, and all with an unknown item, so exactly one more fits.
        // Counting just the visible items would let the second crate in.
        var design = new DIYMapUserDefined { definedName = "Full", rules = [.. Enumerable.Range(1, DesignLimits.MapItems - 1).Select(static i => new DIYMapUserDefined.Rule { ruleGuid = $"{i}", itemGuid = "gone" })] };
        home.Game.RunUntilCompleted(mode.LoadMapAsync(design));
        home.Place("Crates");
        Assert.Throws<InvalidOperationException>(() => home.Place("Crates"));
        Assert.Single(mode.RegisteredItems);
    }

    [Theory, InlineData(false), InlineData(true)]
    public void Items_that_are_not_installed_or_cannot_be_read_are_named_and_come_back(bool isInstalled)
    {
        using var home = new MapHome();
        MapDIYGameMode mode = home.Enter();
        home.BuildField();
        DIYMapItemComponent crates = home.Place("Crates", new Vector3(9, 0, 9));
        Assert.True(mode.SaveMapChecked("Lent", overwrite: false).Ok);
        // The guid is taken now, to put the item back into the file later.
        string file = Path.Combine(Folder.FullName, "Lent.yaml"), whole = File.ReadAllText(file), guid = crates.GetItemGuid();

        // Now the item cannot be loaded.
        File.WriteAllText(file, whole.Replace(guid, "lent"));
        home.Leave();
        home.Restart();
        // Known by its guid but without anything to load, as opposed to the other case, where the
        // guid is unknown. It is added after the restart, which reads the data anew.
        if (isInstalled)
            DIYMapDataManager.Instance.AddData(new DIYMapPropData { itemGUID = "lent" });
        mode = home.Enter();
        home.Ask(mode.LoadMapByNameAsync("Lent"));
        // In the case that is not installed, nothing in the game knows "lent", so the name shown
        // must come from the map file.
        Assert.Contains(crates.GetDisplayName(), PlayerHands.OpenView<GameDialog_ViewBinding>().MessageLabel.Text);
        // Four of five items appear. The missing one must not count as a change by the player.
        Assert.Equal((4, false), (mode.RegisteredItems.Count, mode.HasUnsavedWork()));
        Assert.True(mode.SaveMapChecked("Lent", overwrite: true).Ok);
        // Works only if the save kept the rule of the missing item. Replace respects case, so the
        // map name "Lent" stays.
        File.WriteAllText(file, File.ReadAllText(file).Replace("lent", guid));
        home.Leave();
        home.Restart();
        mode = home.Enter();
        home.Ask(mode.LoadMapByNameAsync("Lent"));
        Assert.Equal(5, mode.RegisteredItems.Count);
        Assert.Empty(home.Game.Errors);
    }

    /// <summary>All items of an unsaved map come from a mod that is missing for a day.</summary>
    [Fact]
    public void An_unsaved_map_of_which_nothing_can_be_shown_is_kept()
    {
        using var home = new MapHome();
        home.Enter();
        home.BuildField();
        // Neither saved nor left, so the draft is the one place that still holds the four items.
        home.Restart();
        string draft = Path.Combine(GamePaths.Saves, "drafts", "map.yaml");
        File.WriteAllText(draft, File.ReadAllText(draft).Replace("itemGuid: ", "itemGuid: lent-"));
        MapDIYGameMode mode = home.Enter();
        // Waits for both, since the question may come up while the map is still loading.
        home.Game.RunUntil(() => GameDialog.IsAsking && !mode.IsLoadingMap, atMostSeconds: 20);
        Assert.Empty(mode.RegisteredItems);
        // Restarting with an empty editor must not replace the draft by an empty map, or nothing
        // could return below.
        home.Restart();
        File.WriteAllText(draft, File.ReadAllText(draft).Replace("itemGuid: lent-", "itemGuid: "));
        mode = home.Enter();
        // The wait is itself the check: all four items have to come back from the draft.
        home.Game.RunUntil(() => mode.RegisteredItems.Count == 4 && !mode.IsLoadingMap, atMostSeconds: 20);
    }
}
