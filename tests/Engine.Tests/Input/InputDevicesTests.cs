/*
 * Checks how InputDevices turns queued raw events into the state and the event list of a frame. A
 * test builds InputEvent values and hands them to Frame, which queues them and steps the host
 * once. Then it reads the keyboard, mouse, touch or gamepads, or Events, which holds what that
 * step delivered. The test framework makes a new instance of the class, and so a new host, for
 * each test case, so that no device or held button carries over. Gamepad events count only while a
 * gamepad with their Device number is plugged in, so tests send Plug first.
 */
using System.Numerics;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests;

public sealed class InputDevicesTests : IDisposable
{
    private readonly SceneHost _host = new(new StepClock());
    private readonly InputDevices _devices;

    public InputDevicesTests() => _devices = _host.Service<InputDevices>();

    public void Dispose() => _host.Dispose();

    [Fact]
    public void A_tap_shorter_than_a_frame_is_pressed_and_released()
    {
        // Both events arrive in one step, so the final state is up while the press is still
        // remembered. WasPressed lasts for that step alone, and the empty frame below shows it
        // cleared.
        Frame(Press(Key.W), Release(Key.W));

        Assert.True(_devices.Keyboard.WasPressed(Key.W));
        Assert.False(_devices.Keyboard.IsDown(Key.W));

        Frame();
        Assert.False(_devices.Keyboard.WasPressed(Key.W));
    }

    [Theory]
    [InlineData(InputEventKind.MouseDown, InputEventKind.MouseUp)]
    [InlineData(InputEventKind.GamepadDown, InputEventKind.GamepadUp)]
    public void A_second_click_waits_for_the_picture_of_what_the_first_has_opened(InputEventKind down, InputEventKind up)
    {
        // Code stays 0 in both events, so all clicks concern the same button. Device 7 matches the
        // gamepad plugged in below.
        InputEvent press = new(down) { Device = 7 }, release = new(up) { Device = 7 };
        Frame(Plug(7));
        // Delivery stops before the second press of the button, although the whole list was queued
        // at once. What follows the stop waits too, even the lost focus, so the order is kept: two
        // events now, three in the next frame.
        Frame(press, release, press, release, new(InputEventKind.FocusLost));
        Assert.Equal([down, up], _devices.Events.ToArray().Select(static e => e.Kind));

        Frame();
        Assert.Equal([down, up, InputEventKind.FocusLost], _devices.Events.ToArray().Select(static e => e.Kind));
    }

    [Fact]
    public void A_lost_focus_lets_go_of_everything_and_nobody_released_it()
    {
        // Five things are held after this frame: a key, a mouse button, a finger, a gamepad button
        // and a trigger at 1. Each has to yield one event when the focus goes.
        Frame(Plug(7), Press(Key.W), new(InputEventKind.MouseDown) { Code = (int)MouseButton.Left, Position = new(40, 30) },
            new(InputEventKind.TouchDown) { Device = 99, Position = new(5, 6) },
            new(InputEventKind.GamepadDown) { Device = 7, Code = (int)GamepadButton.South },
            new(InputEventKind.GamepadAxis) { Device = 7, Code = (int)GamepadAxis.RightTrigger, Value = 1 });

        Frame(new InputEvent(InputEventKind.FocusLost));

        // The made-up releases come before FocusLost, so whoever handles that event already finds
        // everything let go.
        Assert.Equal(
            [InputEventKind.KeyUp, InputEventKind.MouseUp, InputEventKind.TouchUp, InputEventKind.GamepadUp, InputEventKind.GamepadAxis, InputEventKind.FocusLost],
            _devices.Events.ToArray().Select(e => e.Kind));
        // The range leaves out FocusLost itself. IsCancelled is what tells these releases from
        // real ones, so that a button let go this way need not count as a click.
        Assert.All(_devices.Events[..^1].ToArray(), e => Assert.True(e.IsCancelled));
        Assert.False(_devices.Keyboard.IsDown(Key.W));
        Assert.Empty(_devices.Touch.Fingers);
        // Only held things are reset. The pointer stays where the last mouse event put it, and the
        // touch at (5, 6) has not moved it.
        Assert.Equal(new Vector2(40, 30), _devices.Mouse.Position);
        Assert.Equal(0, _devices.Gamepads[0].RightTrigger);

        // Releases that the system reports afterwards cause no events.
        Frame(Release(Key.W), new(InputEventKind.MouseUp));
        Assert.Equal(0, _devices.Events.Length);
    }

