/*
 * Drains SDL's event queue and turns it into the engine's input events. Pump sends window events
 * to TakeWindowEvent, which updates the state of the window, and passes the others to Translate,
 * which leaves what it does not know to TranslateGamepad. Once the queue is empty,
 * MarkSyntheticEvents goes over the new events, because it has to see their neighbours, and only
 * then is closing decided. Positions and movements leave here in pixels with y pointing up,
 * whereas SDL's y points down.
 */
using SDL;
using static SDL.SDL3;

namespace Vantrel.Engine;

public sealed unsafe partial class SdlDisplay
{
    /// <summary>
    /// Highest value of an SDL axis. The lowest is -32768, one step further from 0, which is why
    /// TranslateGamepad clamps the quotient.
    /// </summary>
    private const float AxisRange = 32767;
    /// <summary>
    /// How long after the focus returns a key press still counts as a key that was held all along.
    /// </summary>
    private const double StillHeldSeconds = 0.005;

    /// <summary>
    /// Whether the next movement counts as a jump that the player did not make, as after the mouse was locked or released.
    /// </summary>
    private bool _isJumpExpected;

    /// <summary>
    /// Modifiers at the time of the event that is being processed: the system reports only those after all events, and a slow
    /// frame has many.
    /// </summary>
    private KeyModifiers _heldModifiers;

    /// <summary>
    /// Appends to the list and leaves what it already holds. Handlers of LowMemory, SizeChanged and
    /// ModeChanged can run in the middle of the loop, before later events have been read.
    /// </summary>
    public void Pump(List<InputEvent> input, double now)
    {
        int first = input.Count;
        bool isWindowClosed = false, isEnded = false;
        // The caller's time at which SDL's clock stood at 0. With now = 50 s and SDL at 20 s,
        // start is 30 s, and an event stamped 19.99 s gets the time 49.99 s.
        double start = now - SDL_GetTicksNS() * 1e-9;
        SDL_Event e;
        while (SDL_PollEvent(&e))
        {
            switch (e.Type)
            {
                // When the last window is closed, a request to close it comes as well. QUIT alone comes from the system, as when the player
                // logs off.
                case SDL_EventType.SDL_EVENT_QUIT:
                    isEnded = true;
                    break;
                case SDL_EventType.SDL_EVENT_WINDOW_CLOSE_REQUESTED:
                    isWindowClosed = true;
                    break;

                case SDL_EventType.SDL_EVENT_LOW_MEMORY:
                    LowMemory?.Invoke();
                    break;

                // Events of other windows fail this test and end in the default case, where they
                // translate to nothing.
                case >= SDL_EventType.SDL_EVENT_WINDOW_FIRST and <= SDL_EventType.SDL_EVENT_WINDOW_LAST when e.window.windowID == _windowId:
                    TakeWindowEvent(e.Type, input, start + e.window.timestamp * 1e-9);
                    break;

                // The press is kept from the game, repeats included, so that holding the keys
                // switches only once. The release still arrives as a KeyUp.
                case SDL_EventType.SDL_EVENT_KEY_DOWN when IsFullScreenShortcut(e.key):
                    if (!e.key.repeat)
                        Mode = IsFullScreen(Mode) ? WindowMode.Windowed : _fullScreen;
                    break;

                default:
                    // An event can arrive while this loop runs, after start was computed. The
                    // minimum keeps its time from lying beyond the current frame.
                    if (Translate(e) is { } translated)
                        input.Add(translated with { Time = Math.Min(now, start + e.common.timestamp * 1e-9) });
                    break;
            }
        }

        // Must follow the loop: releases are marked because of an event that comes after them.
        MarkSyntheticEvents(input, first);
        // A request to close the window asks MayClose, and only an explicit false refuses; without
        // a handler, null != false lets it close. The QUIT that comes along is then ignored, or it
        // would override the refusal. QUIT alone closes without asking.
        if (isWindowClosed ? MayClose?.Invoke() != false : isEnded)
            CloseRequested?.Invoke();
    }

    /// <summary>
    /// Relies on Key having the numbers of SDL's scancodes, which Translate also puts into Code.
    /// The answer depends on the keyboard layout, so it can change after a LayoutChanged event.
    /// </summary>
    int IInputHardware.SymbolOf(Key key) => (int)SDL_GetKeyFromScancode((SDL_Scancode)key, SDL_Keymod.SDL_KMOD_NONE, false);

