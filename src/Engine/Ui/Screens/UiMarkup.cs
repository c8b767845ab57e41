using Avalonia.Controls;
using Avalonia.Markup.Xaml;

namespace Vantrel.Engine;

/// <summary>A screen as it comes from the markup files, which are compiled into the game.</summary>
/// <param name="address">As in "avares://Vantrel.Game/UI/Documents/garage_ui.axaml".</param>
public sealed class UiMarkup(string address)
{
    private readonly Uri _address = new(address);
    private UiHost? _spareHost;
    private Control? _spare;

    /// <summary>
    /// Builds a screen before it is needed. Styles and layout are the dear part of opening one, so the spare goes through both
    /// and then waits among the documents, hidden. The next <see cref="Build"/> hands it over.
    /// </summary>
    public void Prepare(UiHost ui)
    {
        if (HasSpare)
            return;

        _spare = Load();
        _spareHost = ui;
        ui.Documents.Children.Add(_spare);
        _spare.UpdateLayout();
        _spare.IsVisible = false;
    }

    /// <summary>A new element tree. It may already be a hidden child of the host's documents; <see cref="UiHost.Open"/> shows both kinds.</summary>
    public Control Build()
    {
        Control root = HasSpare ? _spare! : Load();
        _spare = null;
        return root;
    }

    public override string ToString() => _address.ToString();

    // A spare goes with the interface that it was made for.
    private bool HasSpare => _spare is not null && _spareHost is { IsClosed: false };

    private Control Load()
    {
        var root = (Control)AvaloniaXamlLoader.Load(_address);
        LocalizedTexts.Bind(root);
        return root;
    }
}
