using System.Numerics;
using Avalonia.Controls;
using Avalonia.LogicalTree;
using Vantrel.Core;
using Vantrel.Core.GameMode;
using Vantrel.Engine;
using Vantrel.Tests.GameMode;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.UI.Hud;

/// <summary>Battles that are played only by touch.</summary>
public sealed class TouchTests : IDisposable
{
    private const int Driver = 1, Looker = 2, Gunner = 3;

    /// <summary>A position where no element covers the scene.</summary>
    private static readonly Vector2 Free = new(760, 480);

    private readonly HudField _field = new();
    private readonly Dictionary<int, Vector2> _fingers = [];
    private VehicleInitSystem _tank = null!;

    private HeadlessGame Game => _field.Game;
    private TankUIPanel_UIViewResource Hud => Game.Screen<TankUICtrl>().GetView()!;
    private TankFire Gun => _tank.vehicleComponents.mainTankFire!;
    private VehicleCameraPlugin View => _tank.vehicleComponents.playerCamera!;
    private float Speed => _tank.GetRigidbody()!.Velocity.Length();
    private float Elevation => _tank.vehicleComponents.turretControllerList[0].fireAngle;

    public void Dispose()
    {
        string[] errors = [.. Game.Errors];
        _field.Dispose();
        Assert.True(errors.Length == 0, errors.FirstOrDefault());
    }

    [Theory]
    [InlineData(MobileControllerType.JoyStick)]
    [InlineData(MobileControllerType.Key)]
    [InlineData(MobileControllerType.SteerWheel)]
    public void Three_fingers_drive_look_and_fire_at_once_and_may_be_lifted_in_any_order(MobileControllerType layout)
    {
        Begin(layout);
        foreach (int[] order in (int[][])[[1, 2, 3], [1, 3, 2], [2, 1, 3], [2, 3, 1], [3, 1, 2], [3, 2, 1]])
        {
            Game.RunUntil(Gun.IsReloaded, atMostSeconds: 15);
            Vector3 ahead = View.CameraTransform.Forward;
            Down(Driver, layout switch
            {
                MobileControllerType.JoyStick => Game.MiddleOf(Hud.moveJoystick),
                MobileControllerType.Key => Game.MiddleOf(Hud.keyForward),
                _ => Game.MiddleOf(Hud.powerBrake) + new Vector2(0, 40)
            });
            if (layout == MobileControllerType.JoyStick)
                Slide(Driver, new Vector2(0, 90));
            Down(Looker, Free);
            Slide(Looker, new Vector2(order[0] == 2 ? -60 : 30, 0));
            Down(Gunner, Game.MiddleOf(Hud.fire01));
            Game.Run(1.5f);
            Assert.True(Speed > 1 && !Gun.IsReloaded(), $"At {Speed} m/s, loaded: {Gun.IsReloaded()}");
            Assert.InRange(Turn.Between(ahead, View.CameraTransform.Forward), 1, 90);

            Array.ForEach(order, Up);
            Game.RunUntil(() => Speed < 0.2f, atMostSeconds: 15);
        }

        // No input is held any more, and the button still works.
        Game.RunUntil(Gun.IsReloaded, atMostSeconds: 15);
        Game.Run(1);
        Assert.True(Gun.IsReloaded() && Speed < 0.2f);
        Tap(Hud.fire01);
        Assert.False(Gun.IsReloaded());
    }

    [Fact]
    public void The_cruise_step_has_room_between_its_buttons_in_every_language()
    {
        Begin(MobileControllerType.Key);
        Assert.Equal("Gear 0/3", Hud.gearState.Text);
        Tap(Hud.downRPM);
        Assert.Equal("Gear -1/3", Hud.gearState.Text);

        double room = ((Grid)Hud.gearState.Parent!).ColumnDefinitions[^1].ActualWidth;
        foreach (ELangOption language in Enum.GetValues<ELangOption>())
        {
            LocalizationManager.ChangeLanguage(language);
            Hud.gearState.Text = LocalizationManager.Format("CruiseGear", -3);
            Hud.gearState.Measure(Avalonia.Size.Infinity);
            Assert.True(Hud.gearState.DesiredSize.Width <= room, $"{Hud.gearState.Text}: {Hud.gearState.DesiredSize.Width} of {room}");
        }
    }

