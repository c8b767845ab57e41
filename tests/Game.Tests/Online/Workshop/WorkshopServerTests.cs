/*
 * Runs the headless game against a server started in the same process and checks how workshop
 * packages are listed, downloaded, updated, blocked and queried. A test first publishes packages
 * straight into the server's services, then Start writes the server list, starts the game and
 * waits until its runtime is loaded. From there it clicks through the workshop screen or calls the
 * services directly, and RunUntil advances the game until a condition holds or its time limit runs
 * out. Dispose undoes what a test leaves on disk and in shared settings, because the paths and the
 * key-value store are static and the next test reads them again.
 */
using System.IO.Compression;
using System.Text;
using Avalonia.Controls;
using Avalonia.LogicalTree;
using Frontend.Runtime.Impl.WorkshopImpl;
using Frontend.Runtime.Impl.WorkshopImpl.Helper.Payload;
using Frontend.Runtime.Impl.WorkshopImpl.Manager;
using Frontend.Runtime.Impl.WorkshopImpl.UI.WorkshopUdoc;
using Microsoft.Extensions.DependencyInjection;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Server;
using Vantrel.Tests.Assets;
using Vantrel.Tests.Garage;
using Vantrel.Tests.UI.Framework;
using WorkshopNetwork.Common;
using Xunit;

namespace Vantrel.Tests.WorkshopOnline;

/// <summary>The game and a real server, over loopback.</summary>
public sealed class WorkshopServerTests : IDisposable
{
    /// <summary>
    /// xUnit creates a new instance of the class for each test, so no test sees packages that
    /// another one has published. A field initializer cannot await, hence the blocking call.
    /// </summary>
    private readonly TestServer _server = TestServer.StartAsync().GetAwaiter().GetResult();
    /// <summary>
    /// Assigned by Start, and again at each restart. The screen helpers and Dispose need it, so a
    /// test has to call Start first.
    /// </summary>
    private HeadlessGame _game = null!;

    /// <summary>Home folder of a test that restarts the game.</summary>
    private OwnHome? _home;

    private static WorkshopService Workshop => WorkshopService.Instance;
    private NetWorkshop_ViewBinding Screen => _game.View<NetWorkshop_ViewBinding>();

    /// <summary>
    /// The game stops first, since it works with the folders and files that are deleted next.
    /// Directory.Delete throws if the install folder does not exist, while File.Delete accepts a
    /// missing file, so tests without a list of preinstalled packages pass here too.
    /// </summary>
    public void Dispose()
    {
        _game.Dispose();
        Directory.Delete(WorkshopPackageInstaller.InstallRoot, recursive: true);
        File.Delete(Path.Combine(GamePaths.User, Servers.FileName));
        File.Delete(Path.Combine(GamePaths.User, "preinstall-config.json"));
        // Follows the deletion of the server file, just as Start makes this call after writing it,
        // so the addresses of this test do not stay configured.
        Servers.Configure([]);
        KeyValueStore.Shared.Delete("EULA_ACCEPT");
        _server.DisposeAsync().AsTask().GetAwaiter().GetResult();
        _home?.Dispose();
    }

