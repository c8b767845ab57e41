/*
 * Installs, updates and removes workshop packages in a headless game, with archives from
 * TinyPackages in place of downloads. Tests put files below the game's mods, call Start, and hand
 * archives to the installer through Await, which steps the game until the task ends. An update of
 * a package in use is only set aside; InstallAllPendingAsync then stands in for the next start.
 * Results are checked in two places that must agree: the subscription records in Subs, and the
 * text file that NotesOf reads from the install folder.
 */
using System.IO.Compression;
using Frontend.Runtime.Impl.WorkshopImpl;
using Frontend.Runtime.Impl.WorkshopImpl.Manager;
using Vantrel.Core;
using Vantrel.Core.AssetSystem;
using Vantrel.Engine;
using Vantrel.Tests.Assets;
using WorkshopNetwork.Common;
using Xunit;

namespace Vantrel.Tests.WorkshopOnline;

/// <summary>Packages of the workshop, without a server.</summary>
public sealed class WorkshopPackageTests : IDisposable
{
    /// <summary>
    /// Made before the game starts, since archives left here are imported during Start.
    /// </summary>
    private readonly string _local = Directory.CreateDirectory(Path.Combine(GamePaths.Mods, "workshop_local_dl_cache")).FullName;
    private HeadlessGame? _game;

    private static WorkshopSubscriptionStore Subs => WorkshopService.Instance.Subs;

    /// <summary>
    /// The game stops before its folders are deleted. A test that sets _game to null also skips the
    /// deletion of InstallRoot, which by then lies in another home than the one it used.
    /// </summary>
    public void Dispose()
    {
        _game?.Dispose();
        Directory.Delete(_local, recursive: true);
        if (_game is not null)
            Directory.Delete(WorkshopPackageInstaller.InstallRoot, recursive: true);
    }

    [Fact]
    public void Archives_of_the_players_own_are_installed_at_the_start_and_updates_replace_them()
    {
        // Only a.modpack can be used, though its package.json lies two folders deep. The others
        // are for another build target, carry a GUID that climbs out of the folder, are cut off
        // after 200 bytes, are older than a.modpack, or hold two packages.
        File.WriteAllBytes(Path.Combine(_local, "a.modpack"), TinyPackages.Make("mine", folder: "packed/whole/"));
        File.WriteAllBytes(Path.Combine(_local, "phone.modpack"), TinyPackages.Make("phone", buildTarget: "Android"));
        File.WriteAllBytes(Path.Combine(_local, "evil.modpack"), TinyPackages.Make("../../saves"));
        File.WriteAllBytes(Path.Combine(_local, "cut.modpack"), TinyPackages.Make("cut")[..200]);
        File.WriteAllBytes(Path.Combine(_local, "b.modpack"), TinyPackages.Make("mine", version: 0));
        File.WriteAllBytes(Path.Combine(_local, "two.modpack"), OwnHome.Zip(("a/package.json", "{}"u8.ToArray()), ("bb/package.json", "{}"u8.ToArray())));
        Start();
        Assert.Contains("mine", TinyPackages.InGame);
        Assert.Equal(("mine", WorkshopSubscriptionStage.Installed), (Assert.Single(Subs.All).guid, Subs.All[0].subscriptionStage));
        // The archive a.modpack is gone, those passed over are renamed to .installed, and those
        // that failed keep their names and make up the three errors: cut, evil and two.
        Assert.Equal(["b.installed", "cut.modpack", "evil.modpack", "phone.installed", "two.modpack"], Directory.GetFiles(_local).Select(Path.GetFileName).Order());
        Assert.Equal(3, _game!.Errors.Count(static error => error.Contains("Failed to import local modpack")));

        // The new version waits for the next start, and the old one stays in use.
        string archive = Path.Combine(_local, "update");
        File.WriteAllBytes(archive, TinyPackages.Make("mine", version: 2));
        Await(WorkshopService.Instance.Installer.InstallFromDownloadAsync(archive, new ModPackageFileMeta { Guid = "mine", Version = 2 }));
        Assert.Equal("mine 1", NotesOf("mine"));

        // A package that depends on the new version waits, too.
        string friend = Path.Combine(_local, "friend");
        File.WriteAllBytes(friend, TinyPackages.Make("friend", needs: "mine", needsVersion: 2));
        Await(WorkshopService.Instance.Installer.InstallFromDownloadAsync(friend, new ModPackageFileMeta { Guid = "friend", Version = 1 }));
        // Unpacked but not in the game, as "mine" 2 is still waiting; this is no error, so the
        // count remains at the 3 of the start.
        Assert.Equal(("friend 1", false, 3), (NotesOf("friend"), TinyPackages.InGame.Contains("friend"), _game.Errors.Count));
        Await(WorkshopService.Instance.Installer.InstallAllPendingAsync(fireInstallEvent: false));
        Assert.Equal(("mine 2", WorkshopSubscriptionStage.Installed), (NotesOf("mine"), Subs.All[0].subscriptionStage));
    }

