/*
 * Drives a headless game through free-for-all battles on foot, and sees each step through what the
 * screen shows. Deploy sets up the mode, the bots and the soldier, and has to come first, because
 * the helpers that read Hud need the battle screen open. Walking, shooting and changing weapons
 * are built from Push, Touch and Send, which queue device events and let simulated time pass.
 * Shoot and GetShot place the two opponents so that a fight doesn't depend on how bots move. Both
 * tests then leave the mode, read the reward and return to the garage, where no error may have
 * been logged.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.FPS;
using Vantrel.Core.GameMode;
using Vantrel.Engine;
using Vantrel.Tests.GameMode;
using Vantrel.Tests.Garage;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.Infantry;

/// <summary>From the garage through a battle on foot to its reward, with real events of each device.</summary>
public sealed class SoldierPlaythroughTests : IDisposable
{
    /// <summary>
    /// Simulated seconds that pass after each queued event, and the length of one aiming step in
    /// Shoot.
    /// </summary>
    private const float Frame = 0.02f;

    /// <summary>
    /// xUnit makes a new instance of this class for each test case, so each device starts from its
    /// own garage visit and Dispose ends it.
    /// </summary>
    private readonly HeadlessGame _game = GarageVisit.Begin();

    /// <summary>
    /// Looked up anew on each access, so it is read only while the battle screen is open.
    /// </summary>
    private ArmUISystem_UIViewResource Hud => _game.Screen<ArmyUICtrl>().GetView()!;
    private ArmyPanel_ViewBinding Panel => _game.View<ArmyPanel_ViewBinding>();

    public void Dispose() => _game.Dispose();

    [Theory]
    [InlineData(DeviceKind.Keyboard)]
    [InlineData(DeviceKind.Gamepad)]
    [InlineData(DeviceKind.Touchscreen)]
    public void A_soldier_walks_looks_kills_dies_and_is_rewarded(DeviceKind device)
    {
        // Deploy clicks through the garage first; the device is changed only once the soldier can
        // be controlled.
        ArmyInitSystem soldier = Deploy();
        if (device == DeviceKind.Touchscreen)
            CommonDataManager.Instance.GetControlSetting().InputDeviceType = InputDeviceType.ForceTouchScreen;
        if (device == DeviceKind.Gamepad)
            Send(new InputEvent(InputEventKind.DeviceAdded) { Code = (int)DeviceKind.Gamepad });
        // The fire button on the screen has to appear for touch and stay away for the other two
        // devices.
        _game.Run(1);
        Assert.Equal(device == DeviceKind.Touchscreen, _game.IsSeen(Hud.fire));

        (Vector3 start, float yaw) = (soldier.GetPosition(), soldier.View.Yaw);
        WalkAndTurnRight(device);
        // The bounds are wide because a key, a stick and a finger don't move him equally far. The
        // lower ones prove that the input arrived at all.
        Assert.InRange(Vector3.Distance(start, soldier.GetPosition()), 1, 8);
        Assert.InRange(Turn.Delta(yaw, soldier.View.Yaw), 2, 120);

        BaseInitSystem enemy = BattleSteps.Players.First(static player => !player.IsLocalPlayer()).Vehicle!;
        // The enemy is put where the soldier stood before he walked, a spot known to be free and,
        // by the check above, 1 to 8 metres away.
        Shoot(soldier, enemy, start, device);
        Assert.True(enemy.IsDestroyed && _game.IsSeen(Hud.crosshairKill));
        Assert.Equal(("1", $"{soldier.Weapon.GetClipCurBulletCount()}"), (Hud.destroy.Text, Panel.AmmoCurrent.Text));
        Assert.NotEqual("0", Hud.damage.Text);

        ChangeWeapon(device);
        // The second weapon hasn't been fired, so its clip must show as full. With the mouse this
        // also proves that two quick notches end on the second weapon and not beyond it or back on
        // the first.
        Assert.Equal((soldier.weaponInfos[1].GetDisplayName(), $"{soldier.Weapon.GetClipMaxBulletCount()}"), (Panel.WeaponName.Text, Panel.AmmoCurrent.Text));

        // Puts the input setting back before the panels that follow are used, as it was forced for
        // touch above.
        CommonDataManager.Instance.GetControlSetting().InputDeviceType = default;
        // The touchscreen case takes its death under health-based damage, while the other two keep
        // the mode that is already set.
        if (device == DeviceKind.Touchscreen)
            GameDataManager.DamageMode = EDamageMode.HealthBased;
        GetShot(soldier);
        _game.RunUntil(() => BattleSteps.IsShown(UDocUIEnum.DEATH_REPLAY_PANEL), atMostSeconds: 3);
        Assert.Equal("Killed in action", _game.View<DeathReplayPanel_ViewBinding>().VerdictLabel.Text);
        // Death has to close the battle screen itself as well as its panel.
        Assert.False(_game.IsOpen<ArmyUICtrl>() || BattleSteps.IsShown(UDocUIEnum.ARMY_PANEL));
        _game.RunUntil(() => BattleSteps.IsShown(UDocUIEnum.VEHICLE_PICK_PANEL), atMostSeconds: 30);
        // His own death must not cost him the kill that he has already made.
        Assert.Equal(1, BattleSteps.Player.GetTotalDestroyed());

        GameModeManager.Instance.ExitGameMode();
        BattleRewardPanel_UIViewResource reward = _game.WaitForReward();
        _game.Run(1);
        Assert.Equal(("1", TestField.Info("brandt").GetDisplayName()), (reward.destroyVehicle.Text, reward.vehicleName.Text));
        _game.GoOnToGarage();
        // Checked last so that errors from the reward and the way back to the garage count too.
        Assert.Empty(_game.Errors);
    }

    [Fact]
    public void With_the_preset_that_he_picks_he_wins_and_the_result_counts_his_kills()
    {
        // The new preset starts from the first one and differs in its primary weapon. It is
        // expected as the second chip of the bar, hence chip 1 below; the check for the stg44
        // fails if another chip was clicked.
        ArmyWeaponPreset preset = ArmyWeaponLoadoutManager.CreatePreset("Assault", ArmyWeaponLoadoutManager.GetPresets()[0]);
        ArmyWeaponLoadoutManager.SetPresetWeapon(preset.guid, ArmyWeaponLoadoutManager.PrimarySlot, VehicleInfoManager.Instance.ResolveWeaponGuids(["stg44"])[0]);
        // Deploy brings three bots, so killing each of them once reaches this target exactly.
        BattleSteps.Choose("ffa", ("KillTarget", 3));
        ArmyInitSystem soldier = Deploy(chip: 1);
        Assert.Equal("stg44", soldier.Weapon.weaponData.itemGUID);

        (bool IsVictory, int Kills)? result = null;
        // Has to listen before the last kill, since that kill ends the match. If the event never
        // comes, result stays null and the comparison fails.
        VtrEventManager.AddListener<ModeShowVictoryOrDefeatEvent>(Note);
        foreach (AbstractBattlePlayer enemy in BattleSteps.Players.FindAll(static player => !player.IsLocalPlayer()))
        {
            // Taken anew in each round: he walks on from here, and the next enemy is put on the
            // spot he has just left.
            Vector3 start = soldier.GetPosition();
            WalkAndTurnRight(DeviceKind.Keyboard);
            Shoot(soldier, enemy.Vehicle!, start, DeviceKind.Keyboard);
        }

        VtrEventManager.RemoveListener<ModeShowVictoryOrDefeatEvent>(Note);
        Assert.Equal((true, 3), result);

        GameModeManager.Instance.ExitGameMode();
        BattleRewardPanel_UIViewResource reward = _game.WaitForReward();
        _game.Run(1);
        List<ArmyInitSystem> shown = Scene.Collect<ArmyInitSystem>();
        Assert.Equal("3", reward.destroyVehicle.Text);
        // The reward scene may hold just one soldier, and he carries both weapons of the chosen
        // preset, in slot order.
        Assert.Equal(["stg44", preset.secondaryGuid], Assert.Single(shown).weaponInfos.Select(static weapon => weapon.GetLoadGUID()));
        _game.GoOnToGarage();
        Assert.Empty(_game.Errors);

        void Note(ModeShowVictoryOrDefeatEvent end) => result = (end.IsVictory, end.Kills);
    }

    /// <summary>
    /// Starts the battle from the garage with the given chip of the preset bar, counted from 0. It
    /// returns a soldier who can be controlled, while the other units are locked.
    /// </summary>
    private ArmyInitSystem Deploy(int chip = 0)
    {
        CommonDataManager.Instance.GetMiscSetting().isIntroCameraEnabled = false.ToOption();
        PlayerGameData.SelectedVehicleInfo = TestField.Info("brandt");
        BattleSteps.Choose("ffa", ("BotCount", 3), ("BotStrategyType", (int)VehicleStrategyType.Queue));
        // The queue strategy takes its bots from this stored entry, so it is written before the
        // form opens. The type check further down fails if a bot comes as anything but a soldier.
        StorageAPI.SetStringValue("ffa_queue", "BotQueueGuid", Troops.Queue);
        _game.OpenForm(new FreeForAllGameMode());
        _game.Confirm();
        _game.Run(0.1f);
        _game.Click(_game.View<VehiclePickPanel_ViewBinding>().VPWeaponPresetBar.Children[chip]);
        _game.Deploy();
        _game.RunUntil(static () => BattleSteps.Players.TrueForAll(static player => player.IsAlive), atMostSeconds: 20);
        Assert.All(BattleSteps.Players, static player => Assert.IsType<ArmyInitSystem>(player.Vehicle));
        var soldier = (ArmyInitSystem)BattleSteps.Player.Vehicle!;
        // Being alive isn't enough: input sent before he can be controlled, or a look at Hud
        // before the screen is open, would spoil the test.
        _game.RunUntil(() => _game.IsOpen<ArmyUICtrl>() && soldier.Parts.playerData.CanControl, atMostSeconds: 20);
        // The order matters, because locking covers his own soldier too and he has to be released
        // afterwards.
        BattleSteps.LockAllVehicles();
        ModeAPI.ToggleVehicleLockState(isLock: false, soldier);
        return soldier;
    }

    /// <summary>
    /// Gives up after 20 bursts without failing, so the caller has to check that the enemy is
    /// destroyed.
    /// </summary>
    private void Shoot(ArmyInitSystem soldier, BaseInitSystem enemy, Vector3 place, DeviceKind device)
    {
        ((ArmyInitSystem)enemy).PutAt(place);
        for (int burst = 0; burst < 20 && !enemy.IsDestroyed; burst++)
        {
            // 25 steps of 0.02 s keep the aim on the enemy for half a second before each burst,
            // and each step asks for his position again.
            for (int frame = 0; frame < 25; frame++)
            {
                soldier.LookAt(enemy.GetPlayerPosition());
                _game.Run(Frame);
            }

            PullTrigger(device);
            _game.Run(0.1f);
        }
    }

    /// <summary>
    /// Picks the last living enemy, puts him four metres in front of the soldier and one metre up,
    /// and unlocks him alone, so that just one bot can do the shooting.
    /// </summary>
    private void GetShot(ArmyInitSystem soldier)
    {
        var killer = (ArmyInitSystem)BattleSteps.Players.Last(static player => player.IsAlive && !player.IsLocalPlayer()).Vehicle!;
        killer.PutAt(soldier.GetPosition() + soldier.Parts.Transform.Forward * 4 + Vector3.UnitY);
        ModeAPI.ToggleVehicleLockState(isLock: false, killer);
        _game.RunUntil(() => soldier.IsDestroyed, atMostSeconds: 60);
    }

    private void WalkAndTurnRight(DeviceKind device)
    {
        switch (device)
        {
            case DeviceKind.Gamepad:
                Push(GamepadAxis.LeftY, 1, seconds: 1);
                Push(GamepadAxis.RightX, 1, seconds: 0.3f);
                break;
            case DeviceKind.Touchscreen:
                // The way is multiplied by the interface scale, so the stick is pushed equally far
                // at each screen size. Negative Y is up the screen, which means forward.
                Touch(_game.MiddleOf(Hud.moveJoystick), new Vector2(0, -70) * _game.Ui().Scale, seconds: 1);
                Touch(_game.MiddleOf(Hud.android), new Vector2(40, 0), seconds: Frame);
                break;
            default:
                _game.Hold(Key.W);
                _game.Run(1);
                _game.LetGo(Key.W);
                Send(new InputEvent(InputEventKind.MouseMove) { Delta = new Vector2(200, 0) });
                break;
        }
    }

    /// <summary>
    /// Send itself runs a frame, so a press by mouse or gamepad lasts 0.02 + 0.1 = 0.12 s, and a
    /// touch 0.14 s because of its extra move event.
    /// </summary>
    private void PullTrigger(DeviceKind device)
    {
        switch (device)
        {
            case DeviceKind.Gamepad:
                Push(GamepadAxis.RightTrigger, 1, seconds: 0.1f);
                break;
            case DeviceKind.Touchscreen:
                Touch(_game.MiddleOf(Hud.fire), Vector2.Zero, seconds: 0.1f);
                break;
            default:
                Send(new InputEvent(InputEventKind.MouseDown));
                _game.Run(0.1f);
                Send(new InputEvent(InputEventKind.MouseUp));
                break;
        }
    }

    private void ChangeWeapon(DeviceKind device)
    {
        if (device == DeviceKind.Touchscreen)
            Touch(_game.MiddleOf(Hud.switchWeapon), Vector2.Zero, Frame);
        else if (device == DeviceKind.Gamepad)
            Send(new InputEvent(InputEventKind.GamepadDown) { Code = (int)GamepadButton.North });
        else
            TurnWheel();

        // A player turns the wheel by several notches at once.
        void TurnWheel()
        {
            for (int notch = 0; notch < 2; notch++)
            {
                Send(new InputEvent(InputEventKind.MouseWheel) { Delta = Vector2.UnitY });
                _game.Run(0.1f);
            }
        }
    }

    /// <summary>
    /// The second event carries no value, which brings the axis back to 0; without it the stick
    /// would stay pushed.
    /// </summary>
    private void Push(GamepadAxis axis, float value, float seconds)
    {
        Send(new InputEvent(InputEventKind.GamepadAxis) { Code = (int)axis, Value = value });
        _game.Run(seconds);
        Send(new InputEvent(InputEventKind.GamepadAxis) { Code = (int)axis });
    }

    /// <summary>
    /// Down, move and up share one device number, so they count as the same finger. A way of zero
    /// makes a plain tap.
    /// </summary>
    private void Touch(Vector2 at, Vector2 way, float seconds)
    {
        Send(new InputEvent(InputEventKind.TouchDown) { Device = 1, Position = at });
        Send(new InputEvent(InputEventKind.TouchMove) { Device = 1, Position = at + way });
        _game.Run(seconds);
        Send(new InputEvent(InputEventKind.TouchUp) { Device = 1, Position = at + way });
    }

    /// <summary>
    /// Running a frame after each event keeps a press and its release from falling into the same
    /// frame.
    /// </summary>
    private void Send(InputEvent e)
    {
        _game.Host.Service<InputDevices>().Queue(e);
        _game.Run(Frame);
    }
}
