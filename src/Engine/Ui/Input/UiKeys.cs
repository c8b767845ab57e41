/*
 * Turns hardware key codes and gamepad button numbers into toolkit keys, through switch tables
 * that keep no state. A keyboard event takes two steps in UiInput.SendKey: Physical maps the usage
 * to a position, then Printed combines that position with the typed symbol to choose the logical
 * key. Gamepad buttons go through FromGamepad alone, and its None result makes UiInput leave the
 * event to the game. Codes without an entry give None instead of throwing. The ranges add an
 * offset to an enum member, so they rely on the toolkit's members being consecutive.
 */
using Avalonia.Input;
using UiKey = Avalonia.Input.Key;

namespace Vantrel.Engine;

/// <summary>Converts keys and gamepad buttons to the toolkit's keys.</summary>
internal static class UiKeys
{
    /// <summary>
    /// Covers 26 usages, 4 to 29. Usage 4 gives PhysicalKey.A whatever the layout prints there; if
    /// its symbol is 'q', Printed returns Q.
    /// </summary>
    private const int FirstLetter = 4;
    /// <summary>
    /// Usage 30 is the digit 1, not 0, so 34 gives Digit1 + 4 = Digit5.
    /// </summary>
    private const int FirstDigit = 30;
    /// <summary>
    /// Inclusive. Zero follows nine in the usages but precedes one in the enum, so 39 needs its own
    /// case: the offset would lead past Digit9.
    /// </summary>
    private const int LastDigit = 38;
    /// <summary>
    /// Twelve keys, 58 to 69; 69 gives F1 + 11 = F12.
    /// </summary>
    private const int FirstFunctionKey = 58;
    /// <summary>
    /// F13 to F24 are a separate block, 104 to 115, because other keys occupy the usages after F12.
    /// </summary>
    private const int FirstHighFunctionKey = 104;
    /// <summary>
    /// Nine keys, 89 to 97, with zero apart at 98. Usage 93 gives NumPad5, and Printed keeps it a
    /// number pad key even when its symbol is '5'.
    /// </summary>
    private const int FirstNumPadDigit = 89;

    /// <summary>The physical key for a USB usage ID.</summary>
    public static PhysicalKey Physical(int usage) => usage switch
    {
        >= FirstLetter and < FirstLetter + 26 => PhysicalKey.A + (usage - FirstLetter),
        >= FirstDigit and <= LastDigit => PhysicalKey.Digit1 + (usage - FirstDigit),
        39 => PhysicalKey.Digit0,
        40 => PhysicalKey.Enter,
        41 => PhysicalKey.Escape,
        42 => PhysicalKey.Backspace,
        43 => PhysicalKey.Tab,
        44 => PhysicalKey.Space,
        45 => PhysicalKey.Minus,
        46 => PhysicalKey.Equal,
        47 => PhysicalKey.BracketLeft,
        48 => PhysicalKey.BracketRight,
        49 or 50 => PhysicalKey.Backslash,
        51 => PhysicalKey.Semicolon,
        52 => PhysicalKey.Quote,
        53 => PhysicalKey.Backquote,
        54 => PhysicalKey.Comma,
        55 => PhysicalKey.Period,
        56 => PhysicalKey.Slash,
        57 => PhysicalKey.CapsLock,
        >= FirstFunctionKey and < FirstFunctionKey + 12 => PhysicalKey.F1 + (usage - FirstFunctionKey),
        70 => PhysicalKey.PrintScreen,
        71 => PhysicalKey.ScrollLock,
        72 => PhysicalKey.Pause,
        73 => PhysicalKey.Insert,
        74 => PhysicalKey.Home,
        75 => PhysicalKey.PageUp,
        76 => PhysicalKey.Delete,
        77 => PhysicalKey.End,
        78 => PhysicalKey.PageDown,
        79 => PhysicalKey.ArrowRight,
        80 => PhysicalKey.ArrowLeft,
        81 => PhysicalKey.ArrowDown,
        82 => PhysicalKey.ArrowUp,
        83 => PhysicalKey.NumLock,
        84 => PhysicalKey.NumPadDivide,
        85 => PhysicalKey.NumPadMultiply,
        86 => PhysicalKey.NumPadSubtract,
        87 => PhysicalKey.NumPadAdd,
        88 => PhysicalKey.NumPadEnter,
        >= FirstNumPadDigit and < FirstNumPadDigit + 9 => PhysicalKey.NumPad1 + (usage - FirstNumPadDigit),
        98 => PhysicalKey.NumPad0,
        99 => PhysicalKey.NumPadDecimal,
        100 => PhysicalKey.IntlBackslash,
        101 => PhysicalKey.ContextMenu,
        103 => PhysicalKey.NumPadEqual,
        >= FirstHighFunctionKey and < FirstHighFunctionKey + 12 => PhysicalKey.F13 + (usage - FirstHighFunctionKey),
        224 => PhysicalKey.ControlLeft,
        225 => PhysicalKey.ShiftLeft,
        226 => PhysicalKey.AltLeft,
        227 => PhysicalKey.MetaLeft,
        228 => PhysicalKey.ControlRight,
        229 => PhysicalKey.ShiftRight,
        230 => PhysicalKey.AltRight,
        231 => PhysicalKey.MetaRight,
        _ => PhysicalKey.None
    };

    /// <summary>
    /// Letters and digits by their printed symbols, so that Ctrl+C copies on every layout. Other keys, such as letters that are not
    /// Latin, by their position on a QWERTY keyboard.
    /// </summary>
    public static UiKey Printed(int symbol, PhysicalKey physical) => symbol switch
    {
        >= 'a' and <= 'z' => UiKey.A + (symbol - 'a'),
        >= '0' and <= '9' when physical is < PhysicalKey.NumPad0 or > PhysicalKey.NumPad9 => UiKey.D0 + (symbol - '0'),
        _ => physical.ToQwertyKey()
    };

    /// <summary>The key that does in a menu what this gamepad button means; none for buttons without a meaning there.</summary>
    public static UiKey FromGamepad(int button) => button switch
    {
        0 => UiKey.Enter,
        1 => UiKey.Escape,
        11 => UiKey.Up,
        12 => UiKey.Down,
        13 => UiKey.Left,
        14 => UiKey.Right,
        _ => UiKey.None
    };
}
