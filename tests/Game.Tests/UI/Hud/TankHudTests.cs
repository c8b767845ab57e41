/*
 * Tests the HUD of a player's tank by acting on the tank or pressing keys and then reading the
 * controls on the screen. The constructor spawns the tank and waits until both of its screens are
 * open, the one of the tank and the one common to vehicles. Several tests destroy the tank or
 * reopen a screen, so View, Cards and Pips look the controls up at each use and must not be kept
 * across such a step. A fresh tank is protected for some seconds, which tests that do damage wait
 * out first.
 */
using System.Numerics;
using Avalonia.Controls;
using Avalonia.Interactivity;
using Avalonia.LogicalTree;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.UI.Hud;

/// <summary>The HUD of a tank in battle.</summary>
public sealed class TankHudTests : IDisposable
{
    private readonly HudField _field = new();
    private readonly VehicleInitSystem _tank;

    public TankHudTests()
    {
        _tank = _field.SpawnPlayer();
        Game.RunUntil(() => Game.IsOpen<TankUICtrl>() && Game.IsOpen<VehicleBaseUICtrl>(), atMostSeconds: 5);
    }

    private HeadlessGame Game => _field.Game;
    private TankFire Gun => _tank.vehicleComponents.mainTankFire!;
    private TankUIPanel_UIViewResource View => Game.Screen<TankUICtrl>().GetView()!;
    /// <summary>
    /// Only buttons are shells; other children of the panel are not counted.
    /// </summary>
    private Control[] Cards => [.. ((Panel)View.ammoList).Children.Where(static card => card is Button)];

    public void Dispose() => _field.EndWithoutErrors(Game);

    [Fact]
    public void The_reload_counts_down_in_tenths()
    {
        Game.RunUntil(Gun.IsReloaded, atMostSeconds: 20);
        Game.Run(0.1f);
        string ready = View.commonReloading.Text!;
        // A loaded gun shows its full reload time without a unit, a loading one the time left with
        // an "s". With a reload time of 7.5 that is "7.5", then about "6.5s" one second after the
        // shot, then "7.5" again.
        Assert.Equal($"{Gun.GetReloadTime():0.0}", ready);

        Gun.Fire();
        Game.Run(1);
        Assert.Equal($"{Gun.ReloadPlugin!.GetReloadLeftTime():0.0}s", View.commonReloading.Text);
        Game.RunUntil(Gun.IsReloaded, atMostSeconds: 20);
        // The display needs a moment to catch up with the gun.
        Game.Run(0.04f);
        Assert.Equal(ready, View.commonReloading.Text);
    }

    [Fact]
    public void Shells_are_chosen_by_their_number_and_in_turn()
    {
        // Cards follow the preferred order and leave out shells the tank never carried. An order
        // of [2, 0, 1] with counts [10, 0, 5] gives [2, 0], so key 2 would choose shell 0: the
        // number is the place in the list and not the shell's id.
        int[] listed = [.. Gun.preferredBulletOrder!.Where(shell => Gun.defaultBulletCountList[shell] > 0)];
        Assert.Equal(listed.Length, Cards.Length);

        // A list of modules or crew uses the number keys only if it has entries.
        Game.Press(Key.F1);
        Game.Press(Key.F2);
        Game.Press(Key.Digit2);
        Assert.Equal(listed[1], Gun.currentBulletId);
        Assert.Equal([false, true, false], Cards.Select(IsChosen));

        // No shells of the third kind are left.
        Gun.bulletCountList[listed[2]] = 0;
        InputDevices devices = Game.Host.Service<InputDevices>();
        devices.Queue(new InputEvent(InputEventKind.DeviceAdded) { Code = (int)DeviceKind.Gamepad, Device = 7, Text = "Pad" });
        // The button steps on from the second shell. The third is empty, so the step passes over
        // it and wraps to the first.
        devices.Queue(new InputEvent(InputEventKind.GamepadDown) { Device = 7, Code = (int)GamepadButton.West });
        Game.Run(0.02f);
        Assert.Equal(listed[0], Gun.currentBulletId);
    }

