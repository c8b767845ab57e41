/*
 * Drives the pie menus of a tank's player with queued keys, mouse moves and stick tilts in a
 * headless game, then checks both the game state and the displays. The constructor opens the
 * displays, spawns the tank, adds a mouse lock and waits for the tank's HUD. PointAt holds a
 * menu's key and moves the pointer to an entry; Pick also lets the key go, and that release makes
 * the choice. Because the HUD can be rebuilt during a test, Displays and View search the world
 * again at every access, and WaitForDisplays must run after a rebuild.
 */
using System.Numerics;
using Avalonia.Controls;
using Avalonia.LogicalTree;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Tests.UI.Framework;
using Vantrel.Tests.Vehicle.Crew;
using Xunit;

namespace Vantrel.Tests.UI.Hud;

/// <summary>The pie menus of a tank's player.</summary>
public sealed class PieMenuTests : IDisposable
{
    private readonly HudField _field = new();
    private readonly VehicleInitSystem _tank;

    public PieMenuTests()
    {
        _field.OpenDisplays();
        _tank = _field.SpawnPlayer();
        // With this lock held, GetIsLock is true while no menu is open. An open menu suspends it,
        // so PointAt recognises an open menu by a false value and the tests recognise a closed one
        // by a true value.
        MouseLockManager.Instance.AddLock(this);
        WaitForDisplays();
    }

    private HeadlessGame Game => _field.Game;
    private InputDevices Devices => Game.Host.Service<InputDevices>();
    private VehicleComponents Parts => _tank.vehicleComponents;
    /// <summary>
    /// Gives null while there is no HUD, which is what WaitForDisplays polls for, and throws if two
    /// exist at once, as when an old one outlives its rebuild.
    /// </summary>
    private static TankUICtrl? Displays => GameWorldRunner.World!.Entities.Values.SelectMany(static entity => entity.Components).OfType<TankUICtrl>().SingleOrDefault();
    private static TankUIPanel_UIViewResource View => Displays!.GetView()!;

    public void Dispose() => _field.EndWithoutErrors(Game);

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void The_mouse_picks_what_it_points_at_even_if_a_gamepad_lies_about(bool hasGamepad)
    {
        // When a gamepad is connected, the HUD is rebuilt.
        if (hasGamepad)
            Devices.Queue(new InputEvent(InputEventKind.DeviceAdded) { Code = (int)DeviceKind.Gamepad, Device = 7 });
        // The device event is only queued. The game has to run before the rebuild can start, or
        // the wait would be satisfied by the old displays.
        Game.Run(0.1f);
        WaitForDisplays();
        Pick(Key.LeftCtrl, View.action, LocalizationManager.Get("ToggleBinocular"));
        Assert.True(Parts.playerCamera!.IsInBinocular);
        Assert.True(MouseLockManager.Instance.GetIsLock() && !Game.IsSeen(View.action));
    }

    [Fact]
    public void A_stick_that_points_in_a_menu_turns_no_gun()
    {
        CommonDataManager.Instance.GetControlSetting().InputDeviceType = InputDeviceType.ForceGamePad;
        Game.PlugInGamepad();
        Game.Run(0.1f);
        WaitForDisplays();
        Transform eye = Parts.playerCamera!.CameraTransform;
        Vector3 before = eye.Forward;
        Game.Hold(GamepadButton.LeftStickPress);
        Assert.True(View.mainFire.IsVisible);
        Game.Tilt(GamepadAxis.RightX, 1);
        Game.Run(0.5f);
        Assert.InRange(Turn.Between(before, eye.Forward), 0, 0.5f);

        // The right stick is still fully tilted. The input that turned the view by no more than
        // 0.5 with the menu open must now turn it by at least 10 in the same time, which rules out
        // a stick that is simply ignored.
        Game.LetGo(GamepadButton.LeftStickPress);
        Game.Run(0.5f);
        Assert.InRange(Turn.Between(before, eye.Forward), 10, 180);
    }

    [Fact]
    public void Nothing_is_picked_by_a_tap_or_when_the_battle_is_paused_or_the_tank_lost_meanwhile()
    {
        int picks = 0;
        View.action.MenuPickEvent += _ => picks++;
        PointAt(Key.LeftCtrl, View.action, LocalizationManager.Get("ToggleBinocular"));
        // The battle is paused with the menu open, the key is released during the pause, and the
        // second Escape resumes. The release must neither pick the entry nor leave the mouse
        // unlocked.
        Game.Press(Key.Escape);
        Game.LetGo(Key.LeftCtrl);
        Game.Press(Key.Escape);
        Game.Run(0.5f);
        Assert.True(MouseLockManager.Instance.GetIsLock());

        // The pointer is still in its old position.
        Game.Press(Key.LeftCtrl);
        PointAt(Key.LeftCtrl, View.action, LocalizationManager.Get("ToggleReloadState"));
        // Checked while the menu is open, so that the absence of the class after the tank's death
        // means something.
        Assert.Contains("g-picking", Game.Ui().Documents.Classes);
        _tank.basePawn!.OnDeadActionCalled(EDeadActionType.Normal);
        Game.LetGo(Key.LeftCtrl);
        Assert.DoesNotContain("g-picking", Game.Ui().Documents.Classes);
        // One count covers all three attempts: the release during the pause, the short tap over an
        // entry, and the release after the death.
        Assert.Equal((0, true), (picks, MouseLockManager.Instance.GetIsLock()));
    }