    [Fact]
    public void A_gamepad_pulled_out_lets_go_first_and_another_takes_over()
    {
        var changes = new List<string>();
        // The count is read inside the handler, which shows that the list is already up to date
        // when Changed is raised: 1 and 2 after the additions, 1 after the removal.
        _devices.Changed += (device, change) => changes.Add($"{device.Name} {change} {_devices.Gamepads.Count}");
        Frame(Plug(1), Plug(2), new(InputEventKind.GamepadDown) { Device = 2, Code = (int)GamepadButton.East });
        // Pad 2 is current because its button was pressed. The reference is kept because the
        // object must still answer after it has left the list.
        Gamepad pulled = _devices.CurrentGamepad!;
        Assert.Equal(2, pulled.Id);

        Frame(new InputEvent(InputEventKind.DeviceRemoved) { Code = (int)DeviceKind.Gamepad, Device = 2 });

        Assert.Equal(["Pad 1 Added 1", "Pad 2 Added 2", "Pad 2 Removed 1"], changes);
        Assert.True(_devices.Events[0] is { Kind: InputEventKind.GamepadUp, IsCancelled: true });
        Assert.False(pulled.IsDown(GamepadButton.East));
        // Pad 1 has sent nothing but its arrival, and still it takes over as the one remaining.
        Assert.Equal(1, _devices.CurrentGamepad!.Id);

        // A late event of the missing gamepad has no effect.
        Frame(new InputEvent(InputEventKind.GamepadDown) { Device = 2 });
        Assert.Equal(1, _devices.CurrentGamepad!.Id);
    }

    [Fact]
    public void A_program_goes_on_with_another_gamepad_when_its_own_is_pulled_out()
    {
        var simulator = new InputSimulator(_devices);
        Frame(Plug(1));
        Hold();
        Assert.Equal(1, _devices.CurrentGamepad!.Id);
        Frame(new InputEvent(InputEventKind.DeviceRemoved) { Code = (int)DeviceKind.Gamepad, Device = 1 });
        Assert.Null(_devices.CurrentGamepad);
        // No gamepad is left at this point, yet the same simulator must bring one about, or
        // CurrentGamepad would still be null inside Hold. The first call used pad 1, which was
        // plugged in.
        Hold();

        void Hold()
        {
            simulator.SetGamepad([GamepadButton.South], Vector2.UnitY, default, 0, 0);
            Frame();
            Assert.True(_devices.CurrentGamepad!.IsDown(GamepadButton.South));
            Assert.Equal(1, _devices.CurrentGamepad.LeftStick.Y);
        }
    }

    [Fact]
    public void The_window_that_puts_the_mouse_into_the_middle_takes_no_gamepad_out_of_the_hand()
    {
        Frame(Plug(1));
        // The position changes but Delta stays zero, so this does not count as use of the mouse. A
        // Delta of one unit, as below, is enough here because no control of the gamepad is
        // deflected.
        Frame(new InputEvent(InputEventKind.MouseMove) { Position = new(640, 360) });
        Assert.True(_devices.IsGamepadInHand);
        Frame(new InputEvent(InputEventKind.MouseMove) { Position = new(641, 360), Delta = new(1, 0) });
        Assert.False(_devices.IsGamepadInHand);
    }

