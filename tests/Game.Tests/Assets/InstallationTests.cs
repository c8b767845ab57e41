/*
 * Checks how mod archives become package folders, at the start of the game and while it runs. A
 * test first lays out archives and folders in a home of its own, then starts a headless game,
 * which installs what it finds, and finally compares resolved packages, files on disk, errors and
 * install reports. Tests that need several starts end one game before they begin the next, and the
 * home carries the state across. The rules covered include replacing by guid and version, keeping
 * what the player has changed, refusing bad archives and recovering from interruptions.
 */
using System.Security.Cryptography;
using Vantrel.Core;
using Vantrel.Core.AssetSystem;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.Assets;

public sealed class InstallationTests : IDisposable
{
    /// <summary>
    /// The test framework creates the class anew for each test, so no test sees the archives or
    /// packages of another.
    /// </summary>
    private readonly OwnHome _home = new();

    public void Dispose() => _home.Dispose();

    [Fact]
    public void A_zip_of_packages_that_need_each_other_is_installed_in_one_start()
    {
        // Package a needs b but comes first in the zip. The upper-case ending of the second name
        // must be recognised too.
        _home.Drop("both.zip", OwnHome.Zip(
            ("Universal_a.modpack", OwnHome.Modpack(TestPackages.Info("a", "b"), "a.txt", "deep/er.txt")),
            ("Universal_b.MODPACK", OwnHome.Modpack(TestPackages.Info("b"), "b.txt")),
            ("c_Platform2.modpack", [1])));
        foreach (string own in (string[])["Logs", "Export Package", "Decal Texture"])
            _home.Mods.CreateSubdirectory(own);

        using (HeadlessGame game = OwnHome.Start())
        {
            // The third file has the name of a workshop package, so the workshop imports it, and reports that it is no archive.
            Assert.StartsWith("Failed to import local modpack", Assert.Single(game.Errors));
            // The package that is needed comes before the one that needs it, whatever their order
            // in the zip was.
            Assert.Equal(["b", "a"], AssetSys.GetNewlyInstalledViews().Select(package => package.Metadata.guid));
            Assert.Equal(["a.txt", "deep/er.txt", "package.json"], _home.FilesIn("Universal_a"));
            // Archives from within a zip are filed under a folder with the zip's name, so equal
            // names in different zips do not clash.
            Assert.Equal(["both/Universal_a.installed", "both/Universal_b.installed"], _home.FilesIn(ResourceConsts.INSTALLS_DIR));
            Assert.Equal(["c_Platform2.modpack"], _home.FilesIn(ResourceConsts.WORKSHOP_LOCAL_CACHE_DIR));
        }

        // None of the game's own folders counts as a package, not even the new cache.
        using HeadlessGame second = OwnHome.Start();
        Assert.Equal(["b", "a"], PlayersPackages());
        // Only the start that installed the packages reports them as new.
        Assert.Empty(AssetSys.GetNewlyInstalledViews());
    }

