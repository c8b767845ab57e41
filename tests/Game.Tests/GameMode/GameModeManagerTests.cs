/*
 * Follows game modes through GameModeManager from start to exit, including battles that fail,
 * repeat or are interrupted, and covers the dialogs and display claims that go with them. Most
 * tests enter a mode on the shared Battlefield, advance the game's time and compare recorded calls
 * or counts. The small modes at the end record what the manager calls on them, while Listen adds
 * event listeners that are removed when the test's using scope ends.
 */
using Vantrel.Core;
using Vantrel.Core.AssetSystem;
using Vantrel.Engine;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.GameMode;

public sealed class GameModeManagerTests : IDisposable
{
    private readonly Battlefield _field = new();

    public void Dispose() => _field.Dispose();

    [Fact]
    public void A_mode_is_entered_ticks_ends_with_a_result_and_is_left_in_order()
    {
        // The mode, its plugin and both listeners write into this one list, so it shows their
        // order relative to each other.
        var calls = new List<string>();
        using IDisposable results = Listen<ModeShowVictoryOrDefeatEvent>(result => calls.Add($"result {result.IsVictory}"));
        using IDisposable exits = Listen<ModeExitedEvent>(_ => calls.Add("exited"));
        Assert.True(GameModeManager.Instance.IsBattleResulted);

        _field.Enter(new Diary(calls));
        Assert.True(GameModeManager.HasActiveBattle && !GameModeManager.Instance.IsBattleResulted);
        // Four logic updates have to come within 1.1 seconds.
        _field.Game.RunUntil(() => calls.Count(static call => call == "tick") == 4, atMostSeconds: 1.1f);
        // Diary stops noting ticks once there is a result, so exactly four remain in the list.
        GameModeManager.Instance.ShowVictoryOrDefault(true);
        _field.Leave();

        Assert.Equal(["start", "plugin starts", "tick", "tick", "tick", "tick", "result True", "exit", "plugin stops", "exited"], calls);
        Assert.False(GameModeManager.HasActiveGameMode);
        Assert.Empty(_field.Game.Errors);
    }

    [Fact]
    public void A_battle_that_never_began_leaves_the_next_one_to_wait_for_its_own_field()
    {
        // Prepares a field with no mode on it and leaves again. If that readiness survived the
        // exit, the next mode's plugins would run before their own field is set up.
        GameModeManager.Instance.SetupBattleEnv();
        GameModeManager.Instance.ExitGameMode();
        var mode = new PlainMode();
        GameModeManager.Instance.StartGameMode(mode);
        Assert.False(mode.GetPlugin<VisionPlugin>()!.IsRunning);

        // Only this second call belongs to the new mode, and it starts the plugin.
        GameModeManager.Instance.SetupBattleEnv();
        Assert.True(mode.GetPlugin<VisionPlugin>()!.IsRunning);
    }

    [Fact]
    public void Battle_after_battle_leaves_nothing_behind()
    {
        // One snapshot per battle. The first battle may leave things that stay loaded for good; a
        // difference after the second means that something piles up.
        var counts = new List<string>();
        for (int battle = 0; battle < 2; battle++)
        {
            _field.Enter(new PlainMode());
            for (int uid = 0; uid < 4; uid++)
                SpawnBot(uid);

            // In the middle of the battle: bots fight, and another unit is being assembled.
            _field.Game.RunUntil(() => GameModeManager.Instance.GetBattlePlayerList().All(player => player.IsAlive), atMostSeconds: 60);
            // Gives the bots time to fight, so shots and wrecks are part of what has to be cleared
            // away.
            _field.Game.Run(50);
            // This bot's vehicle is requested right before leaving, so the exit meets a spawn that
            // is still under way.
            SpawnBot(4);
            _field.Leave();

            // Smoke clouds are pooled, so their number depends on earlier battles.
            counts.Add($"{string.Join(' ', _field.Game.Host.Roots.Select(root => root.Name).Where(static name => name != "SmokeArea").Order())}\n{VtrEventManager.ListenerCount} listeners, " +
                $"{ExitEvent.Instance.Count} for the back key, {AssetSys.Scheduler!.LoadedBundles} bundles, {AssetSys.Metrics!.ActiveAssetHandles} handles, " +
                $"{GameWorldRunner.World!.Entities.Count} entities, {Identity.GlobalTeamList.Count} units, speed {GameTime.Scale}");
        }

        Assert.Equal(counts[0], counts[1]);
        Assert.Empty(_field.Game.Errors);
    }

