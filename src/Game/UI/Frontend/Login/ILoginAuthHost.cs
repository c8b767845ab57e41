using Avalonia.Controls;
using Avalonia.Controls.Shapes;

namespace Vantrel.Core;

/// <summary>Screen that contains the sign-in card: the start screen, or a popup in the running game.</summary>
public interface ILoginAuthHost
{
    /// <summary>Whether the game is already running, so that nothing has to be loaded after the sign-in.</summary>
    bool IsRuntimeLogin { get; }

    LoginCard_ViewBinding AuthView { get; }
    LoginPanelCommonComponent Common { get; }
    QrLoginPanelComponent Qr { get; }

    /// <summary>Whether further logins are ignored.</summary>
    bool IsLogined { get; }

    /// <summary>Called when a login has succeeded.</summary>
    void HandleLoginCompleted(string account);
}

/// <summary>The elements of <c>login_card.axaml</c>.</summary>
public sealed class LoginCard_ViewBinding : UdocUIViewResource
{
    private static readonly UiMarkup Markup = new("avares://Vantrel.Game/UI/Documents/login_card.axaml");

    public Button ResumeButton = null!;
    public TextBlock ResumeAccountLabel = null!;
    public Button AccountTab = null!;
    public Button QrTab = null!;
    public Control AccountTabContent = null!;
    public Control QrTabContent = null!;

    public TextField AccountField = null!;
    public TextField PassField = null!;
    public Button LoginButton = null!;
    public Button ForgetPassButton = null!;
    public Button RegisterButton = null!;

    public Icon QrImage = null!;
    public Control QrLoadingSpinner = null!;
    public Control QrTerminalOverlay = null!;
    public TextBlock QrTerminalIcon = null!;
    public TextBlock QrTerminalLabel = null!;
    public TextBlock StatusLabel = null!;
    public TextBlock ScannedNickLabel = null!;
    public TextBlock CountdownLabel = null!;
    public TextBlock ErrorLabel = null!;
    public Button RefreshButton = null!;

    public Control ServerTab = null!;
    public Button SingaporeButton = null!;
    public TextBlock SingaporeNameLabel = null!;
    public TextBlock SingaporePingLabel = null!;
    public Ellipse SingaporePingDot = null!;
    public Button HongkongButton = null!;
    public TextBlock HongkongNameLabel = null!;
    public TextBlock HongkongPingLabel = null!;
    public Ellipse HongkongPingDot = null!;

    public Control Connecting = null!;
    public Control Spinner = null!;
    public TextBlock SloganLabel = null!;

    /// <summary>Builds a new card and shows it in this element.</summary>
    public static LoginCard_ViewBinding BuildInto(Decorator host)
    {
        var card = new LoginCard_ViewBinding();
        card.BindView(Markup.Build());
        host.Child = card.root;
        host.IsVisible = true;
        return card;
    }
}
