using Avalonia;
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Self-contained menu control for any markup. Finds its child elements by name.</summary>
public abstract class MenuWidget : Panel
{
    /// <summary>Called when the control is attached to a screen.</summary>
    protected abstract void AddListeners();

    protected abstract void RemoveListeners();

    protected override void OnAttachedToVisualTree(VisualTreeAttachmentEventArgs e)
    {
        base.OnAttachedToVisualTree(e);
        AddListeners();
    }

    protected override void OnDetachedFromVisualTree(VisualTreeAttachmentEventArgs e)
    {
        RemoveListeners();
        base.OnDetachedFromVisualTree(e);
    }
}
