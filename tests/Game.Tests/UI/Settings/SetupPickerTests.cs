/*
 * Fills in the battle form with the mouse and keyboard, and checks the chosen queues, bans,
 * presets and weather in the stored data or on the bots that appear. The constructor configures a
 * new home folder before it creates the Battlefield, and Dispose undoes both in reverse order.
 * Tests open a mode's form and find rows by their localised label or list entries by name; Press,
 * Click, Listed and Card all lead to Labelled, which waits a moment and then searches the visible
 * text. Two tests replace the Battlefield halfway, so Game and View read the field anew each time.
 */
using Avalonia.Controls;
using Avalonia.LogicalTree;
using Vantrel.Core;
using Vantrel.Core.GameMode;
using Vantrel.Engine;
using Vantrel.Tests.GameMode;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.UI.Settings;

/// <summary>Queues, bans and presets, made with the mouse and applied in the battle.</summary>
public sealed class SetupPickerTests : IDisposable
{
    /// <summary>
    /// Not readonly, because a test may dispose it and start another one in the same home folder.
    /// Controls taken from the old game must not be used after that.
    /// </summary>
    private Battlefield _field;

    public SetupPickerTests()
    {
        // The folder has to be set before the game starts. A new one for each test keeps queues
        // and presets saved by one test out of the next.
        GamePaths.Configure(["--home", TestHome.NewFolder()]);
        _field = new Battlefield();
    }

    private HeadlessGame Game => _field.Game;
    private BattleConfig_ViewBinding View => Game.View<BattleConfig_ViewBinding>();
    private static bool IsOpen => BattleSteps.IsShown(UDocUIEnum.BATTLE_CONFIG);

    public void Dispose()
    {
        _field.Dispose();
        // Paths are static and outlive the test, so they go back to the shared folder once the
        // field has been disposed.
        GamePaths.Configure(["--home", TestHome.Folder]);
    }

    [Fact]
    public void With_a_queue_for_each_side_only_those_tanks_appear()
    {
        Game.OpenForm(new CaptureZoneGameMode());
        Press("VehicleMode", "next");
        // This switch replaces the one shared queue with a row for each side.
        Press("SameQueueForBothTeams", "next");
        Press("FriendVehicleQueue", "button");
        MakeQueue("Ours", "is3");
        Click(Listed(View.QueueScrollList, "Ours"), "select");
        // The enemy has no queue yet, and one side alone is not enough to start.
        Assert.False(View.ConfirmButton.IsEnabled);

        Press("EnemyVehicleQueue", "button");
        Control builtIn = Listed(View.QueueScrollList, LocalizationManager.Get("QueueHunters"));
        // A built-in queue cannot be deleted, but its button exists and is merely hidden. Listed
        // depends on that, as it recognises an entry by its delete button.
        Assert.False(builtIn.Part<Button>("delete").IsEffectivelyVisible);
        Click(builtIn, "select");
        Game.Confirm();
        Game.Deploy();
        Game.RunUntil(() => BattleSteps.Players.TrueForAll(static player => player.IsAlive), atMostSeconds: 20);

        // The player's side may field the one vehicle from "Ours"; the other side may field the
        // three from the built-in queue.
        Assert.All(BattleSteps.Players, player => Assert.Contains(player.VehicleInfo!.GetLoadGUID(),
            (string[])(player.GetTeam() == GameDataManager.PlayerTeam ? ["is3"] : ["su100", "jagdpanzer38", "ru251"])));
        Assert.Empty(Game.Errors);
    }

