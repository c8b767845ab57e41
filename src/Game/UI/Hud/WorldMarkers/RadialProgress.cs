using Avalonia;
using Avalonia.Media;
using Avalonia.Media.Immutable;
using Way = Avalonia.Vector;

namespace Vantrel.Core;

/// <summary>Which side holds all of a zone, from the player's point of view.</summary>
public enum EZoneHolder { Nobody, Friend, Enemy }

/// <summary>
/// Ring of a capture zone: an arc in the capturing team's colour, clockwise from the top. A held zone is also filled with a shape, because
/// not everybody can tell the colours apart: a disc for ours, a diamond for theirs.
/// </summary>
public sealed class RadialProgress : PaintedElement
{
    public static readonly StyledProperty<double> LineWidthProperty = AvaloniaProperty.Register<RadialProgress, double>(nameof(LineWidth), 3);

    /// <summary>As a fraction of the ring. A shorter arc would only be a dot.</summary>
    private const float MinArc = 0.005f;

    private static readonly IImmutableBrush BackgroundBrush = new ImmutableSolidColorBrush(0xCC0E141A);
    private static readonly IImmutableBrush FriendShapeBrush = new ImmutableSolidColorBrush(0xA03399FF);
    private static readonly IImmutableBrush EnemyShapeBrush = new ImmutableSolidColorBrush(0xC0FF4D33);

    static RadialProgress() => AffectsRender<RadialProgress>(LineWidthProperty);

    public double LineWidth
    {
        get => GetValue(LineWidthProperty);
        set => SetValue(LineWidthProperty, value);
    }

    /// <summary>Captured fraction of the zone, 0 to 1.</summary>
    public float Progress
    {
        get;
        set => Change(ref field, Math.Clamp(value, 0, 1));
    }

    public IImmutableBrush FillColor
    {
        get;
        set => Change(ref field, value);
    } = Brushes.White.ToImmutable();

    /// <summary>Colour of the rest of the ring.</summary>
    public IImmutableBrush TrackColor
    {
        get;
        set => Change(ref field, value);
    } = HudColors.Neutral;

    public EZoneHolder Holder
    {
        get;
        set => Change(ref field, value);
    }

    protected override void Paint(DrawingContext context)
    {
        Point middle = new Rect(Bounds.Size).Center;
        double radius = Math.Min(middle.X, middle.Y) - LineWidth / 2;
        if (radius <= 0)
            return;

        context.DrawEllipse(BackgroundBrush, new Pen(TrackColor, LineWidth), middle, radius, radius);
        if (Holder == EZoneHolder.Friend)
            context.DrawEllipse(FriendShapeBrush, null, middle, radius * 0.72, radius * 0.72);
        else if (Holder == EZoneHolder.Enemy)
            context.DrawGeometry(EnemyShapeBrush, null, Diamond(middle, radius * 0.86));

        var pen = new Pen(FillColor, LineWidth, lineCap: PenLineCap.Round);
        if (Progress >= 1)
            context.DrawEllipse(null, pen, middle, radius, radius);
        else if (Progress > MinArc)
            context.DrawGeometry(null, pen, Ring.Arc(middle, radius, Progress));
    }

    private static StreamGeometry Diamond(Point middle, double reach)
    {
        var diamond = new StreamGeometry();
        using StreamGeometryContext path = diamond.Open();
        path.BeginFigure(middle - new Way(0, reach), isFilled: true);
        path.LineTo(middle + new Way(reach, 0));
        path.LineTo(middle + new Way(0, reach));
        path.LineTo(middle - new Way(reach, 0));
        path.EndFigure(isClosed: true);
        return diamond;
    }

    private void Change<T>(ref T field, T value)
    {
        if (EqualityComparer<T>.Default.Equals(field, value))
            return;

        field = value;
        InvalidateVisual();
    }
}
