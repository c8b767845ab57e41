/*
 * Turns key events into an array with one number per key code, 1 while the key is down and 0
 * otherwise, and builds the named controls on top of it. The constructor registers those controls,
 * Apply writes events into the array it is given, and CollectHeld goes the other way and lists a
 * release for each code still down. LabelOf takes a control's text from the player's layout where
 * that gives a printable character, and from fixed names otherwise.
 */
namespace Vantrel.Engine;

/// <summary>All keyboards combined.</summary>
public sealed class Keyboard : InputDevice
{
    private const int KeyCount = 512;
    private const int FirstSymbolWithoutCharacter = 0x20000000;

    internal Keyboard() : base(DeviceKind.Keyboard, 0, KeyCount)
    {
        foreach (Key key in Enum.GetValues<Key>())
        {
            if (key != Key.None)
                AddButton(NameOf(key), (int)key, Usages(key));
        }

        AddEither("ctrl", Key.LeftCtrl, Key.RightCtrl);
        AddEither("shift", Key.LeftShift, Key.RightShift);
        AddEither("alt", Key.LeftAlt, Key.RightAlt);
        AddEither("meta", Key.LeftMeta, Key.RightMeta);
    }

    public bool IsDown(Key key) => Values[(int)key] > 0;
    public bool WasPressed(Key key) => WasPressed((int)key);

    internal override bool Apply(in InputEvent e, float[] values)
    {
        // The cast turns a negative code into a huge number, so one comparison rejects both ends
        // before the array is indexed.
        if ((uint)e.Code >= KeyCount)
            return false;

        bool isDown = e.Kind == InputEventKind.KeyDown;
        // Releasing a key that is not down changes nothing, so it is reported as not applied.
        if (!isDown && values[e.Code] == 0)
            return false;

        values[e.Code] = isDown ? 1 : 0;
        return true;
    }

    internal override void CollectHeld(List<InputEvent> into, double time)
    {
        for (int code = 0; code < KeyCount; code++)
        {
            if (Values[code] > 0)
                into.Add(new InputEvent(InputEventKind.KeyUp) { Code = code, Time = time, IsCancelled = true });
        }
    }

    internal override string LabelOf(InputControl control)
    {
        // Derived controls such as "ctrl" stand for two keys, so there is no single code to look
        // up.
        if (control.IsDerived)
            return PlainName(control.Name);

        var key = (Key)control.Code;

        // Digit keys are always labelled by their digits, though some layouts need Shift for these.
        int symbol = key is >= Key.Digit1 and <= Key.Digit0 ? 0 : Hardware?.SymbolOf(key) ?? 0;
        // ConvertFromUtf32 throws on surrogates and on numbers above 0x10FFFF, hence the validity
        // check. Symbol 113 ("q") becomes "Q", while 0 and the space fall through to the plain
        // label.
        if (symbol is > ' ' and < FirstSymbolWithoutCharacter && System.Text.Rune.IsValid(symbol) && key is not Key.Delete)
            return char.ConvertFromUtf32(symbol).ToUpperInvariant();

        return PlainLabel(key);
    }

    /// <summary>
    /// Taking the larger value keeps the control pressed until both keys are up: left 0 and right 1
    /// still give 1.
    /// </summary>
    private void AddEither(string name, Key left, Key right) =>
        Add(name, ControlKind.Button, values => new Vector2(Math.Max(values[(int)left], values[(int)right]), 0), isDerived: true);

    /// <summary>
    /// Digit0 follows Digit9 in the enum, so the range covers all ten digits; Digit7 becomes "7".
    /// </summary>
    private static string NameOf(Key key) =>
        key is >= Key.Digit1 and <= Key.Digit0 ? key.ToString()["Digit".Length..] : PathName(key.ToString());

    private static string[] Usages(Key key) => key switch
    {
        Key.Escape => ["Back", "Cancel"],
        Key.Enter => ["Submit"],
        _ => []
    };

    /// <summary>Label that does not depend on the player's layout.</summary>
    private static string PlainLabel(Key key) => key switch
    {
        >= Key.Digit1 and <= Key.Digit0 => NameOf(key),
        >= Key.F1 and <= Key.F12 or >= Key.F13 and <= Key.F24 => key.ToString(),
        Key.Minus => "-",
        Key.Equals => "=",
        Key.LeftBracket => "[",
        Key.RightBracket => "]",
        Key.Backslash => "\\",
        Key.Semicolon => ";",
        Key.Quote => "'",
        Key.Backquote => "`",
        Key.Comma => ",",
        Key.Period => ".",
        Key.Slash => "/",
        Key.AngleBracket => "<",
        Key.UpArrow => "Up",
        Key.DownArrow => "Down",
        Key.LeftArrow => "Left",
        Key.RightArrow => "Right",
        Key.Escape => "Esc",
        _ => PlainName(key.ToString())
    };
}