    [Theory]
    [InlineData("its scene")]
    [InlineData("what the mode looks for")]
    public void A_map_that_cannot_be_played_ends_the_mode_with_a_word_to_the_player(string lacking)
    {
        var mode = new PlainMode();
        GameModeManager.Instance.StartGameMode(mode);
        var broken = new MapData { guid = "broken", buildInfo = { assetBundleName = lacking == "its scene" ? "nothing.client" : "battlereward.client" } };
        // With the bundle that exists, the failure comes from this callback, which asks for a
        // first spawn point that the scene doesn't have.
        GameModeManager.Instance.LoadBattleScene(broken, static () => _ = PointManager.Instance.GetTeamAPoints()[0]);
        _field.Game.RunUntil(() => !GameModeManager.HasActiveGameMode, atMostSeconds: 20);
        // The player has to end up back in the garage with no scene still loading.
        _field.Game.RunUntil(() => GarageManager.Instance.inGarage.Get() && !AssetBundleManager.IsLoadingScene, atMostSeconds: 60);
        Assert.Equal(["start", "exit"], mode.Calls);
        Assert.True(UDocUIManager.Instance.IsUIShown(UDocUIEnum.GAME_DIALOG));

        // A failed map must not block the next battle.
        _field.Enter(new PlainMode());
    }

    [Fact]
    public void Who_closes_the_window_on_an_editor_is_asked_once()
    {
        // The window asks this before it closes; false keeps it open.
        Func<bool> mayClose = _field.Game.Host.Service<DisplayService>().Display.MayClose!;
        Assert.True(mayClose());
        GameModeManager.Instance.StartGameMode(new Editor());
        // As the first answer is false, the second call is made too. Both are refused, yet they
        // must lead to one question only.
        Assert.False(mayClose() || mayClose());
        _field.Game.RunUntil(static () => GameDialog.IsSeen, atMostSeconds: 1);
        // While the question is on screen, closing the window again counts as consent.
        Assert.True(GameDialog.IsAsking && mayClose());

        // The dialog has closed without an answer.
        GameDialog.Hide();
        _field.Game.Run(0.1f);
        // The unanswered question no longer counts, so the next attempt is refused and asks
        // afresh.
        Assert.False(mayClose());

        // Another dialog has replaced the first one, and has to be answered before the next of its kind opens.
        var answers = new List<bool>();
        GameDialog.ShowConfirm("Overwrite?", answers.Add, hasCancel: true);
        // Closing is refused both times, since the question on screen is about something else.
        Assert.False(mayClose() || mayClose());
        GameDialog_ViewBinding dialog = _field.Game.View<GameDialog_ViewBinding>();
        Assert.Equal("Overwrite?", dialog.MessageLabel.Text);
        _field.Game.Click(dialog.ConfirmButton);
        Assert.Equal([true], answers);
        _field.Game.Run(0.1f);
        // The quit question waited its turn and now uses the same view.
        Assert.Equal(LocalizationManager.Get("QuitGameConfirm"), dialog.MessageLabel.Text);
        _field.Game.RunUntil(static () => GameDialog.IsSeen, atMostSeconds: 1);
        Assert.True(mayClose());
    }

    [Fact]
    public void A_question_that_another_one_replaces_comes_back()
    {
        var answers = new List<string?>();
        GameDialog.ShowInput("Name?", answers.Add);
        GameDialog_ViewBinding dialog = _field.Game.View<GameDialog_ViewBinding>();
        // Typed before the interruption; the text has to survive until the question returns.
        _field.Game.Type("Panzer");
        GameDialog.ShowConfirm("Read this", null, hasCancel: false);
        // Its answer opens a further question, which has to come before the older one about the
        // name.
        GameDialog.ShowConfirm("Overwrite?", isConfirmed =>
        {
            answers.Add($"{isConfirmed}");
            GameDialog.ShowConfirm("Really?", isSure => answers.Add($"sure {isSure}"), hasCancel: true);
        }, hasCancel: true);
        GameDialog.ShowConfirm("Read this", null, hasCancel: false);
        var seen = new List<string?>();
        // Confirms whatever is on top until nothing is left, noting the order in which the
        // messages surface.
        while (GameDialog.IsAsking)
        {
            seen.Add(dialog.MessageLabel.Text);
            _field.Game.Click(dialog.ConfirmButton);
        }

        // The notice was shown twice but surfaces once, while the replaced questions return,
        // newest first.
        Assert.Equal(["Read this", "Overwrite?", "Really?", "Name?"], seen);
        Assert.Equal(["True", "sure True", "Panzer"], answers);
    }