    [Theory]
    [InlineData("edit")]
    [InlineData("delete")]
    public void A_chosen_queue_that_is_emptied_or_deleted_disables_confirm(string tool)
    {
        Game.OpenForm(new FreeForAllGameMode());
        Press("VehicleMode", "next");
        Assert.False(View.ConfirmButton.IsEnabled);
        Press("VehicleQueue", "button");
        MakeQueue("Mine", "pt76");
        Click(Listed(View.QueueScrollList, "Mine"), "select");
        Assert.True(View.ConfirmButton.IsEnabled);

        Press("VehicleQueue", "button");
        Click(Listed(View.QueueScrollList, "Mine"), tool);
        // Editing leads to the vehicle page, where everything is unticked; deleting asks for
        // confirmation in a dialog.
        Game.Click(tool == "edit" ? View.VehiclePickerSelectNoneButton : View.DialogConfirmButton);
        // The two tools end on different pages, so Escape is pressed until the form itself shows
        // again instead of a fixed number of times.
        while (!View.ContentScroll.IsVisible)
            Game.Press(Key.Escape);
        Assert.False(View.ConfirmButton.IsEnabled);
        // The next vehicle mode does not need the queue, so its loss no longer blocks the start.
        Press("VehicleMode", "next");
        Assert.True(View.ConfirmButton.IsEnabled);
    }

    [Fact]
    public void The_enemy_loses_a_queue_that_was_deleted_while_both_sides_shared_one()
    {
        Game.OpenForm(new CaptureZoneGameMode());
        Press("VehicleMode", "next");
        Press("SameQueueForBothTeams", "next");
        Press("EnemyVehicleQueue", "button");
        MakeQueue("Theirs", "is3");
        ClientUserVehicleQueue theirs = CommonDataManager.Instance.GetRoomPresetQueues().Find(static queue => queue.queueName == "Theirs")!;
        // Changes the stored queue itself, so that its one entry names a vehicle that does not
        // exist. Selecting such a queue must not enable the start. The valid GUID is put back
        // below and the queue selected again.
        theirs.vehicleGuids[0] = "gone";
        Click(Listed(View.QueueScrollList, "Theirs"), "select");
        Assert.False(View.ConfirmButton.IsEnabled);
        theirs.vehicleGuids[0] = Vehicle("is3").GetLoadGUID();
        Press("EnemyVehicleQueue", "button");
        Click(Listed(View.QueueScrollList, "Theirs"), "select");

        // Now both sides share a queue, and "Theirs" is deleted from that row. The enemy's earlier
        // choice is out of sight but has to go as well, which shows when the sides are separated
        // again and confirm is disabled.
        Press("SameQueueForBothTeams", "next");
        Press("VehicleQueue", "button");
        Click(Listed(View.QueueScrollList, "Theirs"), "delete");
        Game.Click(View.DialogConfirmButton);
        Click(Listed(View.QueueScrollList, LocalizationManager.Get("QueueHunters")), "select");
        Assert.True(View.ConfirmButton.IsEnabled);
        Press("SameQueueForBothTeams", "next");
        Assert.False(View.ConfirmButton.IsEnabled);
    }

    [Fact]
    public void A_queue_that_is_full_of_vehicles_which_are_gone_can_be_filled_anew()
    {
        var queue = new ClientUserVehicleQueue { vehicleGuids = ["gone", "gone-too"] };
        // Both places are taken by vehicles that have no card to click. Unless "select none" drops
        // these too, the limit of 2 would leave no room for the new one.
        ModeAPI.ShowVehicleQueuePicker("SelectVehicles", queue, maxVehicles: 2, static _ => { });
        Game.Click(View.VehiclePickerSelectNoneButton);
        Game.Click(Card(View.VehiclePickerGrid, "is3"));
        Assert.Single(Ticks(View.VehiclePickerGrid));
        Game.Click(View.VehiclePickerBackButton);
        Assert.Equal(["is3"], queue.vehicleGuids);
    }