    [Fact]
    public void Guns_that_fire_in_turn_are_loaded_and_counted_as_one()
    {
        _tank.ManualDestroy();
        // The old HUD must be closed before the next tank arrives, or the wait for the new one
        // would end at once.
        Game.RunUntil(() => !Game.IsOpen<TankUICtrl>(), atMostSeconds: 5);
        TankFire[] guns = [.. _field.SpawnPlayer("vt1").vehicleComponents.tankfireList];
        Game.RunUntil(Game.IsOpen<TankUICtrl>, atMostSeconds: 5);
        Game.Press(Key.Digit2);
        // One key press has to reach all guns, not only the main one.
        Assert.All(guns, static gun => Assert.Equal(1, gun.currentBulletId));

        Game.RunUntil(() => Array.TrueForAll(guns, static gun => gun.IsReloaded()), atMostSeconds: 20);
        guns[0].Fire();
        Game.Run(0.1f);
        // After the shot of the first gun the display turns to the second, which is loaded and so
        // shows its full time without an "s".
        Assert.Equal($"{guns[1].GetReloadTime():0.0}", View.commonReloading.Text);
        // The card adds up the shells of all guns less the one fired: two guns with 20 each would
        // show 39.
        Assert.Equal($"{guns.Sum(static gun => gun.defaultBulletCountList[1]) - 1}", Cards[1].Part<TextBlock>("AmmoCount").Text);
    }

    [Fact]
    public void What_goes_on_is_still_shown_after_a_look_at_the_settings()
    {
        _tank.VehicleBuffContainer!.AddBuff(new PositiveResupplyBuff(new PositiveResupplySkillConfig()));
        Assert.Equal(1, Icons());
        // Raises the callback for closed settings without opening them. The buff is not added
        // again, so a reopened screen must read it from the tank.
        CommonDataManager.SettingCallbacks.OnSettingsClosed.Invoke();
        Game.RunUntil(() => Game.IsOpen<VehicleBaseUICtrl>(), atMostSeconds: 5);
        Assert.Equal(1, Icons());

        int Icons()
        {
            Game.Run(0.1f);
            // The template is looked up on every call because the screen may have been replaced.
            // The icons are its visible siblings.
            Control template = ((VehicleBaseUIPanel_UIViewResource)Game.Screen<VehicleBaseUICtrl>().ViewResource).buffTemplate;
            return ((Panel)template.Parent!).Children.Count(Game.IsSeen);
        }
    }

    [Fact]
    public void The_lead_point_follows_a_change_of_ammunition()
    {
        VehicleInitSystem enemy = _field.Spawn("tiger_e", new Vector3(0, 0, 150), TeamManager.GetEnemyTeam());
        Game.Run(1);
        Game.Press(Key.X);
        Assert.Same(enemy, _tank.Entity!.Get<FireLockComponent>()!.lockTarget);
        Control lead = ((VehicleBaseUIPanel_UIViewResource)Game.Screen<VehicleBaseUICtrl>().ViewResource).lead;
        float before = Game.MiddleOf(lead).Y;

        // A very slow shell takes the second slot, so the mark has to move down the screen by more
        // than 20 pixels once it is chosen.
        Gun.bulletDataList[1] = new HEATBullet { velocity = 100, caliber = 85 };
        Gun.SelectBullet(1);
        Game.RunUntil(() => Gun.currentBulletId == 1 && Game.MiddleOf(lead).Y > before + 20, atMostSeconds: 1);

        // A shell without speed never arrives, so there is no lead to show and the mark must
        // vanish.
        Gun.currentBullet!.velocity = 0;
        Game.Run(0.1f);
        Assert.False(Game.IsSeen(lead));
    }

