/*
 * Flies, turns, zooms and hides a free camera while a player's tank exists beside it. The
 * constructor creates the camera on top of a PlayerField and waits until it has loaded, since
 * Flyer has no controller to return before that. The tests then send input through the field and
 * read the camera's target, angles and distance. Dispose ends the game through EndWithoutErrors.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.Cameras;

/// <summary>A free camera that takes the view from the player's tank.</summary>
public sealed class FreeCameraTests : IDisposable
{
    private static readonly Vector3 Start = new(0, 50, 0);

    private readonly PlayerField _field = new();
    private readonly FreeCameraInitSystem _unit;

    public FreeCameraTests()
    {
        _unit = CreateVehicleUtility.CreateFreeCamera(Start, Turn.Euler(-10, 90, 0), static unit => unit.UIMode = FreeCameraUIMode.NoUI);
        _field.Game.RunUntil(() => _unit.IsLoaded, atMostSeconds: 1);
        _field.Game.Run(0.1f);
    }

    private FreeCamera Flyer => _unit.CameraController!;

    public void Dispose() => _field.EndWithoutErrors(_field.Game);

    /// <summary>
    /// In World mode the pitch has no influence, even at 90 degrees. In Local mode a way of 10
    /// splits into 10 * cos 10° = 9.85 east and 10 * sin 10° = 1.74 up, as a negative pitch looks
    /// upwards. Shift makes the way ten times as long.
    /// </summary>
    [Theory]
    [InlineData(FreeCameraType.World, false, 10, 0)]
    [InlineData(FreeCameraType.World, false, 10, 0, 90)]
    [InlineData(FreeCameraType.Local, false, 9.85f, 1.74f)]
    [InlineData(FreeCameraType.World, true, 100, 0)]
    public void It_flies_where_it_looks_while_the_battle_stands_still(FreeCameraType type, bool hurries, float east, float up, float pitch = -10)
    {
        Flyer.SetOrbit(90, pitch);
        CommonDataManager.Instance.GetControlSetting().freeCameraType = type;
        // The flight must go on although the game's time stands still.
        TimeScaleManager.Instance.PauseGame();
        if (hurries)
            _field.Game.Hold(Key.LeftShift);
        _field.Game.Hold(Key.W);
        _field.Game.Run(0.98f);
        // The tolerance grows with the way: 0.5 for 10 and 5 for 100.
        Assert.InRange(Vector3.Distance(Start + new Vector3(east, up, 0), Flyer.target!.Position), 0, east / 20);
        Assert.Equal(5, Vector3.Distance(Flyer.target.Position, Flyer.CameraTransform.Position), 0.01f);
    }

    [Fact]
    public void The_mouse_turns_it_while_the_right_button_is_held_and_nobody_locks_it()
    {
        // No button is held yet, so this move must change nothing.
        _field.MoveMouse(40, 0);
        Assert.InRange(Vector2.Distance(new Vector2(90, -10), new Vector2(Flyer.YawDeg, Flyer.PitchDeg)), 0, 0.01f);

        _field.HoldMouse(MouseButton.Right);
        // Two holders lock the input independently; after one lets go, the other still blocks the
        // next move.
        object gizmo = new(), photo = new();
        _unit.AddLockInput(gizmo);
        _unit.AddLockInput(photo);
        _unit.RemoveLockInput(gizmo);
        _field.MoveMouse(40, 0);
        _unit.RemoveLockInput(photo);
        // Only this move counts: 40 counts turn the yaw by 20 degrees, from 90 to 110, and the
        // pitch stops at -90. Had the blocked move counted too, the yaw would be 130.
        _field.MoveMouse(40, 1000);
        Assert.InRange(Vector2.Distance(new Vector2(110, -90), new Vector2(Flyer.YawDeg, Flyer.PitchDeg)), 0, 0.01f);
    }

    [Fact]
    public void The_wheel_reaches_every_distance()
    {
        for (int notch = 0; notch < 30; notch++)
        {
            // Compared as a ratio, so a notch may change the distance by at most 30 percent
            // whether the camera is near or far.
            float before = Flyer.GetDistance();
            _field.Scroll(notch < 15 ? 1 : -1);
            Assert.InRange(MathF.Abs(Flyer.GetDistance() / before - 1), 0, 0.3f);
        }

        Assert.InRange(Flyer.GetDistance(), 10, FreeCamera.MaxDistance);

        float distance = Flyer.GetDistance(), size = Flyer.OrthographicSize;
        Flyer.SetOrthographic(true);
        _field.Scroll(1);
        // In an orthographic view the wheel scales the size of the picture and leaves the distance
        // alone.
        Assert.Equal((distance, 0.8f * size), (Flyer.GetDistance(), Flyer.OrthographicSize));
    }

    [Fact]
    public void Hidden_it_gives_the_view_back_to_the_tank_and_returns_as_it_was()
    {
        Flyer.currentMode = FreeCamera.CameraMode.TopDown;
        Flyer.SetOrthographic(true);
        CameraFocusUtil.Focus(Flyer, Bounds.FromCenter(new Vector3(7, 0, 9), new Vector3(100)), CameraFocusUtil.MapMinDistance, CameraFocusUtil.MapMaxDistance);

        _unit.HideCam();
        _field.Game.Run(1);
        // Tank and free camera take turns with this one camera, so the reference stays valid for
        // the checks after ShowCam.
        Camera shared = CamManager.Instance.GetGameCamera()!;
        Assert.True(_unit.OutputCamera is null && _field.View.IsAttached && !shared.Orthographic);

        _unit.ShowCam();
        _field.Game.Run(1);
        Assert.True(shared.Orthographic);
        Assert.InRange(Vector3.Distance(new Vector3(7, 50, 9), shared.Transform.Position), 0, 0.01f);
        // The constructor chose NoUI, and showing the camera again must not open the panel.
        Assert.False(UDocUIManager.Instance.IsUIShown(UDocUIEnum.FREE_CAMERA_PANEL));
    }
}
