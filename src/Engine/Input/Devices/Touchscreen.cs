namespace Vantrel.Engine;

/// <summary>A finger on the screen. The position is in pixels from the lower left.</summary>
public readonly record struct Finger(int Index, Vector2 Position, Vector2 Delta, float Pressure);

/// <summary>All touchscreens combined. Each finger gets the lowest free index when it touches down.</summary>
public sealed class Touchscreen : InputDevice
{
    public const int MaxFingers = 10;
    private const int Press = 0, X = 1, Y = 2, MoveX = 3, MoveY = 4, Pressure = 5, PerFinger = 6;

    /// <summary>The system's ID of the finger at each index, or null.</summary>
    private readonly int?[] _systemIds = new int?[MaxFingers];

    internal Touchscreen() : base(DeviceKind.Touchscreen, 0, MaxFingers * PerFinger)
    {
        for (int finger = 0; finger < MaxFingers; finger++)
        {
            int at = finger * PerFinger;
            string name = "touch" + finger;
            AddButton(name + "/press", at + Press);
            Add(name + "/position", ControlKind.Vector, values => new Vector2(values[at + X], values[at + Y]));
            Add(name + "/delta", ControlKind.Vector, values => new Vector2(values[at + MoveX], values[at + MoveY]));
            Add(name + "/pressure", ControlKind.Axis, values => new Vector2(values[at + Pressure], 0));
        }
    }

    public bool IsTouched => Array.Exists(_systemIds, static id => id is not null);

    /// <summary>The fingers that are down, ordered by index.</summary>
    public IEnumerable<Finger> Fingers
    {
        get
        {
            for (int finger = 0; finger < MaxFingers; finger++)
            {
                int at = finger * PerFinger;
                if (Values[at + Press] > 0)
                    yield return new Finger(finger, new(Values[at + X], Values[at + Y]), new(Values[at + MoveX], Values[at + MoveY]), Values[at + Pressure]);
            }
        }
    }

    /// <summary>
    /// Replaces the system's ID of a finger by its index. Returns false if there are too many fingers, or if it does not count as down.
    /// </summary>
    internal bool Number(ref InputEvent e)
    {
        int finger = Array.IndexOf(_systemIds, e.Device);
        if (finger < 0 && e.Kind == InputEventKind.TouchDown)
            finger = Array.IndexOf(_systemIds, null);
        if (finger < 0)
            return false;

        _systemIds[finger] = e.Kind == InputEventKind.TouchUp ? null : e.Device;
        e = e with { Device = finger };
        return true;
    }

    internal override bool Apply(in InputEvent e, float[] values)
    {
        int at = e.Device * PerFinger;
        bool isDown = e.Kind != InputEventKind.TouchUp;
        if (e.Kind != InputEventKind.TouchDown && values[at + Press] == 0)
            return false;

        values[at + Press] = isDown ? 1 : 0;
        values[at + Pressure] = isDown ? e.Value : 0;
        values[at + X] = e.Position.X;
        values[at + Y] = e.Position.Y;
        values[at + MoveX] += e.Delta.X;
        values[at + MoveY] += e.Delta.Y;
        return true;
    }

    internal override void CollectHeld(List<InputEvent> into, double time)
    {
        foreach (Finger finger in Fingers)
            into.Add(new InputEvent(InputEventKind.TouchUp) { Device = finger.Index, Position = finger.Position, Time = time, IsCancelled = true });
        Array.Clear(_systemIds);
    }

    internal override bool ResetDeltas(float[] values)
    {
        bool hasMoved = false;
        for (int at = 0; at < values.Length; at += PerFinger)
        {
            hasMoved |= values[at + MoveX] != 0 || values[at + MoveY] != 0;
            values[at + MoveX] = values[at + MoveY] = 0;
        }

        return hasMoved;
    }

    internal override string LabelOf(InputControl control) => "Touch";
}
