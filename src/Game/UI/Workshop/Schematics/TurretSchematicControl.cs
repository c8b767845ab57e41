/*
 * Draws two dials side by side and lets the user drag a turret's angle limits on them. TryLayOut
 * computes the two centres and the shared radius that drawing, hit testing and dragging read.
 * GetHandles turns the current values into points on the rims, and the two bearing methods turn a
 * pointer position back into an angle, so both directions must keep the same angle convention.
 * ValueOf links a handle to the value it edits: a drag writes there, and drawing reads it back.
 */
using System.Globalization;
using Avalonia;
using Avalonia.Controls;
using Avalonia.Media;
using Vector = Avalonia.Vector;

namespace Vantrel.Core.VehicleWorkshop;

/// <summary>Drag handles of the turret schematic.</summary>
public enum ETurretSchematicPart : byte
{
    /// <summary>
    /// Must stay the zero value: a failed search in HitTest returns a default tuple, whose Part is
    /// then None.
    /// </summary>
    None = 0,
    TraverseHandle = 1,
    ElevationHandle = 2,
    DepressionHandle = 3
}

/// <summary>Two dials: the turret's traverse limits from above, and the gun's elevation limits from the side.</summary>
public sealed class TurretSchematicControl(Panel host, TextBlock valueLabel) : SchematicControl<ETurretSchematicPart, DIYUserCustomizeTurretProperty>(host, valueLabel)
{
    private const double PaddingPx = 12, HandleHitPx = 12, MinRadiusPx = 24, LabelReservePx = 22, FillAlpha = 0.16, ArcStepDegrees = 3;

    private Point _topCenter, _sideCenter;
    private double _radius;

    protected override bool TryLayOut(Size availableSize)
    {
        // Each dial gets half the width, and the height loses a strip for the label. A size of 400
        // by 222 gives cells of 200 by 200, hence a radius of 88 and centres at (100, 100) and
        // (300, 100).
        double width = availableSize.Width / 2, height = availableSize.Height - LabelReservePx;
        _radius = Math.Min(width, height) / 2 - PaddingPx;
        _topCenter = new Point(width / 2, height / 2);
        _sideCenter = new Point(1.5 * width, height / 2);
        // A radius of 24 needs cells of at least 72 pixels on the shorter side, as the padding
        // takes 12 at each end.
        return _radius >= MinRadiusPx;
    }

    protected override void Draw(DrawingContext context)
    {
        double traverse = _property!.maxTurretAngle.GetValue();
        DrawDial(context, _topCenter);
        // Straight up is 90 degrees for Dir, so a limit of 60 fills the sector from 30 to 150.
        DrawSector(context, _topCenter, 90 - traverse, 90 + traverse, IsActive(ETurretSchematicPart.TraverseHandle));
        SchematicDraw.Line(context, Palette.Secondary, 1, _topCenter, _topCenter + Dir(90) * _radius);

        DrawDial(context, _sideCenter);
        bool isActive = IsActive(ETurretSchematicPart.ElevationHandle) || IsActive(ETurretSchematicPart.DepressionHandle);
        // The downward limit is negated to lie below the horizontal: 10 down and 20 up fill the
        // sector from -10 to 20.
        DrawSector(context, _sideCenter, -_property.DownMaxDegree.GetValue(), _property.UpMaxDegree.GetValue(), isActive);
        SchematicDraw.Line(context, Palette.Secondary, 1, _sideCenter, _sideCenter + Dir(0) * _radius);
        foreach ((ETurretSchematicPart part, Point position) in GetHandles())
            SchematicDraw.HandleSquare(context, position, IsActive(part) ? Palette.Gold : Palette.Secondary);
    }

    /// <summary>
    /// Where handles overlap, the one listed first in GetHandles wins.
    /// </summary>
    protected override ETurretSchematicPart HitTest(Point position) => GetHandles().FirstOrDefault(handle => IsNear(handle.Place, position, HandleHitPx)).Part;

    protected override void SwitchOn(ETurretSchematicPart part)
    {
        if (ValueOf(part) is { } value)
            value.isEnabled = true;
    }

