using System.Numerics;
using Avalonia.Controls;
using Vantrel.Core;
using Vantrel.Core.GameMode;
using Vantrel.Engine;
using Vantrel.Tests.GameMode;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.UI.Hud;

/// <summary>A tank in the hands of fingers alone.</summary>
public sealed class TouchTests : IDisposable
{
    private const int Driver = 1, Looker = 2, Gunner = 3;

    /// <summary>Where nothing lies over the scene.</summary>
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
        Assert.Empty(errors);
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

        // Nothing is held any more, and the button still works.
        Game.RunUntil(Gun.IsReloaded, atMostSeconds: 15);
        Game.Run(1);
        Assert.True(Gun.IsReloaded() && Speed < 0.2f);
        Tap(Hud.fire01);
        Assert.False(Gun.IsReloaded());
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
    public void A_finger_turns_the_free_camera()
    {
        CommonDataManager.Instance.GetControlSetting().InputDeviceType = InputDeviceType.ForceTouchScreen;
        FreeCameraInitSystem unit = CreateVehicleUtility.CreateFreeCamera(new Vector3(0, 50, 0), Quaternion.Identity, null);
        Game.RunUntil(() => unit.IsLoaded, atMostSeconds: 2);
        Game.Run(1);
        Down(Looker, Free);
        Slide(Looker, new Vector2(120, 0));
        Up(Looker);
        Game.Run(0.5f);
        Assert.InRange(Turn.Signed(Vector3.UnitZ, unit.CameraController!.CameraTransform.Forward, Vector3.UnitY), 3, 120);
    }

    [Fact]
    public void Taps_lead_from_the_deploy_bar_into_the_battle_and_from_its_end_to_the_reward()
    {
        CommonDataManager.Instance.GetControlSetting().InputDeviceType = InputDeviceType.ForceTouchScreen;
        GameModeManager.Instance.ExitGameMode();
        Game.GoOnToGarage();
        BattleRoad.Choose("capturezone", ("FriendTankNum", 1), ("EnemyTankNum", 1));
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

    private void Begin(MobileControllerType layout)
    {
        ControlSetting settings = CommonDataManager.Instance.GetControlSetting();
        (settings.InputDeviceType, settings.ControlType) = (InputDeviceType.ForceTouchScreen, layout);
        _tank = _field.SpawnPlayer();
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
