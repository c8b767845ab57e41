/*
 * Follows mods through whole games: mistakes in them, what they store, and what happens to them
 * after a game that broke off. Each test writes its mods first and then starts one or more
 * headless games one after another on the same home, so storage, settings and the crash marker
 * pass from one game to the next. Disposing a game is its end and has to come before the next
 * start. Mistakes are read from ModErrorMgr by the guid of the mod, which is "guid-" and its name.
 */
using Vantrel.Core;
using Vantrel.Core.AssetSystem;
using Vantrel.Engine;
using Vantrel.Tests.Assets;
using Vantrel.Tests.Garage;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.Lua;

public sealed class ScriptModTests : IDisposable
{
    private const string Main = "Test-main.lua";

    /// <summary>
    /// xUnit makes a new instance for every test, so the mods of one never appear in the games of
    /// another.
    /// </summary>
    private readonly ScriptMods _mods = new();

    public void Dispose() => _mods.Dispose();

    [Fact]
    public void Broken_mods_are_named_and_the_good_one_runs()
    {
        const string good = "local M = GameMode() M.modName = 'Good' function M:OnUpdated() self.ticks = (self.ticks or 0) + 1 end return M";
        _mods.Add("A-syntax", (Main, "local x =\nlocal y"));
        // The file returns a plain table instead of one made by Common(), which has to be reported
        // although it is valid Lua.
        _mods.Add("B-marker", (Main, ""), ("user/common/plain.lua", "return {}"));
        _mods.Add("C-main", (Main, "\n\nmissing.thing()"));
        // Loads without trouble and fails only when the mode is entered, so its error is missing
        // until Enter is called below.
        _mods.Add("D-start", (Main, ""), ("user/mode/start.lua", "local M = GameMode()\nM.modName = 'Bad start'\nfunction M:OnStartMode() error('no map') end\nreturn M"));
        // Fails in every frame. It gets one error for the line and one for being switched off, and
        // then has to stay silent.
        _mods.Add("E-frames", (Main, ""), ("user/common/frames.lua", "local M = Common()\nfunction M:OnUpdated(dt) print(dt.x.y) end\nreturn M"));
        // The dots in the name for require stand for folders. The mode's file ends in upper case
        // and must be found all the same.
        _mods.Add("F-good", (Main, "local tools = require 'user.lib.tools' tools.ran = true"), ("user/lib/tools.lua", "local M = Lib() return M"), ("user/mode/Good.LUA", good));
        File.WriteAllText(Path.Combine(_mods.Add("G-description", (Main, "")), ModPackageInfo.FileName), "{ \"guid\": }");

        using HeadlessGame game = OwnHome.Start();
        game.Run(2);
        Enter("Bad start");
        game.RunUntil(() => !GameModeManager.HasActiveGameMode, atMostSeconds: 2);

        game.Run(0.2f);
        Assert.Contains("Bad start", game.View<GameDialog_ViewBinding>().MessageLabel.Text);
        GameDialog.Hide();

        AssertError("A-syntax", "Test-main.lua:2:");
        AssertError("B-marker", "user/common/plain.lua");
        AssertError("C-main", "Test-main.lua:3:");
        AssertError("D-start", "user/mode/start.lua:3: no map");
        // A message without the line is taken as the one about switching off, so this fixes the
        // number and the order of the two.
        Assert.Equal(["user/common/frames.lua:2:", "switched off"],
            ModErrorMgr.Instance.GetErrors("guid-E-frames").Select(static error => error.ToString().Contains("frames.lua:2:") ? "user/common/frames.lua:2:" : "switched off"));
        Assert.Empty(ModErrorMgr.Instance.GetErrors("guid-F-good"));
        // One error each from A, B, C, D and G and two from E make 7; the good mod adds none.
        Assert.Equal(7, game.Errors.Count);

        UDocUIManager.Instance.ShowGameComponentUI(UDocUIEnum.MOD_HUB);
        game.Run(0.2f);
        ModHub_ViewBinding hub = game.View<ModHub_ViewBinding>();
        // The error of the broken description is checked here, in the list that the player sees,
        // together with one from a script.
        foreach ((string mod, string error) in new[] { ("C-main", "Test-main.lua:3:"), ("G-description-lua", "package.json: ") })
        {
            game.ScrollAndClick(GarageVisit.Labels(hub.ModList, "mod-item-name").Single(label => label.Text == mod));
            Assert.StartsWith(error, hub.ErrorsLabel.Text);
        }

        game.Click(hub.CloseButton);

        Enter("Good");
        game.Run(3);
        LuaTable table = LuaScriptableModManager.Instance.gameModeModList.Single(static mode => mode.modName == "Good").luaClass;
        // About 12 calls in three seconds, so a mode is updated roughly four times a second and
        // not in every frame.
        Assert.InRange(table.Get<int>("ticks"), 11, 13);
        GameModeManager.Instance.ExitGameMode();
        Assert.Equal(7, game.Errors.Count);
    }