    /// <summary>
    /// The GUID and version inside the archive, and the length to cut it to, where 0 leaves it
    /// whole. The installer is told "mine" 2 each time, so the rows are a broken archive, a wrong
    /// GUID and a wrong version.
    /// </summary>
    public static TheoryData<string, int, int> BadUpdates { get; } = new() { { "mine", 2, 150 }, { "other", 2, 0 }, { "mine", 3, 0 } };

    [Theory, MemberData(nameof(BadUpdates))]
    public void A_bad_update_leaves_the_old_version(string guid, int version, int cutAt)
    {
        File.WriteAllBytes(Path.Combine(_local, "a.modpack"), TinyPackages.Make("mine"));
        Start();
        byte[] update = TinyPackages.Make(guid, version);
        string archive = Path.Combine(_local, "update");
        File.WriteAllBytes(archive, cutAt > 0 ? update[..cutAt] : update);
        Await(WorkshopService.Instance.Installer.InstallFromDownloadAsync(archive, new ModPackageFileMeta { Guid = "mine", Version = 2 }));
        Await(WorkshopService.Instance.Installer.InstallAllPendingAsync(fireInstallEvent: false));

        WorkshopSubscribeInfo info = Assert.Single(Subs.All);
        Assert.Equal((1, WorkshopSubscriptionStage.Installed, "mine 1", false), (info.version, info.subscriptionStage, NotesOf("mine"), File.Exists(archive)));
        Assert.Single(Directory.GetFileSystemEntries(WorkshopPackageInstaller.InstallRoot));
    }

    [Fact]
    public void A_virus_scanner_delays_a_package_and_a_full_disk_keeps_its_archive()
    {
        Start();
        using (new VirusScanner())
            Install("scanned");
        Assert.Equal(("scanned 1", WorkshopSubscriptionStage.Installed), (NotesOf("scanned"), Subs.All[0].subscriptionStage));

        // A file in place of the folder prevents unpacking.
        string inTheWay = Path.Combine(WorkshopPackageInstaller.InstallRoot, ".waiting.new");
        File.WriteAllText(inTheWay, "");
        string archive = Install("waiting");
        // The archive must outlive the failure, because the retry below unpacks it without a new
        // download.
        Assert.Equal((WorkshopSubscriptionStage.PendingInstall, true), (Subs.All[1].subscriptionStage, File.Exists(archive)));
        Assert.False(WorkshopService.Instance.Remote.HasPendingDownloads());
        File.Delete(inTheWay);
        // Counted only now, as the failed attempt may have logged errors of its own.
        int errors = _game!.Errors.Count;
        // Two calls at once must not get in each other's way over the one archive: neither may log
        // an error.
        Await(Task.WhenAll(Enumerable.Range(0, 2).Select(static _ => WorkshopService.Instance.Installer.InstallAllPendingAsync(fireInstallEvent: false))));
        Assert.Equal(errors, _game.Errors.Count);
        Assert.Equal(("waiting 1", false), (NotesOf("waiting"), File.Exists(archive)));

        string Install(string guid)
        {
            string path = Path.Combine(_local, guid);
            File.WriteAllBytes(path, TinyPackages.Make(guid));
            Await(WorkshopService.Instance.Installer.InstallFromDownloadAsync(path, new ModPackageFileMeta { Guid = guid, Version = 1 }));
            return path;
        }
    }