    [Fact]
    public void A_slider_of_the_camera_form_outlasts_its_drag_and_the_form_goes_with_the_tank()
    {
        // The entry for this vehicle, with its field of view overridden, gives the form a single
        // visible slider, which the search below relies on.
        CommonDataManager.Instance.GetCameraConfigure().Add(
            new CommonData.CameraConfigure { vehicleGuid = _tank.VehicleInfo!.GetLoadGUID(), isOverrideFov = true.ToOption(), fov = 60 });
        View.inBattleConfig.RaiseEvent(new RoutedEventArgs(Button.ClickEvent));
        Game.Run(0.5f);
        Control form = Game.View<BattleConfig_ViewBinding>().root;
        Control slider = form.GetLogicalDescendants().OfType<SliderField>().Single(Game.IsSeen);
        Game.Drag(Game.MiddleOf(slider), Game.MiddleOf(slider) + new Vector2(400, 0));
        Assert.Equal(75, _tank.vehicleComponents.playerCamera!.Lens!.commonCameraFov);
        // The same slider object must still be in the form. A form rebuilt on each change of value
        // would cut the drag short.
        Assert.Contains(slider, form.GetLogicalDescendants());

        // Behind the form, keys do not reach the tank.
        Game.Press(Key.Digit2);
        // Key 2 would otherwise have chosen shell 1.
        Assert.Equal(0, Gun.currentBulletId);

        _tank.basePawn!.OnDeadActionCalled(EDeadActionType.Normal);
        Game.Run(0.5f);
        Assert.False(UDocUIManager.Instance.IsUIShown(UDocUIEnum.BATTLE_CONFIG));
    }

    [Fact]
    public void A_camera_form_that_is_still_on_its_way_does_not_open_over_the_wreck()
    {
        View.inBattleConfig.RaiseEvent(new RoutedEventArgs(Button.ClickEvent));
        // The game does not run between the click and the death, so the form has been asked for
        // but is not yet open.
        _tank.basePawn!.OnDeadActionCalled(EDeadActionType.Normal);
        Game.Run(0.5f);
        Assert.False(UDocUIManager.Instance.IsUIShown(UDocUIEnum.BATTLE_CONFIG));
    }

    /// <summary>When the second tank appears, everything is loaded, so its HUD opens sooner than that of the first.</summary>
    [Fact]
    public void The_displays_of_the_next_tank_know_all_its_parts()
    {
        _tank.basePawn!.OnDeadActionCalled(EDeadActionType.Drown);
        _tank.ManualDestroy();
        Game.RunUntil(() => !Game.IsOpen<TankUICtrl>(), atMostSeconds: 5);
        _field.SpawnPlayer(isShownFirst: true);
        Game.RunUntil(Game.IsOpen<TankUICtrl>, atMostSeconds: 5);
        // The three kits are full from the start, so the new display must not begin with empty
        // pips.
        Assert.Equal([1, 1, 1], Pips());
        Game.RunUntil(() => View.directionIndicatorCameraAim.IsVisible, atMostSeconds: 10);
    }

