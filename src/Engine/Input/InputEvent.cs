namespace Vantrel.Engine;

public enum InputEventKind : byte
{
    KeyDown, KeyUp,
    /// <summary>Text that was entered, and text that an input method is still composing.</summary>
    Text, Composition,
    MouseMove, MouseDown, MouseUp, MouseWheel,
    TouchDown, TouchMove, TouchUp,
    GamepadDown, GamepadUp, GamepadAxis,
    /// <summary>
    /// A device was connected or disconnected; <see cref="InputEvent.Code"/> is its <see cref="DeviceKind"/>. For a new gamepad,
    /// <see cref="InputEvent.Text"/> is its name.
    /// </summary>
    DeviceAdded, DeviceRemoved,
    /// <summary>The labels of keys have changed.</summary>
    LayoutChanged,
    FocusLost, FocusGained
}

public enum DeviceKind : byte { Keyboard, Mouse, Touchscreen, Gamepad }

[Flags]
public enum KeyModifiers : byte { None = 0, Shift = 1, Control = 2, Alt = 4, Meta = 8 }

/// <summary>An event of an input device or of the window.</summary>
public readonly record struct InputEvent(InputEventKind Kind)
{
    /// <summary>Seconds on the clock of the host's real time.</summary>
    public double Time { get; init; }

    /// <summary>ID of the gamepad or finger; 0 for keyboard and mouse.</summary>
    public int Device { get; init; }

    /// <summary>Mostly a <see cref="Key"/>, <see cref="MouseButton"/>, <see cref="GamepadButton"/> or <see cref="GamepadAxis"/>.</summary>
    public int Code { get; init; }

    /// <summary>Symbol of the key on the player's layout: a Unicode character, or a number from 0x20000000 on for keys without one.</summary>
    public int Symbol { get; init; }

    public KeyModifiers Modifiers { get; init; }

    /// <summary>Whether the key was already down: it repeats, or was still held when the window got the focus back.</summary>
    public bool IsRepeat { get; init; }

    /// <summary>Whether the player did not make this release, for example because the window lost the focus.</summary>
    public bool IsCancelled { get; init; }

    /// <summary>Pixels from the lower left of the window.</summary>
    public Vector2 Position { get; init; }

    /// <summary>Movement in pixels or mouse steps, or rotation of the wheel in notches; up and right are positive.</summary>
    public Vector2 Delta { get; init; }

    /// <summary>-1 to 1 for an axis, 0 to 1 for a trigger, the pressure for a finger.</summary>
    public float Value { get; init; }

    public string? Text { get; init; }
}
