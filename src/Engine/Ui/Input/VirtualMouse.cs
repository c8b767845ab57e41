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

    public static bool IsMovedBy(InputControl control) => control.Device is Gamepad && control.Name.Split('/')[0] == "leftStick";

    /// <summary>The press or release of a mouse that an event of a gamepad stands for, if any.</summary>
    public InputEvent? AsClick(in InputEvent e) => e is { Kind: InputEventKind.GamepadDown or InputEventKind.GamepadUp, Code: (int)GamepadButton.South }
        ? new InputEvent(e.Kind == InputEventKind.GamepadDown ? InputEventKind.MouseDown : InputEventKind.MouseUp) { Position = Position, Time = e.Time, IsCancelled = e.IsCancelled }
        : null;

    /// <summary>Call it when the frame's events have arrived, before the screens look at them.</summary>
    public void Step(float seconds, Int2 screen)
    {
        Vector2 point = default, scroll = default;
        for (int i = 0; i < devices.Gamepads.Count; i++)
        {
            point += devices.Gamepads[i].LeftStick;
            scroll += devices.Gamepads[i].RightStick;
        }

        // Slow near the middle, so that a small button can be hit.
        Delta = point * MathF.Min(point.Length(), 1) * Speed * seconds;
        Scroll = scroll * NotchesPerSecond * seconds;
        Position = Vector2.Clamp(Position + Delta, Vector2.Zero, new Vector2(screen.X, screen.Y));
        if (Delta != default)
            Send(InputEventKind.MouseMove);
        if (Scroll != default)
            input.Take(new InputEvent(InputEventKind.MouseWheel) { Position = Position, Delta = Scroll });

        ReadOnlySpan<InputEvent> events = devices.Events;
        for (int i = 0; i < events.Length; i++)
        {
            if (AsClick(events[i]) is { } click && Click(click))
                devices.Claim(i);
        }
    }

    /// <summary>Ends a drag without a click, when the pointer goes.</summary>
    public void LetGo() => Click(new InputEvent(InputEventKind.MouseUp) { Position = Position, IsCancelled = true });

    private bool Click(in InputEvent click)
    {
        bool isPress = click.Kind == InputEventKind.MouseDown;
        if (isPress == IsPressed)
            return false;

        IsPressed = isPress;
        if (isPress)
            Send(InputEventKind.MouseMove);
        return input.Take(click);
    }

    private void Send(InputEventKind kind) => input.Take(new InputEvent(kind) { Position = Position });
}