    [Fact]
    public async Task A_new_version_takes_the_place_of_the_old_one_in_a_running_game()
    {
        _home.Drop("Universal_a.modpack", OwnHome.Modpack(TestPackages.Info("a"), "old.txt", "both.txt"));
        using HeadlessGame game = OwnHome.Start();
        // Collects files that come and go, and the final event, in one list, so that their order
        // can be compared as a whole.
        var story = new List<string>();
        using IDisposable listening = AssetSys.Packages!.Subscribe("*.TXT", (_, file) => story.Add($"+{file.Name}"), (_, file) => story.Add($"-{file.Name}"));
        AssetBundleManager.Instance.OnPackageInstalled += package => story.Add($"version {package.Metadata.modVersion}");

        ModPackageInfo next = TestPackages.Info("a");
        next.modVersion = 3;
        FileInfo archive = _home.Drop("Universal_a.modpack", OwnHome.Modpack(next, "both.txt", "new.txt"));
        // The last argument becomes the ending under which the archive is filed, as
        // Universal_a.done below shows.
        ResolvedPackage? installed = await game.RunUntilCompleted(AssetBundleManager.InstallPackageArchiveAsync(_home.Mods, archive, "", "done"));

        Assert.Equal(3, installed!.Metadata.modVersion);
        // Subscribing first reports the two files already there, which also shows that the pattern
        // ignores case. The installation then withdraws the old version completely, even both.txt,
        // which the new one has as well, before it adds the new files. The event comes last, when
        // these are in place.
        Assert.Equal("+both.txt +old.txt -both.txt -old.txt +both.txt +new.txt version 3", string.Join(' ', story));
        Assert.Equal(["both.txt", "new.txt", "package.json"], _home.FilesIn("Universal_a"));
        // An asset that no package brings any more has an empty path.
        Assert.Equal("", AssetSys.Scheduler!.GetAssetPath("old.txt"));
        Assert.Contains("Universal_a.done", _home.FilesIn(ResourceConsts.INSTALLS_DIR));
        Assert.Empty(game.Errors);
    }

    [Fact]
    public async Task Skins_come_and_go_with_their_package_in_a_running_game()
    {
        using HeadlessGame game = OwnHome.Start();
        FileInfo archive = _home.Drop("Universal_a.modpack", OwnHome.Zip(
            (ModPackageInfo.FileName, RecordJson.WriteBytes(TestPackages.Info("a"))),
            ("paint/skin_schema.json", """{"vehicleName": "Tank", "skinName": "Theirs"}"""u8.ToArray())));
        ResolvedPackage? installed = await game.RunUntilCompleted(AssetBundleManager.InstallPackageArchiveAsync(_home.Mods, archive, "", "done"));
        Assert.Equal("Theirs", Assert.Single(VehicleCustomTextureManager.Instance.GetRegisteredSkins("Tank")).skinName);
        // Nothing is uninstalled through the game: the folder simply goes, and the rescan has to
        // withdraw the skin.
        Directory.Delete(installed!.PackageName, recursive: true);
        await game.RunUntilCompleted(AssetSys.RescanAsync());
        Assert.Empty(VehicleCustomTextureManager.Instance.GetRegisteredSkins("Tank"));
        Assert.Empty(game.Errors);
    }

