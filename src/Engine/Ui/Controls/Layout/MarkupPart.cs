using Avalonia.Controls;
using Avalonia.Markup.Xaml;

namespace Vantrel.Engine;

/// <summary>A part of a screen that stands in a markup file of its own. To the screen's code it looks as if it stood here.</summary>
public sealed class MarkupPart : Decorator
{
    /// <summary>As in "avares://Vantrel.Game/UI/Documents/MapWorkshop/Inspector.axaml".</summary>
    public Uri? Source
    {
        get;
        set
        {
            field = value;
            Child = value is null ? null : (Control)AvaloniaXamlLoader.Load(value);
        }
    }
}
