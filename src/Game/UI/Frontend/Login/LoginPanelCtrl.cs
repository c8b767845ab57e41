using Avalonia.Controls;
using Vantrel.Core.Delegate;

namespace Vantrel.Core;

/// <summary>
/// The start screen. It ends in an event on which the game gets ready (<see cref="LoginEvent"/> or <see cref="LoginSkipEvent"/>),
/// and then offers to play.
/// </summary>
public sealed class LoginPanelCtrl : UIGameComponent, ILoginAuthHost
{
    private const string LoadPath = "login_ui.udoc";

    private LoginPanel_ViewBinding _view = null!;

    public bool IsRuntimeLogin => false;

    /// <summary>This and the next two are there only with a server that has accounts.</summary>
    public LoginCard_ViewBinding AuthView { get; private set; } = null!;
    public LoginPanelCommonComponent Common { get; private set; } = null!;
    public QrLoginPanelComponent Qr { get; private set; } = null!;

    /// <summary>The player has signed in or chosen to play without an account. What comes later does not count.</summary>
    public bool IsLogined { get; private set; }

    public override string GetLoadPath() => LoadPath;
    public override int GetUIOrder() => 0;
    public override Type GetViewType() => typeof(LoginPanel_ViewBinding);

    /// <summary>Makes most of the screen while something else is shown, so that it opens at once.</summary>
    public static void Prepare()
    {
        Work.Run(static () => StartPicture.Bitmap).Forget("Reading the picture of the start screen");
        UDocUIManager.Instance.PreloadedAssets[LoadPath].Prepare(SceneHost.Current.Service<UiService>().Ui);
    }

    public override void OnActivate()
    {
        _view = (LoginPanel_ViewBinding)ViewResource;
        _view.Picture.Source = StartPicture.Bitmap;
        ShowLayout(isLoggedIn: false);
        AddChild<StartScreenComponent>();
        if (!AccountManager.IsConfigured || GameDataManager.isSupervisedVersion)
            return;

        _view.OfflineLoginButton.Classes.Remove("main");
        AuthView = LoginCard_ViewBinding.BuildInto(_view.AuthCard);
        Common = AddChild<LoginPanelCommonComponent>();
        AddChild<LoginPanelAccountComponent>();
        Qr = AddChild<QrLoginPanelComponent>();
    }

    public void HandleLoginCompleted(string account)
    {
        if (IsLogined)
            return;

        CompleteLogin();
        VtrEventManager.DispatchEvent(new LoginEvent { Account = account });

        // The game gets ready meanwhile, and nobody waits for a lobby that does not answer.
        NetworkDelegateUtil.NetworkNetworkLogInDelegate?.Invoke().Forget("Entering the lobby");
    }

    /// <summary>The player goes on without an account.</summary>
    public void SkipLogin()
    {
        if (IsLogined)
            return;

        CompleteLogin();
        AntiAddictionManager.Instance.ValidateFCM();
        VtrEventManager.FastDispatchEvent<LoginSkipEvent>();
    }

    /// <summary>The game did not get ready: the player has to choose again how to go on.</summary>
    public void ReturnToLogin()
    {
        IsLogined = false;
        ShowLayout(isLoggedIn: false);
    }

    /// <summary>The game is ready, but the player is back here.</summary>
    public void OfferPlay() => ShowLayout(isLoggedIn: true);

    /// <summary>Comes before the event: it may fail at once, and then <see cref="ReturnToLogin"/> has the last word.</summary>
    private void CompleteLogin()
    {
        IsLogined = true;
        ShowLayout(isLoggedIn: true);
    }

    private void ShowLayout(bool isLoggedIn)
    {
        _view.LoginLayout.IsVisible = !isLoggedIn;
        _view.AccountLayout.IsVisible = _view.ScreenshotToggleRow.IsVisible = isLoggedIn;
    }
}

public sealed class LoginPanel_ViewBinding : UdocUIViewResource
{
    public Control Root = null!;
    public Image Picture = null!;
    public Control LoginLayout = null!;
    public Decorator AuthCard = null!;
    public Control AccountLayout = null!;
    public Button OfflineLoginButton = null!;
    public Button PlayButton = null!;
    public Dropdown LanguageDropdownField = null!;
    public Button CleanCacheButton = null!;
    public Button CleanHotFixButton = null!;
    public Button ModHubButton = null!;
    public Control ScreenshotToggleRow = null!;
    public Toggle ScreenshotToggle = null!;
    public Toggle DebugToggle = null!;
    public Control CopyRight = null!;
    public Button EulaButton = null!;
    public Button PrivacyButton = null!;
}