    /// <summary>
    /// Each row gives the name of the archive, the kind of its contents and a part of the one
    /// expected error. The same contents can lead to different errors, depending on whether they
    /// arrive as a modpack or as a zip.
    /// </summary>
    [Theory]
    [InlineData("Universal_a.modpack", "cut", "extract failed for Universal_a.modpack")]
    [InlineData("Universal_a.modpack", "changed", "'big.bin' is damaged")]
    [InlineData("Universal_a.modpack", "bomb", "200-fold")]
    [InlineData("Universal_a.modpack", "nameless", "invalid or missing package.json")]
    [InlineData("Universal_a.modpack", "several", "invalid or missing package.json")]
    [InlineData("bomb.zip", "bomb", "extract failed for bomb.zip")]
    [InlineData("pictures.zip", "nameless", "pictures.zip stays where it is")]
    [InlineData("cut.zip", "cut", "Failed to uncompress")]
    [InlineData(".modpack", "good", "name of .modpack")]
    [InlineData("..modpack", "good", "name of ..modpack")]
    [InlineData("...modpack", "good", "name of ...modpack")]
    [InlineData("installs.modpack", "good", "name of installs.modpack")]
    public void A_bad_archive_is_named_once_and_changes_nothing(string name, string kind, string line)
    {
        // Most of the bad archives claim the guid of this package, so a failed installation must
        // leave the present version untouched.
        var mods = new TestPackages(_home.Mods);
        mods.Add("Universal_a", TestPackages.Info("a"), "a.txt");
        mods.Add("Universal_b", TestPackages.Info("b"), "b.txt");
        string save = Path.Combine(GamePaths.Saves, "design.txt");
        File.WriteAllText(save, "mine");
        // Random bytes do not compress, so the data of big.bin takes up about the first 4000 bytes
        // of the archive. The byte at index 1000, changed below, thus lies within that data and
        // not in a header.
        byte[] good = OwnHome.Zip(("big.bin", RandomNumberGenerator.GetBytes(4000)), ("package.json", RecordJson.WriteBytes(TestPackages.Info("a"))));
        // Cutting 40 bytes removes the end of the zip's directory, without which it cannot be
        // opened. The inverted byte leaves the directory intact, so only the contents betray it.
        // The bomb holds 16 MiB of zeros, which shrink far more than 200-fold. Two package.json
        // files in separate folders are as bad for a modpack as none.
        _home.Drop(name, kind switch
        {
            "cut" => good[..^40],
            "changed" => [.. good[..1000], (byte)~good[1000], .. good[1001..]],
            "bomb" => OwnHome.Zip(("package.json", RecordJson.WriteBytes(TestPackages.Info("a"))), ("zeros", new byte[16 << 20])),
            "nameless" => OwnHome.Zip(("other.txt", [1])),
            "several" => OwnHome.Zip(("a/package.json", RecordJson.WriteBytes(TestPackages.Info("a"))), ("c/package.json", RecordJson.WriteBytes(TestPackages.Info("c")))),
            _ => good
        });
        // Taken after the drop and compared after the start, so no file may have appeared,
        // vanished or been left half unpacked.
        string[] before = _home.FilesIn("");

        using HeadlessGame game = HeadlessGame.StartAsPlayer(1);
        Assert.Contains(line, Assert.Single(game.Errors));
        Assert.Equal(name, Path.GetFileName(Assert.Single(InstallReports.All).Place));
        Assert.Equal(before, _home.FilesIn(""));
        Assert.Equal(["a", "b"], PlayersPackages());
        Assert.Equal("mine", File.ReadAllText(save));
    }

    [Fact]
    public void What_somebody_has_worked_on_is_kept_when_a_package_takes_its_place()
    {
        var mods = new TestPackages(_home.Mods);
        // This folder was not installed from an archive, so the game has to treat its contents as
        // the player's own work.
        mods.Add("First-lua", TestPackages.Info("first"), "draft.lua");
        _home.Drop("First-lua.zip", OwnHome.Modpack(TestPackages.Info("first"), "done.lua"));
        _home.Drop("Universal_a.modpack", OwnHome.Modpack(TestPackages.Info("a"), "a.txt"));
        // The one report concerns the copy that was kept. Universal_a is installed for the first
        // time and causes none.
        Assert.Equal(["First-lua/draft.lua", "First-lua/package.json"], KeptAfterStart(news: 1));
        Assert.Equal(["done.lua", "package.json"], _home.FilesIn("First-lua"));

        // The player has not changed this package, so a new archive replaces it without a copy.
        _home.Drop("Universal_a.modpack", OwnHome.Modpack(TestPackages.Info("a"), "b.txt"));
        // The two files are still those of First-lua, so replacing Universal_a has added none.
        Assert.Equal(2, KeptAfterStart(news: 0).Length);
        // The file now differs from what was installed, so the next archive must not replace it
        // without a copy.
        File.AppendAllText(Path.Combine(_home.Mods.FullName, "Universal_a", "b.txt"), "in my language");
        _home.Drop("Universal_a.modpack", OwnHome.Modpack(TestPackages.Info("a"), "c.txt"));
        Assert.Contains("Universal_a/b.txt", KeptAfterStart(news: 1));

        // Each call is one complete start. The game ends on return, so the next archive can be
        // dropped for the following start.
        string[] KeptAfterStart(int news)
        {
            using HeadlessGame game = OwnHome.Start();
            Assert.Equal((news, 0), (InstallReports.All.Count, game.Errors.Count));
            return _home.FilesIn(ResourceConsts.REPLACED_DIR);
        }
    }

