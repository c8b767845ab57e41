using Avalonia;
using Avalonia.Media;
using Avalonia.Media.Immutable;
using Color = Avalonia.Media.Color;
using Way = Avalonia.Vector;

namespace Vantrel.Core;

/// <summary>One layer of a scope, painted by a delegate.</summary>
public sealed class ScopeCanvas : PaintedElement
{
    public ScopeCanvas() => IsHitTestVisible = false;

    public Action<DrawingContext>? Painter
    {
        get;
        set
        {
            field = value;
            InvalidateVisual();
        }
    }

    public Point Centre => new Rect(Bounds.Size).Center;

    /// <summary>The width or the height, whichever is less.</summary>
    public double Diameter => Math.Min(Bounds.Width, Bounds.Height);

    protected override void Paint(DrawingContext context)
    {
        if (Diameter >= 1)
            Painter?.Invoke(context);
    }
}

/// <summary>Shared colours, texts and shapes of all scopes. Bearings are degrees, clockwise from the top.</summary>
public static class RadarPainter
{
    public static readonly Color Blip = Rgba(80, 255, 100, 0.9), Warning = Rgba(255, 200, 40, 0.9), Missile = Rgba(255, 60, 50, 0.9);

    private const float DegradedBlinkInterval = 0.3f;

    /// <summary>Whether a degraded lock, which blinks, is in its dark phase.</summary>
    public static bool IsBlinkOff => GameTime.Now / DegradedBlinkInterval % 2 is > 0.5f and < 1.5f;

    public static Color Rgba(byte red, byte green, byte blue, double alpha) => new((byte)Math.Round(alpha * 255), red, green, blue);
    public static Color MultiplyAlpha(Color color, double factor) => new((byte)Math.Round(color.A * Math.Clamp(factor, 0, 1)), color.R, color.G, color.B);
    public static ImmutableSolidColorBrush Fill(Color color) => new(color);
    public static ImmutablePen Stroke(Color color, double width) => new(Fill(color), width);

    /// <summary>Falls from 1, for a contact detected just now, to 0 after the fade time.</summary>
    public static float ContactTimeFade(RadarContact contact, float fadeTime) => Math.Clamp(1 - (GameTime.Now - contact.lastDetectedTime) / fadeTime, 0, 1);

    public static Color BlipColor(RadarContact contact) => contact.isPDT ? Warning : Blip;

    public static string FormatDistance(float metres) => IntMath.Round(metres) switch
    {
        < 1000 and var near => $"{near}m",
        var far => far % 1000 == 0 ? $"{far / 1000}km" : $"{far * 0.001:F1}km"
    };

    public static string FormatAspect(float degrees) => degrees < 0 ? "---" : $"{degrees:F0}°";

    /// <summary>Unit vector of a bearing.</summary>
    public static Way GetDirection(double bearing)
    {
        var (sin, cos) = Math.SinCos(double.DegreesToRadians(bearing));
        return new Way(sin, -cos);
    }

    public static void DrawCircle(DrawingContext context, IBrush? fill, IPen? pen, Point centre, double radius) => context.DrawEllipse(fill, pen, centre, radius, radius);

    /// <summary>Draws part of the line through the centre along a bearing.</summary>
    public static void DrawRay(DrawingContext context, IPen pen, Point centre, double bearing, double from, double to) =>
        context.DrawLine(pen, centre + GetDirection(bearing) * from, centre + GetDirection(bearing) * to);

    /// <summary>Draws a sector of a disc, clockwise from one bearing to another.</summary>
    public static void DrawWedge(DrawingContext context, IBrush? fill, IPen? pen, Point centre, double radius, double from, double to)
    {
        if (to - from >= 360)
            DrawCircle(context, fill, pen, centre, radius);
        else if (to > from)
            context.DrawGeometry(fill, pen, Arc(centre, radius, from, to, isWedge: true));
    }

    public static void DrawArc(DrawingContext context, IPen pen, Point centre, double radius, double from, double to) =>
        context.DrawGeometry(null, pen, Arc(centre, radius, from, to, isWedge: false));

    /// <summary>Divides an arc into equal segments and draws every other one.</summary>
    public static void DrawDashedArc(DrawingContext context, IPen pen, Point centre, double radius, double from, double to, int segments)
    {
        double step = (to - from) / segments;
        for (int i = 0; i < segments; i += 2)
            DrawArc(context, pen, centre, radius, from + step * i, from + step * (i + 1));
    }

    public static void DrawDashedCircle(DrawingContext context, IPen pen, Point centre, double radius, int segments) =>
        DrawDashedArc(context, pen, centre, radius, 90, 450, segments);

    public static void DrawDashedLine(DrawingContext context, IPen pen, Point from, Point to, double dash, double gap)
    {
        Way delta = to - from;
        double length = delta.Length;
        for (double along = 0; along < length && length >= 0.001 && dash + gap > 0; along += dash + gap)
            context.DrawLine(pen, from + delta * (along / length), from + delta * Math.Min((along + dash) / length, 1));
    }

    /// <summary>Draws the four corners of a square.</summary>
    public static void DrawTargetBrackets(DrawingContext context, Point centre, double half, double arm, Color color, double width)
    {
        ImmutablePen pen = Stroke(color, width);
        for (int i = 0; i < 4; i++)
        {
            (int x, int y) = (i % 2 * 2 - 1, i / 2 * 2 - 1);
            Point corner = centre + new Way(x, y) * half;
            context.DrawLine(pen, corner, corner - new Way(x * arm, 0));
            context.DrawLine(pen, corner, corner - new Way(0, y * arm));
        }
    }

    public static void DrawPolygon(DrawingContext context, IBrush? fill, IPen? pen, params ReadOnlySpan<Point> corners)
    {
        var shape = new StreamGeometry();
        using (StreamGeometryContext path = shape.Open())
        {
            path.BeginFigure(corners[0], isFilled: true);
            foreach (Point corner in corners[1..])
                path.LineTo(corner);
            path.EndFigure(isClosed: true);
        }

        context.DrawGeometry(fill, pen, shape);
    }

    private static StreamGeometry Arc(Point centre, double radius, double from, double to, bool isWedge)
    {
        var shape = new StreamGeometry();
        using StreamGeometryContext path = shape.Open();
        path.BeginFigure(centre + GetDirection(from) * radius, isFilled: isWedge);
        path.ArcTo(centre + GetDirection(to) * radius, new Size(radius, radius), 0, to - from > 180, SweepDirection.Clockwise);
        if (isWedge)
            path.LineTo(centre);
        path.EndFigure(isClosed: isWedge);
        return shape;
    }
}