    [Fact]
    public void The_trigger_fires_the_gun_that_is_chosen_and_displays_that_open_later_know_which()
    {
        TankFire cannon = Parts.tankfireList[0], machineGun = Parts.tankfireList[1];
        // Both guns are loaded first, so a gun that stays silent does so because it was not
        // chosen.
        Game.RunUntil(() => cannon.IsReloaded() && machineGun.IsReloaded(), atMostSeconds: 20);
        var fired = new HashSet<TankFire>();
        // A set notes which guns fired and not how often, so several rounds from one click still
        // count as one gun.
        foreach (TankFire gun in Parts.tankfireList)
            gun.OnFired.AddListener((_, _) => fired.Add(gun));

        Pick(Key.T, View.mainFire, "[2]");
        Game.Click(Game.MiddleOf(View.pixelMatch));
        Assert.Equal([machineGun], fired);

        // The new display has seen no pick, so it can show "2" only by asking the tank. In
        // sequential mode a tap of the same key then steps from gun 2 to gun 1.
        CommonDataManager.Instance.GetMiscSetting().toggleGunType = EToggleGunTypeOption.Sequential;
        UIManager.Instance.RemoveUI(UIEnum.TANK_UI);
        UIManager.Instance.ShowUI(UIEnum.TANK_UI);
        WaitForDisplays();
        Assert.Equal("2", View.mainFireIndex.Text);
        Game.Press(Key.T);
        Assert.Equal(("1", cannon), (View.mainFireIndex.Text, Parts.mainTankFire));
    }

    [Fact]
    public void The_rows_of_the_guns_come_on_demand_and_follow_reload_and_shell()
    {
        Assert.False(Game.IsSeen(View.reloadGroup));
        Pick(Key.LeftCtrl, View.action, LocalizationManager.Get("ToggleReloadState"));
        Assert.True(Game.IsSeen(View.reloadGroup));

        TankFire cannon = Parts.mainTankFire!;
        Game.Press(Key.Digit2);
        Assert.Equal(cannon.currentBullet!.GetBulletName(), View.reloadGroup.Part<TextBlock>("Info").Text);
        Game.RunUntil(cannon.IsReloaded, atMostSeconds: 20);
        cannon.Fire();
        // Half of the reload time must fill half of the bar, give or take 0.1.
        Game.Run(cannon.GetReloadTime() / 2);
        Assert.Equal(0.5, View.reloadGroup.Part<Bar>("Fill").Value, 0.1);
    }

    [Fact]
    public void The_commander_sits_down_and_shuts_his_hatch_when_he_is_told_to()
    {
        _tank.Command(Game);
        Pick(Key.LeftCtrl, View.action, LocalizationManager.Get("ToggleCommanderPose"));
        Assert.Equal(ECrewPose.Sitting, _tank.Crew.crewPose.Get());

        Pick(Key.LeftCtrl, View.action, LocalizationManager.Get("ToggleHatch"));
        // The pose changes at once, but the lid and the camera take time and are waited for. An
        // angle below 1 counts as shut.
        Game.RunUntil(() => _tank.LidAngle < 1, atMostSeconds: 5);
        Pick(Key.LeftCtrl, View.action, LocalizationManager.Get("ToggleInterior"));
        Game.RunUntil(() => Parts.playerCamera!.fpCameraType.Get() == EFpCameraType.InteriorEye, atMostSeconds: 5);
    }

    [Fact]
    public void The_aiming_aid_goes_for_the_enemy_that_was_marked()
    {
        VehicleInitSystem marked = _field.Spawn("tiger_e", new Vector3(0, 0, 80), TeamManager.Team.blue);
        VehicleInitSystem other = _field.Spawn("tiger_e", new Vector3(40, 0, 80), TeamManager.Team.blue);
        Game.Run(1);
        Game.Press(Key.X);
        Assert.True(Game.IsSeen(View.fireTargetActive));

        // Turns the view to the other tank, so an aid that took whatever is in sight would choose
        // that one and fail.
        Parts.playerCamera!.SetCameraDirection(other.GetPosition());
        Game.Run(0.5f);
        Game.Press(Key.B);
        Assert.Equal(marked, _tank.Entity!.Get<FireAssistComponent>()!.lockBaseInitSystem);
        Game.Press(Key.X);
        Assert.False(Game.IsSeen(View.fireTargetActive));
    }

    private void WaitForDisplays()
    {
        Game.RunUntil(() => Displays is not null, atMostSeconds: 5);
        Game.Run(0.1f);
    }

    private void PointAt(Key key, PieMenu menu, string text)
    {
        Game.Hold(key);
        Game.Run(0.1f);
        Assert.False(MouseLockManager.Instance.GetIsLock());
        // The label may go on after the given text, so only its start is compared. Single fails if
        // two entries begin alike.
        TextBlock label = menu.GetLogicalDescendants().OfType<TextBlock>().Single(label => label.Text!.StartsWith(text));
        Devices.Queue(new InputEvent(InputEventKind.MouseMove) { Position = Game.MiddleOf(label) });
        // The mouse move waits in the queue until the game runs; a key released before that would
        // pick by the old pointer position.
        Game.Run(0.04f);
    }

    private void Pick(Key key, PieMenu menu, string text)
    {
        PointAt(key, menu, text);
        Game.LetGo(key);
    }
}
