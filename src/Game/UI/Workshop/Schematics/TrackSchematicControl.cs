/*
 * Shows wheels, belt and centre of gravity from the side and lets the user drag them to edit the
 * bound property. Bind supplies the data, TryLayOut builds a TrackSchematicLayout in metres and
 * fits it to the control, and ToPixels maps its points for both Draw and HitTest. OnPressed sets
 * the selection, and TakeSnapshot stores the values to which ApplyDrag adds the total movement
 * since the press. Scale and origin are frozen during a drag, while the layout itself is rebuilt
 * from the changed values.
 */
using Avalonia;
using Avalonia.Controls;
using Avalonia.Media;
using Vector = Avalonia.Vector;
using Vector2 = System.Numerics.Vector2;

namespace Vantrel.Core.VehicleWorkshop;

/// <summary>Element of the schematic, such as a kind of wheel, and its index.</summary>
public readonly record struct TrackSchematicTarget(ETrackSchematicPart Part, int Index);

/// <summary>
/// Side view of running gear. Wheels and the centre of gravity can be dragged; the selected wheel also has a handle for its radius.
/// </summary>
public sealed class TrackSchematicControl(Panel host) : SchematicControl<TrackSchematicTarget, DIYUserCustomizeProceduralTrackProperty>(host, valueLabel: null)
{
    private const double PaddingPx = 14, WheelSlopPx = 8, HandleHitPx = 12, CogHitPx = 14, CogRadiusPx = 5, CogCrossPx = 9;

    /// <summary>In metres. Anything smaller is not drawn.</summary>
    private const float MinSize = 0.01f;

    /// <summary>Direction from the hub to the handle on the rim: forward and up.</summary>
    private static readonly Vector HandleDirPx = new(0.7071, -0.7071);

    private DIYProceduralTrackData? _data;
    private TrackSchematicLayout? _layout;
    /// <summary>
    /// Element whose radius handle is shown. The default, with part None, means no selection.
    /// </summary>
    private TrackSchematicTarget _selected;
    /// <summary>
    /// Pixel position of the layout's point (0, 0).
    /// </summary>
    private Point _origin;
    private double _scale = 1;

    /// <summary>
    /// Forward in X and height in Y at the press, in metres. A part that lacks one of these values
    /// has 0 there.
    /// </summary>
    private Vector2 _downValue;
    private float _downRadius;

    /// <summary>Called on a double click on an element, to edit its values.</summary>
    public Action<ETrackSchematicPart, int>? onPartDoubleClicked { get; set; }

    public void Bind(DIYProceduralTrackData data, DIYUserCustomizeProceduralTrackProperty property)
    {
        // Stored before the base call, so a layout that follows from it finds both objects.
        _data = data;
        Bind(property);
    }

    /// <summary>
    /// Drops the selection too, so that its index is not applied to the next vehicle.
    /// </summary>
    public override void Unbind()
    {
        (_data, _layout, _selected) = (null, null, default);
        base.Unbind();
    }

    protected override bool TryLayOut(Size availableSize)
    {
        // Rebuilt even during a drag, so wheels and belt follow the changing values. Only the
        // mapping to pixels is kept then, as a refit would shift the drawing under the pointer and
        // change how many metres a pixel is worth.
        _layout = new TrackSchematicLayout(_data!, _property!);
        if (IsDragging)
            return _scale > 0;

        (Vector2 min, Vector2 max) = _layout.GetBounds();
        (Vector2 size, double width, double height) = (max - min, availableSize.Width - 2 * PaddingPx, availableSize.Height - 2 * PaddingPx);
        // The minimum size also keeps the divisions below away from zero.
        if (_layout.Wheels.Count == 0 || size.X < MinSize || size.Y < MinSize || width <= 0 || height <= 0)
            return false;

        _scale = Math.Min(width / size.X, height / size.Y);
        // Centres the bounds and flips the vertical axis. In a control of 428 by 128 px, bounds
        // from (-2, 0) to (2, 1) give 100 px per metre and the origin (214, 114), so the point (2,
        // 1) lands at (414, 14), right at the padding.
        _origin = new Point((availableSize.Width - size.X * _scale) / 2 - min.X * _scale, (availableSize.Height + size.Y * _scale) / 2 + min.Y * _scale);
        return true;
    }