    [Fact]
    public void A_kit_mends_the_part_whose_number_is_pressed_and_the_displays_know_it_when_they_open_again()
    {
        InternalModule track = _tank.referenceManager!.InternalModules.First(static module => module.moduleType == EInternalModuleType.WheelOrTrack);
        // The protection after the spawn would swallow the damage done below.
        Game.RunUntil(() => _tank.VehicleBuffContainer!.GetBuff<GodModeBuff>() is null, atMostSeconds: 11);

        // A press without damage does not open the repair list, even if something breaks afterwards.
        Game.Press(Key.F1);
        track.Component!.DoDamage(null, track.Component.MaxHitPoint);
        Game.Run(0.1f);
        Game.Press(Key.Digit1);
        // The list was not opened, so key 1 must not have used up a kit.
        Assert.Equal(3, _tank.ModuleManager!.RepairKitCount.Get());
        Game.Press(Key.F1);
        Game.Run(0.1f);
        Button number = ((Panel)Game.Screen<VehicleBaseUICtrl>().GetView()!.repairModuleTemplate.Parent!).Children.OfType<Button>().Single();
        Assert.Equal("1", number.Part<TextBlock>("Text").Text);
        Vector2 seen = _tank.vehicleComponents.mainCamera!.WorldToScreen(track.GetCenterPosition()).AsVector2();
        // The number has to lie over the broken track, within 3 pixels of its projected centre.
        Assert.True(Vector2.Distance(Game.MiddleOf(number), seen) < 3, $"the number is at {Game.MiddleOf(number)}, the track at {seen}");
        Game.Press(Key.Digit1);
        // The kit is spent when the repair begins, not when it ends.
        Assert.Equal(2, _tank.ModuleManager!.RepairKitCount.Get());
        Game.RunUntil(() => track.Component.CurrentHitPoint == track.Component.MaxHitPoint, atMostSeconds: 25);
        double[] pips = Pips();
        // Two kits are left and the third is on its way back, so the last pip is partly filled.
        Assert.Equal([1, 1], pips[..2]);
        Assert.InRange(pips[2], 0.1, 0.9);

        UIManager.Instance.RemoveUI(UIEnum.TANK_UI);
        UIManager.Instance.ShowUI(UIEnum.TANK_UI);
        Game.RunUntil(Game.IsOpen<TankUICtrl>, atMostSeconds: 5);
        Game.Run(0.3f);
        // The reopened display must take up the running progress and not start from empty or full.
        // The tolerance covers the time that passes in between.
        Assert.Equal(pips[2], Pips()[2], 0.1);
    }

    [Fact]
    public void An_open_list_of_what_can_be_repaired_keeps_its_numbers()
    {
        Game.RunUntil(() => _tank.VehicleBuffContainer!.GetBuff<GodModeBuff>() is null, atMostSeconds: 11);
        InternalModule[] tracks = [.. _tank.referenceManager!.InternalModules.Where(static module => module.moduleType == EInternalModuleType.WheelOrTrack)];
        InternalModule breech = _tank.referenceManager.InternalModules.First(static module => module.moduleType == EInternalModuleType.Breech);
        Break(tracks[0], breech);
        Game.Press(Key.F1);
        Game.Run(0.1f);
        Assert.Equal(["1", "2"], Numbers());

        // The first module is repaired, and another breaks that the vehicle lists before the second.
        Array.Find([tracks[0], breech], module => module == _tank.ModuleManager!.GetRepairable().First())!.Repair(EModuleRepairType.Point);
        // The entry of the repaired module disappears, but the other keeps its number, so a player
        // about to press 2 still hits the part he meant.
        Assert.Equal(["2"], Numbers());
        Break(tracks[1]);
        // The new damage gets the next free number, although the vehicle lists this module
        // earlier.
        Assert.Equal(["2", "3"], Numbers());

        static void Break(params InternalModule[] modules) => Array.ForEach(modules, static module => module.Component!.DoDamage(null, module.Component.MaxHitPoint));
        string[] Numbers() => [.. ((Panel)Game.Screen<VehicleBaseUICtrl>().GetView()!.repairModuleTemplate.Parent!).Children.OfType<Button>()
            .Where(static button => button.IsVisible).Select(static button => button.Part<TextBlock>("Text").Text!)];
    }

