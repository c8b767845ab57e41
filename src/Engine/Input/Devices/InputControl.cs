namespace Vantrel.Engine;

public enum ControlKind { Button, Axis, Vector }

/// <summary>A control of a device: a button, an axis or a vector. It may also be a part or a combination of others.</summary>
public sealed class InputControl
{
    private readonly Func<float[], Vector2> _read;

    internal InputControl(InputDevice device, string name, ControlKind kind, Func<float[], Vector2> read)
    {
        Device = device;
        Name = name;
        Kind = kind;
        _read = read;
    }

    public InputDevice Device { get; }

    /// <summary>Path of the control within its device, as in "leftStick/up".</summary>
    public string Name { get; }
    public ControlKind Kind { get; }

    /// <summary>Functions of the control: "Back", "Submit", "Cancel".</summary>
    public IReadOnlyList<string> Usages { get; init; } = [];

    /// <summary>Whether the control is left out when the player assigns one, like "either Ctrl key".</summary>
    public bool IsDerived { get; init; }

    /// <summary>Index of a key's, button's or trigger's value in the device's state, or -1.</summary>
    internal int Code { get; init; } = -1;

    /// <summary>Path for bindings: "&lt;Gamepad&gt;/leftStick/up".</summary>
    public string Path => $"<{Device.Layout}>/{Name}";

    /// <summary>Short label for the player: "W", "LMB", "LT".</summary>
    public string Label => Device.LabelOf(this);

    public float Value => Vector.X;
    public Vector2 Vector => _read(Device.Values);

    /// <summary>False for the axes and vectors of mouse and touchscreen.</summary>
    internal bool ReturnsToRest => Kind == ControlKind.Button || Device is Gamepad;

    /// <summary>Value for the game's actions, without input that the interface has used.</summary>
    internal Vector2 VectorForActions => _read(Device.ActionValues);

    /// <summary>Value in the given state of the device.</summary>
    internal Vector2 ReadFrom(float[] values) => _read(values);

    /// <summary>Whether this event alone moves the control.</summary>
    internal bool IsMovedBy(in InputEvent e)
    {
        float[] values = new float[Device.Values.Length];
        return Device.Apply(e, values) && _read(values) != Vector2.Zero;
    }

    /// <summary>Resets every value in a state of the device that moves this control.</summary>
    internal void LetGo(float[] values)
    {
        float[] alone = new float[values.Length];
        for (int i = 0; i < values.Length; i++)
        {
            alone[i] = values[i];
            if (alone[i] != 0 && _read(alone) != Vector2.Zero)
                values[i] = 0;
            alone[i] = 0;
        }
    }

    public override string ToString() => Path;
}
