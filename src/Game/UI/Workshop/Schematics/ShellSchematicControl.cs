/*
 * Shows a shell from the side and turns drags of its four handles into new values of the bound
 * property. TryLayOut converts the values to pixel positions, which Draw, HitTest and ApplyDrag
 * read, so a layout has to succeed before they are useful. For a drag, TakeSnapshot stores the
 * value at the press, and ApplyDrag adds the whole movement since then, converted by a pixel
 * scale. The scales stay fixed while the drag lasts, so the drawing grows or shrinks under the
 * pointer.
 */
using System.Globalization;
using Avalonia;
using Avalonia.Controls;
using Avalonia.Media;
using Vector = Avalonia.Vector;

namespace Vantrel.Core.VehicleWorkshop;

/// <summary>Drag handles of the shell schematic.</summary>
public enum EShellSchematicPart : byte
{
    /// <summary>
    /// Has to stay the zero value, as HitTest returns the default when no handle is near.
    /// </summary>
    None = 0,
    CaliberHandle = 1,
    MassHandle = 2,
    VelocityHandle = 3,
    FillerHandle = 4
}

/// <summary>Side view of a shell, with its calibre, mass, explosive filler and velocity.</summary>
public sealed class ShellSchematicControl(Panel host, TextBlock valueLabel) : SchematicControl<EShellSchematicPart, BaseBulletProperty>(host, valueLabel)
{
    private const double PaddingPx = 16, LabelReservePx = 26, HandleHitPx = 14, MinRadiusPx = 6, MinBodyPx = 12, NoseLengthRatio = 2.1, ArrowGapPx = 10;
    private const double MaxFillerShare = 0.92, GramsPerKg = 1000;

    /// <summary>Fractions of the available space, and the minimum sizes of a drawing.</summary>
    private const double RadiusShare = 0.36, BodyShare = 0.34, ArrowShare = 0.8, MinArrowPx = 40, MinDrawingHeight = 20, MinDrawingWidth = 40;

    /// <summary>
    /// At equal distance the earlier handle wins in HitTest, as the sort is stable, while later
    /// ones are painted over earlier ones.
    /// </summary>
    private static readonly EShellSchematicPart[] Handles =
        [EShellSchematicPart.CaliberHandle, EShellSchematicPart.MassHandle, EShellSchematicPart.FillerHandle, EShellSchematicPart.VelocityHandle];

    /// <summary>
    /// Pixels per unit of each value. The calibre's scale gives the radius on screen, not the
    /// diameter.
    /// </summary>
    private double _caliberScale = 1, _massScale = 1, _velocityScale = 1;
    private double _centerY, _radiusPx, _bodyEndX, _noseTipX, _fillerEndX, _arrowEndX;
    private double _downValue;

    /// <summary>
    /// Kept above zero because the layout divides by it.
    /// </summary>
    private double Mass => Math.Max(_property!.mass.GetValue(), 0.01);
    private double Top => _centerY - _radiusPx;
    private double Bottom => _centerY + _radiusPx;

    protected override bool TryLayOut(Size availableSize)
    {
        // The strip for the label stays free at the bottom, as the drawing is centred in the
        // height that remains above it.
        double height = availableSize.Height - LabelReservePx - 2 * PaddingPx, width = availableSize.Width - 2 * PaddingPx;
        if (height <= MinDrawingHeight || width <= MinDrawingWidth)
            return false;

        double caliber = Math.Max((double)_property!.caliber.GetValue(), 1), velocity = Math.Max(_property.velocity.GetValue(), 1);
        // Refitting during a drag would cancel the change on screen, as value times scale would
        // stay the same. With height 100, width 368, calibre 100 and mass 10, the fit gives a
        // radius of 36 px, a body of 125 px and a nose of 76 px. That leaves 157 px after the gap,
        // of which the arrow takes 80%, or 126 px.
        if (!IsDragging)
        {
            _caliberScale = RadiusShare * height / caliber;
            _massScale = BodyShare * width / Mass;
            double arrow = width - Mass * _massScale - NoseLengthRatio * caliber * _caliberScale - ArrowGapPx;
            // The lower bound keeps the scale positive when the shell leaves no room, since
            // ApplyDrag divides by it.
            _velocityScale = Math.Max(arrow, MinArrowPx) * ArrowShare / velocity;
        }

        _centerY = height / 2 + PaddingPx;
        // The nose is derived from this bounded radius, so it keeps its proportions at tiny
        // calibres.
        _radiusPx = Math.Max(caliber * _caliberScale, MinRadiusPx);
        _bodyEndX = PaddingPx + Math.Max(Mass * _massScale, MinBodyPx);
        _noseTipX = _bodyEndX + NoseLengthRatio * _radiusPx;
        // Share of the filler in the mass, both in grams: 2500 g in 10 kg fills a quarter of the
        // body's length.
        _fillerEndX = PaddingPx + (_bodyEndX - PaddingPx) * Math.Clamp(_property.explosiveMassEqualTNT.GetValue() / (Mass * GramsPerKg), 0, MaxFillerShare);
        _arrowEndX = _noseTipX + ArrowGapPx + velocity * _velocityScale;
        return true;
    }

