using Avalonia;
using Avalonia.Media;

namespace Vantrel.Core;

/// <summary>Draws the fixed lines of a sight: the two through its centre, free lines and circles.</summary>
public sealed class UserSightStaticLayer : PaintedElement
{
    private UserSightData? _data;

    public void Setup(UserSightData data)
    {
        _data = data;
        InvalidateVisual();
    }

    protected override void Paint(DrawingContext context)
    {
        if (_data is null)
            return;

        (double width, double height) = (Bounds.Width, Bounds.Height);

        // Draw lines three times as long as the screen, so that they reach its edges wherever the gun points.
        if (_data.drawCentralLineHorz)
            new SightPen(_data.centralLineHorzThickness).Line(context, new Point(-width, height / 2), new Point(2 * width, height / 2));
        if (_data.drawCentralLineVert)
            new SightPen(_data.centralLineVertThickness).Line(context, new Point(width / 2, -height), new Point(width / 2, 2 * height));

        foreach (UserSightData.Line line in _data.lines)
        {
            var pen = new SightPen(line.thickness, line.isOverrideColor ? line.color : null);
            for (int i = 1; i < line.points.Length; i++)
                pen.Line(context, ToElement(line.points[i - 1], line.isRelativeSize), ToElement(line.points[i], line.isRelativeSize));
        }

        foreach (UserSightData.Circle circle in _data.circles)
        {
            var pen = new SightPen(circle.thickness, circle.isOverrideColor ? circle.color : null);
            pen.Circle(context, ToElement(circle.pos, isRelative: true), width * circle.radius, circle.isFill);
        }
    }

    /// <summary>Converts a fraction of the screen from its lower left, or units of the interface from its centre. Both count upwards.</summary>
    private Point ToElement(Vector2 point, bool isRelative) => isRelative
        ? new Point(Bounds.Width * point.X, Bounds.Height * (1 - point.Y))
        : new Point(Bounds.Width / 2 + point.X, Bounds.Height / 2 - point.Y);
}
