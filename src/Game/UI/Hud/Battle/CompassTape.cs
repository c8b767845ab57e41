using Avalonia;
using Avalonia.Media;
using Avalonia.Media.Immutable;
using Avalonia.Media.TextFormatting;

namespace Vantrel.Core;

/// <summary>
/// Compass tape that slides under its window. It covers three full turns, so that the window never reaches an end. Painted when the window
/// changes its size, and otherwise only moved.
/// </summary>
public sealed class CompassTape : PaintedElement
{
    /// <summary>Part of the horizon that the window shows.</summary>
    private const double VisibleDegrees = 180;
    private const int StripTotalDegrees = 1080;
    private const int FullTurn = 360;
    private const int DegreesPerTick = 10;
    private const double TickHeight = 4, MajorTickHeight = 6;

    private static readonly string[] Cardinals = ["N", "E", "S", "W"];
    private static readonly IPen Tick = new ImmutablePen(0x66FFFFFF);
    private static readonly IPen MajorTick = new ImmutablePen(0xCCFFFFFF);
    private static readonly IBrush DegreeText = new ImmutableSolidColorBrush(0xFFC8D0D8);
    private static readonly Typeface NumberTypeface = new("fonts:Inter#Inter"), LetterTypeface = new("fonts:Inter#Inter", weight: FontWeight.SemiBold);

    private readonly TranslateTransform _shift = new();
    private double _windowWidth;
    private double _pixelsPerDegree;

    /// <summary>Fits the tape to its window.</summary>
    public void SetWindow(double width)
    {
        _windowWidth = width;
        _pixelsPerDegree = width / VisibleDegrees;
        Width = _pixelsPerDegree * StripTotalDegrees;
        InvalidateVisual();
    }

    /// <summary>Centres a heading in the window.</summary>
    /// <param name="heading">In degrees, clockwise from north.</param>
    public void SetHeading(float heading) => _shift.X = Math.Round(_windowWidth / 2 - (heading + FullTurn) * _pixelsPerDegree);

    /// <summary>
    /// Moves the tape's parent instead of the tape: Avalonia repaints an element with all its texts whenever its own transform changes.
    /// </summary>
    protected override void OnAttachedToVisualTree(VisualTreeAttachmentEventArgs e)
    {
        base.OnAttachedToVisualTree(e);
        ((Visual)Parent!).RenderTransform = _shift;
    }

    protected override void Paint(DrawingContext context)
    {
        double foot = Bounds.Height;
        for (int degrees = 0; degrees < StripTotalDegrees; degrees += DegreesPerTick)
        {
            int heading = degrees % FullTurn;
            bool isMajor = heading % 30 == 0;
            double x = Math.Round(degrees * _pixelsPerDegree) + 0.5;
            context.DrawLine(isMajor ? MajorTick : Tick, new Point(x, foot), new Point(x, foot - (isMajor ? MajorTickHeight : TickHeight)));
            if (heading % 90 == 0)
                Write(context, Cardinals[heading / 90], LetterTypeface, 14, Brushes.White, x);
            else if (isMajor)
                Write(context, StringManager.Instance.GetString(heading), NumberTypeface, 12, DegreeText, x);
        }
    }

    private static void Write(DrawingContext context, string text, Typeface face, double size, IBrush color, double x)
    {
        const double Middle = 10;
        using var layout = new TextLayout(text, face, size, color);
        layout.Draw(context, new Point(x - layout.Width / 2, Middle - layout.Height / 2));
    }
}
