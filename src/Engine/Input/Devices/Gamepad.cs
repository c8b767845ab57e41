/*
 * Keeps a gamepad's state in one array, 32 button values followed by 6 axes, and turns it into
 * named controls, sticks and labels. Events reach Apply through the base class's Take, which
 * writes raw values; dead zones and the limits on diagonals are applied only on reading, in Stick
 * and Pad. The controls that the constructor registers read whichever state array they are given,
 * while the public properties read Values. Rumble runs the other way: SetRumble only stores
 * speeds, and RunMotors, called each frame after the events, sends them.
 */
namespace Vantrel.Engine;

/// <summary>A gamepad. Each connection creates a new instance.</summary>
public sealed class Gamepad : InputDevice
{
    /// <summary>Inner and outer dead zone: a stick at rest is never quite centred, and few reach the very edge.</summary>
    public const float DeadZone = 0.125f, OuterDeadZone = 0.925f;

    /// <summary>Smallest change of a stick or trigger that counts as made by the player.</summary>
    private const float MinAxisChange = 0.2f;

    /// <summary>
    /// Also the offset of the axes in the state: axis code 4 is at index 36.
    /// </summary>
    private const int ButtonCount = 32;
    private const int AxisCount = 6;

    // Motors stop after this time, so the command is repeated while they run.
    private const float MotorSeconds = 2;
    /// <summary>
    /// Must stay below MotorSeconds, or the motors would pause between two commands.
    /// </summary>
    private const float MotorRenewal = 1;

    /// <summary>Positions of sticks and triggers from which their movement is measured.</summary>
    private readonly float[] _lastAxes = new float[AxisCount];

    private float _lowMotor;
    private float _highMotor;
    /// <summary>
    /// Time of the last command; double.MinValue marks speeds that have not been sent yet.
    /// </summary>
    private double _motorsToldAt;

    internal Gamepad(int id, string? name) : base(DeviceKind.Gamepad, id, ButtonCount + AxisCount)
    {
        Name = name ?? Layout;
        // Enum.GetValues repeats a value that has several names, and adding a control name twice
        // would throw.
        foreach (GamepadButton button in Enum.GetValues<GamepadButton>().Distinct())
        {
            // The D-pad's directions are added below as parts of "dpad", such as "dpad/up".
            if (button is < GamepadButton.DpadUp or > GamepadButton.DpadRight)
                AddButton(NameOf(button), (int)button, Usages(button));
        }

        AddStick("dpad", values => Pad(values), isDirectionDerived: false);
        AddStick("leftStick", values => Stick(values, GamepadAxis.LeftX, GamepadAxis.LeftY), isDirectionDerived: false);
        AddStick("rightStick", values => Stick(values, GamepadAxis.RightX, GamepadAxis.RightY), isDirectionDerived: false);
        // The index lies beyond the buttons, so LabelOf does not take a trigger for a
        // GamepadButton.
        AddButton("leftTrigger", ButtonCount + (int)GamepadAxis.LeftTrigger);
        AddButton("rightTrigger", ButtonCount + (int)GamepadAxis.RightTrigger);
    }

    public Vector2 LeftStick => Stick(Values, GamepadAxis.LeftX, GamepadAxis.LeftY);
    public Vector2 RightStick => Stick(Values, GamepadAxis.RightX, GamepadAxis.RightY);
    public float RightTrigger => Values[ButtonCount + (int)GamepadAxis.RightTrigger];

    /// <summary>Whether any button, stick or trigger is pressed or deflected.</summary>
    public bool IsHeld => LeftStick != Vector2.Zero || RightStick != Vector2.Zero || Values.AsSpan(0, ButtonCount).ContainsAnyExcept(0f) ||
        Values[ButtonCount + (int)GamepadAxis.LeftTrigger] > DeadZone || Values[ButtonCount + (int)GamepadAxis.RightTrigger] > DeadZone;

    /// <summary>The current speed of the motors.</summary>
    public (float Low, float High) Motors => (_lowMotor, _highMotor);

    public bool IsDown(GamepadButton button) => Values[(int)button] > 0;
    /// <summary>
    /// Stays true for the whole frame, even if the release arrived in the same frame.
    /// </summary>
    public bool WasPressed(GamepadButton button) => WasPressed((int)button);

    /// <summary>Sets the speed of the heavy and the light motor, 0 to 1, until the next call.</summary>
    public void SetRumble(float low, float high)
    {
        _lowMotor = Math.Clamp(low, 0, 1);
        _highMotor = Math.Clamp(high, 0, 1);
        // Makes the next RunMotors send at once, even zeros, so that a stop does not wait for the
        // last command to run out.
        _motorsToldAt = double.MinValue;
    }

    /// <summary>
    /// Whether the player has deflected a stick or trigger since the last call. A stick that stays off-centre, because it is worn or
    /// the gamepad lies on it, counts at most once.
    /// </summary>
    internal bool HasMoved()
    {
        ReadOnlySpan<float> axes = Values.AsSpan(ButtonCount, AxisCount);
        bool hasMoved = false;
        for (int axis = 0; axis < AxisCount; axis++)
        {
            // Near the centre, measuring starts again from 0. After 0.3, a return to 0.12 is too
            // small a change to count; without this line, a new push to 0.4 would be compared with
            // 0.3 and missed.
            if (Math.Abs(axes[axis]) < DeadZone)
                _lastAxes[axis] = 0;
            hasMoved |= Math.Abs(axes[axis] - _lastAxes[axis]) > MinAxisChange;
        }

        // Copied only after a counted change, so that a slow movement adds up over several calls
        // until it exceeds the limit.
        if (hasMoved)
            axes.CopyTo(_lastAxes);
        // Letting go changes the axes too, but is no deflection, so something must still be held.
        return hasMoved && IsHeld;
    }