    protected override void Draw(DrawingContext context)
    {
        if (_layout!.Ground is { } ground)
        {
            double y = ToPixels(new Vector2(0, ground)).Y;
            SchematicDraw.Line(context, Palette.Tertiary, 1, new Point(0, y), new Point(Bounds.Width, y));
        }

        // Repeats the first node at the end to close the belt. With tyres only, there are no
        // nodes.
        if (_layout.TrackNodes.Count >= 2)
            context.DrawGeometry(null, new Pen(Palette.Secondary, 2), new PolylineGeometry(_layout.TrackNodes.Append(_layout.TrackNodes[0]).Select(ToPixels), isFilled: false));

        foreach (SchematicWheel wheel in _layout.Wheels)
        {
            bool isMain = wheel.Part is ETrackSchematicPart.Tire or ETrackSchematicPart.RoadWheel;
            IBrush color = IsHighlighted(wheel) ? Palette.Gold : isMain ? Palette.Primary : Palette.Secondary;
            SchematicDraw.Circle(context, color, 2, ToPixels(wheel.Center), wheel.Radius * _scale);
            SchematicDraw.Dot(context, color, ToPixels(wheel.Center), 2);
        }

        // Painted after the wheels, as it can lie inside one and would be crossed by their lines.
        DrawCenterOfGravity(context, ToPixels(_layout.CenterOfGravity), HoverPart.Part == ETrackSchematicPart.CenterOfGravity ? Palette.Gold : Palette.Red);
        if (GetHandle() is { } handle)
            SchematicDraw.HandleSquare(context, handle, Palette.Gold);
    }

    protected override TrackSchematicTarget HitTest(Point position)
    {
        // Tested first because the handle sits on a wheel's rim and would otherwise be taken for
        // the wheel. The result keeps the index of the selection.
        if (GetHandle() is { } handle && IsNear(handle, position, HandleHitPx))
            return _selected with { Part = ETrackSchematicPart.RadiusHandle };
        if (IsNear(ToPixels(_layout!.CenterOfGravity), position, CogHitPx))
            return new TrackSchematicTarget(ETrackSchematicPart.CenterOfGravity, 0);

        // The reach grows with the wheel: a radius of 0.3 m at 100 px per metre is hit within 38
        // px of the hub. Where wheels overlap, the nearest hub wins. Without a match, the default
        // wheel yields part None and index 0.
        SchematicWheel wheel = _layout.Wheels
            .Where(wheel => IsNear(ToPixels(wheel.Center), position, wheel.Radius * _scale + WheelSlopPx))
            .OrderBy(wheel => ((Vector)(ToPixels(wheel.Center) - position)).Length).FirstOrDefault();
        return new TrackSchematicTarget(wheel.Part, wheel.Index);
    }

    protected override void OnPressed(TrackSchematicTarget part)
    {
        // A press on the handle keeps the selection, as only that tells which wheel the handle
        // belongs to. Empty space clears it, and so does the centre of gravity, which has no
        // radius.
        if (part.Part != ETrackSchematicPart.RadiusHandle)
            _selected = part.Part == ETrackSchematicPart.CenterOfGravity ? default : part;
    }

    protected override void OnClicked(TrackSchematicTarget part, int clickCount)
    {
        if (clickCount <= 1)
            return;

        // The handle has no values of its own, so its wheel is reported instead.
        TrackSchematicTarget clicked = part.Part == ETrackSchematicPart.RadiusHandle ? _selected : part;
        onPartDoubleClicked?.Invoke(clicked.Part, clicked.Index);
    }

    protected override void TakeSnapshot(TrackSchematicTarget part)
    {
        (FloatClampToggleableProperty? forward, FloatClampToggleableProperty? height) = GetPositionProperties(part.Part);
        _downValue = new Vector2(forward?.GetValue() ?? 0, height?.GetValue() ?? 0);
        _downRadius = RadiusOf(_selected)?.GetValue() ?? 0;
        // Tyres store their position as one vector, with forward in z and height in y, so the
        // zeros from above are replaced.
        if (part.Part == ETrackSchematicPart.Tire && TireOf(part.Index) is { } tire)
            _downValue = new Vector2(tire.position.GetValue().z, tire.position.GetValue().y);
    }

    /// <summary>
    /// Enables the toggles of the values that a drag of this part sets. For the radius handle that
    /// is the radius of the selected wheel alone; a tyre's position has no toggle here.
    /// </summary>
    protected override void SwitchOn(TrackSchematicTarget part)
    {
        (FloatClampToggleableProperty? forward, FloatClampToggleableProperty? height) = GetPositionProperties(part.Part);
        foreach (FloatClampToggleableProperty? value in new[] { forward, height, part.Part == ETrackSchematicPart.RadiusHandle ? RadiusOf(_selected) : null })
        {
            if (value is not null)
                value.isEnabled = true;
        }
    }

