/*
 * Sends events through SDL's own queue to an offscreen window and checks what the display and
 * InputDevices make of them. A test pushes events or attaches a virtual joystick, then calls
 * StepFrame, which carries them to the devices, and reads the state of that frame. Time plays no
 * part in these steps, so they pass 0; only the test of a minimised window measures real time.
 */
using System.Diagnostics;
using System.Numerics;
using SDL;
using Vantrel.Engine;
using Xunit;
using static SDL.SDL3;

namespace Vantrel.Tests.Input;

/// <summary>The window and its input devices. The tests need no screen.</summary>
public sealed unsafe class SdlDisplayTests : IDisposable
{
    private readonly SdlDisplay _display;
    private readonly SceneHost _host = new(new WallClock());
    private readonly InputDevices _devices;

    public SdlDisplayTests()
    {
        // The expected positions below follow from this size of 320 by 180.
        _display = OffscreenDisplay.Open(new Int2(320, 180));
        _host.AddService(new DisplayService(_display));
        _devices = _host.Service<InputDevices>();
        // One frame runs before the test pushes its own events, so that events from opening the
        // window do not mix with them.
        _host.StepFrame(0);
    }

    public void Dispose()
    {
        // The host goes first, because its display service still refers to the display.
        _host.Dispose();
        _display.Dispose();
    }

    [Fact]
    public void Places_are_counted_from_the_lower_left()
    {
        // SDL counts y from the top, so 20 becomes 180 - 20 = 160.
        Push(new SDL_Event { button = new() { type = SDL_EventType.SDL_EVENT_MOUSE_BUTTON_DOWN, button = 3, down = true, x = 10, y = 20 } });
        // Fingers come as fractions of the window: x is 0.5 * 320 = 160, and y is 180 - 0.25 * 180
        // = 135.
        Push(new SDL_Event { tfinger = new() { type = SDL_EventType.SDL_EVENT_FINGER_DOWN, fingerID = (SDL_FingerID)77, x = 0.5f, y = 0.25f } });
        _host.StepFrame(0);

        Assert.True(_devices.Mouse.WasPressed(MouseButton.Right));
        Assert.Equal(new Vector2(10, 160), _devices.Mouse.Position);
        Assert.Equal(new Vector2(160, 135), Assert.Single(_devices.Touch.Fingers).Position);
    }

    [Fact]
    public void Keys_held_while_the_focus_goes_and_comes_are_nobodys_doing()
    {
        Push(Key(SDL_Scancode.SDL_SCANCODE_W, true));
        _host.StepFrame(0);

        // When the window loses the focus, the system releases the key; when the window gets it back, the system presses the key again.
        Push(Key(SDL_Scancode.SDL_SCANCODE_W, false));
        Push(Window(SDL_EventType.SDL_EVENT_WINDOW_FOCUS_LOST));
        _host.StepFrame(0);
        // The key-up was pushed before the loss of focus, yet it must already be marked as
        // cancelled. Events of one frame therefore have to be judged together.
        Assert.True(_devices.Events[0] is { Kind: InputEventKind.KeyUp, IsCancelled: true });
        Assert.False(_display.Focused);

        Push(Window(SDL_EventType.SDL_EVENT_WINDOW_FOCUS_GAINED));
        Push(Key(SDL_Scancode.SDL_SCANCODE_W, true));
        _host.StepFrame(0);
        // The focus event comes first, so the key is at index 1. Marked as a repeat, it does not
        // pass for a new press.
        Assert.True(_devices.Events[1] is { Kind: InputEventKind.KeyDown, IsRepeat: true });
        Assert.True(_display.Focused);
    }

    [Fact]
    public void Who_closes_the_last_window_is_asked_once_and_nobody_when_the_system_ends()
    {
        int asked = 0, closes = 0;
        // Counts the question and refuses: after the increment the count is at least 1, so the
        // comparison is false.
        _display.MayClose = () => ++asked == 0;
        _display.CloseRequested += () => closes++;
        Push(Window(SDL_EventType.SDL_EVENT_WINDOW_CLOSE_REQUESTED));
        // Closing the last window brings a quit as well. Both arrive in one frame and must lead to
        // a single question, whose refusal also holds for the quit.
        Push(new SDL_Event { quit = new() { type = SDL_EventType.SDL_EVENT_QUIT } });
        _host.StepFrame(0);
        Assert.Equal((1, 0), (asked, closes));

        // A quit without a close request comes from the system, so it closes without asking.
        Push(new SDL_Event { quit = new() { type = SDL_EventType.SDL_EVENT_QUIT } });
        _host.StepFrame(0);
        Assert.Equal((1, 1), (asked, closes));
    }

