namespace Vantrel.Engine;

/// <summary>
/// A pointer for the screens that a gamepad moves: the left stick points, the lower face button clicks, the right stick scrolls.
/// The game's actions never hear of it, and not of a press that a screen has used.
/// </summary>
public sealed class VirtualMouse(InputDevices devices, UiInput input)
{
    private const float NotchesPerSecond = 20;

    /// <summary>In pixels from the lower left.</summary>
    public Vector2 Position { get; set; }

    /// <summary>Pixels a second with the stick at its edge.</summary>
    public float Speed { get; set; }

    /// <summary>How far the stick has pushed it in this frame, in pixels. The edge of the screen does not shorten that.</summary>
    public Vector2 Delta { get; private set; }

    /// <summary>How far its wheel has turned in this frame, in notches.</summary>
    public Vector2 Scroll { get; private set; }

    public bool IsPressed { get; private set; }

    /// <summary>The press has come in this frame.</summary>
    public bool WasPressed { get; private set; }

    public static bool IsMovedBy(InputControl control) => control.Device is Gamepad && control.Name.Split('/')[0] == "leftStick";

    /// <summary>The press or release of a mouse that an event of a gamepad stands for, if any.</summary>
    public InputEvent? AsClick(in InputEvent e) => e is { Kind: InputEventKind.GamepadDown or InputEventKind.GamepadUp, Code: (int)GamepadButton.South }
        ? new InputEvent(e.Kind == InputEventKind.GamepadDown ? InputEventKind.MouseDown : InputEventKind.MouseUp) { Position = Position, Time = e.Time, IsCancelled = e.IsCancelled }
        : null;

    /// <summary>Call it when the frame's events have arrived, before the screens look at them.</summary>
    public void Step(float seconds, Int2 screen)
    {
        WasPressed = false;
        Vector2 point = default, scroll = default;
        for (int i = 0; i < devices.Gamepads.Count; i++)
        {
            // Some tools show one gamepad as two.
            point = Further(point, devices.Gamepads[i].LeftStick);
            scroll = Further(scroll, devices.Gamepads[i].RightStick);
        }

        // Slow near the middle, so that a small button can be hit.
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

    /// <summary>Ends a drag without a click, when the pointer goes.</summary>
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

    /// <summary>Without its time, a press that moves a little would seem to last since the start of the game.</summary>
    private InputEvent Now(InputEventKind kind) => new(kind) { Position = Position, Time = devices.Host.RealNow };
}