    [Fact]
    public void An_archive_stays_if_something_in_it_could_not_be_unpacked()
    {
        // An earlier archive already has the name tanks.installed. Both it and the new one must
        // exist at the end, so filing must not overwrite.
        _home.Drop("tanks.installed", OwnHome.Zip(("Universal_c.modpack", [1])));
        // The question mark keeps the second package from being unpacked, but the first is
        // installed nevertheless. The report names the failed one with its path inside the zip.
        _home.Drop("tanks.zip", OwnHome.Zip(("Universal_a.modpack", OwnHome.Modpack(TestPackages.Info("a"))), ("Why?/Universal_b.modpack", OwnHome.Modpack(TestPackages.Info("b")))));
        // A name that contains "Platform" without a number does not keep a package from being
        // installed.
        _home.Drop("Flak Platform.modpack", OwnHome.Modpack(TestPackages.Info("flak")));
        using HeadlessGame game = OwnHome.Start();
        Assert.Equal(["a", "flak"], PlayersPackages().Order());
        Assert.Contains("Why?/Universal_b.modpack", Assert.Single(InstallReports.All).Text());
        Assert.Equal(2, _home.Installs.GetFiles("tanks*.installed").Length);
    }

    [Fact]
    public void A_new_version_takes_the_place_of_the_old_one_whatever_its_archive_is_called()
    {
        _home.Drop("Universal_a.modpack", OwnHome.Modpack(TestPackages.Info("a"), "old.txt"));
        // The zip is dropped after this game has done its installing, so the start further down
        // picks it up.
        using (OwnHome.Start())
            _home.Drop("downloads.zip", OwnHome.Zip(("new/Universal_a (1).modpack", OwnHome.Modpack(TestPackages.Info("a"), "new.txt"))));

        // Explorer's "Extract all" has put another folder around this mod's.
        new TestPackages(_home.Mods).Add("b-lua/b-lua", TestPackages.Info("b"), "old.txt");
        _home.Drop("b.modpack", OwnHome.Modpack(TestPackages.Info("b")));
        using HeadlessGame game = OwnHome.Start();
        // Each guid appears once, so both archives have replaced the older package instead of
        // settling beside it.
        Assert.Equal(["a", "b"], PlayersPackages());
        // The folder keeps its name although the new archive was called "Universal_a (1)", and
        // old.txt has gone with the old version.
        Assert.Equal(["new.txt", "package.json"], _home.FilesIn("Universal_a"));
    }

    [Theory]
    [InlineData("Universal_a")]
    [InlineData($"{ResourceConsts.WORKSHOP_DIR}/a")]
    public void An_older_version_waits_until_the_newer_one_has_gone(string folder)
    {
        ModPackageInfo newer = TestPackages.Info("a");
        newer.modVersion = 3;
        new TestPackages(_home.Mods).Add(folder, newer);
        _home.Drop("old.modpack", OwnHome.Modpack(TestPackages.Info("a")));
        // Version 3 stays, and one report tells of the archive that has to wait.
        Assert.Equal((3, 1), VersionAndNews());
        Directory.Delete(Path.Combine(_home.Mods.FullName, folder), recursive: true);
        // The waiting archive has version 2. It is installed without being dropped again, and no
        // longer gives cause for a report.
        Assert.Equal((2, 0), VersionAndNews());

        // Of two archives that arrive together the newer one stays, whatever a browser has named them.
        newer.modVersion = 4;
        _home.Drop("a (1).modpack", OwnHome.Modpack(newer));
        // The first archive already holds version 4 in its bytes, so the same object can be
        // changed for the second.
        newer.modVersion = 3;
        _home.Drop("a.modpack", OwnHome.Modpack(newer));
        Assert.Equal((4, 0), VersionAndNews());

        static (int Version, int News) VersionAndNews()
        {
            using HeadlessGame game = OwnHome.Start();
            // Single also fails if two versions of the package stand side by side.
            return (AssetSys.GetResolvedViews().Single(static package => package.Metadata.guid == "a").Metadata.modVersion, InstallReports.All.Count);
        }
    }

