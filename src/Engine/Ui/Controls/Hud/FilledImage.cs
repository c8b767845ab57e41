/*
 * Paints a brush, an image or both, cut down to the part that Amount and From describe. Paint
 * handles the straight directions with a rectangular clip and passes a partial clock fill to
 * DrawWedge. The content is laid out over the full area each time, so a changing amount uncovers
 * it without moving or stretching it.
 */
using Avalonia;
using Avalonia.Media;
using Way = Avalonia.Vector;

namespace Vantrel.Engine;

/// <summary>Where the visible part of an image begins.</summary>
public enum FillFrom { Clock, Left, Right, Bottom }

/// <summary>A colour or image that is shown in part, as a progress display, such as a card that fills from below.</summary>
public sealed class FilledImage : PaintedElement
{
    /// <summary>
    /// The default of 1 shows everything until an amount is set.
    /// </summary>
    public static readonly StyledProperty<double> AmountProperty = AvaloniaProperty.Register<FilledImage, double>(nameof(Amount), 1);
    public static readonly StyledProperty<FillFrom> FromProperty = AvaloniaProperty.Register<FilledImage, FillFrom>(nameof(From));
    public static readonly StyledProperty<IBrush?> FillProperty = AvaloniaProperty.Register<FilledImage, IBrush?>(nameof(Fill));
    public static readonly StyledProperty<IImage?> SourceProperty = AvaloniaProperty.Register<FilledImage, IImage?>(nameof(Source));

    static FilledImage() => AffectsRender<FilledImage>(AmountProperty, FromProperty, FillProperty, SourceProperty);

    /// <summary>The visible fraction, 0 to 1.</summary>
    public double Amount
    {
        get => GetValue(AmountProperty);
        set => SetValue(AmountProperty, value);
    }

    public FillFrom From
    {
        get => GetValue(FromProperty);
        set => SetValue(FromProperty, value);
    }

    public IBrush? Fill
    {
        get => GetValue(FillProperty);
        set => SetValue(FillProperty, value);
    }

    public IImage? Source
    {
        get => GetValue(SourceProperty);
        set => SetValue(SourceProperty, value);
    }

    protected override void Paint(DrawingContext context)
    {
        double amount = Math.Clamp(Amount, 0, 1);
        var area = new Rect(Bounds.Size);
        // Nothing is visible at zero, and an element without a size has no area to cut.
        if (amount <= 0 || area.Width <= 0 || area.Height <= 0)
            return;

        // A full clock needs no wedge: it falls through to the switch below, whose default is the
        // whole area.
        if (From == FillFrom.Clock && amount < 1)
        {
            DrawWedge(context, area, amount);
            return;
        }

        // The rectangle stays attached to the side where the fill begins. For Right with an amount
        // of 0.25 and a width of 200, it starts at 150 and is 50 wide.
        Rect part = From switch
        {
            FillFrom.Left => area.WithWidth(area.Width * amount),
            FillFrom.Right => new Rect(area.Width * (1 - amount), 0, area.Width * amount, area.Height),
            FillFrom.Bottom => new Rect(0, area.Height * (1 - amount), area.Width, area.Height * amount),
            _ => area
        };
        using (context.PushClip(part))
            DrawAll(context, area);
    }

    private void DrawWedge(DrawingContext context, Rect area, double amount)
    {
        StreamGeometry wedge = Wedge(area, amount);
        // Without an image, the brush can fill the wedge directly. The wedge reaches far outside
        // the element, so the area must still clip it.
        if (Source is null)
        {
            // Drawing the wedge itself is cheaper than clipping with it.
            using (context.PushClip(area))
                context.DrawGeometry(Fill, null, wedge);
            return;
        }

        // An image can't be drawn as a geometry fill here, so the wedge becomes the clip for both
        // layers.
        using (context.PushGeometryClip(wedge))
            DrawAll(context, area);
    }

    /// <summary>
    /// The image is drawn over the brush, which shows through where the image is transparent.
    /// </summary>
    private void DrawAll(DrawingContext context, Rect area)
    {
        if (Fill is not null)
            context.FillRectangle(Fill, area);
        if (Source is not null)
            context.DrawImage(Source, new Rect(Source.Size), area);
    }

    /// <summary>A circular sector around the centre that reaches beyond all corners.</summary>
    private static StreamGeometry Wedge(Rect area, double amount)
    {
        const int Corners = 8;
        // Straight lines join the outer points, so they run nearer to the centre than the points
        // do. For 100 by 100, the reach is 200 and a line comes no closer than about 185, while
        // the corners are 71 away.
        double reach = area.Width + area.Height;
        var wedge = new StreamGeometry();
        using StreamGeometryContext path = wedge.Open();
        path.BeginFigure(area.Center, isFilled: true);
        // Both ends are included, so eight steps give nine points.
        for (int i = 0; i <= Corners; i++)
        {
            // The angle starts at the top and grows clockwise, since y points down. With an amount
            // of 0.25, the last point is at 90 degrees, straight to the right.
            var (sin, cos) = Math.SinCos(amount * i / Corners * Math.Tau);
            path.LineTo(area.Center + new Way(sin * reach, -cos * reach));
        }

        path.EndFigure(isClosed: true);
        return wedge;
    }
}
