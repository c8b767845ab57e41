using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>
/// Asks for consent to contact the configured server, before any data is sent. Consent is stored per server, a refusal is not. Never shown
/// without a server.
/// </summary>
public sealed class PrivacyPromptCtrl : UIGameComponent
{
    private const string AcceptedKey = "EULA_ACCEPT", ServersKey = "EULA_SERVERS";

    private static string[] ConsentedServers => KeyValueStore.Shared.GetString(ServersKey).Split('\n', StringSplitOptions.RemoveEmptyEntries);

    public override string GetLoadPath() => "privacy_ui.udoc";
    public override int GetUIOrder() => 1;
    public override Type GetViewType() => typeof(Privacy_ViewBinding);

    public static bool NeedsConsentFor(ServerEntry? server)
    {
        // Older versions did not store the server with the consent. Most players
        // use only one server, so assume that they agreed to the current one.
        bool hasAccepted = KeyValueStore.Shared.GetInt(AcceptedKey) == 1;
        if (hasAccepted && ConsentedServers.Length == 0)
            Accept();
        return server is not null && !(hasAccepted && ConsentedServers.Any(server.MatchesId));
    }

    /// <summary>Stores the consent for the current server.</summary>
    public static void Accept() => Accept(Servers.Current);

    /// <summary>Asks for consent when the player selects another server.</summary>
    public static void AskForConsent(ServerEntry server, Action onAccepted) => GameDialog.ShowConfirm(
        $"{LocalizationManager.Format("PrivacyPromptTitle", server.name)}\n\n{LocalizationManager.Get("PrivacyPromptSent")}\n\n{LocalizationManager.Get("PrivacyPromptKept")}",
        isAccepted =>
        {
            if (!isAccepted)
                return;

            Accept(server);
            onAccepted();
        },
        hasCancel: true,
        needsButton: true);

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
            EnterGame();
        };
        view.Decline.Click += static (_, _) =>
        {
            Decline();
            EnterGame();
        };
    }

    /// <summary>Returns to a server that the player has agreed to, if there is one.</summary>
    private static void Decline()
    {
        EServerOption[] agreed = [.. Enum.GetValues<EServerOption>().Where(static region => !NeedsConsentFor(Servers.Of(region)))];
        if (agreed.Length == 0)
        {
            Servers.Decline();
            return;
        }

        CommonDataManager.Instance.GetMiscSetting().serverType = agreed[0];
        CommonDataManager.Instance.SaveStorage();
        Servers.Choose(agreed[0]);
    }

    private static void Accept(ServerEntry? server)
    {
        KeyValueStore.Shared.Set(AcceptedKey, 1);
        if (server is not null)
            KeyValueStore.Shared.Set(ServersKey, string.Join('\n', ConsentedServers.Where(mark => !server.MatchesId(mark)).Append(server.Id)));
    }

    private static void EnterGame()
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
