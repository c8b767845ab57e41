namespace Vantrel.Engine;

/// <summary>
/// A pointer for the screens that a gamepad moves: the left stick points, the lower face button clicks, the right stick scrolls.
/// The game's actions never hear of it, and not of a press that a screen has used.
/// </summary>
public sealed class VirtualMouse(InputDevices devices, UiInput input)
{
    private const float NotchesPerSecond = 20;

    private bool _isPressed;

    /// <summary>In pixels from the lower left.</summary>
    public Vector2 Position { get; set; }

    /// <summary>Pixels a second with the stick at its edge.</summary>
    public float Speed { get; set; }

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
        Vector2 way = point * MathF.Min(point.Length(), 1) * Speed * seconds;
        Position = Vector2.Clamp(Position + way, Vector2.Zero, new Vector2(screen.X, screen.Y));
        if (way != default)
            Send(InputEventKind.MouseMove);
        if (scroll != default)
            input.Take(new InputEvent(InputEventKind.MouseWheel) { Position = Position, Delta = scroll * NotchesPerSecond * seconds });

        ReadOnlySpan<InputEvent> events = devices.Events;
        for (int i = 0; i < events.Length; i++)
        {
            if (events[i] is { Kind: InputEventKind.GamepadDown or InputEventKind.GamepadUp, Code: (int)GamepadButton.South } && Click(events[i]))
                devices.Claim(i);
        }
    }

    /// <summary>Ends a drag without a click, when the pointer goes.</summary>
    public void LetGo() => Click(new InputEvent(InputEventKind.GamepadUp) { IsCancelled = true });

    private bool Click(in InputEvent button)
    {
        bool isPress = button.Kind == InputEventKind.GamepadDown;
        if (isPress == _isPressed)
            return false;

        _isPressed = isPress;
        if (isPress)
            Send(InputEventKind.MouseMove);
        return input.Take(new InputEvent(isPress ? InputEventKind.MouseDown : InputEventKind.MouseUp) { Position = Position, Time = button.Time, IsCancelled = button.IsCancelled });
    }

    private void Send(InputEventKind kind) => input.Take(new InputEvent(kind) { Position = Position });
}
