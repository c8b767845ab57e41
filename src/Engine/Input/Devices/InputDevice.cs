namespace Vantrel.Engine;

/// <summary>Base class of input devices. The state is an array of numbers, which events change and controls read.</summary>
public abstract class InputDevice
{
    private readonly List<InputControl> _controls = [];
    private readonly Dictionary<string, InputControl> _byName = new(StringComparer.OrdinalIgnoreCase);
    private readonly HashSet<int> _pressed = [];

    private protected InputDevice(DeviceKind kind, int id, int valueCount)
    {
        Kind = kind;
        Id = id;
        Values = new float[valueCount];
        ActionValues = new float[valueCount];
        PlainValues = new float[valueCount];
        Name = Layout;
    }

    public DeviceKind Kind { get; }

    /// <summary>Distinguishes devices of the same kind.</summary>
    public int Id { get; }

    /// <summary>Name in control paths: "Keyboard", "Gamepad".</summary>
    public string Layout => Kind.ToString();

    /// <summary>Name of the device if it is known, otherwise its kind.</summary>
    public string Name { get; internal init; }
    public bool IsConnected { get; internal set; }
    public IReadOnlyList<InputControl> Controls => _controls;
    internal float[] Values { get; }

    /// <summary>State for the game's actions, without input that the interface has used.</summary>
    internal float[] ActionValues { get; }

    /// <summary>Like <see cref="ActionValues"/>, but for bindings without a modifier: shortcuts can take or delay their keys.</summary>
    internal float[] PlainValues { get; }
    internal IInputHardware? Hardware { get; set; }

    /// <summary>The control of this name, as in "leftStick/up".</summary>
    public InputControl? Find(string name) => _byName.GetValueOrDefault(name);

    /// <summary>
    /// Applies an event to a state of this device. Returns false for an event that does not count, such as the release of a control that was not
    /// held.
    /// </summary>
    internal abstract bool Apply(in InputEvent e, float[] values);

    /// <summary>Adds events that release everything held, marked as not made by the player.</summary>
    internal abstract void CollectHeld(List<InputEvent> into, double time);

    /// <summary>Resets movements, which count for one frame only.</summary>
    internal virtual bool ResetDeltas(float[] values) => false;

    internal abstract string LabelOf(InputControl control);

    /// <summary>Applies an event to this device. Returns false if it does not count, and must not be passed on.</summary>
    internal bool Take(in InputEvent e)
    {
        if (!Apply(e, Values))
            return false;

        if (e.Kind is InputEventKind.KeyDown or InputEventKind.MouseDown or InputEventKind.GamepadDown && !e.IsRepeat)
            _pressed.Add(e.Code);
        return true;
    }

    internal void BeginFrame()
    {
        _pressed.Clear();
        ResetDeltas(Values);
    }

    private protected bool WasPressed(int code) => _pressed.Contains(code);

    private protected void Add(string name, ControlKind kind, Func<float[], Vector2> read, bool isDerived = false) =>
        Add(new InputControl(this, name, kind, read) { IsDerived = isDerived });

    /// <summary>Adds a button, such as a key or a trigger, whose state is the value at this index.</summary>
    private protected void AddButton(string name, int code, params string[] usages) =>
        Add(new InputControl(this, name, ControlKind.Button, values => new Vector2(values[code], 0)) { Code = code, Usages = usages });

    /// <summary>Adds a vector with its parts: the whole, x and y, and a button for each direction.</summary>
    private protected void AddStick(string name, Func<float[], Vector2> read, bool isDirectionDerived)
    {
        Add(name, ControlKind.Vector, read);
        Add(name + "/x", ControlKind.Axis, values => new Vector2(read(values).X, 0));
        Add(name + "/y", ControlKind.Axis, values => new Vector2(read(values).Y, 0));
        Add(name + "/up", ControlKind.Button, values => new Vector2(Math.Max(0, read(values).Y), 0), isDirectionDerived);
        Add(name + "/down", ControlKind.Button, values => new Vector2(Math.Max(0, -read(values).Y), 0), isDirectionDerived);
        Add(name + "/left", ControlKind.Button, values => new Vector2(Math.Max(0, -read(values).X), 0), isDirectionDerived);
        Add(name + "/right", ControlKind.Button, values => new Vector2(Math.Max(0, read(values).X), 0), isDirectionDerived);
    }

    /// <summary>Converts "LeftShoulder" to its form in paths.</summary>
    private protected static string PathName(string enumName) => char.ToLowerInvariant(enumName[0]) + enumName[1..];

    /// <summary>Converts "LeftShoulder" to a text for players.</summary>
    private protected static string PlainName(string enumName) =>
        string.Concat(enumName.Select((c, i) => i == 0 ? char.ToUpperInvariant(c).ToString() : char.IsUpper(c) ? " " + c : c.ToString()));

    private void Add(InputControl control)
    {
        _controls.Add(control);
        _byName.Add(control.Name, control);
    }
}
