using Avalonia.Controls;
using Avalonia.Markup.Xaml;

namespace Vantrel.Engine;

/// <summary>
/// A part of a screen that is in a markup file of its own. The screen's code finds its elements as if they were in the screen's own file.
/// </summary>
public sealed class MarkupPart : Decorator
{
    /// <summary>Address of the part's markup file, as in "avares://Vantrel.Game/UI/Documents/MapWorkshop/Inspector.axaml".</summary>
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
