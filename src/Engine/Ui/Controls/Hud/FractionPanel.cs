/*
 * Lays out children by attached fractions, which are multiplied by the panel's final size during
 * arranging. Measuring only finds the children's desired sizes, which serve as the fallback for a
 * missing W or H. Because positions are stored as fractions, children keep their relative places
 * when the panel is resized.
 */
using Avalonia;
using Avalonia.Controls;

namespace Vantrel.Engine;

/// <summary>
/// Panel whose children have positions and sizes in fractions of it, 0 to 1 from its upper left: map marks, handles of a slider.
/// </summary>
public sealed class FractionPanel : Panel
{
    public static readonly AttachedProperty<double> XProperty = AvaloniaProperty.RegisterAttached<FractionPanel, Control, double>("X");
    public static readonly AttachedProperty<double> YProperty = AvaloniaProperty.RegisterAttached<FractionPanel, Control, double>("Y");

    /// <summary>Width and height as fractions of the panel. Without them, a child has its desired size.</summary>
    public static readonly AttachedProperty<double> WProperty = AvaloniaProperty.RegisterAttached<FractionPanel, Control, double>("W", double.NaN);
    public static readonly AttachedProperty<double> HProperty = AvaloniaProperty.RegisterAttached<FractionPanel, Control, double>("H", double.NaN);

    /// <summary>Whether the position is that of the child's centre, or of its upper left corner.</summary>
    public static readonly AttachedProperty<bool> CentredProperty = AvaloniaProperty.RegisterAttached<FractionPanel, Control, bool>("Centred");

    static FractionPanel()
    {
        // A new position only needs the parent to arrange again, which keeps moving a child
        // cheaper than resizing it through W or H.
        AffectsParentArrange<FractionPanel>(XProperty, YProperty, CentredProperty);
        AffectsParentMeasure<FractionPanel>(WProperty, HProperty);
    }

    /// <summary>
    /// The accessors work on any control, but the values take effect only while its parent is a
    /// FractionPanel.
    /// </summary>
    public static double GetX(Control child) => child.GetValue(XProperty);
    public static void SetX(Control child, double value) => child.SetValue(XProperty, value);
    public static double GetY(Control child) => child.GetValue(YProperty);
    public static void SetY(Control child, double value) => child.SetValue(YProperty, value);
    public static double GetW(Control child) => child.GetValue(WProperty);
    public static void SetW(Control child, double value) => child.SetValue(WProperty, value);
    public static double GetH(Control child) => child.GetValue(HProperty);
    public static void SetH(Control child, double value) => child.SetValue(HProperty, value);
    public static bool GetCentred(Control child) => child.GetValue(CentredProperty);
    public static void SetCentred(Control child, bool value) => child.SetValue(CentredProperty, value);

    protected override Size MeasureOverride(Size availableSize)
    {
        // Each child must be measured before it is arranged, or its DesiredSize would not be
        // valid. Unlimited space lets it report its natural size.
        foreach (Control child in Children)
            child.Measure(Size.Infinity);
        // The panel asks for no space of its own, whatever its children need. Its size must come
        // from its parent's layout or from explicit settings.
        return default;
    }

    protected override Size ArrangeOverride(Size finalSize)
    {
        foreach (Control child in Children)
        {
            // Each axis is decided separately, so a child can have a fractional height and its
            // desired width. NaN marks a missing fraction, since 0 is a valid size.
            var size = new Size(
                double.IsNaN(GetW(child)) ? child.DesiredSize.Width : GetW(child) * finalSize.Width,
                double.IsNaN(GetH(child)) ? child.DesiredSize.Height : GetH(child) * finalSize.Height);
            var place = new Point(GetX(child) * finalSize.Width, GetY(child) * finalSize.Height);
            // In a panel 200 wide, a child 20 wide with an X of 0.25 has its centre at 50 and its
            // left edge at 40. With an X of 0 it begins at -10, so it extends beyond the panel by
            // half its width.
            if (GetCentred(child))
                place -= new Point(size.Width / 2, size.Height / 2);
            child.Arrange(new Rect(place, size));
        }

        return finalSize;
    }
}
