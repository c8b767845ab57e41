namespace Vantrel.Engine;

/// <summary>
/// Keys by their position, named after an American keyboard; the numbers are USB usage IDs. <see cref="InputControl.Label"/>
/// gives the label on the player's layout.
/// </summary>
public enum Key
{
    None = 0,
    A = 4, B, C, D, E, F, G, H, I, J, K, L, M, N, O, P, Q, R, S, T, U, V, W, X, Y, Z,
    Digit1, Digit2, Digit3, Digit4, Digit5, Digit6, Digit7, Digit8, Digit9, Digit0,
    Enter, Escape, Backspace, Tab, Space,
    Minus, Equals, LeftBracket, RightBracket, Backslash,
    Semicolon = 51, Quote, Backquote, Comma, Period, Slash, CapsLock,
    F1, F2, F3, F4, F5, F6, F7, F8, F9, F10, F11, F12,
    PrintScreen, ScrollLock, Pause, Insert, Home, PageUp, Delete, End, PageDown,
    RightArrow, LeftArrow, DownArrow, UpArrow,
    NumLock, NumpadDivide, NumpadMultiply, NumpadMinus, NumpadPlus, NumpadEnter,
    Numpad1, Numpad2, Numpad3, Numpad4, Numpad5, Numpad6, Numpad7, Numpad8, Numpad9, Numpad0, NumpadPeriod,

    /// <summary>Next to the left Shift on European keyboards.</summary>
    AngleBracket,
    ContextMenu,
    NumpadEquals = 103,
    F13, F14, F15, F16, F17, F18, F19, F20, F21, F22, F23, F24,
    LeftCtrl = 224, LeftShift, LeftAlt, LeftMeta, RightCtrl, RightShift, RightAlt, RightMeta
}

public enum MouseButton { Left, Right, Middle, Back, Forward }

public enum GamepadAxis { LeftX, LeftY, RightX, RightY, LeftTrigger, RightTrigger }

/// <summary>The four main buttons are named by position, because their letters differ between manufacturers.</summary>
public enum GamepadButton
{
    South, East, West, North, Select, Guide, Start, LeftStickPress, RightStickPress, LeftShoulder, RightShoulder,
    DpadUp, DpadDown, DpadLeft, DpadRight,
    Misc, RightPaddle1, LeftPaddle1, RightPaddle2, LeftPaddle2, Touchpad,
    A = South, B = East, X = West, Y = North
}
