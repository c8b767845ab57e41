using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>The boot picture: shows the game's name, and errors until there is another screen.</summary>
public sealed class BootScreen : SceneComponent
{
    private static readonly UiMarkup Markup = new("avares://Vantrel.Game/UI/Documents/boot_ui.axaml");

    private readonly BootScreen_ViewBinding _view = new();
    private string? _status;

    private static UiHost Ui => SceneHost.Current.Service<UiService>().Ui;

    /// <summary>Replaces the text on the screen. Any thread.</summary>
    public void Show(string text) => Volatile.Write(ref _status, text);

    protected override void OnCreated()
    {
        _view.BindView(Markup.Build());
        Ui.Open(_view.root, UiBand.Screens, 0);
    }

    protected override void OnFrame(float dt)
    {
        if (Interlocked.Exchange(ref _status, null) is { } text)
            _view.Error!.Text = text;
    }

    protected override void OnRemoved() => Ui.Close(_view.root);
}

public sealed class BootScreen_ViewBinding : UdocUIViewResource
{
    public TextBlock? Error;
}
