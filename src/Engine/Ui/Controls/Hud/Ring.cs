/*
 * Paints a circular progress display in layers: the disc, the full track, then the filled arc, so
 * later layers cover earlier ones. A null brush skips its layer. The styled properties supply all
 * settings, and `Paint` derives centre and radius from the current bounds, leaving partial fills
 * to `Arc`, which uses nothing but its arguments.
 */
using Avalonia;
using Avalonia.Media;
using Way = Avalonia.Vector;

namespace Vantrel.Engine;

/// <summary>Circular progress display, clockwise from the top: reloading, the cool-down of a skill.</summary>
public sealed class Ring : PaintedElement
{
    public static readonly StyledProperty<double> AmountProperty = AvaloniaProperty.Register<Ring, double>(nameof(Amount), 1);
    public static readonly StyledProperty<double> LineProperty = AvaloniaProperty.Register<Ring, double>(nameof(Line), 3);
    public static readonly StyledProperty<IBrush?> FillProperty = AvaloniaProperty.Register<Ring, IBrush?>(nameof(Fill));
    public static readonly StyledProperty<IBrush?> TrackProperty = AvaloniaProperty.Register<Ring, IBrush?>(nameof(Track));
    public static readonly StyledProperty<IBrush?> BackgroundProperty = AvaloniaProperty.Register<Ring, IBrush?>(nameof(Background));

    /// <summary>
    /// A change to a property listed here triggers a repaint; an unlisted one would leave the old
    /// picture standing.
    /// </summary>
    static Ring() => AffectsRender<Ring>(AmountProperty, LineProperty, FillProperty, TrackProperty, BackgroundProperty);

    /// <summary>The filled fraction, 0 to 1.</summary>
    public double Amount
    {
        get => GetValue(AmountProperty);
        set => SetValue(AmountProperty, value);
    }

    /// <summary>Thickness of arc and track.</summary>
    public double Line
    {
        get => GetValue(LineProperty);
        set => SetValue(LineProperty, value);
    }

    public IBrush? Fill
    {
        get => GetValue(FillProperty);
        set => SetValue(FillProperty, value);
    }

    public IBrush? Track
    {
        get => GetValue(TrackProperty);
        set => SetValue(TrackProperty, value);
    }

    /// <summary>Brush of the disc inside the ring.</summary>
    public IBrush? Background
    {
        get => GetValue(BackgroundProperty);
        set => SetValue(BackgroundProperty, value);
    }

    protected override void Paint(DrawingContext context)
    {
        Point middle = new Rect(Bounds.Size).Center;
        // A pen straddles its path, so half the line is taken off to keep the stroke inside the
        // shorter side: 40 by 40 with a line of 3 gives 18.5, and the outer edge lands at 20.
        double radius = Math.Min(middle.X, middle.Y) - Line / 2;
        if (radius <= 0)
            return;

        if (Background is not null)
            context.DrawEllipse(Background, null, middle, radius, radius);
        if (Track is not null)
            context.DrawEllipse(null, new Pen(Track, Line), middle, radius, radius);

        double amount = Math.Clamp(Amount, 0, 1);
        if (Fill is null || amount <= 0)
            return;

        var pen = new Pen(Fill, Line);
        // At 1 the arc's start and end would coincide, leaving nothing to draw, hence the ellipse.
        if (amount >= 1)
            context.DrawEllipse(null, pen, middle, radius, radius);
        else
            context.DrawGeometry(null, pen, Arc(middle, radius, amount));
    }

    /// <summary>An arc of a circle, clockwise from the top. Cannot draw a full circle.</summary>
    public static StreamGeometry Arc(Point middle, double radius, double amount)
    {
        // Screen y grows downwards, hence the minus before the cosine below: 0.25 gives sine 1 and
        // cosine 0, the rightmost point.
        var (sin, cos) = Math.SinCos(amount * Math.Tau);
        var arc = new StreamGeometry();
        using StreamGeometryContext path = arc.Open();
        path.BeginFigure(middle - new Way(0, radius), isFilled: false);
        // Past half a turn the long way round must be requested: for 0.75, the short clockwise arc
        // would belong to another circle.
        path.ArcTo(middle + new Way(sin * radius, -cos * radius), new Size(radius, radius), 0, amount > 0.5, SweepDirection.Clockwise);
        path.EndFigure(isClosed: false);
        return arc;
    }
}
