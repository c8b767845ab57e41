using Avalonia.Controls;
using Avalonia.Markup.Xaml;

namespace Vantrel.Engine;

/// <summary>Reference to a markup file, which is compiled into the game. Bundles can store it.</summary>
[StoredName("UiMarkup")]
public sealed class UiMarkup : RecordAsset
{
    /// <summary>Address of the markup file, as in "avares://Vantrel.Game/UI/Documents/garage_ui.axaml".</summary>
    public string address = "";

    private UiHost? _spareHost;
    private Control? _spare;

    public UiMarkup() { }

    public UiMarkup(string address) => this.address = address;

    /// <summary>
    /// Builds a screen before it is needed. Styles and layout are the expensive part of opening one, so the spare goes through
    /// both, and then waits hidden among the documents. The next <see cref="Build"/> returns it.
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

    /// <summary>
    /// Returns a new element tree. It may already be a hidden child of the host's documents; <see cref="UiHost.Open"/> handles
    /// both cases.
    /// </summary>
    public Control Build()
    {
        Control root = HasSpare ? _spare! : Load();
        _spare = null;
        return root;
    }

    public override string ToString() => address;

    // A spare is lost together with the interface that it was made for.
    private bool HasSpare => _spare is not null && _spareHost is { IsClosed: false };

    private Control Load()
    {
        var root = (Control)AvaloniaXamlLoader.Load(new Uri(address));
        LocalizedTexts.Bind(root);
        return root;
    }
}
