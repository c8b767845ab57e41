/*
 * Shared drawing primitives for the schematics, with positions and sizes in the pixels of the
 * drawing context and nothing kept between calls.
 */
using Avalonia;
using Avalonia.Media;

namespace Vantrel.Core.VehicleWorkshop;

public static class SchematicDraw
{
    /// <summary>
    /// Half the side, so a handle is an 8 by 8 px square centred on its position.
    /// </summary>
    public const double HandleHalfPx = 4;

    /// <summary>Draws a drag handle.</summary>
    public static void HandleSquare(DrawingContext context, Point position, IBrush color) =>
        context.FillRectangle(color, new Rect(position.X - HandleHalfPx, position.Y - HandleHalfPx, 2 * HandleHalfPx, 2 * HandleHalfPx));

    public static void Line(DrawingContext context, IBrush color, double width, Point from, Point to) => context.DrawLine(new Pen(color, width), from, to);

    /// <summary>
    /// The null brush leaves the inside unfilled.
    /// </summary>
    public static void Circle(DrawingContext context, IBrush color, double width, Point center, double radius) =>
        context.DrawEllipse(null, new Pen(color, width), center, radius, radius);

    public static void Dot(DrawingContext context, IBrush color, Point center, double radius) => context.DrawEllipse(color, null, center, radius, radius);
}
