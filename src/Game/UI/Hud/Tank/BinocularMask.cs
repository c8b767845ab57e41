using Avalonia;
using Avalonia.Media;

namespace Vantrel.Core;

/// <summary>Black mask around the view through binoculars. Its hole is a glyph as high as the screen.</summary>
public sealed class BinocularMask : PaintedElement
{
    private const double Grid = 24;

    /// <summary>Shape of the hole, centred in a square of 24 by 24 units.</summary>
    public Geometry? Hole
    {
        get;
        set
        {
            field = value;
            InvalidateVisual();
        }
    }

    protected override void Paint(DrawingContext context)
    {
        if (Hole is null)
            return;

        // Drawn in the glyph's units, so that its geometry is used unchanged.
        double unit = Bounds.Height / Grid;
        double width = Bounds.Width / unit;
        var screen = new RectangleGeometry(new Rect((Grid - width) / 2, 0, width, Grid));
        using (context.PushTransform(Matrix.CreateTranslation((width - Grid) / 2, 0) * Matrix.CreateScale(unit, unit)))
            context.DrawGeometry(Brushes.Black, null, new CombinedGeometry(GeometryCombineMode.Exclude, screen, Hole));
    }
}