    [Fact]
    public void Packages_are_told_apart_by_their_guids_and_not_by_the_names_of_folders_and_archives()
    {
        var mods = new TestPackages(_home.Mods);
        // An archive of the same name follows below with another guid. It must not replace this
        // folder, and goes to Universal_Arena-2.
        mods.Add("Universal_Arena", TestPackages.Info("mine"));
        // The folder holds a draft but no package.json. The archive First-lua must leave it alone
        // and find another place.
        File.WriteAllText(Path.Combine(_home.Mods.CreateSubdirectory("First-lua").FullName, "draft.lua"), "-- not ready yet");
        ModPackageInfo newest = TestPackages.Info("newest");
        newest.modVersion = 3;
        _home.Drop("Universal_Arena.modpack", OwnHome.Modpack(TestPackages.Info("theirs"), "theirs.txt"));
        _home.Drop("First-lua.modpack", OwnHome.Modpack(TestPackages.Info("first")));
        // Both zips contain archives of the same names, but the four guids differ, so four
        // packages must result.
        foreach (string guid in (string[])["tanks", "more tanks"])
        {
            ModPackageInfo ofWorkshop = TestPackages.Info($"{guid} online");
            ofWorkshop.buildTarget = "StandaloneWindows64";
            _home.Drop($"{guid}.zip", OwnHome.Zip(("Universal_Tanks.modpack", OwnHome.Modpack(TestPackages.Info(guid))), ("Tanks_Platform1.modpack", OwnHome.Modpack(ofWorkshop))));
        }

        _home.Drop("Plain.modpack", OwnHome.Modpack(TestPackages.Info("not so plain")));

        // A zip may hold a changed file behind the old one.
        _home.Drop("Plain.zip", OwnHome.Zip(("Plain/package.json", "{}"u8.ToArray()), ("Plain/plain.txt", [1]), ("Plain/package.json", RecordJson.WriteBytes(TestPackages.Info("plain")))));
        // One guid arrives three times, once as version 3 and twice as version 2. The newest has
        // to win, whatever order the names lead to.
        _home.Drop("Universal_n.modpack", OwnHome.Modpack(newest));
        _home.Drop("Universal_n (1).modpack", OwnHome.Modpack(TestPackages.Info("newest")));
        _home.Drop("Universal_n-older.modpack", OwnHome.Modpack(TestPackages.Info("newest")));

        // The second round finds nothing new and must give the same result, so nothing is
        // installed twice or moved to yet another folder.
        for (int start = 0; start < 2; start++)
        {
            using HeadlessGame game = OwnHome.Start();
            // The folder with the draft can show up as a package whose guid ends in the folder's
            // name, so it is left out of the comparison.
            Assert.Equal(["first", "mine", "more tanks", "more tanks online", "newest", "not so plain", "plain", "tanks", "tanks online", "theirs"], PlayersPackages().Where(static guid => !guid.EndsWith("First-lua")).Order());
            Assert.Equal(3, AssetSys.GetResolvedViews().Single(static package => package.Metadata.guid == "newest").Metadata.modVersion);
            Assert.Equal(["draft.lua"], _home.FilesIn("First-lua"));
            Assert.Equal(["package.json", "theirs.txt"], _home.FilesIn("Universal_Arena-2"));
            Assert.Equal(["package.json", "plain.txt"], _home.FilesIn("Universal_Plain"));
            // The modpack and the zip are both called Plain, and each must keep its own filed
            // archive.
            Assert.Equal(2, _home.FilesIn(ResourceConsts.INSTALLS_DIR).Count(static file => file.StartsWith("Plain")));
            Assert.Empty(game.Errors);
        }
    }