    [Fact]
    public void A_subscribed_package_arrives_with_what_it_needs_and_goes_again_when_it_is_blocked()
    {
        Publish("parts");
        Publish("tank", needs: "parts");
        Start(_server.Address);
        // The list fills without the workshop screen having been opened, and the overlay must stay
        // hidden meanwhile.
        _game.RunUntil(() => Workshop.ModPackageList.Count == 2, 20);
        Assert.False(Screen.Overlay.IsVisible);

        UDocUIManager.Instance.ShowGameComponentUI(UDocUIEnum.NET_WORKSHOP);
        _game.RunUntil(() => !Screen.Loading.IsVisible, 10);
        _game.Click(Part("tank", "mod-cover"));   // it has no picture
        Assert.True(Screen.DetailRoot.IsVisible);
        _game.Click(Screen.DetailCloseButton);

        // A failed download can be repeated, also from a package that depends on it.
        Workshop.Subs.Upsert("parts", 1, "", "").subscriptionStage = WorkshopSubscriptionStage.Downloading;
        // The stage was set by hand and nothing is being transferred, so the buttons follow the
        // subscription record alone. Downloading gives (false, true, true), and the reported
        // failure turns that into (true, false, false), which makes a new attempt possible.
        Workshop.Subs.SaveAndNotify();
        Assert.Equal((false, true, true), Buttons("parts"));
        Workshop.Remote.FailDownload(new ModPackageFileMeta { Guid = "parts", Version = 1 }, DownloadResult.Failed);
        Assert.Equal((true, false, false), Buttons("parts"));

        // Only tank is subscribed to here. Its dependency makes the count two, and the second
        // condition waits until the game has also loaded the content, which is more than having it
        // on disk.
        _game.Click(Part("tank", "mod-subscribe-btn"));
        _game.RunUntil(static () => Workshop.Subs.GetInstalled().Count == 2 && TinyPackages.InGame.Contains("tank"), 30);
        Assert.Contains("parts", TinyPackages.InGame);
        // Archives must not stay in the download cache once their packages are installed.
        Assert.Empty(Directory.GetFiles(WorkshopDownloadCache.Dir));
        _game.Run(0.5f);
        // Both files count towards the progress, the requested one and its dependency, hence 2/2.
        // The half second before gives the labels time to follow.
        Assert.Equal(("2/2", 100.0), (Screen.ProgressFileCountLabel.Text, Screen.ProgressFill.Value));
        // The failure reported by hand above is the one error allowed in this test.
        Assert.StartsWith("Download of parts v1 failed", Assert.Single(_game.Errors));

        // Another server's package is not affected by this server's blocks.
        WorkshopSubscribeInfo parts = Workshop.Subs.All.Single(static info => info.guid == "parts");
        // With another server in its record, parts has to survive although its guid is in the list
        // of blocks below. The entry "nothing" matches no subscription and must do no harm.
        parts.server = "http://another.example";
        Workshop.Remote.HandleBlocks(["tank", "parts", "nothing"]);
        _game.RunUntil(static () => !TinyPackages.InGame.Contains("tank"), 10);
        // A block removes both the record and the installed folder of tank.
        Assert.Equal("parts", Assert.Single(Workshop.Subs.All).guid);
        Assert.False(Directory.Exists(WorkshopPackageInstaller.GetInstallFolder("tank")));
    }

