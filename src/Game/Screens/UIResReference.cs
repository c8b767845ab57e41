using Avalonia.Controls;
using Avalonia.Media;

namespace Vantrel.Core;

/// <summary>
/// Glyphs that code picks by name. They stand in the resources of this element, which itself is never seen; the names of the
/// theme's own glyphs are known as well.
/// </summary>
public sealed class UIResReference : Control
{
    public UIResReference() => IsVisible = false;

    /// <summary>For <see cref="Icon.Data"/>; null for an unknown name.</summary>
    public Geometry? GetSpriteRes(string name) => this.TryFindResource(name, out object? glyph) ? glyph as Geometry : null;

    /// <summary>What an element is painted with; null for an unknown name.</summary>
    public IBrush? GetMaterialRes(string name) => this.TryFindResource(name, out object? brush) ? brush as IBrush : null;
}
