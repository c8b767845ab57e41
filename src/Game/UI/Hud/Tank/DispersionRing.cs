using Avalonia;
using Avalonia.Media;
using Avalonia.Media.Immutable;
using Way = Avalonia.Vector;

namespace Vantrel.Core;

/// <summary>
/// Dispersion circle of a gun: a ring of dots that widens with the spread of the next shot. During the reload, the dots turn from red to
/// green, clockwise from the top.
/// </summary>
public sealed class DispersionRing : PaintedElement
{
    private const int CrossHairDotNumber = 36;

    /// <summary>In pixels. Smaller changes are not worth a repaint.</summary>
    private const float DotMoveThreshold = 0.5f;
    private const double ShortDot = 3, LongDot = 8;

    private static readonly ImmutablePen LoadedDot = new(HudColors.Good, 2, lineCap: PenLineCap.Round);
    private static readonly ImmutablePen OpenDot = new(HudColors.Bad, 2, lineCap: PenLineCap.Round);

    private float _radius;
    private int _loadedDots = CrossHairDotNumber;
    private bool _isLong;

    /// <param name="radius">In pixels.</param>
    /// <param name="progress">Progress of the reload, 0 to 1.</param>
    /// <param name="isLong">Longer dots, for a magnified view.</param>
    public void Show(float radius, float progress, bool isLong)
    {
        int loadedDots = progress >= 1 ? CrossHairDotNumber : 1 + (int)(progress * CrossHairDotNumber);
        if (MathF.Abs(radius - _radius) <= DotMoveThreshold && loadedDots == _loadedDots && isLong == _isLong)
            return;

        (_radius, _loadedDots, _isLong) = (radius, loadedDots, isLong);
        InvalidateVisual();
    }

    protected override void Paint(DrawingContext context)
    {
        Point middle = new Rect(Bounds.Size).Center;
        double unit = UiHost.Of(this)?.Scale ?? 1;
        double inner = _radius / unit, outer = inner + (_isLong ? LongDot : ShortDot);
        for (int i = 0; i < CrossHairDotNumber; i++)
        {
            // The dot right of the top is the first to turn green, and the one at the top the last.
            var (sin, cos) = Math.SinCos((i + 1) * Math.Tau / CrossHairDotNumber);
            var direction = new Way(sin, -cos);
            context.DrawLine(i < _loadedDots ? LoadedDot : OpenDot, middle + direction * inner, middle + direction * outer);
        }
    }
}