    [Fact]
    public void The_games_folder_can_be_moved_with_everything_in_it()
    {
        string before = TestHome.NewFolder(), after = Path.Combine(TestHome.NewFolder(), "moved"), skin = Path.Combine("mods", "Export Textures", "Tank", "Mine");
        try
        {
            // Has to come before any path is asked for, since GamePaths decides where the game's
            // folders lie.
            GamePaths.Configure(["--home", before]);
            File.WriteAllBytes(Path.Combine(ResourceConsts.GetWorkshopLocalDir()!.FullName, "a.modpack"), TinyPackages.Make("mine"));
            Directory.CreateDirectory(Path.Combine(before, skin));
            Start();
            VehicleCustomTextureManager.SelectLocalCustomTexture("Tank", Path.Combine(before, skin));
            // Stopped before the move so that it holds no files there, and set to null so that a
            // failing move does not dispose it twice.
            _game!.Dispose();
            _game = null;

            Directory.Move(before, after);
            GamePaths.Configure(["--home", after]);
            Start();
            Assert.Contains("mine", TinyPackages.InGame);
            Assert.Equal((WorkshopPackageInstaller.GetInstallFolder("mine"), WorkshopSubscriptionStage.Installed), (Subs.All[0].installFolder, Subs.All[0].subscriptionStage));
            Assert.Equal(Path.Combine(after, skin), VehicleCustomTextureManager.GetSelectedLocalCustomTexture("Tank"));
        }
        finally
        {
            _game?.Dispose();
            _game = null;
            // The home applies to the whole process, so later tests need the usual one back.
            GamePaths.Configure(["--home", TestHome.Folder]);
        }
    }

    [Fact]
    public void A_folder_copied_by_hand_is_updated_in_its_place_and_no_download_makes_it_older()
    {
        // The folder's name says nothing of the GUID "mine", yet version 3 must land in it and
        // version 1 must change nothing.
        string folder = Path.Combine(GamePaths.Mods, "workshop", "a copy");
        ZipFile.ExtractToDirectory(new MemoryStream(TinyPackages.Make("mine", version: 2)), folder);
        Start();
        Install(version: 3);
        Assert.Equal("mine 3", Notes());
        Install(version: 1);
        Assert.Equal(("mine 3", 3, WorkshopSubscriptionStage.Installed), (Notes(), Subs.All[0].version, Subs.All[0].subscriptionStage));
        Assert.Equal([folder], Directory.GetFileSystemEntries(WorkshopPackageInstaller.InstallRoot));

        string Notes() => File.ReadAllText(Path.Combine(folder, "mine.txt"));

        void Install(int version)
        {
            WorkshopDownloadCache.EnsureDir();
            string archive = WorkshopDownloadCache.FilePath("mine", version);
            File.WriteAllBytes(archive, TinyPackages.Make("mine", version));
            Await(WorkshopService.Instance.Installer.InstallFromDownloadAsync(archive, new ModPackageFileMeta { Guid = "mine", Version = version }));
            Await(WorkshopService.Instance.Installer.InstallAllPendingAsync(fireInstallEvent: false));
        }
    }

    [Fact]
    public void Nothing_outside_the_workshops_folder_is_ever_deleted()
    {
        Start();
        string precious = Directory.CreateDirectory(Path.Combine(GamePaths.Mods, "precious")).FullName;
        File.WriteAllText(Path.Combine(precious, "diary.txt"), "");
        string archive = Path.Combine(_local, "far");
        File.WriteAllBytes(archive, TinyPackages.Make("far"));
        // The record names a folder outside the workshop's as its install folder; the package must
        // go to its own folder instead.
        WorkshopSubscribeInfo far = Subs.Upsert("far", 1, precious, "");
        (far.modPackFilePath, far.subscriptionStage) = (archive, WorkshopSubscriptionStage.PendingInstall);
        Await(WorkshopService.Instance.Installer.InstallAllPendingAsync(fireInstallEvent: false));
        Assert.Equal("far 1", NotesOf("far"));

        // Set back to the outside folder, so that unsubscribing below is tempted to delete it.
        far.installFolder = precious;
        // One GUID is the start of the other: cleaning up for "abc" may not take abc-def-3.bin
        // along. The sweep keeps files of subscribed versions with their .parts, so abc-2.bin and
        // stray.txt go.
        Subs.Upsert("abc", 3, "", "");
        Subs.Upsert("abc-def", 3, "", "");
        WorkshopDownloadCache.EnsureDir();
        foreach (string name in new[] { "abc-3.bin", "abc-3.bin.parts", "abc-2.bin", "abc-def-3.bin", "stray.txt" })
            File.WriteAllText(Path.Combine(WorkshopDownloadCache.Dir, name), "");

        WorkshopDownloadCache.Sweep(Subs);
        Assert.Equal(["abc-3.bin", "abc-3.bin.parts", "abc-def-3.bin"], Directory.GetFiles(WorkshopDownloadCache.Dir).Select(Path.GetFileName).Order());
        WorkshopService.Instance.Remote.UnsubscribeGuid("abc");
        WorkshopService.Instance.Remote.UnsubscribeGuid("far");
        Assert.Equal("abc-def-3.bin", Path.GetFileName(Assert.Single(Directory.GetFiles(WorkshopDownloadCache.Dir))));
        Assert.Single(Directory.GetFiles(precious));
        Assert.Equal("abc-def", Assert.Single(Subs.All).guid);

        // A GUID that is a path must be turned down before any record is made.
        WorkshopService.Instance.Remote.StartDownloadingModPackage("http://127.0.0.1/gcs/1", 0, new ModPackageFileMeta { Guid = "../../saves" });
        Assert.Single(Subs.All);
        Directory.Delete(precious, recursive: true);
    }

