using Avalonia.Controls;
using Avalonia.Media;

namespace Vantrel.Core;

/// <summary>Glyphs and brushes that code selects by name, from the resources of this element or the theme. The element itself is invisible.</summary>
public sealed class UIResReference : Control
{
    public UIResReference() => IsVisible = false;

    /// <summary>Glyph with this name; null for an unknown name.</summary>
    public Geometry? GetSpriteRes(string name) => this.TryFindResource(name, out object? glyph) ? glyph as Geometry : null;

    /// <summary>Brush for painting an element; null for an unknown name.</summary>
    public IBrush? GetMaterialRes(string name) => this.TryFindResource(name, out object? brush) ? brush as IBrush : null;
}
