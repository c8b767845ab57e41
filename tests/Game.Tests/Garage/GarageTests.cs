/*
 * Plays through the garage with one headless game per test: xUnit creates the class anew for each
 * case, the field initializer starts the game and Dispose ends it. Tests act through clicks, keys
 * and queued input, or straight through the managers and the event bus. Nothing happens until
 * frames run, so an action is usually followed by Run, RunUntil or GarageVisit.WaitForVehicle
 * before the result is read. Results come mostly from the garage view, where the name label and
 * the marked card in the strip must agree on the present vehicle.
 */
using System.Numerics;
using Avalonia;
using Avalonia.Controls;
using Vantrel.Core;
using Vantrel.Core.AssetSystem;
using Vantrel.Engine;
using Vantrel.Tests.Assets;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.Garage;

/// <summary>The garage, from the start screen on, with a player's clicks.</summary>
public sealed class GarageTests : IDisposable
{
    private readonly HeadlessGame _game = GarageVisit.Begin();

    /// <summary>
    /// Looked up at each use and not kept, so a test reads the panel that is open at that moment.
    /// </summary>
    private GaragePanel_ViewBinding View => _game.View<GaragePanel_ViewBinding>();
    /// <summary>
    /// Reading this is also a check: Assert.Single fails if no card or more than one card is
    /// marked.
    /// </summary>
    private string MarkedName => GarageVisit.NameOn(Assert.Single(GarageVisit.Cards(View), card => card.Classes.Contains("g-selected")));

    public void Dispose() => _game.Dispose();

    /// <summary>
    /// Frames run for 0.5 between press and release in both cases; only the time stamps differ. A
    /// release stamped 0.1 after the press counts as a tap, one stamped 0.3 after it does not. A
    /// tap measured by frames would give both cases the same result.
    /// </summary>
    [Theory]
    [InlineData(0.1, 1)]
    [InlineData(0.3, 0)]
    public void A_tap_is_timed_by_its_events_however_slow_the_frames(double seconds, int taps)
    {
        int seen = 0;
        // Kept in a variable so that the same delegate can be taken off the event bus after the
        // count.
        EventDispatcherDelegate<GarageTouchRayEvent> count = _ => seen++;
        VtrEventManager.AddListener(count);
        Vector2 at = _game.MiddleOf(View.root);
        // The move comes first and puts the pointer over the panel before the button goes down.
        foreach ((InputEventKind kind, double time) in new[] { (InputEventKind.MouseMove, 50), (InputEventKind.MouseDown, 50), (InputEventKind.MouseUp, 50 + seconds) })
        {
            _game.Host.Service<InputDevices>().Queue(new InputEvent(kind) { Position = at, Time = time });
            _game.Run(0.5f);
        }

        VtrEventManager.RemoveListener(count);
        Assert.Equal(taps, seen);
    }

    [Fact]
    public void A_vehicle_stands_on_the_floor_and_the_strip_offers_the_others()
    {
        Assert.Equal(Roster.Count + Roster.Aircraft.Length + Roster.OnFoot.Length + Roster.Examples, GarageVisit.Cards(View).Length);
        BaseInitSystem tank = GarageManager.Instance.GetVehicle()!;
        // Gives physics time to let the vehicle come to rest before height and speed are measured.
        _game.Run(3);
        Vector3 place = tank.GetPosition();
        Assert.True(MathF.Abs(place.Y) < 0.5f && tank.GetRigidbody()!.Velocity.Length() < 0.1f, $"It stands at {place}.");
        Assert.Equal(tank.VehicleInfo!.GetDisplayName(), View.VehicleNameLabel.Text);
        Assert.Equal(tank.VehicleInfo.GetDisplayName(), MarkedName);
        Control marked = GarageVisit.Cards(View).Single(static card => card.Classes.Contains("g-selected"));
        // The right edge of the marked card, measured from the left edge of the visible strip.
        double right = marked.TranslatePoint(new Point(marked.Bounds.Width, 0), View.VehicleScroll)!.Value.X;
        // The lower bound keeps the card's left edge inside the strip. The upper bound leaves a
        // third of a card free on the right, so that part of the next card can be seen. With cards
        // 120 wide in a strip of 900, the right edge must lie between 120 and 860.
        Assert.InRange(right, marked.Bounds.Width, View.VehicleScroll.Bounds.Width - marked.Bounds.Width / 3);
        Assert.True(_game.IsSeen(View.VehicleDataDock) && _game.IsSeen(View.AmmunitionButton));
        Assert.Empty(_game.Errors);
    }