    [Fact]
    public void Who_unsubscribes_while_a_package_is_unpacked_does_not_get_it()
    {
        Start();
        string archive = Path.Combine(_local, "late");
        File.WriteAllBytes(archive, TinyPackages.Make("late"));
        // Not awaited yet: the subscription ends before the game takes another step, while the
        // install is under way.
        Task install = WorkshopService.Instance.Installer.InstallFromDownloadAsync(archive, new ModPackageFileMeta { Guid = "late", Version = 1 });
        WorkshopService.Instance.Remote.UnsubscribeGuid("late");
        Await(install);
        Assert.Empty(Subs.All);
        Assert.Empty(Directory.GetFileSystemEntries(WorkshopPackageInstaller.InstallRoot));
    }

    [Fact]
    public void A_download_that_was_cut_off_by_the_end_of_the_game_does_not_count_as_running()
    {
        Start();
        WorkshopSubscribeInfo info = Subs.Upsert("cut off", 1, "", "");
        info.subscriptionStage = WorkshopSubscriptionStage.Downloading;
        // The cache has no file for this record, so Downloading must give way to Unknown, which
        // still counts as pending.
        WorkshopDownloadCache.AdoptCompleted(Subs);
        Assert.Equal(WorkshopSubscriptionStage.Unknown, info.subscriptionStage);
        Assert.True(WorkshopService.Instance.Remote.HasPendingDownloads());
    }

    [Fact]
    public void A_folder_that_holds_no_package_does_not_count_as_installed()
    {
        Start();
        // The recorded folder exists but is empty, and there is no archive to unpack, so the
        // record must lose its pending state.
        WorkshopSubscribeInfo info = Subs.Upsert("empty", 1, Directory.CreateDirectory(WorkshopPackageInstaller.GetInstallFolder("empty")).FullName, "");
        info.subscriptionStage = WorkshopSubscriptionStage.PendingInstall;
        Await(WorkshopService.Instance.Installer.InstallAllPendingAsync(fireInstallEvent: false));
        Assert.Equal(WorkshopSubscriptionStage.Unknown, info.subscriptionStage);
    }

    /// <summary>
    /// Of the given address only "gcs/12?filename=x" survives, put behind each of the two bases in
    /// order. An address without gcs gives no results at all, even though a base is offered.
    /// </summary>
    [Fact]
    public void Only_the_place_below_gcs_is_taken_from_an_address() => Assert.Equal(
        ["https://a/base/gcs/12?filename=x", "https://b/gcs/12?filename=x"],
        [.. WorkshopHttpDownloadManager.BuildEdgeUrls("http://evil:99/other/gcs/12?filename=x", ["https://a/base", "https://b"]), .. WorkshopHttpDownloadManager.BuildEdgeUrls("http://evil/x", ["https://a"])]);

    private static string NotesOf(string guid) => File.ReadAllText(Path.Combine(WorkshopPackageInstaller.GetInstallFolder(guid), $"{guid}.txt"));

    private void Start()
    {
        _game = HeadlessGame.Start(1);
        _game.RunUntil(() => AbstractStartUp.IsRuntimeLoaded, 60);
    }

    /// <summary>
    /// Installs need the game's steps to go on, so blocking on the task alone could wait forever.
    /// The last line lets a failed task fail the test, as IsCompleted is true for it too.
    /// </summary>
    private void Await(Task task)
    {
        _game!.RunUntil(() => task.IsCompleted, 20);
        task.GetAwaiter().GetResult();
    }
}
