using Avalonia;
using Avalonia.Controls;

namespace Vantrel.Engine;

/// <summary>
/// Arranges its visible children on a circle around its centre. Angles are in degrees, counterclockwise from the right. Takes no
/// space in the layout.
/// </summary>
public sealed class CircleLayoutGroup : Panel
{
    public double Radius { get; set => Change(ref field, Math.Max(0, value)); } = 100;
    public double StartAngle { get; set => Change(ref field, value); }
    public double ItemSpacing { get; set => Change(ref field, Math.Max(0, value)); } = 30;

    /// <summary>If true, the angle grows from child to child. Despite the name, that is counterclockwise on the screen.</summary>
    public bool Clockwise { get; set => Change(ref field, value); } = true;

    protected override Size MeasureOverride(Size availableSize)
    {
        foreach (Control child in Children)
            child.Measure(Size.Infinity);
        return default;
    }

    protected override Size ArrangeOverride(Size finalSize)
    {
        double angle = StartAngle;
        foreach (Control child in Children.Where(static child => child.IsVisible))
        {
            (double sin, double cos) = Math.SinCos(double.DegreesToRadians(angle));
            Size room = finalSize - child.DesiredSize;
            child.Arrange(new Rect(new Point(room.Width / 2 + cos * Radius, room.Height / 2 - sin * Radius), child.DesiredSize));
            angle += Clockwise ? ItemSpacing : -ItemSpacing;
        }

        return finalSize;
    }

    private void Change<T>(ref T setting, T value)
    {
        setting = value;
        InvalidateArrange();
    }
}
