using Avalonia.Controls;
using Avalonia.Controls.Embedding;
using Avalonia.Controls.Primitives;

namespace Vantrel.Engine;

/// <summary>Root of all elements. Above the screens and their drop-downs it has a layer for a cursor that the game draws itself.</summary>
internal sealed class UiRoot(UiTopLevel topLevel) : EmbeddableControlRoot(topLevel)
{
    public Canvas PointerLayer { get; } = new() { IsHitTestVisible = false };

    protected override void OnApplyTemplate(TemplateAppliedEventArgs e)
    {
        base.OnApplyTemplate(e);
        VisualChildren.Add(PointerLayer);
    }
}