    /// <summary>In battle, an ambush and the handicap of bots change the values of this launcher. In the garage they must have no effect.</summary>
    [Fact]
    public void What_happens_to_a_vehicle_in_battle_changes_nothing_on_its_sheet()
    {
        TankFire launcher = ((VehicleInitSystem)_game.Show("m901")).vehicleComponents.mainTankFire!;
        float reload = launcher.GetReloadTime();
        _game.Run(10);
        // The reload time must be exactly the one read before the wait, and the damage buff must
        // hand back the 1 it is given, which means that no factor is at work.
        Assert.Equal((reload, 1), (launcher.GetReloadTime(), launcher.DamageBuffedCoff.GetBuffValue(1)));
    }

    [Fact]
    public void A_click_changes_the_vehicle_and_a_double_click_pins_it()
    {
        // Skipping the first three cards makes sure that the pinned card has to travel to reach
        // the front of the strip.
        Control other = GarageVisit.Cards(View).Skip(3).First(card => !card.Classes.Contains("g-selected"));
        string name = GarageVisit.NameOn(other);
        // No frames are run here between the two clicks, so they fall close enough together to
        // count as a double click.
        _game.Click(other);
        _game.Click(other);
        _game.Run(0.1f);
        GarageVisit.WaitForVehicle(_game);
        Assert.Equal(name, View.VehicleNameLabel.Text);
        // Pinning moves the card to the front, so its name is now on the card with index 0.
        Assert.Equal(name, GarageVisit.NameOn(GarageVisit.Cards(View)[0]));

        // Between two clicks, the mouse wheel moves another card under the pointer.
        Control first = GarageVisit.Cards(View)[3];
        name = GarageVisit.NameOn(first);
        Vector2 place = _game.MiddleOf(first);
        _game.Click(place);
        // The wheel scrolls the strip under a pointer that stays where it is, so the next click at
        // the same place lands on a different card.
        _game.Host.Service<InputDevices>().Queue(new InputEvent(InputEventKind.MouseWheel) { Position = place, Delta = Vector2.UnitY });
        _game.Run(0.1f);
        _game.Click(place);
        GarageVisit.WaitForVehicle(_game);
        // Only the vehicle pinned earlier is in the list: two quick clicks on different cards are
        // no double click. The second one still selects its card, so the label below does not
        // carry the first card's name.
        Assert.Single(CommonDataManager.Instance.GetPinnedVehicles());
        Assert.NotEqual(name, View.VehicleNameLabel.Text);
        Assert.Empty(_game.Errors);
    }

    [Fact]
    public void While_a_vehicle_loads_only_the_second_half_of_a_double_click_gets_through()
    {
        Control other = GarageVisit.Cards(View).Skip(3).First(card => !card.Classes.Contains("g-selected"));
        string name = GarageVisit.NameOn(other);
        // The event alone makes the garage believe that a vehicle is loading; no load is started
        // here. The double click must still pin its card and bring its vehicle in, as the label
        // shows further down.
        VtrEventManager.DispatchEvent(new GameModeLoadingVehicleEvent { IsLoading = true });
        _game.Click(other);
        _game.Click(other);
        _game.Run(0.1f);
        Assert.Equal(name, GarageVisit.NameOn(GarageVisit.Cards(View)[0]));
        GarageVisit.WaitForVehicle(_game);

        VtrEventManager.DispatchEvent(new GameModeLoadingVehicleEvent { IsLoading = true });
        // Keeps the next click apart from the earlier pair, so that it stands as a single click.
        _game.Run(0.5f);
        _game.Click(GarageVisit.Cards(View)[5]);
        // The single click was ignored: the label still names the vehicle from the double click.
        Assert.Equal(name, View.VehicleNameLabel.Text);
        VtrEventManager.DispatchEvent(new GameModeLoadingVehicleEvent { IsLoading = false });
    }

    /// <summary>
    /// The first value is the expected choice, the rest are the vehicles on offer in their order.
    /// In the first row the choice comes last of five, so the first on offer does not simply win;
    /// in the third row hummel is taken before il2.
    /// </summary>
    [Theory]
    [InlineData("jagdpanzer38", "hummel", "osa", "elco80", "il2", "jagdpanzer38")]
    [InlineData("t34_85", "tiger_e", "t34_85")]
    [InlineData("hummel", "il2", "hummel")]
    public void Who_has_not_chosen_gets_a_tank_that_fights_others(string expected, params string[] offered) =>
        Assert.Equal(expected, VehicleInfoManager.FirstChoice(offered.Select(TestField.Info))!.GetLoadGUID());

