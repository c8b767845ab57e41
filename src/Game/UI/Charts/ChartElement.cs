using System.Globalization;

namespace Vantrel.Core;

using Avalonia;
using Avalonia.Controls;
using Avalonia.Media;
using Avalonia.Media.Immutable;
using Avalonia.Media.TextFormatting;

/// <summary>Base of the charts for shells: grid, colours, labels and legend. A chart is repainted when its data or size changes.</summary>
public abstract class ChartElement : PaintedElement
{
    protected const double LegendMargin = 6, LegendRow = 16;

    /// <summary>In units of the interface. Grid lines and labels that are closer to the right or bottom edge of the plot are left out.</summary>
    protected const double MinLineMargin = 2, MinLabelMarginX = 20, MinLabelMarginY = 10;

    protected static readonly IImmutableBrush ColAxis = Brush(0.55, 0.55, 0.6, 0.9);
    protected static readonly ImmutablePen MinorGrid = new(Brush(1, 1, 1, 0.04), 0.5), MajorGrid = new(Brush(1, 1, 1, 0.1), 0.5);
    protected static readonly ImmutablePen Axis = new(ColAxis, 1.5), Tick = new(ColAxis), Rim = new(Brush(1, 1, 1, 0.08));

    private static readonly IImmutableBrush ColLegendBg = Brush(0.08, 0.08, 0.14, 0.85), ColLabel = Brush(0.85, 0.85, 0.88, 0.8);

    protected ChartElement() => IsHitTestVisible = false;

    public bool HasData { get; protected set; }

    /// <summary>
    /// Step of about a fifth of the range, as 1, 2 or 5 times a power of ten. See P. Heckbert, "Nice Numbers for Graph Labels", Graphics
    /// Gems (1990).
    /// </summary>
    public static float NiceStep(float range)
    {
        if (range <= 0)
            return 1;

        double raw = range / 5.0, magnitude = Math.Pow(10, Math.Floor(Math.Log10(raw)));
        return (float)(magnitude * (raw / magnitude) switch { <= 1.5 => 1, <= 3.5 => 2, <= 7.5 => 5, _ => 10 });
    }

    public static float MajorStep(float step) => step * 5;

    public void Clear()
    {
        HasData = false;
        InvalidateVisual();
    }

    protected static IImmutableBrush Brush(double red, double green, double blue, double alpha) =>
        new ImmutableSolidColorBrush(new Color((byte)(alpha * 255), (byte)(red * 255), (byte)(green * 255), (byte)(blue * 255)));

    protected static string Number(float value, string format = "0.##") => value.ToString(format, CultureInfo.InvariantCulture);

    protected static float RoundUp(float value, float step) => step * MathF.Ceiling(value / step);

    /// <summary>All positive multiples of the step up to the end, inclusive.</summary>
    protected static IEnumerable<float> GetTicks(float step, float end) => Enumerable.Range(1, (int)(end / step + 0.001f)).Select(count => count * step);

    protected static void Dot(DrawingContext context, IBrush brush, Point at, double radius) => context.DrawEllipse(brush, null, at, radius, radius);

    protected sealed override void Paint(DrawingContext context)
    {
        Rect plot = new Rect(Bounds.Size).Deflate(PlotPadding);
        if (!HasData || plot.Width < 1 || plot.Height < 1)
            return;

        PaintPlot(context, plot);
        context.DrawRectangle(Rim, plot);
    }

    /// <summary>The room for labels around the plot.</summary>
    protected abstract Thickness PlotPadding { get; }

    protected abstract void PaintPlot(DrawingContext context, Rect plot);

    /// <param name="anchor">Which point of the text is placed at the position: (0, 0) for its upper left corner, (1, 1) for its lower right.</param>
    protected void Label(DrawingContext context, string text, Point at, Point anchor, IBrush? brush = null)
    {
        using var layout = new TextLayout(text, new Typeface(GetValue(TextBlock.FontFamilyProperty)), 12, brush ?? ColLabel);
        layout.Draw(context, at - new Point(layout.Width * anchor.X, layout.Height * anchor.Y));
    }

    protected void LabelBelow(DrawingContext context, Rect plot, double x, string text) => Label(context, text, new Point(x, plot.Bottom + 2), new Point(0.5, 0));

    protected void LabelLeft(DrawingContext context, Rect plot, double y, string text) => Label(context, text, new Point(plot.Left - 6, y), new Point(1, 0.5));

    /// <summary>Draws the axis of distances, from 0 at the left edge of the plot.</summary>
    protected void DrawDistanceAxis(DrawingContext context, Rect plot, IEnumerable<float> distances, double scale)
    {
        foreach (float metres in distances.Prepend(0).TakeWhile(metres => metres * scale <= plot.Width - MinLabelMarginX))
            LabelBelow(context, plot, plot.Left + metres * scale, metres >= 1000 ? Number(metres / 1000, "0.#") + "km" : Number(metres, "0.#"));
        Label(context, $"{LocalizationManager.Get("Distance")} (m)", new Point(plot.Center.X, plot.Bottom + 14), new Point(0.5, 0), ColAxis);
    }

    /// <summary>Area of a legend, in the upper right corner of the plot.</summary>
    protected static Rect LegendBox(Rect plot, double width, int rows) => new(plot.Right - width - LegendMargin, plot.Top + LegendMargin, width, rows * LegendRow + 6);

    /// <summary>Draws a grid line, which stops at the legend.</summary>
    protected static void DrawVerticalGridLine(DrawingContext context, IPen pen, Rect plot, Rect? legend, double x)
    {
        if (x <= plot.Right - MinLineMargin)
            context.DrawLine(pen, new Point(x, legend is { } box && x > box.Left ? box.Bottom : plot.Top), new Point(x, plot.Bottom));
    }

    protected static void DrawHorizontalGridLine(DrawingContext context, IPen pen, Rect plot, Rect? legend, double y)
    {
        if (y >= plot.Top && y <= plot.Bottom - MinLineMargin)
            context.DrawLine(pen, new Point(plot.Left, y), new Point(legend is { } box && y < box.Bottom ? box.Left : plot.Right, y));
    }

    protected void Legend(DrawingContext context, Rect box, IEnumerable<(IBrush Dot, string Text)> rows)
    {
        context.DrawRectangle(ColLegendBg, Rim, box, 3, 3);
        foreach ((int row, (IBrush dot, string text)) in rows.Index())
        {
            double y = box.Top + 3 + (row + 0.5) * LegendRow;
            Dot(context, dot, new Point(box.Left + 10, y), 4);
            Label(context, text, new Point(box.Left + 20, y), new Point(0, 0.5));
        }
    }
}
