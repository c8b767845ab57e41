using Avalonia;
using Avalonia.Markup.Xaml;
using Avalonia.Styling;

namespace Vantrel.Core;

/// <summary>Theme of the game's UI, defined in <c>Styles/Theme.axaml</c>.</summary>
public sealed class GameTheme : Application
{
    private static readonly Uri Theme = new("avares://Vantrel.Game/UI/Styles/Theme.axaml");

    public override void Initialize()
    {
        RequestedThemeVariant = ThemeVariant.Dark;
        Styles.Add((IStyle)AvaloniaXamlLoader.Load(Theme));
        InterfaceSounds.Attach();
        LocalizationManager.onLangLoaded.AddListener(NameEditCommands);
    }

    /// <summary>Translates Avalonia's built-in context menu of text fields.</summary>
    private void NameEditCommands()
    {
        foreach (string command in (string[])["Cut", "Copy", "Paste"])
            Resources[$"StringTextFlyout{command}Text"] = LocalizationManager.Get(command);
    }
}
