using Avalonia.Controls;
using Vantrel.Core.Delegate;

namespace Vantrel.Core;

/// <summary>
/// Start screen. Raises <see cref="LoginEvent"/> or <see cref="LoginSkipEvent"/>, on which the game loads, and then offers the play button.
/// </summary>
public sealed class LoginPanelCtrl : UIGameComponent, ILoginAuthHost
{
    private const string LoadPath = "login_ui.udoc";

    private LoginPanel_ViewBinding _view = null!;

    public bool IsRuntimeLogin => false;

    /// <summary>The sign-in card. Without accounts, it is null, and so are <see cref="Common"/> and <see cref="Qr"/>.</summary>
    public LoginCard_ViewBinding AuthView { get; private set; } = null!;
    public LoginPanelCommonComponent Common { get; private set; } = null!;
    public QrLoginPanelComponent Qr { get; private set; } = null!;

    /// <summary>Whether further logins are ignored, as the player has signed in here or skipped it.</summary>
    public bool IsLogined { get; private set; }

    public override string GetLoadPath() => LoadPath;
    public override int GetUIOrder() => 0;
    public override Type GetViewType() => typeof(LoginPanel_ViewBinding);

    /// <summary>Prepares most of the screen while something else is shown, so that it opens without delay.</summary>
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

        // Not awaited: the game loads meanwhile, and the lobby may not answer.
        NetworkDelegateUtil.NetworkNetworkLogInDelegate?.Invoke().Forget("Entering the lobby");
    }

    /// <summary>Continues without an account.</summary>
    public void SkipLogin()
    {
        if (IsLogined)
            return;

        CompleteLogin();
        AntiAddictionManager.Instance.ValidateFCM();
        VtrEventManager.FastDispatchEvent<LoginSkipEvent>();
    }

    /// <summary>Called when loading failed: the player must choose again how to continue.</summary>
    public void ReturnToLogin()
    {
        IsLogined = false;
        ShowLayout(isLoggedIn: false);
    }

    /// <summary>Called when the garage could not be entered: the player can try again.</summary>
    public void OfferPlay() => ShowLayout(isLoggedIn: true);

    /// <summary>
    /// Hides the sign-in card. Call this before raising the event that starts loading: if loading fails at once, <see cref="ReturnToLogin"/>
    /// must be the last to run.
    /// </summary>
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
