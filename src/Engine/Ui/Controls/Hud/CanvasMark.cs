using Avalonia;
using Avalonia.Controls;
using Avalonia.Layout;
using Avalonia.Media;
using Avalonia.VisualTree;

namespace Vantrel.Engine;

/// <summary>
/// Centres elements on screen positions, in pixels from the lower left. The parent must fill the screen. Moving an element causes no
/// layout.
/// </summary>
public sealed class CanvasMark
{
    /// <summary>A position far above the screen, for marks that are not needed now.</summary>
    public static readonly Vector2 Parked = new(0, 9999);

    private static readonly AttachedProperty<CanvasMark?> MarkProperty = AvaloniaProperty.RegisterAttached<CanvasMark, Control, CanvasMark?>("Mark");

    private readonly Control _element;
    private readonly MatrixTransform _pose = new();
    private Vector2 _place;

    private CanvasMark(Control element)
    {
        _element = element;
        element.HorizontalAlignment = HorizontalAlignment.Left;
        element.VerticalAlignment = VerticalAlignment.Top;
        element.RenderTransform = _pose;

        // Apply the position again later: before the first layout, neither the element's size nor the screen's is known.
        element.SizeChanged += (_, _) => Apply();
        element.AttachedToVisualTree += (_, _) => Apply();
    }

    public static void Place(Control element, Vector2 pixel)
    {
        CanvasMark mark = Of(element);
        mark._place = pixel;
        mark.Apply();
    }

    private static CanvasMark Of(Control element)
    {
        CanvasMark? mark = element.GetValue(MarkProperty);
        if (mark is null)
        {
            mark = new CanvasMark(element);
            element.SetValue(MarkProperty, mark);
        }

        return mark;
    }

    private void Apply()
    {
        if (TopLevel.GetTopLevel(_element) is not { } screen)
            return;

        // Round to whole pixels, or text would be rasterised anew each time.
        double unit = screen.RenderScaling;
        double left = Math.Round(_place.X - _element.Bounds.Width * unit / 2) / unit;
        double top = Math.Round(screen.ClientSize.Height * unit - _place.Y - _element.Bounds.Height * unit / 2) / unit;
        _pose.Matrix = Matrix.CreateTranslation(left, top);
    }
}