    /// <summary>Sets the dragged limit to the angle at which the pointer is.</summary>
    protected override void ApplyDrag(ETurretSchematicPart part, Point position, Vector delta) => ValueOf(part)?.SetValue((float)(part switch
    {
        ETurretSchematicPart.TraverseHandle => TraverseBearing(position - _topCenter),
        ETurretSchematicPart.ElevationHandle => ElevationBearing(position - _sideCenter),
        _ => -ElevationBearing(position - _sideCenter)
    }));

    protected override string Describe(ETurretSchematicPart part)
    {
        // Field names double as text keys here, so renaming a property field also changes the key
        // that is looked up.
        string name = part switch
        {
            ETurretSchematicPart.TraverseHandle => nameof(_property.maxTurretAngle),
            ETurretSchematicPart.ElevationHandle => nameof(_property.UpMaxDegree),
            _ => nameof(_property.DownMaxDegree)
        };
        return $"{LocalizationManager.Get(name)}  {ValueOf(part)!.GetValue().ToString("F0", CultureInfo.InvariantCulture)}°";
    }

    /// <summary>Unit vector of an angle, counted anticlockwise from the right.</summary>
    private static Vector Dir(double degrees)
    {
        (double sin, double cos) = Math.SinCos(double.DegreesToRadians(degrees));
        // Screen Y grows downwards, so the sine is negated: Dir(90) is (0, -1), which points up.
        return new Vector(cos, -sin);
    }

    /// <summary>Angle from straight up, in degrees. Positive on both sides.</summary>
    private static double TraverseBearing(Point offset) => Math.Abs(double.RadiansToDegrees(Math.Atan2(offset.X, -offset.Y)));

    /// <summary>Angle from the right, up to 90 degrees in both directions.</summary>
    private static double ElevationBearing(Point offset) => double.RadiansToDegrees(Math.Atan2(-offset.Y, Math.Max(offset.X, 0.0001)));

    private bool IsActive(ETurretSchematicPart part) => part == HoverPart || part == DownPart;

    private FloatClampToggleableProperty? ValueOf(ETurretSchematicPart part) => part switch
    {
        ETurretSchematicPart.TraverseHandle => _property!.maxTurretAngle,
        ETurretSchematicPart.ElevationHandle => _property!.UpMaxDegree,
        ETurretSchematicPart.DepressionHandle => _property!.DownMaxDegree,
        _ => null
    };

    private (ETurretSchematicPart Part, Point Place)[] GetHandles()
    {
        // Traverse has two handles for one value, mirrored about the vertical. TraverseBearing
        // drops the sign, so dragging either of them sets the same limit.
        double traverse = _property!.maxTurretAngle.GetValue();
        return
        [
            (ETurretSchematicPart.TraverseHandle, _topCenter + Dir(90 - traverse) * _radius),
            (ETurretSchematicPart.TraverseHandle, _topCenter + Dir(90 + traverse) * _radius),
            (ETurretSchematicPart.ElevationHandle, _sideCenter + Dir(_property.UpMaxDegree.GetValue()) * _radius),
            (ETurretSchematicPart.DepressionHandle, _sideCenter + Dir(-_property.DownMaxDegree.GetValue()) * _radius)
        ];
    }

    private void DrawDial(DrawingContext context, Point center)
    {
        SchematicDraw.Circle(context, Palette.Tertiary, 1, center, _radius);
        SchematicDraw.Dot(context, Palette.Tertiary, center, 2);
    }

    private void DrawSector(DrawingContext context, Point center, double from, double to, bool isActive)
    {
        double span = Math.Abs(to - from);
        // A span of 100 degrees gives 34 steps and 35 rim points. The minimum of one step avoids a
        // division by zero when the span is zero.
        int steps = Math.Max((int)Math.Ceiling(span / ArcStepDegrees), 1);
        IEnumerable<Point> rim = Enumerable.Range(0, steps + 1).Select(i => center + Dir(from + (to - from) * i / steps) * _radius);
        // A full circle leaves out the centre, as the outline would otherwise show a line from the
        // centre to the rim.
        Point[] outline = span >= 360 ? [.. rim] : [center, .. rim, center];
        IBrush color = isActive ? Palette.Gold : Palette.Primary;
        // The opacity ends with this block, so the outline below is drawn at full strength.
        using (context.PushOpacity(FillAlpha))
            context.DrawGeometry(color, null, new PolylineGeometry(outline, isFilled: true));
        context.DrawGeometry(null, new Pen(color, 2), new PolylineGeometry(outline, isFilled: false));
    }
}