    protected override void Draw(DrawingContext context)
    {
        SchematicDraw.Line(context, Palette.Tertiary, 1, new Point(PaddingPx - 6, _centerY), new Point(_arrowEndX + 6, _centerY));
        // Skips a fill of a pixel or less, but the edge line is still drawn, so an empty filler
        // stays visible.
        if (_fillerEndX > PaddingPx + 1)
        {
            using (context.PushOpacity(0.3))
                context.FillRectangle(Palette.Red, new Rect(PaddingPx, Top, _fillerEndX - PaddingPx, Bottom - Top));
        }

        IBrush edge = IsActive(EShellSchematicPart.FillerHandle) ? Palette.Gold : Palette.Red;
        SchematicDraw.Line(context, edge, 2, new Point(_fillerEndX, Top + 2), new Point(_fillerEndX, Bottom - 2));
        context.DrawGeometry(null, new Pen(Palette.Primary, 2), Outline());

        IBrush arrow = ColorOf(EShellSchematicPart.VelocityHandle);
        SchematicDraw.Line(context, arrow, 2, new Point(_noseTipX + ArrowGapPx, _centerY), new Point(_arrowEndX, _centerY));
        context.DrawGeometry(arrow, null, new PolylineGeometry([new(_arrowEndX, _centerY), new(_arrowEndX - 9, _centerY - 5), new(_arrowEndX - 9, _centerY + 5)], isFilled: true));
        foreach (EShellSchematicPart handle in Handles)
            SchematicDraw.HandleSquare(context, GetHandlePosition(handle), ColorOf(handle));
    }

    /// <summary>
    /// The reach of two handles can overlap, so the nearest one is taken.
    /// </summary>
    protected override EShellSchematicPart HitTest(Point position) =>
        Handles.Where(handle => IsNear(GetHandlePosition(handle), position, HandleHitPx)).OrderBy(handle => ((Vector)(GetHandlePosition(handle) - position)).Length).FirstOrDefault();

    protected override void TakeSnapshot(EShellSchematicPart part) => _downValue = part switch
    {
        EShellSchematicPart.CaliberHandle => _property!.caliber.GetValue(),
        EShellSchematicPart.MassHandle => _property!.mass.GetValue(),
        EShellSchematicPart.VelocityHandle => _property!.velocity.GetValue(),
        _ => _property!.explosiveMassEqualTNT.GetValue()
    };

    /// <summary>Does nothing, as a shell's values have no switches.</summary>
    protected override void SwitchOn(EShellSchematicPart part) { }

    protected override void ApplyDrag(EShellSchematicPart part, Point position, Vector delta)
    {
        switch (part)
        {
            case EShellSchematicPart.CaliberHandle:
                // Up is negative in pixels, so the subtraction makes an upward drag enlarge the
                // calibre: 18 px up at 0.36 px per unit adds 50. Clamping comes before the cast,
                // so the number fits a short.
                _property!.caliber.SetValue((short)Math.Clamp(Math.Round(_downValue - delta.Y / _caliberScale), 1, short.MaxValue));
                break;
            case EShellSchematicPart.MassHandle:
                _property!.mass.SetValue((float)(_downValue + delta.X / _massScale));
                break;
            case EShellSchematicPart.VelocityHandle:
                _property!.velocity.SetValue((float)(_downValue + delta.X / _velocityScale));
                break;
            case EShellSchematicPart.FillerHandle:
                double grams = Mass * GramsPerKg;
                // The body's length stands for the whole mass: with 10 kg over 125 px, each pixel
                // is worth 80 g. The upper limit, here 9200 g, is the share at which TryLayOut
                // stops the edge.
                _property!.explosiveMassEqualTNT.SetValue((float)Math.Clamp(_downValue + delta.X * grams / (_bodyEndX - PaddingPx), 0, MaxFillerShare * grams));
                break;
        }
    }

    /// <summary>
    /// The member names serve as localization keys, so renaming one of these properties also
    /// changes the key looked up here.
    /// </summary>
    protected override string Describe(EShellSchematicPart part)
    {
        (string name, float value, string format) = part switch
        {
            EShellSchematicPart.CaliberHandle => (nameof(_property.caliber), _property!.caliber.GetValue(), "F0"),
            EShellSchematicPart.MassHandle => (nameof(_property.mass), _property!.mass.GetValue(), "F2"),
            EShellSchematicPart.VelocityHandle => (nameof(_property.velocity), _property!.velocity.GetValue(), "F0"),
            _ => (nameof(_property.explosiveMassEqualTNT), _property!.explosiveMassEqualTNT.GetValue(), "F0")
        };
        return $"{LocalizationManager.Get(name)}  {value.ToString(format, CultureInfo.InvariantCulture)}";
    }

    /// <summary>
    /// During a drag the pressed handle stays lit, even when the pointer passes over another one.
    /// </summary>
    private bool IsActive(EShellSchematicPart part) => part == (IsDragging ? DownPart : HoverPart);

    private IBrush ColorOf(EShellSchematicPart part) => IsActive(part) ? Palette.Gold : Palette.Secondary;

    private Point GetHandlePosition(EShellSchematicPart handle) => handle switch
    {
        EShellSchematicPart.CaliberHandle => new Point((PaddingPx + _bodyEndX) / 2, Top),
        EShellSchematicPart.MassHandle => new Point(_bodyEndX, Bottom),
        EShellSchematicPart.FillerHandle => new Point(_fillerEndX, _centerY),
        _ => new Point(_arrowEndX, _centerY)
    };

    private StreamGeometry Outline()
    {
        // Control point of both curves, 60% along the nose. It lies level with the body's edge, so
        // the curve leaves the body without a corner.
        double bend = _bodyEndX + 0.6 * (_noseTipX - _bodyEndX);
        var outline = new StreamGeometry();
        using StreamGeometryContext path = outline.Open();
        path.BeginFigure(new Point(PaddingPx, Top), isFilled: false);
        path.LineTo(new Point(_bodyEndX, Top));
        path.QuadraticBezierTo(new Point(bend, Top), new Point(_noseTipX, _centerY));
        path.QuadraticBezierTo(new Point(bend, Bottom), new Point(_bodyEndX, Bottom));
        path.LineTo(new Point(PaddingPx, Bottom));
        path.EndFigure(isClosed: true);
        return outline;
    }
}
