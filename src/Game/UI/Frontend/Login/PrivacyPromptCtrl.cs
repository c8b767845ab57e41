using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>
/// Asks the player whether the game may speak with the server that it knows, before anything is sent. A yes holds for good, a no until the
/// next start. Without a server it never comes.
/// </summary>
public sealed class PrivacyPromptCtrl : UIGameComponent
{
    private const string AcceptedKey = "EULA_ACCEPT";

    public static bool IsDue => Servers.Current is not null && KeyValueStore.Shared.GetInt(AcceptedKey) != 1;

    public override string GetLoadPath() => "privacy_ui.udoc";
    public override int GetUIOrder() => 1;
    public override Type GetViewType() => typeof(Privacy_ViewBinding);

    public static void Accept() => KeyValueStore.Shared.Set(AcceptedKey, 1);

    public override void OnActivate()
    {
        var view = (Privacy_ViewBinding)ViewResource;
        view.Picture.Source = StartPicture.Bitmap;
        view.TitleLabel.Text = LocalizationManager.Format("PrivacyPromptTitle", Servers.Current!.name);
        view.VisitEula.IsVisible = UrlConst.Privacy.Length > 0;
        view.VisitEula.Click += static (_, _) => WebViewManager.Instance.OpenURL(UrlConst.Privacy);
        view.Accept.Click += static (_, _) =>
        {
            Accept();
            GoOn();
        };
        view.Decline.Click += static (_, _) =>
        {
            Servers.DoWithout();
            GoOn();
        };
    }

    private static void GoOn()
    {
        UDocUIManager.Instance.RemoveUI(UDocUIEnum.PRIVACY_PANEL);
        GamePreLoadRoot.Instance.AsyncEnterGame().Forget("Entering the game");
    }
}

public sealed class Privacy_ViewBinding : UdocUIViewResource
{
    public Image Picture = null!;
    public TextBlock TitleLabel = null!;
    public Button VisitEula = null!;
    public Button Accept = null!;
    public Button Decline = null!;
}
