/*
 * Paints a track over the whole area and, above it, a fill whose width follows Value.
 */
using Avalonia;
using Avalonia.Media;

namespace Vantrel.Engine;

/// <summary>Progress bar. A new value causes a repaint, but no layout.</summary>
public sealed class Bar : PaintedElement
{
    public static readonly StyledProperty<double> ValueProperty = AvaloniaProperty.Register<Bar, double>(nameof(Value));
    public static readonly StyledProperty<IBrush?> FillProperty = AvaloniaProperty.Register<Bar, IBrush?>(nameof(Fill));
    public static readonly StyledProperty<IBrush?> TrackProperty = AvaloniaProperty.Register<Bar, IBrush?>(nameof(Track));

    /// <summary>
    /// A change of these properties requests a new painting; one missing here would leave the old
    /// picture on screen.
    /// </summary>
    static Bar() => AffectsRender<Bar>(ValueProperty, FillProperty, TrackProperty);

    /// <summary>The filled fraction, 0 to 1, from the left.</summary>
    public double Value
    {
        get => GetValue(ValueProperty);
        set => SetValue(ValueProperty, value);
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

    protected override void Paint(DrawingContext context)
    {
        var area = new Rect(Bounds.Size);
        // The track comes first, or it would hide the fill. A null brush leaves its layer out.
        if (Track is not null)
            context.FillRectangle(Track, area);
        // The value is limited only here, so the property may hold more than 1. At 0.25, a bar 200
        // wide is filled up to 50.
        if (Fill is not null)
            context.FillRectangle(Fill, area.WithWidth(area.Width * Math.Clamp(Value, 0, 1)));
    }
}