    [Fact]
    public void What_other_screens_change_shows_at_once()
    {
        // Fixes the vehicle, because its id is added to a list further down and the toggle on show
        // must belong to it.
        _game.Show("t34_85");
        _game.Click(View.CollapseStripButton);
        _game.Run(0.1f);
        Assert.False(_game.IsSeen(View.VehicleDataDock));
        EquipmentPanel_ViewBinding equipment = _game.Open<EquipmentPanel_ViewBinding>("equipment", UDocUIEnum.EQUIPMENT_PANEL);
        // Opening the equipment panel brings back the data dock that the collapse button has just
        // hidden.
        Assert.True(_game.IsSeen(View.VehicleDataDock));
        (string speed, string view) = (Figure("MaxSpeed"), Figure("ViewRange"));
        // Speed and view range were read before these clicks, so the comparison below shows that
        // the figures changed while the panel was still open.
        foreach (string item in (string[])["turbocharger", "coated-optics"])
            _game.ScrollAndClick(equipment.CardContainer.Children.Single(card => card.Text("eq-card-name") == LocalizationManager.Get("equipment_" + item)));
        _game.Run(0.1f);
        Assert.NotEqual(speed, Figure("MaxSpeed"));
        Assert.NotEqual(view, Figure("ViewRange"));
        _game.Press(Key.Escape);

        Assert.True(View.BotUsageToggle.Value);
        // The list is changed in place and then saved. The toggle has to follow without the garage
        // being reopened: with the id in the list it goes from on to off.
        CommonDataManager.Instance.GetBPVehicleList().Add("t34_85");
        CommonDataManager.Instance.SaveStorage();
        _game.Run(0.1f);
        Assert.False(View.BotUsageToggle.Value);
        Assert.Empty(_game.Errors);

        // Finds a row by its translated label, so it does not depend on the language. Single fails
        // if the label is missing or appears twice, and a row without a label element is passed
        // over.
        string Figure(string key) => View.VehicleDataContainer.Children.Single(row => UDocUIUtil.FindElement<TextBlock>(row, "row-label")?.Text == LocalizationManager.Get(key)).Text("row-value");
    }

    [Fact]
    public void A_soldier_moves_with_the_start_point()
    {
        BaseInitSystem soldier = _game.Show("brandt");
        var place = new Vector3(3, 0, 2);
        // The override belongs to the selected map entry and has to be there before the snap
        // below, which reads no position from its caller.
        CommonDataManager.Instance.GetGarageMapInfoList().Add(new() { mapGuid = "garage", isSelected = true, isOverridePosition = true, groundStartPosition = place });
        GarageManager.Instance.SnapToStartPosition();
        _game.Run(0.5f);
        Assert.InRange(Vector3.Distance(place, soldier.GetPosition()), 0, 0.1f);
    }

    /// <summary>
    /// The first Escape leaves the showcase and must not open the dialog as well. Only the second,
    /// pressed with the normal garage on screen, opens it.
    /// </summary>
    [Fact]
    public void The_back_key_ends_the_show_and_nothing_else()
    {
        _game.Click(View.ShowcaseButton);
        Assert.False(_game.IsSeen(View.StartBattleButton));
        _game.Run(1);
        _game.Press(Key.Escape);
        Assert.True(_game.IsSeen(View.StartBattleButton));
        Assert.False(UDocUIManager.Instance.IsUIShown(UDocUIEnum.GAME_DIALOG));

        _game.Press(Key.Escape);
        Assert.True(UDocUIManager.Instance.IsUIShown(UDocUIEnum.GAME_DIALOG));
    }

    [Fact]
    public void While_one_vehicle_is_on_its_way_others_are_not_heard()
    {
        // The present vehicle is left out, so each load below asks for a real change.
        VehicleInfo[] others = [.. GarageManager.Instance.GetVehicleList().Where(vehicle => vehicle != GarageManager.Instance.GetVehicle()!.VehicleInfo)];
        GarageManager.Instance.LoadVehicle(others[0]);
        // This request comes while the first is under way. It is dropped and not queued: after the
        // wait, label and mark both name others[0].
        GarageManager.Instance.LoadVehicle(others[1]);
        GarageVisit.WaitForVehicle(_game);
        Assert.Equal((others[0].GetDisplayName(), others[0].GetDisplayName()), (View.VehicleNameLabel.Text, MarkedName));

        // The same request succeeds once the garage is free, so the refusal lasted only as long as
        // the load.
        GarageManager.Instance.LoadVehicle(others[1]);
        GarageVisit.WaitForVehicle(_game);
        Assert.Equal((others[1].GetDisplayName(), others[1].GetDisplayName()), (View.VehicleNameLabel.Text, MarkedName));
    }