    [Fact]
    public void What_a_mod_kept_is_free_once_it_is_gone_or_has_another_name()
    {
        // The first mod leaves 7 in the storage when it is gone. The second has another name but
        // uses the same key, so it has to read the 7 and be allowed to write 8.
        string old = _mods.Add("Old", (Main, "StorageAPI.SetNumberValue('Records', 'best', 7)"));
        using (HeadlessGame game = OwnHome.Start())
            game.Run(1);

        Directory.Delete(old, recursive: true);
        _mods.Add("New", (Main, "StorageAPI.SetNumberValue('Records', 'best', StorageAPI.GetNumberValue('Records', 'best', 0) + 1)"));
        using HeadlessGame again = OwnHome.Start();
        Assert.Equal(8, StorageAPI.GetNumberValue("Records", "best", 0));
        Assert.Empty(again.Errors);
    }

    /// <summary>
    /// The mistake is in the callback that runs once the scene has loaded, long after OnStartMode
    /// has returned, and must still end the mode with a message. The long limit covers the loading.
    /// </summary>
    [Fact]
    public void A_mode_that_fails_when_its_field_stands_leads_back()
    {
        _mods.Add("Field", (Main, ""), ("user/mode/field.lua", """
            local M = GameMode()
            M.modName = "Bad field"
            function M:OnStartMode() ModeAPI.LoadBattleScene(nil, function() missing.thing() end) end
            return M
            """));
        using HeadlessGame game = OwnHome.Start();
        game.Run(2);
        Enter("Bad field");
        game.RunUntil(static () => !GameModeManager.HasActiveGameMode, atMostSeconds: 60);
        game.Run(0.2f);
        Assert.Contains("Bad field", game.View<GameDialog_ViewBinding>().MessageLabel.Text);
        AssertError("Field", "user/mode/field.lua:3:");
    }

    [Fact]
    public void A_mod_with_ever_new_mistakes_fills_no_log_and_a_reload_shows_what_is_left()
    {
        // Every second call succeeds, so the script is never disabled.
        const string chatty = """
            local M, calls = Common(), 0
            function M:OnUpdated()
              calls = calls + 1
              if calls % 2 == 0 then error("mistake " .. calls) end
            end
            return M
            """;
        string folder = _mods.Add("Chatty", (Main, ""), ("user/common/chatty.lua", chatty));
        _mods.Add("Broken", (Main, "\nmissing.thing()"));
        using HeadlessGame game = OwnHome.Start();
        game.RunUntil(static () => ModErrorMgr.Instance.GetErrors("guid-Chatty").Count == 100, atMostSeconds: 30);
        game.Run(1);
        // The script goes on failing during the extra second, but the list stays at its limit of
        // 100.
        Assert.Equal(100, ModErrorMgr.Instance.GetErrors("guid-Chatty").Count);

        File.WriteAllText(Path.Combine(folder, "user", "common", "chatty.lua"), "return Common()");
        AssetBundleManager.ReloadEnv();
        game.Run(0.5f);
        // The reload clears the old errors and reads the scripts again: the mended script has none
        // left, and the broken one is reported once, not twice.
        Assert.Empty(ModErrorMgr.Instance.GetErrors("guid-Chatty"));
        AssertError("Broken", "Test-main.lua:2:");
    }

