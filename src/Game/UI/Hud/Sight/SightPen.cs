using Avalonia;
using Avalonia.Media;
using Avalonia.Media.Immutable;
using Color = Vantrel.Engine.Color;

namespace Vantrel.Core;

/// <summary>
/// Draws the lines of a sight, thin ones with a faint glow: without it, a black line would be invisible in front of a dark forest.
/// </summary>
/// <param name="color">Null for black.</param>
internal sealed class SightPen(float thickness, Color? color = null)
{
    public static readonly IImmutableBrush Glow = new ImmutableSolidColorBrush(Colors.White, opacity: 0.3);

    private const float GlowWidth = 1;

    /// <summary>
    /// Thicker lines have no glow: they are visible without it, and the glow would be seen in the black area around the view.
    /// </summary>
    private const float MaxGlowThickness = 3;

    private readonly ImmutablePen _ink = new(color is { } own ? HudColors.Brush(own) : Brushes.Black, thickness);
    private readonly ImmutablePen _glow = new(thickness <= MaxGlowThickness ? Glow : null, thickness + 2 * GlowWidth);

    public void Line(DrawingContext context, Point from, Point to)
    {
        context.DrawLine(_glow, from, to);
        context.DrawLine(_ink, from, to);
    }

    public void Circle(DrawingContext context, Point middle, double radius, bool isFilled)
    {
        context.DrawEllipse(null, _glow, middle, radius, radius);
        context.DrawEllipse(isFilled ? _ink.Brush : null, isFilled ? null : _ink, middle, radius, radius);
    }
}
