using Avalonia;
using Avalonia.Markup.Xaml;
using Avalonia.Styling;
using Avalonia.Themes.Fluent;

namespace Vantrel.Core;

/// <summary>How the game's screens look: the toolkit's own controls, dressed by <c>Styles/Theme.axaml</c>.</summary>
public sealed class GameTheme : Application
{
    private static readonly Uri Styling = new("avares://Vantrel.Game/UI/Styles/Theme.axaml");

    public override void Initialize()
    {
        RequestedThemeVariant = ThemeVariant.Dark;
        Styles.Add(new FluentTheme());
        Styles.Add((IStyle)AvaloniaXamlLoader.Load(Styling));
    }
}
