namespace Vantrel.Engine;

/// <summary>
/// Simulates mouse, keyboard and a gamepad for a program. The caller sets what should be held; the simulator queues the events
/// that lead there, which are processed like all input.
/// </summary>
public sealed class InputSimulator(InputDevices devices)
{
    /// <summary>ID of the virtual gamepad, far from those that the system assigns.</summary>
    private const int VirtualGamepad = 1 << 20;

    private static readonly (Key Left, Key Right, KeyModifiers Modifier)[] ModifierKeys =
    [
        (Key.LeftShift, Key.RightShift, KeyModifiers.Shift), (Key.LeftCtrl, Key.RightCtrl, KeyModifiers.Control),
        (Key.LeftAlt, Key.RightAlt, KeyModifiers.Alt), (Key.LeftMeta, Key.RightMeta, KeyModifiers.Meta)
    ];

    private readonly HashSet<Key> _keys = [];
    private readonly HashSet<GamepadButton> _padButtons = [];
    private readonly float[] _padAxes = new float[6];
    private MouseButton? _mouseButton;
    private Vector2 _mousePosition;
    private int? _gamepad;
    private bool _hasVirtualGamepad;

    private KeyModifiers Modifiers
    {
        get
        {
            KeyModifiers modifiers = KeyModifiers.None;
            foreach ((Key left, Key right, KeyModifiers modifier) in ModifierKeys)
            {
                if (_keys.Contains(left) || _keys.Contains(right))
                    modifiers |= modifier;
            }

            return modifiers;
        }
    }

    /// <summary>Moves the pointer, with one button held or none.</summary>
    /// <param name="position">In pixels from the lower left.</param>
    /// <param name="time">Time of the host's real clock; 0 for now.</param>
    public void SetMouse(Vector2 position, MouseButton? held, double time = 0)
    {
        _mousePosition = position;
        devices.Queue(new InputEvent(InputEventKind.MouseMove) { Position = position, Modifiers = Modifiers, Time = time });
        if (held == _mouseButton)
            return;

        if (_mouseButton is { } before)
            devices.Queue(new InputEvent(InputEventKind.MouseUp) { Code = (int)before, Position = position, Modifiers = Modifiers, Time = time });
        if (held is { } now)
            devices.Queue(new InputEvent(InputEventKind.MouseDown) { Code = (int)now, Position = position, Modifiers = Modifiers, Time = time });
        _mouseButton = held;
    }

    public void Scroll(Vector2 position, float notches)
    {
        SetMouse(position, null);
        devices.Queue(new InputEvent(InputEventKind.MouseWheel) { Position = position, Delta = new Vector2(0, notches), Modifiers = Modifiers });
    }

    /// <summary>Holds exactly these keys.</summary>
    public void SetKeys(IReadOnlyCollection<Key> held)
    {
        foreach (Key key in _keys.Except(held).ToArray())
            Turn(key, isDown: false);

        // Modifiers go down first, in whatever order the keys were given, so that they apply to the other keys.
        foreach (Key key in held.Except(_keys).OrderByDescending(static key => key >= Key.LeftCtrl).ToArray())
            Turn(key, isDown: true);
    }

    public void Type(string text) => devices.Queue(new InputEvent(InputEventKind.Text) { Text = text });

    /// <summary>Sets the state of a connected gamepad, or of a virtual one.</summary>
    public void SetGamepad(IReadOnlyCollection<GamepadButton> held, Vector2 leftStick, Vector2 rightStick, float leftTrigger, float rightTrigger)
    {
        if (!_hasVirtualGamepad && !devices.Gamepads.Any(known => known.Id == _gamepad))
            ForgetGamepad();
        int gamepad = _gamepad ??= FindGamepad();
        foreach (GamepadButton button in _padButtons.Except(held).ToArray())
            Turn(gamepad, button, isDown: false);
        foreach (GamepadButton button in held.Except(_padButtons).ToArray())
            Turn(gamepad, button, isDown: true);

        ReadOnlySpan<float> axes = [leftStick.X, leftStick.Y, rightStick.X, rightStick.Y, leftTrigger, rightTrigger];
        for (int axis = 0; axis < axes.Length; axis++)
        {
            if (_padAxes[axis] == axes[axis])
                continue;

            _padAxes[axis] = axes[axis];
            devices.Queue(new InputEvent(InputEventKind.GamepadAxis) { Device = gamepad, Code = axis, Value = axes[axis] });
        }
    }

    /// <summary>Releases everything, and removes the virtual gamepad.</summary>
    public void ReleaseAll()
    {
        if (_mouseButton is not null)
            SetMouse(_mousePosition, null);
        SetKeys([]);
        if (_gamepad is null)
            return;

        SetGamepad([], default, default, 0, 0);
        if (_hasVirtualGamepad)
            devices.Queue(new InputEvent(InputEventKind.DeviceRemoved) { Code = (int)DeviceKind.Gamepad, Device = VirtualGamepad });
        (_gamepad, _hasVirtualGamepad) = (null, false);
    }

    private void Turn(Key key, bool isDown)
    {
        if (isDown)
            _keys.Add(key);
        else
            _keys.Remove(key);
        devices.Queue(new InputEvent(isDown ? InputEventKind.KeyDown : InputEventKind.KeyUp)
        {
            Code = (int)key,
            // Text fields need the symbol to recognize shortcuts.
            Symbol = devices.Keyboard.Hardware?.SymbolOf(key) ?? 0,
            Modifiers = Modifiers
        });
    }

    private void Turn(int gamepad, GamepadButton button, bool isDown)
    {
        if (isDown)
            _padButtons.Add(button);
        else
            _padButtons.Remove(button);
        devices.Queue(new InputEvent(isDown ? InputEventKind.GamepadDown : InputEventKind.GamepadUp) { Device = gamepad, Code = (int)button });
    }

    /// <summary>
    /// Clears the state of a gamepad that was unplugged. Queues no releases: unplugging has already released everything held on it.
    /// </summary>
    private void ForgetGamepad()
    {
        _gamepad = null;
        _padButtons.Clear();
        Array.Clear(_padAxes);
    }

    private int FindGamepad()
    {
        if (devices.CurrentGamepad is { } real)
            return real.Id;

        _hasVirtualGamepad = true;
        devices.Queue(new InputEvent(InputEventKind.DeviceAdded) { Code = (int)DeviceKind.Gamepad, Device = VirtualGamepad, Text = "Virtual gamepad" });
        return VirtualGamepad;
    }
}