    [Fact]
    public void A_vehicle_that_cannot_be_put_together_is_reported_and_the_one_before_comes_back()
    {
        VehicleInfo good = GarageManager.Instance.GetVehicle()!.VehicleInfo!;
        var broken = new VehicleInfo { vehicleName = "Broken", assetGuid = "no-such-vehicle" };
        GarageManager.Instance.LoadVehicle(broken);
        // An error is expected here, and its arrival marks the moment when the load has failed.
        // The toast is read shortly after, before the wait for the former vehicle.
        _game.RunUntil(() => _game.Errors.Count > 0, atMostSeconds: 5);
        _game.Run(0.1f);
        Assert.Contains("Broken", _game.View<GameDialog_ViewBinding>().ToastLabel.Text);

        GarageVisit.WaitForVehicle(_game);
        Assert.Equal(good, GarageManager.Instance.GetVehicle()!.VehicleInfo);
        Assert.Equal((good.GetDisplayName(), good.GetDisplayName()), (View.VehicleNameLabel.Text, MarkedName));
        // The failed load must also take down its loading mask, or the screen would stay covered.
        Assert.False(_game.IsSeen(_game.View<GameMainOverlay_ViewBinding>().LoadingMask));

        // The garage starts with a vehicle that is broken by now.
        GarageManager.Instance.LeaveGarage();
        GarageManager.Instance.LoadVehicle(broken);
        GarageVisit.WaitForVehicle(_game);
    }

    [Fact]
    public void A_vehicle_whose_package_goes_gives_way_to_another()
    {
        VehicleInfo tiger = _game.Show("tiger_e").VehicleInfo!;
        VehicleInfoManager.Instance.RemovePersistentExtraVehicleInfo(tiger);
        // The vehicle may be null for a while during the change. That also ends this loop, so the
        // wait below is needed before the replacement is read.
        _game.RunUntil(() => GarageManager.Instance.GetVehicle()?.VehicleInfo != tiger, atMostSeconds: 5);
        GarageVisit.WaitForVehicle(_game);
        // Which vehicle takes the place is left open; label and marked card only have to agree.
        Assert.Equal(View.VehicleNameLabel.Text, MarkedName);
        Assert.Empty(_game.Errors);
    }

    [Fact]
    public void Only_the_start_of_the_game_draws_a_vehicle()
    {
        // With the random setting on, entering again could draw another vehicle. The test expects
        // the one that was there on leaving.
        CommonDataManager.Instance.GetMiscSetting().garageDefaultVehicleType = EGarageDefaultVehicleType.Random;
        BaseInitSystem left = _game.Show("m901");
        GarageManager.Instance.LeaveGarage();
        // Entering is asynchronous and needs frames to make progress, so the game is run until the
        // task is done.
        _game.RunUntilCompleted(GarageManager.Instance.AsyncEnterGarage());
        GarageVisit.WaitForVehicle(_game);
        // Compares the vehicle infos and not the systems, since entering again may build a new
        // system for the same vehicle.
        Assert.Equal(left.VehicleInfo, GarageManager.Instance.GetVehicle()!.VehicleInfo);
    }

    [Fact]
    public void Changing_vehicles_for_long_leaves_nothing_behind()
    {
        // Holds one snapshot of the live objects per round, written as text so that all figures
        // can be compared at once.
        var counts = new List<string>();
        for (int round = 0; round < 7; round++)
        {
            foreach (VehicleInfo vehicle in GarageManager.Instance.GetVehicleList())
            {
                GarageManager.Instance.LoadVehicle(vehicle);
                GarageVisit.WaitForVehicle(_game);
            }

            // Lets work that is still pending after the last change finish before the counting.
            _game.Run(1);
            // The names are sorted, so a different order of the roots does not count as a
            // difference.
            counts.Add($"{string.Join(' ', _game.Host.Roots.Select(root => root.Name).Order())}\n{VtrEventManager.ListenerCount} listeners, " +
                $"{AssetSys.Scheduler!.LoadedBundles} bundles, {AssetSys.Metrics!.ActiveAssetHandles} handles, {GameWorldRunner.World!.Entities.Count} entities, " +
                $"{GarageVisit.Voices(_game)} voices");
        }

        // The first snapshot follows a full round, so whatever is loaded once and then kept is
        // already in it. A single handle lost per round, say 40, 41, 42 and so on, would give
        // seven different texts instead of one.
        Assert.Single(counts.Distinct());
        Assert.Empty(_game.Errors);
    }
}
