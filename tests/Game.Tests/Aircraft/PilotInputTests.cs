/*
 * Flies aircraft in a headless game with mouse, keys, gamepad, touch and tilt, and checks what the
 * flight simulation, the guns and the camera make of each. A test picks the kind of device in the
 * settings where it needs another than the default, launches a Flight, sends input events and lets
 * the game run before it reads the result. The game takes time to turn an aircraft, so the seconds
 * passed to Run belong to the check. The xUnit runner makes a new instance, and so a new Airspace,
 * for each test case.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Tests.GameMode;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.Aircraft;

/// <summary>An aircraft can be flown with every kind of controls.</summary>
public sealed class PilotInputTests : IDisposable
{
    private readonly Airspace _air = new();

    private HeadlessGame Game => _air.Game;
    /// <summary>
    /// Looked up at each use, since it belongs to the game that _air has started. The tests that
    /// force a device write it here before they launch the aircraft.
    /// </summary>
    private static ControlSetting Settings => CommonDataManager.Instance.GetControlSetting();

    public void Dispose() => _air.Dispose();

    [Fact]
    public void The_mouse_points_keys_take_one_axis_each_and_the_wheel_is_the_throttle()
    {
        Flight flight = _air.Fly("bf109g");
        // The aim moves at once and the nose follows within eight seconds: 240 units across end as
        // 30 degrees to the right, an eighth of a degree per unit. A negative X angle is nose up.
        _air.Send(new InputEvent(InputEventKind.MouseMove) { Delta = new Vector2(240, 80) });
        Game.Run(8);
        Assert.Equal(30, Turn.Angles(flight.Body.Rotation).Y, 2f);
        Assert.Equal(-12, Turn.Angles(flight.Body.Rotation).X, 2f);

        Game.Hold(Key.A);
        Game.Run(0.1f);
        Assert.Equal(-1, flight.Sim.roll);
        // The key takes over the roll alone. The pitch stays short of full deflection, as the
        // mouse aim still steers it.
        Assert.InRange(flight.Sim.pitch, -0.9f, 0.9f);

        // The key still counts after a menu that has opened and closed meanwhile.
        InputActionManager.Instance.AddDisable(this);
        Game.Run(0.1f);
        InputActionManager.Instance.RemoveDisable(this);
        Game.Run(0.1f);
        Assert.Equal(-1, flight.Sim.roll);
        Game.LetGo(Key.A);

        _air.Send(new InputEvent(InputEventKind.MouseWheel) { Delta = new Vector2(0, -2) });
        Assert.InRange(flight.Sim.throttle, 80, 95);
        Game.Hold(Key.LeftShift);
        // Two seconds at about 60 a second would add 120, so the throttle must run into its upper
        // limit and stop there.
        Game.Run(2);
        Assert.Equal(FlightPlayerBehavior.MaxThrottle, flight.Sim.throttle);

        Game.Press(Key.Z);
        Game.Run(2);
        Assert.Equal(FlightCamera.minZoom, flight.Parts.mainCamera!.FieldOfView, 0.1f);
        Assert.Empty(Game.Errors);
    }

    [Fact]
    public void The_wheel_is_the_throttle_in_the_places_of_its_keys_too()
    {
        Flight flight = _air.Fly("bf109g");
        flight.Sim.throttle = 50;
        // The loop below rebinds the single entries of this action and skips the composite that
        // groups them. The part named positive gets the wheel up and the part named negative the
        // wheel down.
        InputAction throttle = InputActionManager.Instance.gameControl.Aviation.Throttle;
        for (int i = 0; i < throttle.Bindings.Count; i++)
        {
            if (throttle.Bindings[i].Composite == CompositeKind.None)
                throttle.OverrideBinding(i, throttle.Bindings[i].Name switch { "positive" => "<Mouse>/scroll/up", "negative" => "<Mouse>/scroll/down", _ => "" });
        }

        _air.Send(new InputEvent(InputEventKind.MouseWheel) { Delta = new Vector2(0, 2) });
        // One notch is worth 6: two up lead from 50 to 62, and one down leads back to 56.
        Assert.Equal(62, flight.Sim.throttle, 0.1f);
        _air.Send(new InputEvent(InputEventKind.MouseWheel) { Delta = new Vector2(0, -1) });
        Assert.Equal(56, flight.Sim.throttle, 0.1f);
    }

    /// <summary>With a radar, Ctrl also begins shortcuts such as Ctrl+A.</summary>
    [Fact]
    public void Ctrl_lowers_the_throttle_by_taps_too_and_the_pilot_rolls_meanwhile()
    {
        Flight flight = _air.Fly("mig29");
        Game.Hold(Key.LeftCtrl);
        Game.Run(0.1f);
        Game.LetGo(Key.LeftCtrl);
        Game.Run(0.3f);
        // A tap of 0.1 seconds, at 60 a second, would take about 6 off a full throttle, which lies
        // inside the range below.
        float tapped = flight.Sim.throttle;
        Assert.InRange(tapped, 90, 97);

        Game.Hold(Key.LeftCtrl);
        Game.Run(1.2f);
        float held = flight.Sim.throttle;
        // Ctrl is still down here, so A must roll the aircraft instead of being swallowed as the
        // second half of a shortcut, and the throttle must go on falling.
        Game.Hold(Key.A);
        Game.Run(0.1f);
        Assert.Equal(-1, flight.Sim.roll);
        Assert.True(flight.Sim.throttle < held && held < tapped - 40);
    }

    [Theory]
    [InlineData(20)]
    [InlineData(144)]
    public void Keys_open_the_throttle_as_fast_at_any_frame_rate(int framesPerSecond)
    {
        Flight flight = _air.Fly("bf109g");
        flight.Sim.throttle = 20;
        Game.Hold(Key.LeftShift);
        // Read after the key goes down, so that only the frames below count. They add up to one
        // second in both cases, 20 steps of 0.05 or 144 of about 0.007, and must raise the
        // throttle from 20 to about 80.
        float before = flight.Sim.throttle;
        for (int frame = 0; frame < framesPerSecond; frame++)
            Game.Host.StepFrame(1f / framesPerSecond);
        Assert.Equal(before + 60, flight.Sim.throttle, 1f);
    }

    [Theory]
    [InlineData(0)]
    [InlineData(7)]
    public void Whoever_looks_up_from_a_low_helicopter_sees_it_from_above_the_ground(float height)
    {
        Flight flight = Flight.OfPlayer(Game, "mi24", Vector3.UnitY * height, Quaternion.Identity, isOnGround: height == 0);
        // A kinematic body stays where it was put, so only the view changes between the steps.
        flight.Body.IsKinematic = true;
        for (int slope = 0; slope <= 80; slope += 10)
        {
            // Looking up pushes the eye down behind the helicopter. At height 7 and slope 80, an
            // eye 8 units straight back along the aim would be at 7 - 8 * 0.98 = -0.9, below the
            // ground. The distance check keeps the eye from being pulled into the helicopter
            // instead.
            flight.Aim = Vector3.Transform(Vector3.UnitZ, Turn.Euler(-slope, 0, 0));
            Game.Run(0.5f);
            Assert.InRange(flight.Eye.Position.Y, 0.3f, 30);
            Assert.InRange(Vector3.Distance(flight.Eye.Position, flight.Body.Position), 8, 30);
        }
    }

    [Fact]
    public void A_gamepad_points_rolls_throttles_and_fires()
    {
        Settings.InputDeviceType = InputDeviceType.ForceGamePad;
        _air.Send(new InputEvent(InputEventKind.DeviceAdded) { Code = (int)DeviceKind.Gamepad });
        Flight flight = _air.Fly("bf109g");

        Push(GamepadAxis.RightX, 1, seconds: 0.5f);
        // Taken from the aim, which the stick has moved; ten seconds later the nose must have come
        // round to the same heading.
        float heading = Turn.Angles(Turn.Look(flight.Aim)).Y;
        Game.Run(10);
        Assert.InRange(heading, 20, 70);
        Assert.Equal(heading, Turn.Angles(flight.Body.Rotation).Y, 2f);

        Push(GamepadAxis.LeftX, 1, seconds: 0.6f);
        // Right.Y is the height of the right wing tip direction: below zero, the aircraft banks to
        // the right, and -0.3 is about 17 degrees.
        Assert.InRange(flight.Body.Transform.Right.Y, -1, -0.3f);
        Push(GamepadAxis.LeftY, -1, seconds: 0.5f);
        Assert.InRange(flight.Sim.throttle, 50, 90);
        Push(GamepadAxis.RightTrigger, 1, seconds: 0.5f);
        Assert.NotEmpty(BulletManager.Instance.GetBulletComponents());

        // While the wheels roll, the button for the flaps operates the brake.
        Assert.Equal((FlapType.Combat, false), PressDown());
        flight.Sim.ApplyEvent(FlightSimulation.KeyEvent.Gear_On);
        flight.Put(Vector3.UnitY * 1.5f, Quaternion.Identity, speed: 8);
        // The button changes its meaning only on contact with the ground, so the test waits for
        // the wheels to touch before it presses again.
        Game.RunUntil(flight.Sim.IsAnyColliderOnGround, atMostSeconds: 2);
        // The flaps stay at Combat from the first press, which shows that the second went to the
        // brake alone.
        Assert.Equal((FlapType.Combat, true), PressDown());

        (FlapType Flaps, bool IsBraking) PressDown()
        {
            _air.Send(new InputEvent(InputEventKind.GamepadDown) { Code = (int)GamepadButton.DpadDown });
            // Read between the press and the release, while the button is still held.
            var result = (flight.Sim.flapType.Get(), flight.Sim.isBrake);
            _air.Send(new InputEvent(InputEventKind.GamepadUp) { Code = (int)GamepadButton.DpadDown });
            return result;
        }

        void Push(GamepadAxis axis, float value, float seconds)
        {
            _air.Send(new InputEvent(InputEventKind.GamepadAxis) { Code = (int)axis, Value = value });
            Game.Run(seconds);
            // An event without a value puts the axis back to zero; otherwise the stick would stay
            // pushed through the later steps.
            _air.Send(new InputEvent(InputEventKind.GamepadAxis) { Code = (int)axis });
        }
    }

    [Fact]
    public void With_touch_controls_a_drag_points_and_keys_do_nothing()
    {
        Settings.InputDeviceType = InputDeviceType.ForceTouchScreen;
        Flight flight = _air.Fly("bf109g");

        // The second component turns the heading: -600 becomes 30 degrees to the left. The G key
        // pressed next must not lower the gear.
        flight.Player.OnMobileCameraDragged(new Vector2(0, -600));
        Game.Press(Key.G);
        Game.Run(8);

        Assert.Equal(-30, Turn.Angles(flight.Body.Rotation).Y, 2f);
        Assert.Equal((false, 100), (flight.Sim.isGearDown.Get(), flight.Sim.throttle));
    }

    [Fact]
    public void Tilting_the_device_banks_the_aircraft_and_a_trembling_hand_does_not()
    {
        (Settings.InputDeviceType, Settings.GravityAssist_v2) = (InputDeviceType.ForceTouchScreen, true.ToOption());
        Flight flight = _air.Fly("bf109g");
        // A sideways part of 0.08 is a tilt of about 4.6 degrees and must leave the wings level.
        // The 0.5 used further down is about 26.6 degrees and must bank the aircraft.
        _air.Devices.Accelerometer.Injected = new Vector3(0.08f, 0, -1);
        Game.Run(1);
        Assert.InRange(flight.Body.Transform.Right.Y, -0.05f, 0.05f);

        _air.Devices.Accelerometer.Injected = Vector3.Normalize(new Vector3(0.5f, 0, -1));
        Game.Run(0.7f);

        Assert.InRange(flight.Body.Transform.Right.Y, -1, -0.3f);
    }

    [Fact]
    public void A_panel_that_opens_while_the_trigger_is_held_stops_the_guns_and_so_does_a_bot_that_takes_over()
    {
        GameModeManager.Instance.StartGameMode(new PlainMode());
        MouseLockManager.Instance.AddLock(this);
        Flight flight = _air.Fly("bf109g");
        // The button goes down once and is never released, so the guns must start again by
        // themselves when the panel closes.
        _air.Send(new InputEvent(InputEventKind.MouseDown) { Code = (int)MouseButton.Left });
        Assert.True(IsFiring());

        MouseLockManager.Instance.AddUnLock(this);
        Assert.False(IsFiring());
        MouseLockManager.Instance.RemoveUnLock(this);
        Assert.True(IsFiring());

        flight.Pawn.ToBot();
        Assert.False(IsFiring());
        // After the bot hands back control, the aircraft must follow the player's aim again: an
        // aim along X is a heading of 90 degrees.
        flight.Pawn.ToPlayer();
        Game.Run(0.1f);
        flight.Aim = Vector3.UnitX;
        Game.Run(12);
        Assert.Equal(90, Turn.Angles(flight.Body.Rotation).Y, 3f);
        Assert.Empty(Game.Errors);
        GameModeManager.Instance.ExitGameMode();

        bool IsFiring()
        {
            // The first 0.1 seconds let a change of state reach the guns; then a falling round
            // count over half a second means that they fire.
            Game.Run(0.1f);
            int rounds = flight.Parts.fireSystems[0].GetCurrentCapacity();
            Game.Run(0.5f);
            return flight.Parts.fireSystems[0].GetCurrentCapacity() < rounds;
        }
    }

    /// <summary>
    /// With the gear up the key gives combat flaps. With it down, speed decides: 14 still gives the
    /// take-off setting and 16 the landing one. The helicopter gets none, and a second press always
    /// ends at None.
    /// </summary>
    [Theory]
    [InlineData("bf109g", 30, false, FlapType.Combat)]
    [InlineData("bf109g", 14, true, FlapType.TakeOff)]
    [InlineData("bf109g", 16, true, FlapType.Landing)]
    [InlineData("mi24", 30, false, FlapType.None)]
    public void The_flap_key_chooses_by_gear_and_speed(string id, float speed, bool isGearDown, FlapType expected)
    {
        Flight flight = _air.Fly(id);
        flight.Sim.ApplyEvent(isGearDown ? FlightSimulation.KeyEvent.Gear_On : FlightSimulation.KeyEvent.Gear_Off);
        flight.Put(flight.Body.Position, Quaternion.Identity, speed);

        Game.Press(Key.F);
        Assert.Equal(expected, flight.Sim.flapType.Get());
        Game.Press(Key.F);
        Assert.Equal(FlapType.None, flight.Sim.flapType.Get());
    }

    [Theory]
    [InlineData("bf109g")]
    [InlineData("ju88")]
    public void The_hover_key_levels_off_a_climbing_aeroplane_and_does_not_slow_it(string id)
    {
        Flight flight = _air.Fly(id);
        flight.Sim.throttle = 90;
        // A climb of about 22 degrees, since the aim rises 0.4 for each unit ahead.
        flight.Aim = new Vector3(0, 0.4f, 1);
        Game.Run(8);
        float climbing = flight.Speed;
        Game.Press(Key.H);
        // Levelling off takes time, so the reference height is read only after 15 seconds and then
        // has to hold for 30 more.
        Game.Run(15);
        float height = flight.Body.Position.Y;
        Game.Run(30);
        Assert.InRange(flight.Body.Position.Y, height - 30, height + 30);
        Assert.InRange(flight.Speed, climbing, 200);
        Assert.Equal(90, flight.Sim.throttle);

        // After a climb by hand, it stays where it has levelled off.
        Game.Hold(Key.S);
        Game.Run(1);
        Game.LetGo(Key.S);
        Game.Run(5);
        // The height is measured anew after the pilot's pull, without another press of H, so the
        // mode must have survived the pull and taken over the new height.
        height = flight.Body.Position.Y;
        Game.Run(20);
        Assert.InRange(flight.Body.Position.Y, height - 15, height + 15);
    }

    [Fact]
    public void A_recorded_view_comes_back_as_it_was()
    {
        Flight flight = _air.Fly("mi24");
        flight.Aim = new Vector3(1, -1, 0);
        Game.Press(Key.Z);
        flight.Player.ToggleThermalVision();
        Game.Run(1);
        GameCameraRig rig = LocalPlayerController.Instance!.CameraManager.CurrentRig!;
        PlayerCameraControlState recorded = rig.CaptureControlState();
        Assert.Equal((EPlayerCameraMode.FlightZoom, 90, 45), (recorded.Mode, MathF.Round(recorded.PrimaryInput.x), MathF.Round(recorded.PrimaryInput.y)));
        // Thermal vision and zoom are both switched back, so that the values checked at the end
        // can only come from the recorded state.
        flight.Player.ToggleThermalVision();
        Game.Press(Key.Z);
        Game.Run(1);

        rig.BeginPlaybackControl();
        rig.ApplyPlaybackControl(recorded, new PlayerCameraFrameContext(0, Airspace.Frame, Physics.FixedStep, IsCut: true));
        Game.Run(0.1f);

        Assert.InRange(Vector3.Distance(recorded.Position, flight.Eye.Position), 0, 0.01f);
        Assert.Equal((EPlayerCameraMode.FlightZoom, true, recorded.FieldOfView), (rig.CameraMode, rig.IsThermalVisionActive, rig.OutputCamera!.FieldOfView));
    }
}
