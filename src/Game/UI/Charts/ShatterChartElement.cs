/*
 * Draws each fragment tier of a shell as a sector around the point of origin at the left edge,
 * with the shell's direction to the right. SetData copies the tiers, counts their splinters and
 * computes the extents, and PaintPlot turns these into a single scale for both directions, so
 * angles are not distorted. A tier with an inner angle becomes two mirrored sectors with a gap
 * between them, otherwise one sector across the axis. The legend is drawn last, over everything
 * else.
 */
namespace Vantrel.Core;

using Avalonia;
using Avalonia.Media;
using Avalonia.Media.Immutable;

/// <summary>Chart of the fragment cones that a shell produces behind armour, to scale.</summary>
public sealed class ShatterChartElement : ChartElement
{
    private const double LegendW = 180, TickLength = 3;

    /// <summary>In degrees. A cone that begins closer to the axis has no hole.</summary>
    private const float MinInnerAngle = 0.1f;

    /// <summary>Red, green, blue and alpha of the first cone, the second and all others.</summary>
    private static readonly (int R, int G, int B, double A)[] Kinetic = [(0, 230, 255, 0.35), (0, 190, 255, 0.22), (0, 150, 255, 0.12)];

    private static readonly (int R, int G, int B, double A)[] Heat = [(100, 0, 255, 0.35), (180, 0, 220, 0.22), (255, 0, 163, 0.12)];

    private SecondaryShatter.Shatter[] _tiers = [];
    /// <summary>
    /// Parallel to the tiers: the count at an index belongs to the tier at that index.
    /// </summary>
    private int[] _counts = [];
    private bool _isHeat;

    /// <summary>
    /// The initial value goes straight to the backing field, so only later assignments request a
    /// repaint.
    /// </summary>
    public bool ShowLegend
    {
        get;
        set
        {
            field = value;
            InvalidateVisual();
        }
    } = true;

    /// <summary>In metres: grid step, length along the shell's direction, and half the width.</summary>
    public (float Step, float Length, float HalfWidth) Extents { get; private set; }

    protected override Thickness PlotPadding => new(38, 10, 16, 28);

    /// <summary>Whether the shell has fragment cones to show. High-explosive shells have none.</summary>
    public static bool CanShow(BulletData shell) => shell is not AbstractExplosionBullet && shell.GetSecondaryShatter().shatters.Count > 0;

    public void SetData(BulletData shell)
    {
        (_tiers, _isHeat) = ([.. shell.GetSecondaryShatter().shatters], shell.IsHEATWarHead());
        _counts = [.. _tiers.Select(tier => shell.SplintersIn(tier))];
        HasData = _tiers.Any(static tier => tier.distance > 0);
        // With no tiers, Any is false and Max, which throws on an empty sequence, is not reached.
        // The extents then keep their old values, which are not painted.
        if (HasData)
        {
            // The length leaves a tenth of room beyond the longest cone. A reach of 10 m gives a
            // step of 2 and a length of 12.
            float reach = _tiers.Max(static tier => tier.distance), step = NiceStep(reach), length = RoundUp(reach * 1.1f, step);
            // Half the width that the widest cone needs at its rim, plus 15 percent. With 10 m and
            // 30° this is 5.75, more than 0.45 × 12 = 5.4, so HalfWidth becomes 6. For narrow
            // cones the share of the length prevails and keeps the value above zero.
            float aside = 1.15f * _tiers.Max(static tier => tier.distance * MathF.Sin(tier.angles.maxValue * Turn.ToRadians));
            Extents = (step, length, RoundUp(MathF.Max(aside, length * 0.45f), step));
        }

        InvalidateVisual();
    }