    private void TakeWindowEvent(SDL_EventType type, List<InputEvent> input, double time)
    {
        switch (type)
        {
            case SDL_EventType.SDL_EVENT_WINDOW_PIXEL_SIZE_CHANGED:
            case SDL_EventType.SDL_EVENT_WINDOW_RESTORED:
            case SDL_EventType.SDL_EVENT_WINDOW_MAXIMIZED:
                // Any of these three events shows that the window is visible again, which ends the
                // slower pace that Present keeps for a minimised one.
                _isMinimized = false;
                ReadMode();
                ReadSize();
                break;
            case SDL_EventType.SDL_EVENT_WINDOW_ENTER_FULLSCREEN:
            case SDL_EventType.SDL_EVENT_WINDOW_LEAVE_FULLSCREEN:
                ReadMode();
                ReadSize();
                break;
            // The safe area can change while the size stays the same. ReadSize would then report
            // nothing, so the event is raised directly.
            case SDL_EventType.SDL_EVENT_WINDOW_SAFE_AREA_CHANGED:
                SizeChanged?.Invoke();
                break;
            case SDL_EventType.SDL_EVENT_WINDOW_MINIMIZED:
                _isMinimized = true;
                break;
            case SDL_EventType.SDL_EVENT_WINDOW_FOCUS_LOST:
                Focused = false;
                StickyKeysGuard.GiveBack();
                input.Add(new InputEvent(InputEventKind.FocusLost) { Time = time });
                break;
            case SDL_EventType.SDL_EVENT_WINDOW_FOCUS_GAINED:
                Focused = true;
                StickyKeysGuard.KeepQuiet();
                // The mouse may have moved elsewhere in the meantime, and that distance must not
                // turn the player's view.
                _isJumpExpected = true;
                input.Add(new InputEvent(InputEventKind.FocusGained) { Time = time });
                break;
        }
    }

    /// <summary>
    /// The pattern with "or" is evaluated before &amp;&amp;, so Alt is required for both Enter
    /// keys.
    /// </summary>
    private static bool IsFullScreenShortcut(in SDL_KeyboardEvent key) =>
        key.scancode is SDL_Scancode.SDL_SCANCODE_RETURN or SDL_Scancode.SDL_SCANCODE_KP_ENTER && (key.mod & SDL_Keymod.SDL_KMOD_ALT) != 0;

    /// <summary>
    /// When the window loses the focus or a gamepad is disconnected, SDL reports releases just before. When the focus returns,
    /// it reports keys that are still held as pressed just after. This method marks these events, which the player did not make.
    /// </summary>
    private static void MarkSyntheticEvents(List<InputEvent> input, int first)
    {
        for (int change = first; change < input.Count; change++)
        {
            if (input[change].Kind is InputEventKind.FocusLost or InputEventKind.DeviceRemoved)
            {
                // Goes backwards and stops at the first event that is no release. In MouseMove,
                // KeyUp, KeyUp, FocusLost, both KeyUps are cancelled. Starting at first protects
                // events that were in the list before this call.
                for (int i = change - 1; i >= first && IsRelease(input[i]); i--)
                    input[i] = input[i] with { IsCancelled = true };
            }
            else if (input[change].Kind == InputEventKind.FocusGained)
            {
                // With the focus back at 10.000 s, a KeyDown at 10.003 s becomes a repeat, but one
                // at 10.006 s is a real press. Any event other than KeyDown ends the run too.
                double soon = input[change].Time + StillHeldSeconds;
                for (int i = change + 1; i < input.Count && input[i].Kind == InputEventKind.KeyDown && input[i].Time < soon; i++)
                    input[i] = input[i] with { IsRepeat = true };
            }
        }

        static bool IsRelease(in InputEvent e) =>
            e.Kind is InputEventKind.KeyUp or InputEventKind.GamepadUp || e is { Kind: InputEventKind.GamepadAxis, Value: 0 };
    }

