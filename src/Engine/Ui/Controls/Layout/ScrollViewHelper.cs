using Avalonia;
using Avalonia.Controls;

namespace Vantrel.Engine;

public static class ScrollViewHelper
{
    /// <summary>Scrolls horizontally until an item is at the left edge, or as near to it as possible.</summary>
    public static void SnapTo(ScrollViewer scrollRect, Control contentPanel, Control target)
    {
        scrollRect.UpdateLayout();
        if (target.TranslatePoint(default, contentPanel) is { } place)
            scrollRect.Offset = scrollRect.Offset.WithX(place.X);
    }
}