    [Fact]
    public void A_newer_version_is_offered_and_brings_what_it_needs_for_the_first_time()
    {
        // Puts an older tank in place without a download: the archive is unpacked into the install
        // folder, and the callback below records it as installed version 1. It is made without a
        // dependency, so parts is needed for the first time by version 2.
        ZipFile.ExtractToDirectory(new MemoryStream(TinyPackages.Make("tank")), WorkshopPackageInstaller.GetInstallFolder("tank"));
        Publish("parts");
        Publish("tank", version: 2, needs: "parts");
        // The record is created before the runtime has loaded, so it is already there when the
        // workshop compares installed versions with the server's.
        Start(_server.Address, before: static () =>
            CommonDataManager.Instance.CreateOrUpdateWorkshopSubscribeInfo("tank", 1, WorkshopPackageInstaller.GetInstallFolder("tank"), "").subscriptionStage = WorkshopSubscriptionStage.Installed);
        UDocUIManager.Instance.ShowGameComponentUI(UDocUIEnum.NET_WORKSHOP);
        _game.RunUntil(() => Screen.ExtraFileDialog.IsVisible && Workshop.ModPackageList.Count == 2, 20);
        // An outdated package offers the subscribe button again, although its record says it is
        // installed.
        Assert.Equal((true, false, false), Buttons("tank"));
        _game.Click(Screen.ExtraFileAckButton);
        // Catches a download whose data has arrived but which may not be finished. Either of the
        // two packages can be the first to get there, so the guid is taken from the entry.
        _game.RunUntil(static () => Workshop.HttpDownloadMgr.Entries.Any(static entry => entry.HasArrived), 30);
        WorkshopDownloadEntry arrived = Workshop.HttpDownloadMgr.Entries.First(static entry => entry.HasArrived);
        // Pausing has no effect on a download that has already arrived.
        Workshop.HttpDownloadMgr.PauseDownloadUrl(arrived.FileMeta.Guid);
        Assert.NotEqual(WorkshopDownloadState.Paused, arrived.State);

        // Two downloads complete, tank version 2 and parts. Only parts is awaited in the running
        // game, because the new tank takes effect after a restart, as the question further down
        // shows.
        _game.RunUntil(static () => TinyPackages.InGame.Contains("parts") && Workshop.HttpDownloadMgr.Count(WorkshopDownloadState.Completed) == 2, 30);
        Assert.Equal((false, true, false), Buttons("tank"));

        // The package with this content is downloaded already, and only needs a restart.
        SendWorkshopMessageHelper.CmdQuerySharedContent([new SharedContent { Guid = "thing of tank" }]);
        // The query names a piece of content, and the question names the package that holds it.
        // Confirming closes the dialog, so the next question is not mistaken for this one.
        _game.RunUntil(static () => GameDialog.Question == LocalizationManager.Format("NewContentPendingInstall", "Name of tank"), 10);
        _game.Click(_game.View<GameDialog_ViewBinding>().ConfirmButton);

        // The host of a room has another version than the workshop.
        SendWorkshopMessageHelper.CmdQuerySharedContent([new SharedContent { Guid = "thing of tank", Version = 3 }]);
        // The 3 in the expected text is the version that was asked for above.
        _game.RunUntil(static () => GameDialog.Question == LocalizationManager.Format("HostHasOtherVersion", "Name of tank", 3, 0), 10);
        _game.Click(_game.View<GameDialog_ViewBinding>().ConfirmButton);

        Screen.SearchField.Text = " tank\t";   // as it was pasted
        _game.Click(Screen.SearchButton);
        // Two packages are published, so a list of one shows that the search found tank in spite
        // of the space and the tab around the word.
        _game.RunUntil(static () => Workshop.ModPackageList.Count == 1, 10);
        Assert.Empty(_game.Errors);
    }

    [Fact]
    public void A_folder_of_scripts_that_was_zipped_plays_at_others_and_so_does_its_next_version()
    {
        _home = new OwnHome();
        // The expected name is put together by the scripts: Me-race.lua sets word to 'Race ', and
        // the mode appends the version returned by race_count.lua, which gives "Race 1" and then
        // "Race 2". A stale library file would show up as the old number.
        Assert.Equal("Race 1", ModeAfterDownload(version: 1));
        Assert.Equal("Race 2", ModeAfterDownload(version: 2));
        Assert.Empty(_game.Errors);

        // Each call starts the game twice, once to download the package and once to see which mode
        // the scripts register. The second game keeps running until the next call or Dispose ends
        // it.
        string ModeAfterDownload(int version)
        {
            // There is no game yet in the first call. In the second, this ends the one that the
            // first call left running.
            _game?.Dispose();
            PublishScripts(version);
            Start(_server.Address);
            UDocUIManager.Instance.ShowGameComponentUI(UDocUIEnum.NET_WORKSHOP);
            // The comparison works in both directions: the dialog with newer versions must stay
            // hidden for version 1 and must appear for version 2.
            _game!.RunUntil(() => !Screen.Loading.IsVisible && Workshop.ModPackageList.Count == 1 && Screen.ExtraFileDialog.IsVisible == version > 1, 20);
            _game.Click(version == 1 ? Part("race", "mod-subscribe-btn") : Screen.ExtraFileAckButton);   // newer versions are offered
            _game.RunUntil(static () => Workshop.HttpDownloadMgr.Count(WorkshopDownloadState.Completed) == 1, 30);
            _game.Run(1);

            // The new scripts wait for the next start of the game, and a notice says so.
            Assert.Equal(LocalizationManager.Format(version == 1 ? "NewScriptsPendingStart" : "NewContentPendingInstall", "Name of race"), _game.View<GameDialog_ViewBinding>().ToastLabel.Text);
            // Scripts are read at the start of the game, so the new ones can be checked only after
            // this restart.
            _game.Dispose();
            Start(_server.Address);
            // Exactly one mode may match, so version 1 must not remain beside version 2.
            return Assert.Single(LuaScriptableModManager.Instance.gameModeModList, static mode => mode.modName.StartsWith("Race", StringComparison.Ordinal)).modName;
        }

        // Builds the archive as zipping the folder itself would, with Race-lua as the top folder
        // of each path. The module name user.lib.race_count corresponds to user/lib/race_count.lua
        // below that folder.
        void PublishScripts(int version) => Publish(OwnHome.Zip(
            ("Race-lua/package.json", Encoding.UTF8.GetBytes($$"""{"guid": "race", "modName": "Name of race", "modVersion": {{version}}, "buildTarget": "Universal"}""")),
            ("Race-lua/Race.luaentry", """{"authorName": "Me", "baseName": "race"}"""u8.ToArray()),
            ("Race-lua/Me-race.lua", "word = 'Race '"u8.ToArray()),
            ("Race-lua/user/lib/race_count.lua", Encoding.UTF8.GetBytes($"local M = Lib() M.version = '{version}' return M")),
            ("Race-lua/user/mode/race.lua", "local M = GameMode() M.modName = word .. require('user.lib.race_count').version return M"u8.ToArray())), "Race-lua.zip");
    }