    [Fact]
    public void A_window_that_loses_the_focus_lets_go_of_the_stick()
    {
        Begin(MobileControllerType.JoyStick);
        Down(Driver, Game.MiddleOf(Hud.moveJoystick));
        Slide(Driver, new Vector2(0, 90));
        Game.RunUntil(() => Speed > 2, atMostSeconds: 4);
        Game.Host.Service<InputDevices>().Queue(new InputEvent(InputEventKind.FocusLost));
        Game.RunUntil(() => Speed < 0.2f, atMostSeconds: 15);
    }

    [Fact]
    public void The_sight_its_range_and_the_action_menu_obey_fingers()
    {
        Begin(MobileControllerType.JoyStick);
        Tap(Hud.openFireCross);
        Assert.True(View.IsInSight);

        Down(Gunner, Game.MiddleOf(Hud.gunElevate));
        Game.Run(0.5f);
        Up(Gunner);
        float raised = Elevation;
        Game.Run(0.5f);
        Assert.True(raised != 0 && raised == Elevation, $"{raised}, then {Elevation}");
        Tap(Hud.gunReset);
        Assert.Equal(0, Elevation);
        Tap(Hud.openFireCross);

        var picked = new List<int>();
        Hud.action.MenuPickEvent += picked.Add;
        Down(Gunner, Game.MiddleOf(Hud.actionJoystick));
        Slide(Gunner, new Vector2(-50, 10));
        Assert.True(Game.IsSeen(Hud.action));
        Up(Gunner);
        Game.Run(0.3f);
        Assert.NotEqual(0, Assert.Single(picked));
        Assert.False(Game.IsSeen(Hud.action));
    }

    [Fact]
    public void A_tap_within_one_frame_fires_a_gun_that_has_its_own_button()
    {
        Begin(MobileControllerType.JoyStick, "bastion");
        TankFire rockets = _tank.vehicleComponents.tankfireList.First(static gun => gun.tankFireParam!.isEnableSeparateFireButton);
        Game.RunUntil(rockets.IsReloaded, atMostSeconds: 60);
        int before = rockets.bulletCountList.Sum();

        Vector2 button = Game.MiddleOf(Hud.fireBtnGroup.GetLogicalDescendants().OfType<PressUIController>().First(Game.IsSeen));
        Game.Host.Service<InputDevices>().Queue(new InputEvent(InputEventKind.TouchDown) { Device = Gunner, Position = button });
        Send(InputEventKind.TouchUp, Gunner, button);
        Assert.Equal(before - 1, rockets.bulletCountList.Sum());
    }

    [Fact]
    public void The_distance_slider_has_near_at_its_top_from_the_start()
    {
        Begin(MobileControllerType.JoyStick);
        Assert.Equal(1 - View.commonInput.distance / View.maxDistance, Hud.camDistanceSlider.Value, tolerance: 0.01);

        float before = View.commonInput.distance;
        Down(Gunner, Game.MiddleOf(Hud.camDistanceSlider));
        Slide(Gunner, new Vector2(0, 30));
        Up(Gunner);
        Assert.InRange(View.commonInput.distance, 0, before / 2);
    }