    [Fact]
    public void A_minimised_online_battle_keeps_to_the_rhythm_of_the_screen()
    {
        const int Frames = 12;
        _display.FullSpeedInBackground = true;
        Push(Window(SDL_EventType.SDL_EVENT_WINDOW_MINIMIZED));
        _host.StepFrame(0);

        // This call is not timed, so the measurement starts from a frame already shown.
        _display.Present();
        long start = Stopwatch.GetTimestamp();
        for (int i = 0; i < Frames; i++)
            _display.Present();
        // Twelve frames span at least eleven intervals, and 80 percent of that is required. At 60
        // Hz this is 0.8 * 11 / 60, about 0.15 seconds. A slow machine cannot fail a lower bound.
        Assert.True(Stopwatch.GetElapsedTime(start).TotalSeconds > 0.8 * (Frames - 1) / _display.RefreshRate);
    }

    [Fact]
    public void A_gamepad_works_until_it_is_pulled_out()
    {
        // SDL recognises the layout of this structure by its size, which goes into the version
        // field.
        var description = new SDL_VirtualJoystickDesc
        {
            version = (uint)sizeof(SDL_VirtualJoystickDesc),
            type = (ushort)SDL_JoystickType.SDL_JOYSTICK_TYPE_GAMEPAD,
            naxes = 6,
            nbuttons = 15
        };
        SDL_JoystickID id = SDL_AttachVirtualJoystick(&description);
        SDL_Joystick* hardware = SDL_OpenJoystick(id);
        _host.StepFrame(0);
        Gamepad gamepad = Assert.Single(_devices.Gamepads);

        // SDL's vertical axis points down, so its minimum means fully up, which the game reports
        // as +1.
        SDL_SetJoystickVirtualAxis(hardware, (int)SDL_GamepadAxis.SDL_GAMEPAD_AXIS_LEFTY, short.MinValue);
        SDL_SetJoystickVirtualButton(hardware, (int)SDL_GamepadButton.SDL_GAMEPAD_BUTTON_SOUTH, true);
        _host.StepFrame(0);
        Assert.Equal(Vector2.UnitY, gamepad.LeftStick);
        Assert.True(gamepad.WasPressed(GamepadButton.South));

        SDL_CloseJoystick(hardware);
        SDL_DetachVirtualJoystick(id);
        _host.StepFrame(0);
        Assert.Empty(_devices.Gamepads);
        // South was still held when the gamepad went, and the old object must not keep reporting
        // it.
        Assert.False(gamepad.IsDown(GamepadButton.South));
    }

    [Fact]
    public void Only_names_of_OpenGL_are_looked_up()
    {
        Assert.NotEqual(0, _display.Gl.FindFunction("glClear"));
        // This name belongs to EGL and not to OpenGL, so the lookup must return 0.
        Assert.Equal(0, _display.Gl.FindFunction("eglGetDisplay"));
    }

    /// <summary>
    /// Takes the window from the current OpenGL context, so the display must be open and its
    /// context current on this thread.
    /// </summary>
    private SDL_Event Window(SDL_EventType type) => new() { window = new() { type = type, windowID = SDL_GetWindowID(SDL_GL_GetCurrentWindow()) } };

    private static SDL_Event Key(SDL_Scancode key, bool isDown) => new()
    {
        key = new() { type = isDown ? SDL_EventType.SDL_EVENT_KEY_DOWN : SDL_EventType.SDL_EVENT_KEY_UP, scancode = key, down = isDown }
    };

    /// <summary>
    /// SDL copies the event into its queue, so the address of a parameter is enough. The assertion
    /// stops a test whose event was not accepted.
    /// </summary>
    private static void Push(SDL_Event e) => Assert.True(SDL_PushEvent(&e));
}