    [Fact]
    public void With_the_web_side_gone_the_list_comes_over_the_link()
    {
        Publish("parts", isForAll: true);
        // The address of the web side is a port where no answer is expected, while the link still
        // gets the real port of the server.
        Start("http://127.0.0.1:1");
        _game.RunUntil(() => Workshop.ModPackageList.Count == 1, 30);
        Assert.Equal("Name of parts", Workshop.ModPackageList[0].DisplayName);
        // At least one web request was tried and failed, so the list above must have come over the
        // link.
        Assert.NotEqual(0, Falls());

        // The next query goes over the workshop's own connection, without another attempt at the web server.
        int falls = Falls();
        // Nothing matches this search text, so the list shrinking from one entry to none proves
        // that an answer has arrived.
        SendWorkshopMessageHelper.CmdQueryModPackage(0, "nothing");
        _game.RunUntil(() => Workshop.ModPackageList.Count == 0, 10);
        Assert.Equal(falls, Falls());

        // Each server has its own list of mandatory packages.
        Assert.Empty(WorkshopService.ForceInstallPackageGuids);
        // Until now the list was empty, although parts is marked as mandatory on the real server.
        // The other entry of the server list has a working web address, and its list arrives after
        // the switch.
        AccountManager.Instance.ChooseServer(EServerOption.HK);
        _game.RunUntil(static () => WorkshopService.ForceInstallPackageGuids.Contains("parts"), 10);
    }

    [Fact]
    public void A_workshop_that_does_not_answer_says_so()
    {
        // Neither the web side nor the link answers, and the record looks like a download that an
        // earlier session left unfinished.
        Start("http://127.0.0.1:1", hasLink: false, before: static () =>
            CommonDataManager.Instance.CreateOrUpdateWorkshopSubscribeInfo("tank", 1, "", "").subscriptionStage = WorkshopSubscriptionStage.Downloading);
        Assert.False(Screen.ExtraFileDialog.IsVisible);   // no download could continue

        // The player has opened the workshop to get another voice. Closing it leads back to that setting.
        UDocUIManager.Instance.ShowGameComponentUI<GameSettingXmlCtrl>(UDocUIEnum.GAME_SETTING_PANEL, static settings => settings.SetTab(eGameSettingTab.Sound));
        _game.Run(0.5f);
        _game.Click(GarageVisit.Row(_game.View<SettingPanel_ViewBinding>().SoundContent, "VoiceDownload")!.FindLogicalDescendantOfType<Button>()!);
        _game.RunUntil(() => Screen.Loading.IsVisible, 1);
        // The error appears only after the attempts to connect have been given up, hence the long
        // limit.
        _game.RunUntil(() => _game.IsSeen(Screen.ListError), 25);
        // Trying again has to replace the error with the loading sign at once, before the new
        // attempt has had time to fail.
        _game.Click(Screen.ListRetryButton);
        Assert.Equal((true, false), (Screen.Loading.IsVisible, Screen.ListError.IsVisible));
        _game.Press(Key.Escape);
        Assert.True(_game.IsSeen(_game.View<SettingPanel_ViewBinding>().SoundContent));
    }