    [Fact]
    public void What_an_interrupted_installation_has_left_is_put_right_at_the_next_start()
    {
        var mods = new TestPackages(_home.Mods);
        // No folder Universal_a exists, only its old and new copies under hidden names, so package
        // a has to be recovered from them.
        mods.Add(".Universal_a.old", TestPackages.Info("a"), "a.txt");
        mods.Add(".Universal_a.new", TestPackages.Info("a"));
        mods.Add("Universal_b", TestPackages.Info("b"));
        // Here the package itself is in place, so the old copy is merely a leftover to be cleared
        // away.
        mods.Add(".Universal_b.old", TestPackages.Info("b"));
        mods.Add("workshop/.c.new", TestPackages.Info("c"));

        using HeadlessGame game = OwnHome.Start();
        Assert.Equal(["a", "b"], PlayersPackages());
        // The search covers subfolders, because an interrupted installation can leave its traces
        // in the workshop folder too.
        Assert.DoesNotContain(_home.Mods.GetDirectories("*", SearchOption.AllDirectories), static folder => folder.Name[0] == '.');
        Assert.True(_home.Installs.Exists);
    }

    [Fact]
    public void The_folder_for_maps_in_single_files_counts_once_it_holds_one()
    {
        string maps = _home.Mods.CreateSubdirectory(ResourceConsts.RVL_MAPS_DIR).FullName;
        // While it is empty, the folder must not be taken for a package of the player.
        using (OwnHome.Start())
            Assert.Empty(PlayersPackages());

        // A single byte is enough for the map to be listed.
        File.WriteAllBytes(Path.Combine(maps, "Hill.rfl"), [1]);
        using HeadlessGame game = OwnHome.Start();
        Assert.Single(MapDataManager.Instance.GetMapList().OfType<RvlMapData>());
    }

    /// <summary>A file in place of the folder fails like a link whose target is missing.</summary>
    [Fact]
    public void A_mod_folder_that_cannot_be_listed_stops_no_start_and_costs_no_garage()
    {
        string mods = _home.Mods.FullName;
        // Deleting without the recursive flag works only on an empty folder, so this has to come
        // before anything is dropped.
        Directory.Delete(mods);
        File.WriteAllBytes(mods, []);
        using HeadlessGame game = OwnHome.Start();
        // No package brings this map. While the mod folder cannot be read, the map may still be in
        // one of the mods, so reading the list again must not drop the entry.
        CommonDataManager.Instance.GetGarageMapInfoList().Add(new() { mapGuid = "in a mod" });
        Assert.Single(CommonDataManager.Instance.GetGarageMapInfoList());
    }

    [Theory]
    [InlineData("Universal_b")]
    [InlineData(ResourceConsts.WORKSHOP_DIR)]
    public void A_package_on_an_unplugged_disk_is_named_and_costs_no_garage(string folder)
    {
        new TestPackages(_home.Mods).Add("Universal_a", TestPackages.Info("a"));
        string gone = Path.Combine(_home.Mods.FullName, folder), note = Path.Combine(_home.Mods.FullName, "note.txt");
        // The target does not exist, so the link behaves like one to a disk that has been
        // unplugged.
        Directory.CreateSymbolicLink(gone, Path.Combine(GamePaths.User, "unplugged"));
        // This link leads to a file that exists, so the dialog must not mention it.
        File.CreateSymbolicLink(note, Path.Combine(_home.Mods.FullName, "Universal_a", _home.FilesIn("Universal_a")[0]));

        using HeadlessGame game = OwnHome.Start();
        Assert.Equal(["a"], PlayersPackages());
        Assert.Contains(gone, GameDialog.Question);
        Assert.DoesNotContain(note, GameDialog.Question);
        CommonDataManager.Instance.GetGarageMapInfoList().Add(new() { mapGuid = "in a mod" });
        Assert.Single(CommonDataManager.Instance.GetGarageMapInfoList());
    }

