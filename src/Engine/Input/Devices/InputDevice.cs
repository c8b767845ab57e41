namespace Vantrel.Engine;

/// <summary>
/// A device and what it reports. Its state is a row of numbers that events change, and controls read.
/// </summary>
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

    /// <summary>Tells devices of one kind apart.</summary>
    public int Id { get; }

    /// <summary>What paths call it: "Keyboard", "Gamepad".</summary>
    public string Layout => Kind.ToString();

    /// <summary>What its maker calls it.</summary>
    public string Name { get; internal init; }
    public bool IsConnected { get; internal set; }
    public IReadOnlyList<InputControl> Controls => _controls;
    internal float[] Values { get; }

    /// <summary>The state as the game's actions see it, who know nothing of what the interface claimed.</summary>
    internal float[] ActionValues { get; }

    /// <summary>The same without what a short cut has taken, for all bindings without a modifier.</summary>
    internal float[] PlainValues { get; }
    internal IInputHardware? Hardware { get; set; }

    /// <summary>The control of this name, as in "leftStick/up".</summary>
    public InputControl? Find(string name) => _byName.GetValueOrDefault(name);

    /// <summary>Writes an event into a state of this device. False for a release of what was not held.</summary>
    internal abstract bool Apply(in InputEvent e, float[] values);

    /// <summary>Adds the events that let go of everything held, marked as not meant by the player.</summary>
    internal abstract void CollectHeld(List<InputEvent> into, double time);

    /// <summary>Movement counts for one frame only.</summary>
    internal virtual bool ResetDeltas(float[] values) => false;

    internal abstract string LabelOf(InputControl control);

    /// <summary>Takes an event of this device in. False if it says nothing new and should not be passed on.</summary>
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

    /// <summary>A key, button or trigger, whose state is the number at this place.</summary>
    private protected void AddButton(string name, int code, params string[] usages) =>
        Add(new InputControl(this, name, ControlKind.Button, values => new Vector2(values[code], 0)) { Code = code, Usages = usages });

    /// <summary>A pair of axes with its parts: the whole, x and y, and a button for each direction.</summary>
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

    /// <summary>"LeftShoulder" as paths write it.</summary>
    private protected static string PathName(string enumName) => char.ToLowerInvariant(enumName[0]) + enumName[1..];

    /// <summary>"LeftShoulder" as players read it.</summary>
    private protected static string PlainName(string enumName) =>
        string.Concat(enumName.Select((c, i) => i == 0 ? char.ToUpperInvariant(c).ToString() : char.IsUpper(c) ? " " + c : c.ToString()));

    private void Add(InputControl control)
    {
        _controls.Add(control);
        _byName.Add(control.Name, control);
    }
}
