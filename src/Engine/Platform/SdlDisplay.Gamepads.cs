/*
 * Opens, reads and closes gamepads. FindGamepads starts SDL's gamepad system when the display
 * opens; from then on, Pump passes events to TranslateGamepad, which opens a pad when it is added
 * and closes it when it is removed. The open pads are kept in one dictionary under SDL's ID, the
 * same number that events carry as Device, so LabelOf and Rumble can find them. CloseGamepads
 * releases those left at the end.
 */
using SDL;
using static SDL.SDL3;

namespace Vantrel.Engine;

public sealed unsafe partial class SdlDisplay
{
    /// <summary>
    /// Counts slow starts in a row. It is stored between runs of the game, so renaming it would
    /// forget the count.
    /// </summary>
    private const string SlowSearchesKey = "SLOW_GAMEPAD_SEARCHES";
    private const int SlowSearchMs = 8000;

    /// <summary>
    /// Holds SDL_Gamepad pointers as nint, because C# does not allow pointers as type arguments.
    /// </summary>
    private readonly Dictionary<int, nint> _gamepads = [];

    /// <summary>
    /// Null for a gamepad that is not open and for a label outside this list, so the caller needs a
    /// name of its own to fall back on. GamepadButton must have SDL's numbers.
    /// </summary>
    string? IInputHardware.LabelOf(int gamepad, GamepadButton button)
    {
        if (!_gamepads.TryGetValue(gamepad, out nint pad))
            return null;

        SDL_GamepadButtonLabel label = SDL_GetGamepadButtonLabel((SDL_Gamepad*)pad, (SDL_GamepadButton)button);
        return label switch
        {
            SDL_GamepadButtonLabel.SDL_GAMEPAD_BUTTON_LABEL_A => "A",
            SDL_GamepadButtonLabel.SDL_GAMEPAD_BUTTON_LABEL_B => "B",
            SDL_GamepadButtonLabel.SDL_GAMEPAD_BUTTON_LABEL_X => "X",
            SDL_GamepadButtonLabel.SDL_GAMEPAD_BUTTON_LABEL_Y => "Y",
            SDL_GamepadButtonLabel.SDL_GAMEPAD_BUTTON_LABEL_CROSS => "Cross",
            SDL_GamepadButtonLabel.SDL_GAMEPAD_BUTTON_LABEL_CIRCLE => "Circle",
            SDL_GamepadButtonLabel.SDL_GAMEPAD_BUTTON_LABEL_SQUARE => "Square",
            SDL_GamepadButtonLabel.SDL_GAMEPAD_BUTTON_LABEL_TRIANGLE => "Triangle",
            _ => null
        };
    }

    /// <summary>
    /// Strengths range from 0 to 1, which becomes 0 to 65535; 0.25 seconds become 250 ms. A gamepad
    /// that is gone is ignored.
    /// </summary>
    void IInputHardware.Rumble(int gamepad, float low, float high, float seconds)
    {
        if (_gamepads.TryGetValue(gamepad, out nint pad))
            SDL_RumbleGamepad((SDL_Gamepad*)pad, (ushort)(low * ushort.MaxValue), (ushort)(high * ushort.MaxValue), (uint)(seconds * 1000));
    }

    /// <summary>
    /// Initializes gamepads. On Windows, DirectInput queries every device, and some keyboards and headsets block it for minutes,
    /// again whenever a device is connected or disconnected. Few gamepads need DirectInput, so after two such starts in a row the
    /// game does without. A single slow start may have had another cause.
    /// </summary>
    private static void FindGamepads()
    {
        int slowSearches = OperatingSystem.IsWindows() ? KeyValueStore.Shared.GetInt(SlowSearchesKey) : 0;
        // The hint has an effect only if it is set before the subsystem is initialized below.
        if (slowSearches > 1)
        {
            SDL_SetHint(SDL_HINT_JOYSTICK_DIRECTINPUT, "0");
            EngineLog.Info("Gamepads that need DirectInput are left out until \"Delete stored data\" is pressed on the start screen.");
        }

        // A slow search is noted while it is still running, because many players end a game that does not respond.
        using (OperatingSystem.IsWindows() ? new Timer(_ => NoteSlowSearch(slowSearches + 1), null, SlowSearchMs, Timeout.Infinite) : null)
        {
            if (!SDL_InitSubSystem(SDL_InitFlags.SDL_INIT_GAMEPAD))
                EngineLog.Warning($"Gamepads cannot be used: {SDL_GetError()}");
        }

        // A count of 1 that is still 1 means that this search was quick, so the row is broken and
        // starts again. Had it been slow, the timer would have stored 2 by now, which must stay
        // for the next start.
        if (slowSearches == 1 && KeyValueStore.Shared.GetInt(SlowSearchesKey) == 1)
            KeyValueStore.Shared.Delete(SlowSearchesKey);
    }