    internal void RunMotors(double now)
    {
        bool isNew = _motorsToldAt == double.MinValue;
        // Speeds of zero are sent once and not repeated. Neither speed is negative, so the sum is
        // 0 only if both are.
        if (!isNew && (_lowMotor + _highMotor == 0 || now < _motorsToldAt + MotorRenewal))
            return;

        _motorsToldAt = now;
        Hardware?.Rumble(Id, _lowMotor, _highMotor, MotorSeconds);
    }

    /// <summary>
    /// Changes only the array passed in, because InputControl.IsMovedBy also tries events on an
    /// empty state.
    /// </summary>
    internal override bool Apply(in InputEvent e, float[] values)
    {
        if (e.Kind == InputEventKind.GamepadAxis)
        {
            // The cast turns a negative code into a huge number, so one comparison checks both
            // ends.
            if ((uint)e.Code >= AxisCount)
                return false;
            values[ButtonCount + e.Code] = e.Value;
            return true;
        }

        bool isDown = e.Kind == InputEventKind.GamepadDown;
        // The range is checked first, as it guards the index. A release counts only if the button
        // was down.
        if ((uint)e.Code >= ButtonCount || !isDown && values[e.Code] == 0)
            return false;

        values[e.Code] = isDown ? 1 : 0;
        return true;
    }

    /// <summary>
    /// Leaves the state alone: InputDevices passes the collected events through Take, which resets
    /// it, on loss of focus or removal.
    /// </summary>
    internal override void CollectHeld(List<InputEvent> into, double time)
    {
        for (int code = 0; code < ButtonCount; code++)
        {
            if (Values[code] > 0)
                into.Add(new InputEvent(InputEventKind.GamepadUp) { Device = Id, Code = code, Time = time, IsCancelled = true });
        }

        for (int axis = 0; axis < AxisCount; axis++)
        {
            // Compared with 0 rather than the dead zone, so that slight drift is reset as well.
            if (Values[ButtonCount + axis] != 0)
                into.Add(new InputEvent(InputEventKind.GamepadAxis) { Device = Id, Code = axis, Time = time, IsCancelled = true });
        }
    }

    internal override string LabelOf(InputControl control)
    {
        if (control.Code is >= 0 and < ButtonCount)
            return Hardware?.LabelOf(Id, (GamepadButton)control.Code) ?? PlainLabel((GamepadButton)control.Code);

        // The slash keeps "/left" from matching "leftStick": "leftStick/left" becomes "LS Left".
        return control.Name switch
        {
            "leftTrigger" => "LT",
            "rightTrigger" => "RT",
            _ => control.Name.Replace("dpad", "D-Pad").Replace("leftStick", "LS").Replace("rightStick", "RS")
                .Replace("/up", " Up").Replace("/down", " Down").Replace("/left", " Left").Replace("/right", " Right")
        };
    }

    private static Vector2 Pad(float[] values)
    {
        var pad = new Vector2(
            values[(int)GamepadButton.DpadRight] - values[(int)GamepadButton.DpadLeft],
            values[(int)GamepadButton.DpadUp] - values[(int)GamepadButton.DpadDown]);
        // Keeps diagonals as long as straight directions: (1, 1) becomes about (0.71, 0.71).
        return pad.LengthSquared() > 1 ? Vector2.Normalize(pad) : pad;
    }

    private static Vector2 Stick(float[] values, GamepadAxis x, GamepadAxis y)
    {
        var stick = new Vector2(values[ButtonCount + (int)x], values[ButtonCount + (int)y]);
        float length = stick.Length();
        // Rescales the length between the dead zones to 0 to 1, so that values start at 0 instead
        // of jumping: 0.525 gives 0.4 / 0.8 = 0.5.
        float reach = Math.Clamp((length - DeadZone) / (OuterDeadZone - DeadZone), 0, 1);
        // Scales both axes alike, which keeps the direction. The test for 0 also avoids dividing
        // by a length of 0.
        return reach == 0 ? Vector2.Zero : stick * (reach / length);
    }

    /// <summary>
    /// These names become part of binding paths, so changing one breaks bindings that use it: South
    /// gives "buttonSouth", LeftShoulder "leftShoulder".
    /// </summary>
    private static string NameOf(GamepadButton button) => button switch
    {
        <= GamepadButton.North => "button" + (button switch
        {
            GamepadButton.South => "South",
            GamepadButton.East => "East",
            GamepadButton.West => "West",
            _ => "North"
        }),
        _ => PathName(button.ToString())
    };

    private static string[] Usages(GamepadButton button) => button switch
    {
        GamepadButton.South => ["Submit"],
        GamepadButton.East => ["Back", "Cancel"],
        _ => []
    };

    /// <summary>
    /// Used when the hardware is missing or knows no label for the button.
    /// </summary>
    private static string PlainLabel(GamepadButton button) => button switch
    {
        GamepadButton.South => "A",
        GamepadButton.East => "B",
        GamepadButton.West => "X",
        GamepadButton.North => "Y",
        GamepadButton.LeftShoulder => "LB",
        GamepadButton.RightShoulder => "RB",
        GamepadButton.LeftStickPress => "LS",
        GamepadButton.RightStickPress => "RS",
        _ => PlainName(button.ToString())
    };
}
