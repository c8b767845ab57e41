using System.Globalization;
using Avalonia;
using Avalonia.Media;
using Avalonia.Media.TextFormatting;

namespace Vantrel.Core;

/// <summary>The numbers beside the marks of a sight.</summary>
public sealed class UserSightLabelLayer : PaintedElement
{
    private const double FontSize = 14;

    /// <summary>Half the width of a label's box. In a column of range marks, the numbers start at its left edge.</summary>
    private const double HalfWidth = 25;

    private static readonly Typeface NumberTypeface = new("fonts:Inter#Inter", weight: FontWeight.SemiBold);
    private static readonly Point[] OutlineOffsets = [new(-1, 0), new(1, 0), new(0, -1), new(0, 1)];

    private UserSightData? _data;
    private UserSightBallisticLayer _solver = null!;

    public void Setup(UserSightData data, UserSightBallisticLayer solver)
    {
        _data = data;
        _solver = solver;
        InvalidateVisual();
    }

    protected override void Paint(DrawingContext context)
    {
        for (int i = 0; i < _data?.ballistics.Length; i++)
        {
            UserSightData.Ballistic set = _data.ballistics[i];
            float[] heights = _solver.GetDistanceSolve(i), markPositions = _solver.GetHorRangeSolve(i);
            double left = Bounds.Width * (set.horzOffSet + set.textHorzOffSet + 0.5f) - HalfWidth;
            for (int j = 0; j < heights.Length; j++)
            {
                (double x, double y) = _data.circleMode ? _solver.OnCircle(heights[j], _data.circleTextOffSet) : new Point(left, Bounds.Height * (1 - heights[j]));
                Write(context, set.crosshairDistances[j].number, x, y, anchorX: _data.circleMode ? 0.5 : 0);
            }

            double below = Bounds.Height * (set.textHorRangeVertOffSet - (set.crosshairHorRangeVertOffSet + 0.485f) + 1);
            for (int j = 0; j < markPositions.Length; j++)
                Write(context, set.crosshairHorRanges[j].number, Bounds.Width * markPositions[j], below, anchorX: 0.5);
        }
    }

    /// <param name="number">0 for no label.</param>
    /// <param name="x">X of the anchor point.</param>
    /// <param name="y">Y of the text's centre.</param>
    /// <param name="anchorX">Fraction of the text that lies left of the anchor point.</param>
    private static void Write(DrawingContext context, float number, double x, double y, double anchorX)
    {
        if (number == 0 || !double.IsFinite(x) || !double.IsFinite(y))
            return;

        string figures = number.ToString(CultureInfo.InvariantCulture);
        using TextLayout text = new(figures, NumberTypeface, FontSize, Brushes.Black), glow = new(figures, NumberTypeface, FontSize, SightPen.Glow);
        var origin = new Point(x - text.Width * anchorX, y - text.Height / 2);
        foreach (Point side in OutlineOffsets)
            glow.Draw(context, origin + side);
        text.Draw(context, origin);
    }
}
