namespace Vantrel.Engine;

/// <summary>
/// A pointer that a gamepad moves over the screens: the left stick points, the lower face button clicks, the right stick scrolls.
/// The game's actions do not see it, nor presses that a screen has used.
/// </summary>
public sealed class VirtualMouse(InputDevices devices, UiInput input)
{
    private const float NotchesPerSecond = 20;

    /// <summary>In pixels from the lower left.</summary>
    public Vector2 Position { get; set; }

    /// <summary>Speed at full deflection of the stick, in pixels per second.</summary>
    public float Speed { get; set; }

    /// <summary>Movement by the stick in this frame, in pixels. The edge of the screen does not limit it.</summary>
    public Vector2 Delta { get; private set; }

    /// <summary>Rotation of the wheel in this frame, in notches.</summary>
    public Vector2 Scroll { get; private set; }

    public bool IsPressed { get; private set; }

    /// <summary>Whether the button went down in this frame.</summary>
    public bool WasPressed { get; private set; }

    public static bool IsMovedBy(InputControl control) => control.Device is Gamepad && control.Name.Split('/')[0] == "leftStick";

    /// <summary>Converts a gamepad event to the mouse press or release that it stands for, if any.</summary>
    public InputEvent? AsClick(in InputEvent e) => e is { Kind: InputEventKind.GamepadDown or InputEventKind.GamepadUp, Code: (int)GamepadButton.South }
        ? new InputEvent(e.Kind == InputEventKind.GamepadDown ? InputEventKind.MouseDown : InputEventKind.MouseUp)
        {
            Position = Position,
            Time = e.Time,
            IsCancelled = e.IsCancelled
        }
        : null;

    /// <summary>Must be called when the frame's events have arrived, before the screens process them.</summary>
    public void Step(float seconds, Int2 screen)
    {
        WasPressed = false;
        Vector2 point = default, scroll = default;
        for (int i = 0; i < devices.Gamepads.Count; i++)
        {
            // Some tools show one gamepad as two, so only the larger deflection counts.
            point = Further(point, devices.Gamepads[i].LeftStick);
            scroll = Further(scroll, devices.Gamepads[i].RightStick);
        }

        // Slow near the centre of the stick, so that small buttons can be hit.
        Delta = point * MathF.Min(point.Length(), 1) * Speed * seconds;
        Scroll = scroll * NotchesPerSecond * seconds;
        Position = Vector2.Clamp(Position + Delta, Vector2.Zero, new Vector2(screen.X, screen.Y));
        if (Delta != default)
            input.TryHandle(Now(InputEventKind.MouseMove));
        if (Scroll != default)
            input.TryHandle(Now(InputEventKind.MouseWheel) with { Delta = Scroll });

        ReadOnlySpan<InputEvent> events = devices.Events;
        for (int i = 0; i < events.Length; i++)
        {
            if (AsClick(events[i]) is { } click && Click(click))
                devices.MarkHandled(i);
        }
    }

    /// <summary>Ends a drag without a click, when the pointer disappears.</summary>
    public void LetGo() => Click(Now(InputEventKind.MouseUp) with { IsCancelled = true });

    private static Vector2 Further(Vector2 one, Vector2 other) => other.LengthSquared() > one.LengthSquared() ? other : one;

    private bool Click(in InputEvent click)
    {
        bool isPress = click.Kind == InputEventKind.MouseDown;
        if (isPress == IsPressed)
            return false;

        IsPressed = isPress;
        WasPressed |= isPress;
        if (isPress)
            input.TryHandle(Now(InputEventKind.MouseMove));
        return input.TryHandle(click);
    }

    /// <summary>Without its time, a press with a small movement would seem to last since the start of the game.</summary>
    private InputEvent Now(InputEventKind kind) => new(kind) { Position = Position, Time = devices.Host.RealNow };
}