    /// <summary>
    /// Finds a card by its visible title, which for these packages is "Name of" and the guid.
    /// Single throws if the card is missing or is there twice, and the screen must be open.
    /// </summary>
    private Control Part(string guid, string name) => Screen.ModGrid.Children.Single(card => card.Part<TextBlock>("mod-name").Text == $"Name of {guid}").Part<Control>(name);

    private (bool Subscribe, bool Unsubscribe, bool IsDownloading) Buttons(string guid) =>
        (Part(guid, "mod-subscribe-btn").IsVisible, Part(guid, "mod-unsubscribe-btn").IsVisible, Part(guid, "mod-downloading").IsVisible);

    /// <summary>
    /// Counts the failed web requests in the log of the current game. Comparing two counts tells
    /// whether the web side was tried in between.
    /// </summary>
    private int Falls() => _game.Errors.Count(static error => error.StartsWith("[WorkshopQuery] https path failed"));

    /// <summary>
    /// The server list must be on disk before the game starts. The first entry gets the given web
    /// address, and without a link its port is 1; the second entry has the real web address and no
    /// link. The callback runs between the creation of the game and the end of its loading, which
    /// is the moment to plant records of an earlier session.
    /// </summary>
    private void Start(string web, bool hasLink = true, Action? before = null)
    {
        File.WriteAllText(Path.Combine(GamePaths.User, Servers.FileName), RecordJson.Write(new Servers.ServerList
        {
            servers =
            [
                new ServerEntry { web = web, workshopHost = "127.0.0.1", workshopPort = hasLink ? _server.App.Services.GetRequiredService<PackageLinkHost>().Port : 1 },
                new ServerEntry { web = _server.Address }
            ]
        }));
        Servers.Configure([]);
        PrivacyPromptCtrl.Accept();
        _game = HeadlessGame.Start(1, isPaced: hasLink);   // without a server, the game need not run in real time
        before?.Invoke();
        _game.RunUntil(() => AbstractStartUp.IsRuntimeLoaded, 60);
    }

    /// <summary>
    /// Hands the archive to the server's publisher directly, without a web request. The upload file
    /// has the same name each time, which works because each call blocks until publishing is done.
    /// </summary>
    private void Publish(byte[] archive, string name)
    {
        string file = Path.Combine(_server.Data, "upload");
        File.WriteAllBytes(file, archive);
        using IServiceScope scope = _server.App.Services.CreateScope();
        Publisher publisher = scope.ServiceProvider.GetRequiredService<Publisher>();
        Work.RunIO(_ => publisher.PublishAsync(null, file, name, new PublishForm())).GetAwaiter().GetResult();
    }

    /// <summary>
    /// Publishes a generated package and then sets whether it is mandatory. The row has to exist
    /// before the flag can be set, and publishing a later version with the default value clears the
    /// flag again.
    /// </summary>
    private void Publish(string guid, int version = 1, string? needs = null, bool isForAll = false)
    {
        Publish(TinyPackages.Make(guid, version, needs), $"Universal_{guid}.modpack");
        using IServiceScope scope = _server.App.Services.CreateScope();
        ServerDb db = scope.ServiceProvider.GetRequiredService<ServerDb>();
        db.Set<Package>().Find(guid)!.IsPreinstalled = isForAll;
        db.SaveChanges();
        // Comes after SaveChanges, so that a catalogue built from now on contains the new flag.
        scope.ServiceProvider.GetRequiredService<Catalogue>().Invalidate();
    }
}
