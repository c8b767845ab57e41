/*
 * Combines button states, the cursor position and the movement of the current frame in one array
 * of numbers, from which both the controls and the public properties read. Apply overwrites
 * buttons and position but adds up movement and scrolling, so ResetDeltas has to clear those sums
 * between frames. CollectHeld lists cancelled releases for buttons that are still down, and Apply
 * treats these specially so that they leave the position alone.
 */
namespace Vantrel.Engine;

/// <summary>All mice combined.</summary>
public sealed class Mouse : InputDevice
{
    /// <summary>Value of one notch of the wheel for actions, in the unit of Windows.</summary>
    public const float ScrollPerNotch = 120;

    private const int ButtonCount = 32;
    /// <summary>
    /// Slots 0 to 31 are buttons, 32 and 33 the position, 34 and 35 the movement, 36 and 37 the
    /// scrolling. ResetDeltas relies on the last four being adjacent and in this place.
    /// </summary>
    private const int X = ButtonCount, Y = X + 1, MoveX = X + 2, MoveY = X + 3, ScrollX = X + 4, ScrollY = X + 5;

    internal Mouse() : base(DeviceKind.Mouse, 0, ScrollY + 1)
    {
        // Controls exist for the named buttons only, but Apply and CollectHeld track all 32 codes.
        foreach (MouseButton button in Enum.GetValues<MouseButton>())
            AddButton(PathName(button.ToString()) + "Button", (int)button, button == MouseButton.Back ? ["Back"] : []);

        Add("position", ControlKind.Vector, values => new Vector2(values[X], values[Y]));
        Add("position/x", ControlKind.Axis, values => new Vector2(values[X], 0));
        Add("position/y", ControlKind.Axis, values => new Vector2(values[Y], 0));
        AddStick("delta", values => new Vector2(values[MoveX], values[MoveY]), isDirectionDerived: true);
        // Two notches give 240 here, while the Scroll property gives 2.
        AddStick("scroll", values => new Vector2(values[ScrollX], values[ScrollY]) * ScrollPerNotch, isDirectionDerived: false);
    }

    /// <summary>Pixels from the lower left of the window.</summary>
    public Vector2 Position => new(Values[X], Values[Y]);

    /// <summary>Movement of this frame in pixels, or in mouse steps while the cursor is locked.</summary>
    public Vector2 Delta => new(Values[MoveX], Values[MoveY]);

    /// <summary>Notches of the wheel in this frame.</summary>
    public Vector2 Scroll => new(Values[ScrollX], Values[ScrollY]);

    public bool IsDown(MouseButton button) => Values[(int)button] > 0;
    public bool WasPressed(MouseButton button) => WasPressed((int)button);

    internal override bool Apply(in InputEvent e, float[] values)
    {
        switch (e.Kind)
        {
            case InputEventKind.MouseMove:
                // Several moves can arrive in one frame, so they are summed: 3 and then 4 give 7.
                values[MoveX] += e.Delta.X;
                values[MoveY] += e.Delta.Y;
                break;
            case InputEventKind.MouseWheel:
                values[ScrollX] += e.Delta.X;
                values[ScrollY] += e.Delta.Y;
                break;
            default:
                bool isDown = e.Kind == InputEventKind.MouseDown;
                // The range check must come first, because it guards the array access after it. A
                // rejected event returns before the position is touched.
                if ((uint)e.Code >= ButtonCount || !isDown && values[e.Code] == 0)
                    return false;
                values[e.Code] = isDown ? 1 : 0;
                break;
        }

        // A release that the player did not make does not move the mouse.
        if (!e.IsCancelled)
        {
            values[X] = e.Position.X;
            values[Y] = e.Position.Y;
        }

        return true;
    }

    internal override void CollectHeld(List<InputEvent> into, double time)
    {
        for (int code = 0; code < ButtonCount; code++)
        {
            if (Values[code] > 0)
                into.Add(new InputEvent(InputEventKind.MouseUp) { Code = code, Position = Position, Time = time, IsCancelled = true });
        }
    }

    internal override bool ResetDeltas(float[] values)
    {
        // This has to be read before the sums are cleared, as it tells the caller whether the
        // reset changed anything.
        bool hasMoved = values.AsSpan(MoveX, 4).ContainsAnyExcept(0f);
        values.AsSpan(MoveX, 4).Clear();
        return hasMoved;
    }

    internal override string LabelOf(InputControl control) => control.Name switch
    {
        "leftButton" => "LMB",
        "rightButton" => "RMB",
        "middleButton" => "MMB",
        "backButton" => "Mouse 4",
        "forwardButton" => "Mouse 5",
        "scroll" or "scroll/y" => "Scroll",
        "scroll/up" => "Scroll Up",
        "scroll/down" => "Scroll Down",
        "scroll/left" => "Scroll Left",
        "scroll/right" => "Scroll Right",
        _ => "Mouse"
    };
}