    /// <summary>The common scripts of mods are suspended in online battles, where three lines would be enough to make a player invulnerable.</summary>
    [Fact]
    public void Scripts_rest_in_a_battle_online_and_still_store_what_they_have_when_the_game_ends()
    {
        // The tick copies the count into the storage as "heard", while "ticks" is written only by
        // OnDispose. Comparing the two shows whether updates, ticks and the final call took place.
        _mods.Add("Counter", (Main, ""), ("user/common/counter.lua", """
            local M = Common()
            M.ticks = 0
            function M:OnUpdated() self.ticks = self.ticks + 1 end
            function M:OnDispose() StorageAPI.SetNumberValue("Counter", "ticks", self.ticks) end
            GameAPI.RegisterTick(function() StorageAPI.SetNumberValue("Counter", "heard", M.ticks) end)
            return M
            """));
        double heard;
        using (HeadlessGame game = OwnHome.Start())
        {
            game.Run(0.5f);
            heard = Stored("heard");
            GameDataManager.OfflineMode.Set(false);
            game.Run(1);
            // No frame ran between reading the number and going online, so a single tick during
            // this second could change it.
            Assert.Equal(heard, Stored("heard"));

            // Back in the garage, the scripts continue from their previous state.
            GameDataManager.OfflineMode.Set(true);
            game.Run(0.5f);
            // The count goes on from the old number, which a restarted script with its ticks at 0
            // would not do.
            Assert.InRange(Stored("heard"), heard + 10, 1000);
            heard = Stored("heard");
            // The game ends while the scripts are suspended, and OnDispose has to run
            // nevertheless.
            GameDataManager.OfflineMode.Set(false);
        }

        using HeadlessGame again = OwnHome.Start();
        Assert.InRange(heard, 10, 1000);
        // The tick may have stored the count just before the last update raised it, hence the
        // difference of one. The local copy of heard is used because the new game's own tick
        // writes to that key.
        Assert.InRange(Stored("ticks"), heard, heard + 1);
        Assert.Empty(again.Errors);

        static double Stored(string name) => StorageAPI.GetNumberValue("Counter", name, 0);
    }

    [Theory, InlineData(true), InlineData(false)]
    public void After_a_game_that_broke_off_the_player_can_start_without_what_may_have_ended_it(bool isWanted)
    {
        _mods.Add("Starts", (Main, "StorageAPI.SetNumberValue('Starts', 'count', StorageAPI.GetNumberValue('Starts', 'count', 0) + 1)"));
        using (HeadlessGame first = OwnHome.Start())
        {
            // The marker stays behind when this game is disposed, so the next start takes it for
            // one that broke off.
            first.Host.Service<SaveLock>().SetCrashMarker(true);
            // Choices that differ from the defaults, so that it shows below whether the next game
            // used them or left them out.
            CommonDataManager.Instance.GetGarageMapInfoList().Add(new CommonData.GarageMapInfo { mapGuid = "river-valley", isSelected = true });
            CommonDataManager.Instance.GetBaseGraphic().graphicLevel = EGraphicLevel.ultra;
        }

        using HeadlessGame game = HeadlessGame.StartAsPlayer(1);
        VtrEventManager.FastDispatchEvent<LoginSkipEvent>();   // as after a sign-in that needs no click
        game.Run(10);
        // The question has to come before the runtime is loaded, while mods, map and graphics can
        // still be left out.
        Assert.Equal((LocalizationManager.Get("LastGameBrokeOff"), false), (GameDialog.Question, AbstractStartUp.IsRuntimeLoaded));
        GameDialog_ViewBinding question = game.View<GameDialog_ViewBinding>();
        game.Click(isWanted ? question.ConfirmButton : question.CancelButton);
        game.RunUntil(static () => AbstractStartUp.IsRuntimeLoaded, atMostSeconds: 30);
        // Confirming starts without them: the mod's count stays at the 1 of the first game, and
        // map and graphics are the defaults. Declining runs the mod a second time and keeps the
        // player's choices.
        Assert.Equal(isWanted ? (1, "garage", EGraphicLevel.middle) : (2, "river-valley", EGraphicLevel.ultra),
            (StorageAPI.GetNumberValue("Starts", "count", 0), MapDataManager.Instance.GetGarageMap()!.GetGuid(), CommonDataManager.Instance.GetBaseGraphic().graphicLevel));
        Assert.Empty(game.Errors);
    }

