namespace Vantrel.Engine;

public enum ControlKind { Button, Axis, Vector }

/// <summary>Something on a device that can be pressed, pushed or turned, or a part or sum of such things.</summary>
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

    /// <summary>Where it is on its device, as in "leftStick/up".</summary>
    public string Name { get; }
    public ControlKind Kind { get; }

    /// <summary>What it is for on most devices: "Back", "Submit", "Cancel".</summary>
    public IReadOnlyList<string> Usages { get; init; } = [];

    /// <summary>True if it only repeats others, like "either Ctrl key". Nobody means it who presses a key to choose it.</summary>
    public bool IsDerived { get; init; }

    /// <summary>The number of a single key or button on its device, or -1.</summary>
    internal int Code { get; init; } = -1;

    /// <summary>As bindings name it: "&lt;Gamepad&gt;/leftStick/up".</summary>
    public string Path => $"<{Device.Layout}>/{Name}";

    /// <summary>A short text for the player: "W", "LMB", "LT".</summary>
    public string Label => Device.LabelOf(this);

    public float Value => Vector.X;
    public Vector2 Vector => _read(Device.Values);

    /// <summary>False for places, which stay where they are.</summary>
    internal bool ReturnsToRest => Kind == ControlKind.Button || Device is Gamepad;

    /// <summary>Its value for the game's actions, who do not see what the interface claimed.</summary>
    internal Vector2 VectorForActions => _read(Device.ActionValues);

    /// <summary>Its value in any state of the device.</summary>
    internal Vector2 ReadFrom(float[] values) => _read(values);

    /// <summary>True if this event alone moves it.</summary>
    internal bool IsMovedBy(in InputEvent e)
    {
        float[] values = new float[Device.Values.Length];
        return Device.Apply(e, values) && _read(values) != Vector2.Zero;
    }

    /// <summary>Lets go of all that moves it, in a state of the device.</summary>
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
