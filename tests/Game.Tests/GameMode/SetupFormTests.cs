/*
 * Fills in the battle setup form with the mouse and checks what it stores, what it shows and when
 * it lets the player go on. Every test gets a new home folder and a Battlefield on top of it, so
 * saved choices do not pass from one test to the next. Choices written with BattleSteps.Choose
 * must come before the form opens. Row, Slider and ValueOf find the parts of a setting by its
 * translated label, and Drag moves a slider past its end.
 */
using System.Numerics;
using Avalonia.Controls;
using Avalonia.LogicalTree;
using Vantrel.Core;
using Vantrel.Core.GameMode;
using Vantrel.Engine;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.GameMode;

/// <summary>The form in which a battle is set up, filled in with the mouse.</summary>
public sealed class SetupFormTests : IDisposable
{
    /// <summary>
    /// Not readonly: the restart test disposes of the field and puts a new one in its place, and
    /// Dispose then closes whichever is current.
    /// </summary>
    private Battlefield _field;

    public SetupFormTests()
    {
        // The home folder must be set before the Battlefield is created, which would otherwise
        // start on the settings of the shared one.
        GamePaths.Configure(["--home", TestHome.NewFolder()]);
        _field = new Battlefield();
    }

    private HeadlessGame Game => _field.Game;
    private Control Form => Game.View<BattleConfig_ViewBinding>().ContentContainer;

    public void Dispose()
    {
        _field.Dispose();
        // The path is global, so it goes back to the shared test folder, but only after the field
        // is closed.
        GamePaths.Configure(["--home", TestHome.Folder]);
    }

    [Fact]
    public void A_target_below_its_sliders_range_stays_until_the_player_moves_it()
    {
        // The slider does not reach down to 150. Opening and confirming the form must not raise
        // the value to the slider's lowest.
        BattleSteps.Choose("capturezone", ("ScoreToEnd", 150));
        int target = 0;
        EventDispatcherDelegate<GameModeUpdateGameScoreEvent> note = score => target = score.TotalFriendTeamScore;
        VtrEventManager.AddListener(note);
        var mode = new CaptureZoneGameMode();
        Game.OpenForm(mode);

        // The battle's clock starts with the battle, however long the player thinks.
        Game.Run(60);
        Game.Confirm();
        Game.Run(1);
        // The form was open for 60 seconds. Had the clock run meanwhile, the time would be above
        // 30.
        Assert.InRange(mode.GetPassTime(), 0, 30);
        VtrEventManager.RemoveListener(note);
        Assert.Equal(150, target);
    }

    /// <summary>
    /// Each case drags one slider or thumb past its end and names the text at which it stops.
    /// Dragging the low thumb of RankRange to the right, for example, brings it up to the high one,
    /// which gives "+2 … +2".
    /// </summary>
    [Theory]
    [InlineData(typeof(CaptureZoneGameMode), "FriendMinRank", "slider", 1, "7")]
    [InlineData(typeof(CaptureZoneGameMode), "EnemyMaxRank", "slider", -1, "5")]
    [InlineData(typeof(FreeForAllGameMode), "RankRange", "low", 1, "+2 … +2")]
    [InlineData(typeof(NvsNGameMode), "RankRange", "high", -1, "−2 … −2")]
    [InlineData(typeof(NvsNGameMode), "Sorties", "slider", 1, "10")]
    public void A_value_goes_as_far_as_it_may_and_is_there_again_after_a_restart(Type mode, string label, string slider, int way, string expected)
    {
        Game.OpenForm((BaseGameMode)Activator.CreateInstance(mode)!);
        Drag(Slider(label, slider), way);
        Assert.Equal(expected, ValueOf(label));
        Game.Confirm();

        // Stands for a restart: the game is built anew while the home folder stays, so the value
        // can only come from what was saved.
        _field.Dispose();
        _field = new Battlefield();
        Game.OpenForm((BaseGameMode)Activator.CreateInstance(mode)!);
        Assert.Equal(expected, ValueOf(label));
        Assert.Empty(Game.Errors);
    }

    [Fact]
    public void A_queue_whose_package_is_missing_stays_chosen_until_the_player_takes_another()
    {
        BattleSteps.Choose("ffa", ("BotStrategyType", 0));
        // The id belongs to no installed queue and is written under the plain key. After Confirm
        // it is expected, unchanged, under the key ending in __0.
        StorageAPI.SetStringValue("ffa_queue", "BotQueueGuid", "of a mod");
        var mode = new FreeForAllGameMode();
        Game.OpenForm(mode);
        Game.Confirm();
        Assert.Equal("of a mod", StorageAPI.GetStringValue("ffa_queue__0", "BotQueueGuid", ""));

        VehicleQueueUtil.Write("ffa_queue__0", "BotQueueGuid", CommonDataManager.Instance.GetRoomPresetQueues()[0]);
        VehicleQueueUtil.Write("ffa_queue__0", "BotQueueGuid", null);
        // Writing null must store an empty text over the earlier queue. The default "?" would
        // appear if the entry were missing, so the two cases can be told apart.
        Assert.Equal("", StorageAPI.GetStringValue("ffa_queue__0", "BotQueueGuid", "?"));
    }