    [Fact]
    public void Banned_tanks_never_come_as_bots_and_a_saved_list_comes_back()
    {
        // The list is kept and read again after the clicks, so the screen has to change this same
        // object.
        List<string> banned = CommonDataManager.Instance.GetBPVehicleList();
        banned.Add("of-a-mod-that-is-gone");

        // The picker lists no boats here.
        banned.AddRange(Roster.Boats);
        // The wide range of ranks on both sides leaves the choice of bots to the bans.
        BattleSteps.Choose("capturezone", ("FriendMinRank", 1), ("FriendMaxRank", 20), ("EnemyMinRank", 1), ("EnemyMaxRank", 20));
        Game.OpenForm(new CaptureZoneGameMode());
        Press("BanPick", "button");
        Game.Click(View.BanPickEditButton);
        Game.Click(Card(View.VehiclePickerGrid, "t34_85"));
        // Inverting after one click leaves the t34_85 as the one listed vehicle without a ban.
        // Entries that the picker does not list must survive this.
        Game.Click(View.VehiclePickerSelectInverseButton);
        Game.Click(View.VehiclePickerBackButton);
        Assert.Contains("of-a-mod-that-is-gone", banned);
        Game.Click(View.BanPickSaveButton);
        Enter("All but one");

        // A click on a card in the ban grid lifts that ban. Loading the saved list must bring it
        // back, or the is3 could turn up among the bots.
        Game.Click(Card(View.BanPickGrid, "is3"));
        Assert.DoesNotContain(Vehicle("is3").GetLoadGUID(), banned);
        Click(Listed(View.BanPickSavedList, "All but one"), "load");
        Game.Click(View.BanPickBackButton);
        Game.Confirm();
        Game.Deploy();
        Game.RunUntil(() => BattleSteps.Players.TrueForAll(static player => player.IsAlive), atMostSeconds: 20);

        // The local player is left out, because the bans are checked on the bots.
        Assert.All(BattleSteps.Players.Where(static player => !player.IsLocalPlayer()), static bot => Assert.Equal("t34_85", bot.VehicleInfo!.GetLoadGUID()));
        Assert.Empty(Game.Errors);
    }

    [Fact]
    public void Two_presets_keep_their_own_values_over_a_restart_and_the_last_one_stays()
    {
        // Must be set before the form opens, since it makes the form start with the list of
        // presets.
        CommonDataManager.Instance.GetMiscSetting().isBattlePresetEnabled = EToggleOption.opened;
        Game.OpenForm(new NvsNGameMode());
        // The last remaining preset cannot be deleted. The same rule is checked for "Blue" after
        // "Default" is gone.
        Assert.False(View.ContentContainer.Part<Button>("delete").IsEnabled);
        Press("NewPresetHint", "button");
        Enter("Blue");
        // A new preset is chosen at once: there is a single tick in the whole list, and it lies
        // within the entry "Blue".
        Assert.Contains(Assert.Single(Ticks(View.ContentContainer)), Ticks(Listed(View.ContentContainer, "Blue")));
        Game.Click(View.ConfirmButton);
        Press("StartSide", "next");

        // Returning to the list of presets keeps the changes of the open one.
        Game.Click(View.ExitButton);
        Game.Click(View.ConfirmButton);
        Game.Confirm();

        // Acts as a restart: the new game starts in the same home folder, so it can know the
        // presets only from what was saved there.
        _field.Dispose();
        _field = new Battlefield();
        Game.OpenForm(new NvsNGameMode());
        // "Blue" was moved one step on and "Default" was not touched, so the values must differ as
        // "Second" and "First".
        Assert.Equal(["Second", "First"], [TeamOf("Blue"), TeamOf("Default")]);
        Click(Listed(View.ContentContainer, "Default"), "delete");
        Game.Click(View.DialogConfirmButton);
        Assert.False(Listed(View.ContentContainer, "Blue").Part<Button>("delete").IsEnabled);
        Assert.Empty(Game.Errors);

        // Opens the preset, reads the side and returns to the list. It has to end there, because
        // the next call and the deletion start from the list.
        string TeamOf(string preset)
        {
            Game.Click(Listed(View.ContentContainer, preset).Part<Control>("choose"));
            Game.Click(View.ConfirmButton);
            string team = Row("StartSide").Part<TextBlock>("value").Text!;
            Game.Click(View.ExitButton);
            return team;
        }
    }