    [Fact]
    public async Task What_waits_for_a_package_of_the_workshop_is_news_when_that_has_come()
    {
        _home.Drop("Universal_a.modpack", OwnHome.Modpack(TestPackages.Info("a", "late")));
        using HeadlessGame game = OwnHome.Start();
        // Package a is installed but cannot be resolved without "late", so it is not announced
        // yet.
        Assert.Empty(AssetSys.GetNewlyInstalledViews());

        var workshop = new TestPackages();
        workshop.Add("late", TestPackages.Info("late"));
        await game.RunUntilCompleted(AssetBundleManager.RegisterExternalPackagesAsync(workshop.Root.GetDirectories()));
        Assert.Equal("a", Assert.Single(AssetSys.GetNewlyInstalledViews()).Metadata.guid);
    }

    /// <summary>
    /// The prefix is added only where it is missing, and the brackets go, because a folder name
    /// with brackets is refused on Windows, as the table for VerifyPackageName shows.
    /// </summary>
    [Theory]
    [InlineData("MyTank (1)", "Universal_MyTank 1")]
    [InlineData("Universal_MyTank", "Universal_MyTank")]
    public void Folders_are_called_as_the_next_start_wants_them(string package, string folder) =>
        Assert.Equal(folder, AssetSystemEntry.FolderNameOf(package));

    [Fact]
    public void What_climbs_out_is_skipped_and_what_is_missing_is_named()
    {
        string outside = Path.Combine(GamePaths.User, "planted.txt");
        // Three ways to leave the folder: upwards with slashes, upwards with backslashes, and by a
        // full path. Each is skipped with an error of its own, and fine.txt is installed all the
        // same.
        _home.Drop("Universal_a.modpack", OwnHome.Modpack(TestPackages.Info("a"), "../../planted.txt", "..\\..\\planted.txt", outside, "fine.txt"));
        _home.Drop("Universal_b.modpack", OwnHome.Modpack(TestPackages.Info("b", "gone")));

        using HeadlessGame game = OwnHome.Start();
        Assert.False(File.Exists(outside));
        Assert.Equal(["fine.txt", "package.json"], _home.FilesIn("Universal_a"));
        Assert.Equal(["a"], PlayersPackages());
        Assert.Equal(3, game.Errors.Count(error => error.StartsWith("Zip entry escapes the install folder, skipped: ")));
        // Package b is unpacked but not resolved. The error names the package that it needs, and
        // ModErrorMgr keeps one under the guid of b.
        Assert.Single(game.Errors, error => error.StartsWith("Install failed: b at ") && error.EndsWith(" — Dependency (the gone (gone))"));
        Assert.Single(ModErrorMgr.Instance.GetErrors("b"));
    }

    [Fact]
    public void The_regulated_edition_installs_nothing_and_looks_at_no_mod()
    {
        new TestPackages(_home.Mods).Add("Universal_a", TestPackages.Info("a"));
        FileInfo archive = _home.Drop("Universal_b.modpack", OwnHome.Modpack(TestPackages.Info("b")));

        using HeadlessGame game = OwnHome.Start(new Edition { IsSupervised = true });
        Assert.Empty(PlayersPackages());
        // The archive must still lie where it was dropped, and leaving it there is not an error.
        Assert.True(File.Exists(archive.FullName));
        Assert.Empty(game.Errors);
    }

