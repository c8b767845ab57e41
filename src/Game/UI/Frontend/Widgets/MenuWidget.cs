using Avalonia;
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>A piece of a menu that works by itself, in whatever markup it stands. It finds its elements below it, by their names.</summary>
public abstract class MenuWidget : Panel
{
    /// <summary>It is on the screen.</summary>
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