    /// <summary>A knock against the table does not select another device, and neither does a worn stick.</summary>
    [Theory]
    [InlineData(GamepadAxis.LeftX, 0.13f)]
    [InlineData(GamepadAxis.RightTrigger, 0.6f)]
    [InlineData(GamepadAxis.LeftY, 1f)]
    public void Whoever_really_uses_the_mouse_has_it_in_hand_though_the_gamepad_looks_held(GamepadAxis axis, float rest)
    {
        // The axis stays at its rest value from here on, like a stick that does not return or a
        // trigger with something lying on it.
        Frame(Plug(1), Axis(axis, rest));
        // One move of 30 is not enough against a deflected gamepad, but a second one is.
        Assert.True(IsInHandAfter(Move(30)));
        Assert.False(IsInHandAfter(Move(30)));
        // A small change of the resting axis, such as 0.6 to 0.57, does not win the hand back. A
        // push of another axis to -0.4 does.
        Assert.False(IsInHandAfter(Axis(axis, rest * 0.95f)));
        Assert.True(IsInHandAfter(Axis(GamepadAxis.RightX, -0.4f)));
        Assert.False(IsInHandAfter(new(InputEventKind.MouseDown)));
        // Returning to the middle is not use, so the mouse keeps the hand until the stick is
        // pushed again.
        Assert.False(IsInHandAfter(Axis(GamepadAxis.RightX, 0)));
        Assert.True(IsInHandAfter(Axis(GamepadAxis.RightX, -0.4f)));

        static InputEvent Move(float way) => new(InputEventKind.MouseMove) { Delta = new(way, 0) };

        bool IsInHandAfter(InputEvent e)
        {
            // The empty frame after the event checks that the choice lasts, and that an axis which
            // is still deflected does not take it back.
            Frame(e);
            Frame();
            return _devices.IsGamepadInHand;
        }
    }

    [Fact]
    public void Mouse_movement_adds_up_and_lasts_one_frame()
    {
        // Deltas are summed, 3 + 4 and 1 - 2, while the position is that of the last event.
        Frame(new(InputEventKind.MouseMove) { Delta = new(3, 1), Position = new(3, 1) }, new(InputEventKind.MouseMove) { Delta = new(4, -2), Position = new(7, -1) },
            new(InputEventKind.MouseWheel) { Delta = new(0, 1), Position = new(7, -1) });
        Assert.Equal(new Vector2(7, -1), _devices.Mouse.Delta);
        // One unit of the wheel reads as 120 through the path.
        Assert.Equal(120, _devices.Find("<Mouse>/scroll/y")!.Value);

        Frame();
        Assert.Equal(Vector2.Zero, _devices.Mouse.Delta + _devices.Mouse.Scroll);
        Assert.Equal(new Vector2(7, -1), _devices.Mouse.Position);
    }

    [Fact]
    public void Fingers_keep_their_number_and_free_it()
    {
        Frame(Touch(InputEventKind.TouchDown, 501), Touch(InputEventKind.TouchDown, 502), Touch(InputEventKind.TouchUp, 501), Touch(InputEventKind.TouchMove, 502));
        // Events carry the finger's index in place of the system's id: 501 becomes 0 and 502
        // becomes 1. The filter drops DeviceAdded, which is no touch.
        Assert.Equal([0, 1, 0, 1], _devices.Events.ToArray().Where(e => e.Kind != InputEventKind.DeviceAdded).Select(e => e.Device));

        Frame(Touch(InputEventKind.TouchDown, 503));
        // Finger 503 gets index 0, which 501 gave back, while 502 keeps 1. The list below is in
        // order of index, not of arrival.
        Assert.Equal(0, _devices.Events[0].Device);
        Assert.True(_devices.Touch.IsConnected);
        Assert.Equal([0, 1], _devices.Touch.Fingers.Select(f => f.Index));

        static InputEvent Touch(InputEventKind kind, int id) => new(kind) { Device = id };
    }