    [Fact]
    public async Task Packages_come_from_indexes_and_trees_unless_they_are_disabled()
    {
        var elsewhere = new TestPackages();
        // The guid is the last part of the path, so the nested package "tree/b/c" is called c.
        foreach (string name in (string[])["tree/a", "tree/b/c", "tree/off"])
            elsewhere.Add(name, TestPackages.Info(Path.GetFileName(name)), PackageFiles.ManifestBundle);
        string indexed = elsewhere.Root.CreateSubdirectory("indexed").FullName;
        // The index names "lost", for which there is no folder. That must give one error and not
        // keep "first" from loading.
        File.WriteAllText(Path.Combine(indexed, BuiltInPackageSource.DefaultIndexFile), """{"packages": ["lost", "first"]}""");
        File.WriteAllText(Path.Combine(indexed, BuiltInPackageSource.ProvisionalIndexFile), """{"packages": ["later"]}""");
        // The listed file is never written to disk, so the length of 7 found below can only come
        // from this list. The backslash in its path has to become a slash.
        File.WriteAllText(Path.Combine(Directory.CreateDirectory(Path.Combine(indexed, "first")).FullName, PackageFiles.ContentList),
            """{"modPackageInfo": {"guid": "first"}, "files": [{"path": "in\\here.txt", "size": 7}]}""");
        // This list gives a version but no guid, which the last assertion below depends on.
        File.WriteAllText(Path.Combine(Directory.CreateDirectory(Path.Combine(indexed, "later")).FullName, PackageFiles.ContentList), """{"modPackageInfo": {"modVersion": 9}}""");

        using HeadlessGame game = HeadlessGame.Start(1, () => { });
        AssetSystemEntry system = AssetSystemEntry.Bootstrap(new AssetSystemConfig { BuiltInTarget = indexed, HasProvisionalBuiltIn = true, DisabledPackageGuids = { "off" } }, []);
        try
        {
            await game.RunUntilCompleted(system.InitializePackagesAsync());
            IPackageFile file = Assert.Single(system.Packages.QueryFiles("*")).File;
            Assert.Equal(("here.txt", "in/here.txt", 7), (file.Name, file.RelativePath, file.Length));
            Assert.Contains("lost", Assert.Single(game.Errors));

            await game.RunUntilCompleted(system.LoadProvisionalBuiltInAsync());
            await game.RunUntilCompleted(system.RegisterNestedExternalPackagesAsync([new DirectoryInfo(Path.Combine(elsewhere.Root.FullName, "tree"))]));
            // The packages appear in the order of registration. "off" is missing because its guid
            // is disabled, and "later" has a guid that ends in its folder's name.
            Assert.Equal(["first", "later", "a", "c"], system.Packages.Resolved.Select(package => Path.GetFileName(package.Metadata.guid)));
            // The version is 0 and not the listed 9, so package information without a guid is not
            // used.
            Assert.Equal(0, system.Packages.Resolved.ElementAt(1).Metadata.modVersion);
        }
        finally
        {
            AssetSystemEntry.Shutdown();
        }
    }

    /// <summary>
    /// The operating system is passed as an argument, so both sets of rules can be checked on one
    /// machine. Linux accepts the Android prefix and brackets, which Windows refuses, and the last
    /// three names are refused by both.
    /// </summary>
    [Theory]
    [InlineData("Universal_Map", true, true)]
    [InlineData("MyLuaPack", true, true)]
    [InlineData("Android_T34", false, true)]
    [InlineData("Universal_T34 (1)", false, true)]
    [InlineData("Asset-Cache", false, false)]
    [InlineData("lost+found", false, false)]
    [InlineData(".Universal_lua.new", false, false)]
    public void The_name_of_a_folder_says_whether_it_is_a_package(string name, bool onWindows, bool onLinux) =>
        Assert.Equal((onWindows, onLinux), (AssetSystemEntry.VerifyPackageName(name, isWindows: true), AssetSystemEntry.VerifyPackageName(name, isWindows: false)));

    /// <summary>
    /// CanRemove leaves out the packages that come with the game. The order of resolution is kept,
    /// and some tests rely on it to see that a needed package comes first, while others sort the
    /// result.
    /// </summary>
    private static IEnumerable<string> PlayersPackages() => AssetSys.GetResolvedViews().Where(package => package.Origin.CanRemove).Select(package => package.Metadata.guid);
}
