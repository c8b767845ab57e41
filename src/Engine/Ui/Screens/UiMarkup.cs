using Avalonia.Controls;
using Avalonia.Markup.Xaml;

namespace Vantrel.Engine;

/// <summary>A screen as it comes from the markup files, which are compiled into the game. Bundles say which one they mean.</summary>
[StoredName("UiMarkup")]
public sealed class UiMarkup : RecordAsset
{
    /// <summary>As in "avares://Vantrel.Game/UI/Documents/garage_ui.axaml".</summary>
    public string address = "";

    private UiHost? _spareHost;
    private Control? _spare;

    public UiMarkup() { }

    public UiMarkup(string address) => this.address = address;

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

    public override string ToString() => address;

    // A spare goes with the interface that it was made for.
    private bool HasSpare => _spare is not null && _spareHost is { IsClosed: false };

    private Control Load()
    {
        var root = (Control)AvaloniaXamlLoader.Load(new Uri(address));
        LocalizedTexts.Bind(root);
        return root;
    }
}