    /// <summary>The mod may have ended the game, or the player a slow one.</summary>
    [Fact]
    public void A_mod_that_was_being_read_when_a_second_game_broke_off_is_left_out_until_one_ends_properly()
    {
        string marker = Path.Combine(GamePaths.Saves, "running");
        var mods = new TestPackages(new DirectoryInfo(GamePaths.Mods));
        foreach (string name in (string[])["a", "b", "c"])
            mods.Add($"Universal_{name}", TestPackages.Info(name), $"{name}.txt");
        using (HeadlessGame first = OwnHome.Start())
        {
            Assert.Equal("a b c", Read(first));
            Assert.False(File.Exists(marker));
            // This game breaks off when it is reading nothing, so no package can be blamed and the
            // next one still has all three.
            first.Host.Service<SaveLock>().SetCrashMarker(true);
        }

        using (HeadlessGame second = OwnHome.Start())
        {
            Task loads = Task.WhenAll("abc".Select(static name => AssetSys.LoadAsync<FileAsset>($"{name}.txt")));
            // Files are read one after another and the marker names the current one. The game is
            // disposed while that is b.txt, which makes b the package to leave out next time.
            second.RunUntil(() => File.ReadAllText(marker).EndsWith("b.txt"), atMostSeconds: 1);
            Assert.False(loads.IsCompleted);
        }

        using (HeadlessGame third = OwnHome.Start())
        {
            SaveLock saves = third.Host.Service<SaveLock>();
            // The package remains known but unresolved, and SaveLock recognises it by its folder.
            Assert.Equal(("b", true), (Assert.Single(AssetSys.GetUnresolvedViews()).Metadata.guid, saves.IsLeftOut(Path.Combine(GamePaths.Mods, "Universal_b"))));

            // A file that never ends delays the others, but does not stop them.
            ReadForever();
            // The endless read was started first, yet both files arrive, and the marker goes on
            // naming the read that is still open.
            Assert.Equal("a c", Read(third));
            Assert.EndsWith("endless", File.ReadAllText(marker));

            // The player closes the game while it reads.
            ReadForever();
            ReadForever();
            // Ending properly must remove the marker even though reads are still open; otherwise
            // the next start would blame a file for the player's own decision.
            saves.SetCrashMarker(false);

            // Nothing ever completes this task source, so the read stays open until the game ends.
            void ReadForever() => saves.StartReadingAsync("endless", static () => new TaskCompletionSource<Bundle>().Task).Forget("Reading for ever");
        }

        Assert.False(File.Exists(marker));
        using HeadlessGame fourth = OwnHome.Start();
        // The third game ended properly, so b is no longer left out.
        Assert.Equal("a b c", Read(fourth));

        // Loads the files with one-letter names from the resolved packages and joins the first
        // letter of each text, so a package that was left out is simply missing, as in "a c".
        static string Read(HeadlessGame game) => string.Join(' ', game.ResultOf(Task.WhenAll(AssetSys.GetResolvedViews().SelectMany(static package => package.QueryFiles("?.txt"))
            .Select(static file => AssetSys.LoadAsync<FileAsset>(file.Name)))).Select(static read => read!.Asset.Text[..1]));
    }

    private static void Enter(string mode) => GameModeMiscManager.Instance.QuickEnterLuaGameMode(mode);

    /// <summary>
    /// Single makes this fail for a second error as well, so a mistake that is reported twice is
    /// noticed.
    /// </summary>
    private static void AssertError(string mod, string place) => Assert.Contains(place, Assert.Single(ModErrorMgr.Instance.GetErrors($"guid-{mod}")).ToString());
}