    protected override void PaintPlot(DrawingContext context, Rect plot)
    {
        (float step, float length, float aside) = Extents;
        // The smaller scale wins so that both directions fit. In a plot of 400 by 200 with extents
        // of 12 and 6, height allows 16.7 units per metre and width 33.3, so 16.7 is used.
        double scale = Math.Min(plot.Width / length, plot.Height / 2 / aside);
        Point origin = new(plot.Left, plot.Center.Y), tip = new(plot.Right, origin.Y);
        Rect? legend = ShowLegend ? LegendBox(plot, LegendW, _tiers.Length) : null;

        foreach (double x in GetTicks(step, length).Select(metres => plot.Left + metres * scale).Where(x => x <= plot.Right - MinLineMargin))
        {
            DrawVerticalGridLine(context, MinorGrid, plot, legend, x);
            context.DrawLine(Tick, new Point(x, origin.Y - TickLength), new Point(x, origin.Y + TickLength));
        }

        foreach (float metres in GetTicks(MajorStep(step), length))
            DrawVerticalGridLine(context, MajorGrid, plot, legend, plot.Left + metres * scale);

        // Each tick is mirrored to both sides of the axis. The centre line itself has no label
        // here.
        foreach (float metres in GetTicks(step, aside).SelectMany(static metres => (float[])[metres, -metres]))
        {
            double y = origin.Y - metres * scale;
            DrawHorizontalGridLine(context, MinorGrid, plot, legend, y);
            context.DrawLine(Tick, new Point(plot.Left - TickLength, y), new Point(plot.Left + TickLength, y));
            if (y >= plot.Top + MinLabelMarginY && y <= plot.Bottom - MinLabelMarginY)
                LabelLeft(context, plot, y, Number(metres, "0.#"));
        }

        context.DrawLine(Axis, origin, tip);
        context.DrawLine(Axis, plot.TopLeft, plot.BottomLeft);
        context.DrawGeometry(ColAxis, null, new PolylineGeometry([tip, tip + new Point(-6, -3), tip + new Point(-6, 3)], isFilled: true));

        foreach ((int index, SecondaryShatter.Shatter tier) in _tiers.Index())
        {
            (float from, float to) = (tier.angles.minValue, tier.angles.maxValue);
            // Angles from 10 to 30 give one sector from 10 to 30 and, below, one from -30 to -10.
            // Angles from 0 to 30 give a single sector from -30 to 30.
            DrawSector(context, origin, tier.distance * scale, from > MinInnerAngle ? from : -to, to, index);
            if (from > MinInnerAngle)
                DrawSector(context, origin, tier.distance * scale, -to, -from, index);
            // The negative angle puts the label above the axis, because screen coordinates grow
            // downwards.
            Label(context, $"T{index}", origin + GetDirection(-0.6 * to) * (0.65 * tier.distance * scale), new Point(0.5, 0.5), Brushes.White);
        }

        Dot(context, Brushes.White, origin, 3.5);
        DrawDistanceAxis(context, plot, GetTicks(step, length), scale);
        if (legend is { } box)
            Legend(context, box, _tiers.Select((tier, index) => ((IBrush)GetTierColor(index, alpha: _ => 0.8), Describe(tier, index, _counts[index]))));
    }

    private static string Describe(SecondaryShatter.Shatter tier, int index, int count) =>
        $"T{index}: {Number(tier.distance)}m  ×{count}  {Number(tier.angles.minValue > MinInnerAngle ? tier.angles.minValue : 0)}-{Number(tier.angles.maxValue)}°";

    private static Point GetDirection(double degrees) => new(Math.Cos(degrees * Turn.ToRadians), Math.Sin(degrees * Turn.ToRadians));

    /// <summary>
    /// The function receives the tier's own opacity and returns the one to use: fills keep it,
    /// outlines raise it, and the legend replaces it with 0.8. Results must stay within 0 to 1, as
    /// they are scaled to a byte. Tiers from the third on share the last colour.
    /// </summary>
    private IImmutableBrush GetTierColor(int tier, Func<double, double> alpha)
    {
        (int red, int green, int blue, double own) = (_isHeat ? Heat : Kinetic)[Math.Min(tier, Kinetic.Length - 1)];
        return Brush(red / 255.0, green / 255.0, blue / 255.0, alpha(own));
    }

    private void DrawSector(DrawingContext context, Point centre, double radius, float from, float to, int tier)
    {
        var wedge = new StreamGeometry();
        // The context has to be closed before the wedge is drawn, since that completes the figure.
        using (StreamGeometryContext path = wedge.Open())
        {
            path.BeginFigure(centre, isFilled: true);
            path.LineTo(centre + GetDirection(from) * radius);
            // Angles increase clockwise on the screen, so the arc runs from the smaller to the
            // larger. A span above 180, such as -100 to 100, needs the large arc, or the shorter
            // way round would be drawn.
            path.ArcTo(centre + GetDirection(to) * radius, new Size(radius, radius), 0, to - from > 180, SweepDirection.Clockwise);
            path.EndFigure(isClosed: true);
        }

        context.DrawGeometry(GetTierColor(tier, static own => own), new ImmutablePen(GetTierColor(tier, static own => own + 0.3)), wedge);
    }
}