    protected override void ApplyDrag(TrackSchematicTarget part, Point position, Vector delta)
    {
        // Pixels grow downwards but heights upwards, hence the minus sign. At 100 px per metre, 20
        // px right and 10 px up add (0.2, 0.1).
        Vector2 to = _downValue + new Vector2((float)(delta.X / _scale), (float)(-delta.Y / _scale));
        if (part.Part == ETrackSchematicPart.RadiusHandle)
        {
            // Only movement along the handle's direction counts: 10 px right and 10 px up make
            // 14.1 px, or 0.141 m at 100 px per metre, while movement at right angles to it
            // changes nothing.
            RadiusOf(_selected)?.SetValue(_downRadius + (float)(Vector.Dot(delta, HandleDirPx) / _scale));
        }
        else if (part.Part == ETrackSchematicPart.Tire)
        {
            // Keeps x, which the side view does not show.
            if (TireOf(part.Index) is { } tire)
                tire.position.SetValue(new SerializeVector3(tire.position.GetValue().x, to.Y, to.X));
        }
        else
        {
            (FloatClampToggleableProperty? forward, FloatClampToggleableProperty? height) = GetPositionProperties(part.Part);
            forward?.SetValue(to.X);
            // Null for road wheels, so a vertical drag leaves their height alone.
            height?.SetValue(to.Y);
        }
    }

    private static void DrawCenterOfGravity(DrawingContext context, Point at, IBrush color)
    {
        SchematicDraw.Circle(context, color, 1.5, at, CogRadiusPx);
        foreach (Vector arm in new[] { new Vector(CogCrossPx, 0), new Vector(0, CogCrossPx) })
            SchematicDraw.Line(context, color, 1.5, at - arm, at + arm);
    }

    private Point ToPixels(Vector2 position) => new(_origin.X + position.X * _scale, _origin.Y - position.Y * _scale);

    /// <summary>Whether to highlight a wheel. Wheels of one kind share their values and are highlighted together, but tyres are not.</summary>
    private bool IsHighlighted(SchematicWheel wheel)
    {
        // An unset target has part None, which no wheel of the layout carries, so it highlights
        // nothing.
        foreach (TrackSchematicTarget target in new[] { _selected, HoverPart })
        {
            if (target.Part == wheel.Part && (wheel.Part != ETrackSchematicPart.Tire || target.Index == wheel.Index))
                return true;
        }

        return false;
    }

    /// <summary>Position of the handle, on the selected wheel or else the first of its kind.</summary>
    private Point? GetHandle()
    {
        if (_selected.Part == ETrackSchematicPart.None)
            return null;

        // False sorts before true, so the wheel with the selected index comes first. If it is
        // gone, for instance after the count was lowered, the first of its kind stands in.
        SchematicWheel wheel = _layout!.Wheels.Where(wheel => wheel.Part == _selected.Part).OrderBy(wheel => wheel.Index != _selected.Index).FirstOrDefault();
        return wheel.Part == ETrackSchematicPart.None ? null : ToPixels(wheel.Center) + HandleDirPx * (wheel.Radius * _scale);
    }

    /// <summary>
    /// Null for an index outside the list, which may have become shorter since the selection.
    /// </summary>
    private TireProperty? TireOf(int index) => index >= 0 && index < _property!.tireProperties.Count ? _property.tireProperties[index] : null;

    /// <summary>
    /// For wheels these are offsets shared by the whole kind, so dragging one wheel moves all of
    /// its kind.
    /// </summary>
    private (FloatClampToggleableProperty? Forward, FloatClampToggleableProperty? Height) GetPositionProperties(ETrackSchematicPart part) => part switch
    {
        ETrackSchematicPart.RoadWheel => (_property!.roadWheelForward, null),
        ETrackSchematicPart.SupportWheel => (_property!.supportWheelForward, _property.supportWheelHeight),
        ETrackSchematicPart.SprocketWheel => (_property!.sprocketWheelForward, _property.sprocketWheelHeight),
        ETrackSchematicPart.IdlerWheel => (_property!.idlerWheelForward, _property.idlerWheelHeight),
        ETrackSchematicPart.CenterOfGravity => (_property!.centerOfGravityForward, _property.centerOfGravityHeight),
        _ => (null, null)
    };

    private FloatClampToggleableProperty? RadiusOf(TrackSchematicTarget target) => target.Part switch
    {
        ETrackSchematicPart.RoadWheel => _property!.roadWheelRadius,
        ETrackSchematicPart.SupportWheel => _property!.supportWheelRadius,
        ETrackSchematicPart.SprocketWheel => _property!.sprocketWheelRadius,
        ETrackSchematicPart.IdlerWheel => _property!.idlerWheelRadius,
        ETrackSchematicPart.Tire => TireOf(target.Index)?.radius,
        _ => null
    };
}