    /// <summary>
    /// Runs on a thread of the pool, while the window's thread is still stuck in the search.
    /// </summary>
    private static void NoteSlowSearch(int count)
    {
        EngineLog.Warning("The search for gamepads takes long.");
        KeyValueStore.Shared.Set(SlowSearchesKey, count);
    }

    private InputEvent? TranslateGamepad(in SDL_Event e)
    {
        switch (e.Type)
        {
            // SDL also sends this for gamepads that were connected before the start, so they need
            // no search of their own.
            case SDL_EventType.SDL_EVENT_GAMEPAD_ADDED:
                return AddGamepad(e.gdevice.which);
            case SDL_EventType.SDL_EVENT_GAMEPAD_REMOVED:
                return RemoveGamepad((int)e.gdevice.which);

            case SDL_EventType.SDL_EVENT_GAMEPAD_BUTTON_DOWN:
            case SDL_EventType.SDL_EVENT_GAMEPAD_BUTTON_UP:
                return new InputEvent(e.gbutton.down ? InputEventKind.GamepadDown : InputEventKind.GamepadUp)
                {
                    Device = (int)e.gbutton.which,
                    Code = e.gbutton.button,
                    Value = e.gbutton.down ? 1 : 0
                };

            case SDL_EventType.SDL_EVENT_GAMEPAD_AXIS_MOTION:
                // SDL's sticks count downwards on the Y axes; the sign is changed so that up is
                // positive.
                bool pointsDown = e.gaxis.Axis is SDL_GamepadAxis.SDL_GAMEPAD_AXIS_LEFTY or SDL_GamepadAxis.SDL_GAMEPAD_AXIS_RIGHTY;
                // -32768 / 32767 is slightly below -1 and is cut off. A stick at rest gives 0,
                // which MarkSyntheticEvents takes for a release.
                float value = Math.Max(-1, e.gaxis.value / AxisRange);
                return new InputEvent(InputEventKind.GamepadAxis)
                {
                    Device = (int)e.gaxis.which,
                    Code = e.gaxis.axis,
                    Value = pointsDown ? -value : value
                };

            default:
                return null;
        }
    }

    /// <summary>
    /// SDL sends buttons and axes only for an opened gamepad. If opening fails, the game is not
    /// told of the device at all.
    /// </summary>
    private InputEvent? AddGamepad(SDL_JoystickID id)
    {
        SDL_Gamepad* gamepad = SDL_OpenGamepad(id);
        if (gamepad == null)
        {
            EngineLog.Warning($"A gamepad cannot be used: {SDL_GetError()}");
            return null;
        }

        _gamepads[(int)id] = (nint)gamepad;
        return new InputEvent(InputEventKind.DeviceAdded) { Code = (int)DeviceKind.Gamepad, Device = (int)id, Text = SDL_GetGamepadName(gamepad) };
    }

    private InputEvent? RemoveGamepad(int id)
    {
        // A gamepad that could not be opened has no entry, so the game gets no removal for a
        // device it was never told of.
        if (!_gamepads.Remove(id, out nint gamepad))
            return null;

        SDL_CloseGamepad((SDL_Gamepad*)gamepad);
        return new InputEvent(InputEventKind.DeviceRemoved) { Code = (int)DeviceKind.Gamepad, Device = id };
    }

    /// <summary>
    /// Dispose calls this before it shuts SDL down, while the pointers are still valid. Clearing
    /// the dictionary keeps closed pads from being looked up.
    /// </summary>
    private void CloseGamepads()
    {
        foreach (nint gamepad in _gamepads.Values)
            SDL_CloseGamepad((SDL_Gamepad*)gamepad);
        _gamepads.Clear();
    }
}