    /// <summary>The menu of a running battle leads to the settings.</summary>
    [Fact]
    public void What_the_player_changes_in_the_settings_holds_when_they_close_and_he_still_looks_through_the_sight()
    {
        MiscSetting settings = CommonDataManager.Instance.GetMiscSetting();
        // The setting is turned to the opposite of what is shown now, so a change of visibility
        // proves that it was taken over, whatever the default is.
        bool hadRows = View.reloadGroup.IsVisible;
        Game.Press(Key.E);
        UDocUIManager.Instance.ShowGameComponentUI(UDocUIEnum.GAME_SETTING_PANEL);
        Game.RunUntil(static () => UDocUIManager.Instance.IsUIShown(UDocUIEnum.GAME_SETTING_PANEL), atMostSeconds: 5);
        settings.reloadInfoDisplay = (!hadRows).ToOption();
        VehicleCameraPlugin camera = _tank.vehicleComponents.playerCamera!;
        Assert.IsType<DirectionIndicatorGroundCameraController>(camera.GetCurrentCameraModule());
        EZoomPointOption sight = camera.ZoomPointType;
        // Both modes get the same control, so the result does not depend on which of them is in
        // force.
        settings.realisticModeCameraControlType = settings.dispersionModeCameraControlType = ECameraControlOption.Classic;
        // Picks whichever point is not in use, so the check at the end cannot pass without a
        // change.
        settings.zoomPointType_v2 = sight == EZoomPointOption.BarrelPoint ? EZoomPointOption.PeriscopePoint : EZoomPointOption.BarrelPoint;
        Game.Click(Game.View<SettingPanel_ViewBinding>().CloseButton);
        Game.RunUntil(() => Game.IsOpen<TankUICtrl>() && View.reloadGroup.IsVisible != hadRows, atMostSeconds: 5);
        Assert.True(camera.IsInSight);
        // The reopened displays have not seen the key that led into the sight and must ask the
        // camera.
        Assert.True(Game.IsSeen(View.zoomReloading), "The displays have forgotten the sight.");
        Assert.IsType<OrbitGroundCameraController>(camera.GetCurrentCameraModule());
        Assert.Equal(settings.zoomPointType_v2, camera.ZoomPointType);
    }

    [Fact]
    public void The_extinguisher_calls_for_attention_while_the_tank_burns()
    {
        Game.RunUntil(() => !GodModeUtil.IsGodMode(_tank), atMostSeconds: 11);
        InternalModuleComponent fuel = _tank.referenceManager!.InternalModules.First(static module => module._isOilTank).Component!;
        (string?, bool) Shown() => (View.fireExtinguisherLeftCount.Text, View.fireExtinguisher.Classes.Contains("urgent"));
        Game.Press(Key.P);
        // Nothing burns yet, so the key must not use up an extinguisher.
        Assert.Equal(("2", false), Shown());

        // Damage equal to all its hit points destroys the tank's fuel store and sets the vehicle
        // on fire.
        fuel.DoDamage(null, fuel.MaxHitPoint);
        Game.Run(0.1f);
        Assert.Equal(("2", true), Shown());
        Game.Press(Key.P);
        Assert.Equal(("1", false), Shown());
    }

    [Fact]
    public void A_vehicle_is_abandoned_by_holding_the_key_and_not_by_tapping_it()
    {
        Game.RunUntil(() => !GodModeUtil.IsGodMode(_tank), atMostSeconds: 11);
        // Each hold stays below the needed time, but the two together last 5 seconds. A timer that
        // did not start anew at each release would abandon the vehicle here.
        for (int tries = 0; tries < 2; tries++)
        {
            Game.Hold(Key.J);
            Game.Run(2.5f);
            Game.LetGo(Key.J);
        }

        Assert.True(_tank.IsAlive);
        Game.Hold(Key.J);
        // A single hold of 3.2 seconds is enough, whereas 2.5 was not.
        Game.Run(3.2f);
        Assert.True(_tank.IsDestroyed);
    }

    /// <summary>
    /// The mark of the chosen shell sits on the panel inside the button and not on the button
    /// itself.
    /// </summary>
    private static bool IsChosen(Control card) => ((Panel)((Button)card).Content!).Classes.Contains("g-selected");

    /// <summary>
    /// Gives the fill of the three kit marks in order, where 1 is a full one.
    /// </summary>
    private double[] Pips() => [.. Enumerable.Range(1, 3).Select(i => View.repairKit.Part<FilledImage>($"Point_{i}").Amount)];
}
