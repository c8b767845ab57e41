/*
 * Plots the drop of a shell downwards from the top edge against distance to the right, so the
 * curve starts in the upper left corner. SetData stores the ballistics in the projectile, derives
 * the steps and the depth of the chart from the drop at full range, and requests a repaint. The
 * base class calls PaintPlot only while HasData is true, which keeps the divisors used there
 * positive. Each point of the curve comes from DropAt, which therefore always answers for the
 * latest SetData.
 */
namespace Vantrel.Core;

using Avalonia;
using Avalonia.Media;
using Avalonia.Media.Immutable;

/// <summary>Shows how far a shell that is fired level has fallen at each distance.</summary>
public sealed class BallisticDropElement : ChartElement
{
    private const int CurveSamples = 80;
    private const double LegendW = 130, TickLength = 4;
    /// <summary>
    /// Least depth of the chart in metres. It keeps the vertical scale from dividing by zero when a
    /// shell hardly falls.
    /// </summary>
    private const float MinDrop = 0.5f;

    private static readonly IImmutableBrush ColCurve = Brush(202 / 255.0, 170 / 255.0, 87 / 255.0, 0.95);
    private static readonly IImmutableBrush ColMarker = Brush(1, 1, 1, 0.6), ColEndpoint = Brush(220 / 255.0, 80 / 255.0, 80 / 255.0, 0.9);
    /// <summary>
    /// Must stay below ColCurve, since static fields are initialized in the order of the text.
    /// </summary>
    private static readonly ImmutablePen Curve = new(ColCurve, 2.5);

    private readonly ProjectileManager _projectile = new();
    private float _maxDrop, _xStep, _yStep;

    public float MaxRange { get; private set; }

    protected override Thickness PlotPadding => new(48, 24, 16, 32);

    /// <param name="maxRange">Length of the chart in metres. Must not exceed the distance that the shell can fly with its drag.</param>
    public void SetData(float velocity, float gravity, float maxRange, float drag)
    {
        (_projectile.Velocity, _projectile.Gravity, _projectile.Drag, MaxRange) = (velocity, gravity, drag, maxRange);
        // DropAt reads the projectile, so its values must be set first. A range or velocity that
        // is not positive gives NaN, which passes through the steps without an exception and makes
        // HasData false.
        float drop = maxRange > 0 && velocity > 0 ? MathF.Max(DropAt(maxRange), MinDrop) : float.NaN;
        HasData = float.IsFinite(drop);
        (_xStep, _yStep) = (NiceStep(maxRange), NiceStep(drop));
        // A drop of 13 m gives a step of 2 and a depth of 14, so the lowest grid value is never
        // above the end of the curve.
        _maxDrop = RoundUp(drop, _yStep);
        InvalidateVisual();
    }

    /// <summary>How far the shell has fallen below the line of departure, in metres.</summary>
    public float DropAt(float distance) => _projectile.XY(_projectile.x2t(distance)).Y;

    protected override void PaintPlot(DrawingContext context, Rect plot)
    {
        Rect legend = LegendBox(plot, LegendW, rows: 1);
        // The minor grid is drawn first and the major one, with five times the step, over it.
        foreach ((IPen pen, float across, float down) in ((IPen, float, float)[])[(MinorGrid, _xStep, _yStep), (MajorGrid, MajorStep(_xStep), MajorStep(_yStep))])
        {
            foreach (float distance in GetTicks(across, MaxRange))
                DrawVerticalGridLine(context, pen, plot, legend, X(distance));
            foreach (float drop in GetTicks(down, _maxDrop))
                DrawHorizontalGridLine(context, pen, plot, legend, Y(drop));
        }

        context.DrawLine(Axis, plot.TopLeft, plot.TopRight);
        context.DrawLine(Axis, plot.TopLeft, plot.BottomLeft);
        foreach (double x in GetTicks(_xStep, MaxRange).Select(X).Where(x => x <= plot.Right - MinLineMargin))
            context.DrawLine(Tick, new Point(x, plot.Top), new Point(x, plot.Top + TickLength));
        foreach (double y in GetTicks(_yStep, _maxDrop).Select(Y).Where(y => y <= plot.Bottom - MinLineMargin))
            context.DrawLine(Tick, new Point(plot.Left, y), new Point(plot.Left + TickLength, y));

        // 80 segments need 81 points, from distance 0 to MaxRange.
        context.DrawGeometry(null, Curve, new PolylineGeometry(Enumerable.Range(0, CurveSamples + 1).Select(i => OnCurve(MaxRange * i / CurveSamples)), isFilled: false));
        // At a range of 2000 m the step is 500, so markers appear at 500, 1000 and 1500. The end
        // is left to the red endpoint below.
        foreach (float distance in GetTicks(_xStep, MaxRange).Where(distance => distance < MaxRange))
            Dot(context, ColMarker, OnCurve(distance), 2.5);
        Dot(context, ColCurve, plot.TopLeft, 3.5);
        Dot(context, ColEndpoint, OnCurve(MaxRange), 3.5);

        DrawDistanceAxis(context, plot, GetTicks(_xStep, MaxRange), plot.Width / MaxRange);
        // GetTicks begins at one step, so the zero at the top is added by hand.
        foreach (float drop in GetTicks(_yStep, _maxDrop).Prepend(0).Where(drop => Y(drop) <= plot.Bottom - MinLabelMarginY))
            LabelLeft(context, plot, Y(drop), Number(drop, "0.#"));
        Label(context, "↓ m", new Point(4, 0), default, ColAxis);
        Legend(context, legend, [(ColCurve, $"V₀ = {Number(_projectile.Velocity, "0")} m/s")]);

        double X(float distance) => plot.Left + plot.Width * distance / MaxRange;
        // Screen coordinates grow downwards, so a larger drop lies lower without a change of sign.
        double Y(float drop) => plot.Top + plot.Height * drop / _maxDrop;
        Point OnCurve(float distance) => new(X(distance), Y(DropAt(distance)));
    }
}