    [Fact]
    public void Fingers_turn_and_fly_the_free_camera_of_who_has_no_sortie_left()
    {
        GoToGarageWithFingers();
        BattleSteps.Choose("nvn", ("FriendTankNum", 3), ("EnemyTankNum", 1), ("Sorties", 1));
        Game.Fight(new NvsNGameMode());
        BattleSteps.Player.Kill();
        Game.RunUntil(() => BattleSteps.IsShown(UDocUIEnum.FREE_CAMERA_PANEL), atMostSeconds: 20);
        Game.Run(1);
        FreeCamera camera = ((FreeCameraInitSystem)BaseInitSystem.MainPlayer!).CameraController!;

        float yaw = camera.YawDeg;
        Down(Looker, Free);
        Slide(Looker, new Vector2(120, 0));
        Up(Looker);
        Assert.InRange(camera.YawDeg - yaw, 3, 120);

        Vector3 pivot = camera.target!.Position;
        Down(Driver, Game.MiddleOf(Game.View<FreeCameraPanel_ViewBinding>().root.Part<Control>("mobile-joystick-bg")));
        Slide(Driver, new Vector2(0, 90));
        Game.Run(1);
        Up(Driver);
        Assert.InRange(Vector3.Distance(pivot, camera.target.Position), 3, 20);
    }

    [Theory, InlineData(MobileControllerType.JoyStick), InlineData(MobileControllerType.Key), InlineData(MobileControllerType.SteerWheel)]
    public void Taps_lead_from_the_deploy_bar_into_the_battle_and_from_its_end_to_the_reward(MobileControllerType layout)
    {
        CommonDataManager.Instance.GetControlSetting().ControlType = layout;
        GoToGarageWithFingers();
        BattleSteps.Choose("capturezone", ("FriendTankNum", 1), ("EnemyTankNum", 1));
        Game.OpenForm(new CaptureZoneGameMode());
        Game.Confirm();
        Game.Run(0.5f);
        Tap(Game.View<CaptureZonePanel_ViewBinding>().DeployButton);
        Game.RunUntil(() => Game.IsOpen<TankUICtrl>() && Game.IsSeen(Hud.fire01), atMostSeconds: 20);

        foreach (CaptureZoneInfo zone in CaptureZoneAPI.GetCaptureZoneInfos())
            zone.SetZoneStatus(1, GameDataManager.PlayerTeam, ECaptureStage.Own);
        Game.RunUntil(() => GameModeManager.Instance.IsBattleResulted, atMostSeconds: 2);
        Game.Run(0.2f);
        Tap(Game.View<GameModePanel_ViewBinding>().NextButton);
        Game.WaitForReward();
    }

    private void GoToGarageWithFingers()
    {
        CommonDataManager.Instance.GetControlSetting().InputDeviceType = InputDeviceType.ForceTouchScreen;
        GameModeManager.Instance.ExitGameMode();
        Game.GoOnToGarage();
    }

    private void Begin(MobileControllerType layout, string vehicle = "t34_85")
    {
        ControlSetting settings = CommonDataManager.Instance.GetControlSetting();
        (settings.InputDeviceType, settings.ControlType) = (InputDeviceType.ForceTouchScreen, layout);
        _tank = _field.SpawnPlayer(vehicle);
        _field.OpenDisplays();
        Game.Run(0.5f);
        Assert.NotEqual(CursorMode.Locked, Game.Display.Cursor);
    }

    private void Tap(Control button)
    {
        Down(Gunner, Game.MiddleOf(button));
        Up(Gunner);
        Game.Run(0.5f);
    }

    private void Down(int finger, Vector2 at) => Send(InputEventKind.TouchDown, finger, at);
    private void Up(int finger) => Send(InputEventKind.TouchUp, finger, _fingers[finger]);

    private void Slide(int finger, Vector2 way)
    {
        for (int i = 0; i < 6; i++)
            Send(InputEventKind.TouchMove, finger, _fingers[finger] + way / 6);
    }

    private void Send(InputEventKind kind, int finger, Vector2 at)
    {
        Vector2 delta = kind == InputEventKind.TouchMove ? at - _fingers[finger] : default;
        Game.Host.Service<InputDevices>().Queue(new InputEvent(kind) { Device = finger, Position = _fingers[finger] = at, Delta = delta });
        Game.Run(0.04f);
    }
}
