using Avalonia.Controls;
using Avalonia.Media;

namespace Vantrel.Core;

/// <summary>Shows and hides elements by their scale, which is much cheaper than taking them out of the layout.</summary>
public static class UIExtension
{
    private static readonly ScaleTransform Nothing = new(0, 0);

    public static void SetVisible(this Control element, bool visible) => element.RenderTransform = visible ? null : Nothing;

    public static bool IsVisible(Control element) => element.RenderTransform != Nothing;
}