    [Fact]
    public void Back_closes_the_dialog_then_each_page_then_leaves_the_mode()
    {
        Game.OpenForm(new NvsNGameMode());
        Press("BanPick", "button");
        Game.Click(View.BanPickSaveButton);
        // No name has been typed yet, so there is nothing to save.
        Assert.False(View.DialogConfirmButton.IsEnabled);
        Game.Press(Key.Escape);
        Assert.Equal((false, true), (View.DialogOverlay.IsVisible, View.BanPickRoot.IsVisible));

        Game.Click(View.BanPickEditButton);
        // The vehicle page lies over the ban page, which lies over the form. Each Escape uncovers
        // exactly the next one, hidden until then.
        foreach (Control next in (Control[])[View.BanPickRoot, View.ContentScroll])
        {
            Assert.False(next.IsVisible);
            Game.Press(Key.Escape);
            Assert.True(next.IsVisible);
        }

        Game.Press(Key.Escape);
        Game.RunUntil(() => GameModeManager.Instance.GetGameMode() is null && !IsOpen, atMostSeconds: 10);
    }

    [Fact]
    public void A_picker_by_itself_answers_only_when_it_is_confirmed_and_keeps_to_its_limit()
    {
        var queue = new ClientUserVehicleQueue();
        int answers = 0;
        ModeAPI.ShowVehicleQueuePicker("SelectVehicles", queue, maxVehicles: 3, _ => answers++);
        Game.Click(View.VehiclePickerSelectAllButton);
        // "Select all" stops at the limit instead of failing.
        Assert.Equal("3 / 3", View.VehiclePickerTitleLabel.Text);
        Game.Press(Key.Escape);
        // Escape discards the ticks: the callback is not called and the given queue stays empty.
        // The picker's back button, used below, is what confirms.
        Assert.Equal((false, 0, 0), (IsOpen, answers, queue.vehicleGuids.Count));

        ModeAPI.ShowVehicleQueuePicker("SelectVehicles", queue, maxVehicles: 3, _ => answers++);
        Game.Click(View.VehiclePickerSearchField);
        Game.Type("ｔiger");   // full-width, as from an Asian keyboard
        // Gives the search time to filter the cards, so that "select all" takes just the match.
        Game.Run(0.3f);
        Game.Click(View.VehiclePickerSelectAllButton);
        Game.Click(View.VehiclePickerBackButton);
        Assert.Equal((false, 1), (IsOpen, answers));
        Assert.Equal([Vehicle("tiger_e").GetLoadGUID()], queue.vehicleGuids);

        VehicleInfo? picked = null;
        ModeAPI.ShowVehiclePicker("SelectVehicles", vehicle => picked = vehicle);
        Game.Click(Card(View.VehiclePickerGrid, "su100"));
        Assert.Equal((false, Vehicle("su100")), (IsOpen, picked));
        Assert.Empty(Game.Errors);
    }

    [Fact]
    public void A_weather_is_chosen_saved_and_called_back()
    {
        _field.Dispose();
        // The first field is disposed before another is created with this edition. The weather
        // settings are fetched afterwards, so they belong to the new game.
        _field = new Battlefield(edition: new Edition { ClientType = EClientType.Definition });
        Game.OpenForm(new NvsNGameMode());
        DynamicWeatherConfig weather = CommonDataManager.Instance.GetDynamicWeatherConfig();
        Press("ChooseWeather", "next");
        Choose("DW_Time_Dusk");
        Press("WeatherMode", "next");
        // A second click on a weather removes it from the pool, so the two clicks on Storm cancel
        // out and Foggy and LightSnow remain.
        foreach (string kind in (string[])["Storm", "Foggy", "LightSnow", "Storm"])
            Choose($"DW_Weather_{kind}");
        Press("SaveWeather", "button");
        Enter("Murky");

        // These changes come after saving. Loading "Murky" has to undo both: the time returns to
        // dusk and Foggy, just removed, is in the pool again.
        Choose("DW_Time_Noon");
        Choose("DW_Weather_Foggy");
        Click(Listed(View.ContentContainer, "Murky"), "load");
        Assert.Equal((true, TimePreset.Dusk, WeatherSettingMode.RandomFromPool), (weather.enabled, weather.timePreset, weather.weatherMode));
        Assert.Equal([(int)WeatherAPI.Foggy, (int)WeatherAPI.LightSnow], weather.allowedWeathers);

        // Finds a choice by its translated caption. Single throws if the caption is missing or
        // appears twice.
        void Choose(string key) => Game.ScrollAndClick(View.ContentContainer.GetLogicalDescendants().OfType<Button>().Single(choice => Equals(choice.Content, LocalizationManager.Get(key))));
    }

