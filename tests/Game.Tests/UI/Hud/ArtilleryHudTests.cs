using System.Numerics;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.UI.Hud;

public sealed class ArtilleryHudTests
{
    [Fact]
    public void A_gamepad_has_a_button_for_the_view_from_above_and_no_hint_for_a_key_that_it_lacks()
    {
        using var field = new HudField();
        HeadlessGame game = field.Game;
        CommonDataManager.Instance.GetControlSetting().InputDeviceType = InputDeviceType.ForceGamePad;
        game.PlugInGamepad();
        VehicleInitSystem howitzer = field.SpawnPlayer("m109");
        MouseLockManager.Instance.AddLock(this);
        game.RunUntil(game.IsOpen<TankUICtrl>, atMostSeconds: 5);
        TankUIPanel_UIViewResource view = game.Screen<TankUICtrl>().GetView()!;
        Assert.False(game.IsSeen(view.spgDesktopActionBar));

        game.Press(GamepadButton.Select);
        game.PointAndPress(view.spgOpenSight);
        game.Press(GamepadButton.Select);
        game.Run(1);
        Assert.Equal(EPlayerCameraMode.GroundGodView, howitzer.vehicleComponents.playerCamera!.ActiveMode);

        Transform eye = howitzer.vehicleComponents.playerCamera.CameraTransform;
        Vector3 before = eye.Position;
        game.Tilt(GamepadAxis.RightX, 1);
        game.Run(1);
        Assert.True(Vector3.Distance(before, eye.Position) > 5);
        Assert.Empty(game.Errors);
    }
}
