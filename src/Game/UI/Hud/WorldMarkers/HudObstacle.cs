using Avalonia;
using Avalonia.Controls;
using Avalonia.VisualTree;

namespace Vantrel.Core;

/// <summary>
/// Attached property for elements that world markers must not cover, such as the panels in the corners and the touch controls.
/// </summary>
public abstract class HudObstacle
{
    public static readonly AttachedProperty<bool> IsOnProperty = AvaloniaProperty.RegisterAttached<HudObstacle, Control, bool>("IsOn");

    /// <summary>Elements with a lower opacity do not count as obstacles.</summary>
    private const double MinOpacity = 0.5;

    private static readonly List<Control> OnScreen = [];

    static HudObstacle() => IsOnProperty.Changed.AddClassHandler<Control>(static (element, _) =>
    {
        element.AttachedToVisualTree += (_, _) => OnScreen.Add(element);
        element.DetachedFromVisualTree += (_, _) => OnScreen.Remove(element);
    });

    public static bool GetIsOn(Control element) => element.GetValue(IsOnProperty);

    /// <summary>Must be called before the element is put on a screen.</summary>
    public static void SetIsOn(Control element, bool value) => element.SetValue(IsOnProperty, value);

    /// <summary>Adds the areas of all visible obstacles, in a layer's coordinates. Skips those inside the layer itself.</summary>
    public static void Collect(Control layer, List<Rect> areas)
    {
        foreach (Control element in OnScreen)
        {
            if (element.IsEffectivelyVisible && element is { Opacity: >= MinOpacity, Bounds.Width: > 0 } && !layer.IsVisualAncestorOf(element) &&
                element.TransformToVisual(layer) is { } toLayer)
                areas.Add(new Rect(element.Bounds.Size).TransformToAABB(toLayer));
        }
    }

    public static bool IsFree(Rect area, List<Rect> taken)
    {
        foreach (Rect other in taken)
        {
            if (other.Intersects(area))
                return false;
        }

        return true;
    }
}