    [Fact]
    public void The_list_screen_edits_the_names_that_it_is_given()
    {
        List<string> names = [Vehicle("is3").GetVehicleName(), "unknown"];
        UIManager.Instance.ShowGameComponentUI<BanPickUICtrl>(UIEnum.BANPICK_UI, screen => screen.InitBanPickInfo(names, null));
        Game.RunUntil(() => Game.IsOpen<BanPickUICtrl>(), atMostSeconds: 5);
        Control grid = ((BanPickPanel_UIViewResource)Game.Screen<BanPickUICtrl>().ViewResource).vehicles;
        Game.Click(Card(grid, "is3"));
        Game.Click(Card(grid, "pt76"));
        Game.Press(Key.Escape);
        // This screen works on names, not GUIDs, and changes the given list in place. The is3 is
        // removed, "unknown" stays although it has no card, and the pt76 is added at the end.
        Assert.Equal(["unknown", Vehicle("pt76").GetVehicleName()], names);
        Assert.False(Game.IsOpen<BanPickUICtrl>());
    }

    private static VehicleInfo Vehicle(string guid) => VehicleInfoManager.Instance.GetVehicleInfoByGuid(guid, checkKey: true)!;

    private static IEnumerable<Control> Ticks(Control list) =>
        list.GetLogicalDescendants().OfType<Control>().Where(static element => element.Classes.Contains("tick") && element.IsVisible);

    /// <summary>
    /// Needs the queue list to be open and returns to it, so the caller can select the new entry
    /// next.
    /// </summary>
    private void MakeQueue(string name, string vehicle)
    {
        Game.Click(View.QueueCreateButton);
        Enter(name);
        Game.Click(Card(View.VehiclePickerGrid, vehicle));
        Game.Click(View.VehiclePickerBackButton);
    }

    /// <summary>
    /// The text goes to whatever has the focus. The short run gives the dialog time to open and
    /// take it.
    /// </summary>
    private void Enter(string text)
    {
        Game.Run(0.1f);
        Game.Type(text);
        Game.Click(View.DialogConfirmButton);
    }

    private Control Row(string label) => Labelled(View.ContentContainer, LocalizationManager.Get(label), "label").GetLogicalParent<Control>()!;
    private void Press(string label, string button) => Click(Row(label), button);
    private void Click(Control row, string button) => Game.ScrollAndClick(row.Part<Button>(button));
    private Control Card(Control grid, string vehicle) => Labelled(grid, Vehicle(vehicle).GetDisplayName(), "name");

    /// <summary>The list entry with this name, including its buttons.</summary>
    private Control Listed(Control list, string name) =>
        Labelled(list, name, "name").GetLogicalAncestors().OfType<Control>().First(static row => UDocUIUtil.FindElement<Button>(row, "delete") is not null);

    /// <summary>
    /// Runs the game briefly so that a rebuilt list is in place. Text on hidden pages is skipped,
    /// since the same name may stand there too; First throws if nothing matches.
    /// </summary>
    private TextBlock Labelled(Control root, string text, string name)
    {
        Game.Run(0.1f);
        return root.GetLogicalDescendants().OfType<TextBlock>().First(label => label.Name == name && label.Text == text && label.IsEffectivelyVisible);
    }
}