    [Fact]
    public void Who_wants_a_time_of_their_own_gets_a_slider_for_it()
    {
        var mode = new NvsNGameMode();
        Game.OpenForm(mode);
        // One step on in the Playtime row reaches the choice that brings up the slider.
        Game.Click(Row("Playtime").Part<Button>("next"));
        Drag(Slider("Playtime", "slider"), 1);
        Game.Confirm();
        // The right end of the slider is 30 minutes, which the mode reports as 1800 seconds.
        Assert.Equal(30 * 60, mode.GetPassTime());
    }

    [Fact]
    public void Where_nobody_could_fight_the_button_says_why_until_somebody_can()
    {
        // No vehicle fits ranks 17 to 20, so the form opens with the button blocked on the enemy's
        // side.
        BattleSteps.Choose("skirmish", ("EnemyMinRank", 17), ("EnemyMaxRank", 20));
        Open(new TotalWarGameMode());
        Expect("Enemy", "NoVehicleFits");
        // Lowering only the minimum widens the range down to ranks that have vehicles, and the
        // obstacle disappears.
        Drag(Slider("EnemyMinRank", "slider"), -1);
        Expect();
        // The maximum has to go up first, since the minimum stops at it. Together they shut the
        // teammates' range into ranks without vehicles.
        Drag(Slider("FriendMaxRank", "slider"), 1);
        Drag(Slider("FriendMinRank", "slider"), 1);
        Expect("Teammate", "NoVehicleFits");

        BattleSteps.ChooseQueue("capturezone", BattleSteps.BoatQueue);
        Open(new CaptureZoneGameMode());
        // A queue of boats has nobody for River Valley, but everybody for Coast; changing the map
        // alone must update the label.
        PickMap("River Valley");
        Expect("VehicleQueue", "NoVehicleInQueue");
        PickMap("Coast");
        Expect();

        PlayerGameData.SelectedVehicleInfo = TestField.Info(Roster.Boats[0]);
        Open(new PlayFieldGameMode(TestField.Info(Roster.Boats[0])));
        Expect();
        PickMap("River Valley");
        Expect("VehicleNotForMap");
        PickMap("Coast");
        Expect();

        // With all drivable vehicles and the boats on this list, the four modes below find no
        // enemy to send, whatever their ranks.
        CommonDataManager.Instance.GetBPVehicleList().AddRange(VehicleInfoManager.Instance.GetAllDriveableVehicleList(ignoreModule: true).Select(static info => info.GetLoadGUID()).Union(Roster.Boats));
        foreach (BaseGameMode mode in (BaseGameMode[])[new NvsNGameMode(), new FreeForAllGameMode(), new WarZoneGameMode(), new RoguelikeGameMode()])
        {
            Open(mode);
            Expect("Enemy", "NoVehicleFits");
        }

        Assert.Empty(Game.Errors);

        // Leaves a form that is still open before it opens the next, since its mode counts as
        // active until the garage is reached.
        void Open(BaseGameMode mode)
        {
            if (GameModeManager.HasActiveGameMode)
            {
                Game.Click(Game.View<BattleConfig_ViewBinding>().ExitButton);
                Game.GoOnToGarage();
            }

            Game.OpenForm(mode);
        }

        void PickMap(string name) => Game.ScrollAndClick(Form.GetLogicalDescendants().OfType<TextBlock>().First(text => text.Text?.Contains(name) == true));

        // Compares the label and the button together. Two keys are translated and joined as
        // "first: second"; with no key the label must be empty and the button enabled.
        void Expect(params string[] why)
        {
            BattleConfig_ViewBinding form = Game.View<BattleConfig_ViewBinding>();
            Assert.Equal((string.Join(": ", why.Select(LocalizationManager.Get)), why.Length == 0), (form.ObstacleLabel.Text ?? "", form.ConfirmButton.IsEnabled));
        }
    }