    [Fact]
    public void The_view_stays_on_the_wreck_unless_the_battle_ends_or_the_player_dies_again()
    {
        var mode = _field.Enter(new Mourner());
        // The wait is about 5 seconds. A second death at 3 restarts it, so it ends near 8 rather
        // than 5: nothing at 7.9, one call at 8.1.
        mode.SchedulePlayerDeathFlow();
        _field.Game.Run(3);
        mode.SchedulePlayerDeathFlow();
        _field.Game.Run(4.9f);
        Assert.Equal(0, mode.Holds);
        _field.Game.Run(0.2f);
        Assert.Equal(1, mode.Holds);

        mode.SchedulePlayerDeathFlow();
        // The result cancels the third wait, so 6 more seconds add no call.
        GameModeManager.Instance.ShowVictoryOrDefault(false);
        _field.Game.Run(6);
        Assert.Equal(1, mode.Holds);
    }

    [Fact]
    public void The_newest_claim_decides_what_the_displays_show()
    {
        GameModeManager manager = GameModeManager.Instance;
        // Claims are made in the name of an owner, and any two distinct objects will do here.
        object killcam = new(), photo = new();
        manager.EnterHudContext(killcam, EBattleHudContext.FreeCamera);
        manager.EnterHudContext(photo, EBattleHudContext.Photo);
        // The same owner claims again and thereby becomes the newest, ahead of the photo.
        manager.EnterHudContext(killcam, EBattleHudContext.Killcam);
        Assert.Equal(EBattleHudContext.Killcam, manager.HudContext.Get());
        manager.ExitHudContext(killcam);
        // Leaving twice must not take away the other owner's claim.
        manager.ExitHudContext(killcam);
        Assert.Equal(EBattleHudContext.Photo, manager.HudContext.Get());
        manager.ClearHudClaims();
        // Driving is what holds when there are no claims.
        Assert.Equal(EBattleHudContext.Driving, manager.HudContext.Get());
    }

    /// <summary>
    /// Even numbers join red and odd ones blue. The vehicle is created in the callback, once a
    /// spawn point has been assigned, so the bot may not be alive yet on return.
    /// </summary>
    private static void SpawnBot(int uid)
    {
        OfflineBotBattlePlayer bot = BattlePlayerManager.Instance.CreateOfflineBotPlayer(uid, "Bot", null);
        bot.BotTeam = uid % 2 == 0 ? TeamManager.Team.red : TeamManager.Team.blue;
        GameModeManager.Instance.AddBattlePlayer(bot);
        VehicleInfo tank = Rand.Game.Pick(Roster.Tracked);
        PointManager.Instance.AsyncSpawn(ESpawnPointType.OnGround, bot.BotTeam, point => bot.CreateVehicle(tank, point.Position, point.Rotation));
    }

    private static Subscription<T> Listen<T>(Action<T> listener) where T : IVtrEvent => new(new EventDispatcherDelegate<T>(listener));

    /// <summary>
    /// Keeps the very delegate it registered, because removal needs the same one, and removes it on
    /// Dispose.
    /// </summary>
    private sealed class Subscription<T> : IDisposable where T : IVtrEvent
    {
        private readonly EventDispatcherDelegate<T> _listener;

        public Subscription(EventDispatcherDelegate<T> listener) => VtrEventManager.AddListener(_listener = listener);

        public void Dispose() => VtrEventManager.RemoveListener(_listener);
    }

    /// <summary>
    /// Notes its start, ticks and exit in the test's list, each after the base class has done its
    /// part.
    /// </summary>
    private sealed class Diary(List<string> calls) : PlainMode
    {
        public override void OnStartNode()
        {
            base.OnStartNode();
            calls.Add("start");
        }

        /// <summary>
        /// Leaves out the base call, so this override adds no plugin but the diary's.
        /// </summary>
        public override void RegisterPlugins() => AddPlugin(new DiaryPlugin(calls));

        public override void OnLogicUpdated(float deltaTime)
        {
            base.OnLogicUpdated(deltaTime);
            // Updates before the plugin starts or after the result are ignored, which keeps the
            // list independent of how long loading takes.
            if (GameModeManager.Instance.IsBattleResulted || !calls.Contains("plugin starts"))
                return;
            calls.Add("tick");
        }

        public override void OnExitMode()
        {
            base.OnExitMode();
            calls.Add("exit");
        }
    }

    private sealed class DiaryPlugin(List<string> calls) : GameModePlugin
    {
        protected override void OnStart() => calls.Add("plugin starts");
        protected override void OnStop() => calls.Add("plugin stops");
    }

    /// <summary>
    /// Differs from PlainMode only in the flag that makes closing the window ask first.
    /// </summary>
    private sealed class Editor : PlainMode
    {
        public override bool IsContentEditor => true;
    }

    private sealed class Mourner : PlainMode
    {
        public int Holds { get; private set; }

        /// <summary>
        /// Counts instead of calling the base method, so the test sees how often a wait ran to its
        /// end.
        /// </summary>
        protected override void OnPlayerDeathHoldElapsed() => Holds++;
    }
}