    /// <summary>
    /// The cases fit a straight line from 0 at 0.1 to 1 at 0.95: (0.525 - 0.1) / 0.85 = 0.5. In the
    /// last case the stick is deflected beyond length 1, so it is cut to the circle and each axis
    /// gets 0.7071.
    /// </summary>
    [Theory]
    [InlineData(0.1f, 0f, 0f)]
    [InlineData(0.525f, 0f, 0.5f)]
    [InlineData(0.95f, 0f, 1f)]
    [InlineData(0.9f, 0.9f, 0.7071f)]
    public void Sticks_rest_near_the_middle_and_never_leave_the_circle(float x, float y, float expectedX)
    {
        Frame(Plug(1), Axis(GamepadAxis.LeftX, x), Axis(GamepadAxis.LeftY, y));
        Assert.Equal(expectedX, _devices.Gamepads[0].LeftStick.X, 0.001f);
        // Each half of an axis is a control of its own. The half that is not pushed reads 0, not a
        // negative value.
        Assert.Equal(expectedX, _devices.Find("<Gamepad>/leftStick/right")!.Value, 0.001f);
        Assert.Equal(0, _devices.Find("<Gamepad>/leftStick/left")!.Value);
    }

    /// <summary>
    /// Brackets around the device and upper or lower case make no difference. The gamepad labels
    /// are found though none is plugged in, and a well-formed path to an unknown device gives an
    /// empty label instead of an exception.
    /// </summary>
    [Theory]
    [InlineData("<Keyboard>/w", "W")]
    [InlineData("keyboard/W", "W")]
    [InlineData("<Keyboard>/1", "1")]
    [InlineData("<Keyboard>/leftCtrl", "Left Ctrl")]
    [InlineData("<Keyboard>/ctrl", "Ctrl")]
    [InlineData("<Keyboard>/leftBracket", "[")]
    [InlineData("<Keyboard>/f12", "F12")]
    [InlineData("<Mouse>/leftButton", "LMB")]
    [InlineData("<Gamepad>/buttonSouth", "A")]
    [InlineData("<Gamepad>/leftStickPress", "LS")]
    [InlineData("<Gamepad>/dpad/up", "D-Pad Up")]
    [InlineData("<Gamepad>/leftTrigger", "LT")]
    [InlineData("*/{Back}", "Esc")]
    [InlineData("<XRController>/trigger", "")]
    public void Paths_find_controls_and_their_labels(string path, string label) => Assert.Equal(label, _devices.LabelOf(path));

    /// <summary>
    /// These are broken in form: empty, without a device, with an open bracket or brace, or with
    /// nothing after the slash.
    /// </summary>
    [Theory]
    [InlineData("")]
    [InlineData("w")]
    [InlineData("<Keyboard/w")]
    [InlineData("<Keyboard>/")]
    [InlineData("*/{Back")]
    public void A_path_that_cannot_be_one_is_refused(string path) => Assert.Throws<FormatException>(() => _devices.Find(path));

    /// <summary>
    /// Events are queued in the order given. Without arguments the call just lets a frame of 0.02 s
    /// pass, which ends everything that lasts one frame.
    /// </summary>
    private void Frame(params InputEvent[] events)
    {
        foreach (InputEvent e in events)
            _devices.Queue(e);
        _host.StepFrame(0.02f);
    }

    private static InputEvent Press(Key key) => new(InputEventKind.KeyDown) { Code = (int)key };
    private static InputEvent Release(Key key) => new(InputEventKind.KeyUp) { Code = (int)key };
    /// <summary>
    /// The device is fixed at 1, so a test has to plug in that gamepad before it uses this.
    /// </summary>
    private static InputEvent Axis(GamepadAxis axis, float value) => new(InputEventKind.GamepadAxis) { Device = 1, Code = (int)axis, Value = value };
    /// <summary>
    /// For DeviceAdded, Code holds the kind of device instead of a button, and Text becomes the
    /// name of the device.
    /// </summary>
    private static InputEvent Plug(int id) => new(InputEventKind.DeviceAdded) { Code = (int)DeviceKind.Gamepad, Device = id, Text = $"Pad {id}" };
}