    [Theory]
    [InlineData("elco80")]
    [InlineData("m1a1")]
    [InlineData("ju88")]
    public void Whoever_comes_with_a_vehicle_drives_it_or_has_read_why_not(string chosen)
    {
        VehicleInfo vehicle = TestField.Info(chosen);
        foreach (BaseGameMode mode in (BaseGameMode[])
            [new CaptureZoneGameMode(), new TotalWarGameMode(), new WarZoneGameMode(), new FreeForAllGameMode(), new NvsNGameMode(), new PlayFieldGameMode(), new RoguelikeGameMode()])
        {
            PlayerGameData.SelectedVehicleInfo = vehicle;
            // The hint is read before Confirm, as the player would read it, and compared once the
            // battle shows which vehicle came.
            string hint = Game.OpenForm(mode).ObstacleLabel.Text ?? "";
            Game.Confirm();
            Game.Deploy();
            Game.RunUntil(static () => BattleSteps.Player.IsAlive, atMostSeconds: 20);
            // If the player drives the chosen vehicle, there must be no hint; otherwise the part
            // before its first colon must be that vehicle's name. The mode stands on both sides so
            // that a failure tells in which one it happened.
            Assert.Equal((mode, BattleSteps.Player.VehicleInfo == vehicle ? "" : vehicle.GetDisplayName()), (mode, hint.Split(':')[0]));

            // In a skirmish, bots get boats if the player has one: boats and tanks can hardly get at each other.
            if (mode is TotalWarGameMode)
                Assert.All(BattleSteps.Players, player => Assert.Equal(BotVehiclePicker.IsBoat(vehicle), BotVehiclePicker.IsBoat(player.VehicleInfo!)));
            // Each round has to leave its battle, because the next form can open only without an
            // active mode.
            _field.Leave();
        }

        Assert.Empty(Game.Errors);
    }

    [Fact]
    public void With_presets_switched_on_every_mode_can_be_set_up()
    {
        CommonDataManager.Instance.GetMiscSetting().isBattlePresetEnabled = EToggleOption.opened;
        foreach (BaseGameMode mode in (BaseGameMode[])
            [new CaptureZoneGameMode(), new FreeForAllGameMode(), new NvsNGameMode(), new TotalWarGameMode(), new WarZoneGameMode(), new RoguelikeGameMode(), new CommanderGameMode()])
        {
            BattleConfig_ViewBinding form = Game.OpenForm(mode);
            Assert.NotEmpty(form.ContentContainer.GetLogicalDescendants().OfType<Button>());
            Game.Click(form.ExitButton);
            Game.GoOnToGarage();
        }

        Assert.Empty(Game.Errors);
    }

    [Fact]
    public void The_button_says_battle_only_where_the_battle_comes_next()
    {
        CommonDataManager.Instance.GetMiscSetting().isBattlePresetEnabled = EToggleOption.opened;
        BattleConfig_ViewBinding form = Game.OpenForm(new CaptureZoneGameMode());
        Expect("Confirm");
        // With presets on, the form has two steps. Confirm leads from the first to the second,
        // where the battle is next; Exit goes back one step, and only from the first does it leave
        // the form.
        Game.Click(form.ConfirmButton);
        Expect("StartBattle");
        Game.Click(form.ExitButton);
        Expect("Confirm");
        Game.Click(form.ExitButton);
        Game.GoOnToGarage();

        // The player fights in a vehicle from the garage, or in one that he drafts first.
        form = Game.OpenForm(new RoguelikeGameMode());
        Expect("StartBattle");
        // Each click takes the next way of getting a vehicle. The caption goes from StartBattle to
        // Confirm, as drafting still comes before the battle, and then back to StartBattle.
        Button next = Row("Roguelike_NormalVehicle").Part<Button>("next");
        Game.Click(next);
        Expect("Confirm");
        Game.Click(next);
        Expect("StartBattle");

        // Reads the variable form at the time of the call, so after the reassignment it checks the
        // roguelike form.
        void Expect(string key) => Assert.Equal(LocalizationManager.Get(key), form.ConfirmButton.Content);
    }

    /// <summary>
    /// Takes the last text that equals the translated label, and its parent as the row. It searches
    /// the current form at each call, so a row rebuilt after a click is found again.
    /// </summary>
    private Control Row(string label) => (Control)Form.GetLogicalDescendants().OfType<TextBlock>().Last(text => text.Text == LocalizationManager.Get(label)).Parent!;
    private Control Slider(string label, string name) => Row(label).Part<Control>(name);
    private string? ValueOf(string label) => Row(label).Part<TextBlock>("value").Text;

    /// <summary>Drags beyond the end of the slider: to the right for 1, to the left for -1.</summary>
    private void Drag(Control slider, int way)
    {
        Game.Run(0.1f);
        InputDevices devices = Game.Host.Service<InputDevices>();
        // A move of 400 from the middle goes past the end of the slider, so the result is its
        // limit and does not depend on its exact width.
        Vector2 from = Game.MiddleOf(slider), to = from + new Vector2(way * 400, 0);
        foreach ((InputEventKind kind, Vector2 at) in new[] { (InputEventKind.MouseMove, from), (InputEventKind.MouseDown, from), (InputEventKind.MouseMove, to), (InputEventKind.MouseUp, to) })
        {
            // The events are queued one by one with a short run after each, so that press, move
            // and release are handled in separate steps and count as a drag.
            devices.Queue(new InputEvent(kind) { Position = at });
            Game.Run(0.02f);
        }
    }
}