    private InputEvent? Translate(in SDL_Event e)
    {
        switch (e.Type)
        {
            case SDL_EventType.SDL_EVENT_KEY_DOWN:
            case SDL_EventType.SDL_EVENT_KEY_UP:
                // Kept for the mouse events that follow, since SDL's mouse events carry no
                // modifiers.
                _heldModifiers = Modifiers(e.key.mod);
                return new InputEvent(e.key.down ? InputEventKind.KeyDown : InputEventKind.KeyUp)
                {
                    Code = (int)e.key.scancode,
                    Symbol = (int)e.key.key,
                    Modifiers = _heldModifiers,
                    IsRepeat = e.key.repeat
                };

            case SDL_EventType.SDL_EVENT_TEXT_INPUT:
                return new InputEvent(InputEventKind.Text) { Text = e.text.GetText() };
            case SDL_EventType.SDL_EVENT_TEXT_EDITING:
                return new InputEvent(InputEventKind.Composition) { Text = e.edit.GetText(), Code = e.edit.start };

            // With a density of 2, an unlocked step of (3, 1) becomes (6, -2). An expected jump
            // loses only its Delta; the new Position is still reported. The flag is used up by
            // this one event.
            case SDL_EventType.SDL_EVENT_MOUSE_MOTION:
                // A locked mouse reports raw steps, which do not depend on the screen's scale.
                Vector2 move = _isJumpExpected ? Vector2.Zero : new Vector2(e.motion.xrel, -e.motion.yrel) * (Cursor == CursorMode.Locked ? 1 : Density);
                _isJumpExpected = false;
                return new InputEvent(InputEventKind.MouseMove) { Position = Place(e.motion.x, e.motion.y), Delta = move };
            case SDL_EventType.SDL_EVENT_MOUSE_BUTTON_DOWN:
            case SDL_EventType.SDL_EVENT_MOUSE_BUTTON_UP:
                return new InputEvent(e.button.down ? InputEventKind.MouseDown : InputEventKind.MouseUp)
                {
                    Code = MouseButton(e.button.Button),
                    Position = Place(e.button.x, e.button.y),
                    Modifiers = _heldModifiers
                };
            case SDL_EventType.SDL_EVENT_MOUSE_WHEEL:
                return new InputEvent(InputEventKind.MouseWheel)
                {
                    Delta = new Vector2(e.wheel.x, e.wheel.y),
                    Position = Place(e.wheel.mouse_x, e.wheel.mouse_y),
                    Modifiers = _heldModifiers
                };

            case SDL_EventType.SDL_EVENT_KEYMAP_CHANGED:
                return new InputEvent(InputEventKind.LayoutChanged);
            // The device that came or went does not matter, only whether any is left. Unplugging
            // one of two keyboards therefore yields another DeviceAdded, which receivers must
            // expect.
            case SDL_EventType.SDL_EVENT_KEYBOARD_ADDED:
            case SDL_EventType.SDL_EVENT_KEYBOARD_REMOVED:
                return Presence(DeviceKind.Keyboard, SDL_HasKeyboard());
            case SDL_EventType.SDL_EVENT_MOUSE_ADDED:
            case SDL_EventType.SDL_EVENT_MOUSE_REMOVED:
                return Presence(DeviceKind.Mouse, SDL_HasMouse());

            case SDL_EventType.SDL_EVENT_FINGER_DOWN:
                return Finger(InputEventKind.TouchDown, e.tfinger);
            case SDL_EventType.SDL_EVENT_FINGER_MOTION:
                return Finger(InputEventKind.TouchMove, e.tfinger);
            case SDL_EventType.SDL_EVENT_FINGER_UP:
                return Finger(InputEventKind.TouchUp, e.tfinger);
            // Becomes a TouchUp as well, so that the receiver ends the touch in the usual way but
            // can tell that the finger was not lifted on purpose.
            case SDL_EventType.SDL_EVENT_FINGER_CANCELED:
                return Finger(InputEventKind.TouchUp, e.tfinger) with { IsCancelled = true };

            default:
                return TranslateGamepad(e);
        }
    }

    /// <summary>Several keyboards or mice count as one, which is connected as long as any of them is.</summary>
    private static InputEvent Presence(DeviceKind device, bool isThere) =>
        new(isThere ? InputEventKind.DeviceAdded : InputEventKind.DeviceRemoved) { Code = (int)device };

    /// <summary>
    /// SDL gives fingers as fractions of the window, from the top. At 1920 x 1080, (0.25, 0.25)
    /// becomes (480, 810).
    /// </summary>
    private InputEvent Finger(InputEventKind kind, in SDL_TouchFingerEvent finger) => new(kind)
    {
        // The lower 32 bits of the ID are enough to distinguish the fingers.
        Device = (int)(ulong)finger.fingerID,
        Position = new Vector2(finger.x * PixelSize.X, (1 - finger.y) * PixelSize.Y),
        Delta = new Vector2(finger.dx * PixelSize.X, -finger.dy * PixelSize.Y),
        Value = finger.pressure
    };

    /// <summary>Converts a position in the window's units, from the top, to pixels from the bottom.</summary>
    private Vector2 Place(float x, float y)
    {
        // With a density of 2 and a height of 1440 pixels, (50, 100) becomes (100, 1240).
        float density = Density;
        return new Vector2(x * density, PixelSize.Y - y * density);
    }

    /// <summary>
    /// SDL counts left, middle, right from 1, while the engine has right before middle and starts
    /// at 0. Further buttons only shift by one, so 4 becomes 3.
    /// </summary>
    private static int MouseButton(SDLButton button) => button switch
    {
        SDLButton.SDL_BUTTON_LEFT => 0,
        SDLButton.SDL_BUTTON_RIGHT => 1,
        SDLButton.SDL_BUTTON_MIDDLE => 2,
        _ => (int)button - 1
    };

    /// <summary>
    /// Each SDL mask covers the left and the right key, and either is enough. Other states, such as
    /// Caps Lock, are dropped.
    /// </summary>
    private static KeyModifiers Modifiers(SDL_Keymod mod) =>
        ((mod & SDL_Keymod.SDL_KMOD_SHIFT) != 0 ? KeyModifiers.Shift : 0)
        | ((mod & SDL_Keymod.SDL_KMOD_CTRL) != 0 ? KeyModifiers.Control : 0)
        | ((mod & SDL_Keymod.SDL_KMOD_ALT) != 0 ? KeyModifiers.Alt : 0)
        | ((mod & SDL_Keymod.SDL_KMOD_GUI) != 0 ? KeyModifiers.Meta : 0);
}
