/*
 * Takes e-mail and password from the sign-in card, sends them through AccountManager, and hands a
 * success to the host's common component, which completes it. The login button and the Enter key
 * both end in LogInAsync, which does nothing while another login flow is busy. The host decides
 * which request is used: one for a running game, another for the start screen. FillInPassword is
 * also called from the common component when the player chooses another server.
 */
using Avalonia.Interactivity;
using Vantrel.Core.Delegate;

namespace Vantrel.Core;

/// <summary>Signing in by e-mail and password.</summary>
public sealed class LoginPanelAccountComponent : UIChildComponent
{
    private ILoginAuthHost _host = null!;
    private LoginCard_ViewBinding _view = null!;
    /// <summary>
    /// The value that FillInPassword last put in the field. If the field differs from it, the
    /// player has typed something.
    /// </summary>
    private string _storedPassword = "";

    public override void OnActivate()
    {
        _host = (ILoginAuthHost)Parent!;
        _view = _host.AuthView;
        _view.AccountField.Value = KeyValueStore.Shared.GetString(AccountManager.LastAccountKey);
        FillInPassword();
        UDocUIUtil.OnEnter(_view.PassField, LogIn);
    }

    public override void AddListeners()
    {
        base.AddListeners();
        _view.LoginButton.Click += OnLoginClicked;
        _view.ForgetPassButton.Click += OnForgetPassClicked;
        _view.RegisterButton.Click += OnRegisterAccountClicked;
    }

    /// <summary>
    /// Fills in the password stored for the current server, unless the player has typed another. Clears the previous server's
    /// password, which the current server must not receive.
    /// </summary>
    public void FillInPassword()
    {
        // If "abc" was filled in and is still there, the field takes the current server's
        // password, or becomes empty if there is none. If the player has made it "abcd", nothing
        // changes. Field and memory are set together, so that the next comparison is still
        // meaningful.
        if (_view.PassField.Value == _storedPassword)
            _view.PassField.Value = _storedPassword = TokenStorage.Password ?? "";
    }

    private void OnLoginClicked(object? sender, RoutedEventArgs e) => LogIn();
    private void LogIn() => LogInAsync().Forget("Signing in");

    private async Task LogInAsync()
    {
        if (AccountManager.IsLoginFlowBusy)
            return;

        _host.Common.ResetAdviceForLoginStart();
        _view.LoginButton.IsEnabled = false;
        try
        {
            (string email, string password) = (_view.AccountField.Value, _view.PassField.Value);
            (NetworkLogInResponse response, string source) = _host.IsRuntimeLogin
                ? (await AccountManager.Instance.RuntimeHttpLoginAsync(email, password), AccountManager.LoginSourceBackend)
                : await AccountManager.Instance.PasswordLoginAsync(email, password);
            // The screen can close during the request, and its host and card must not be used
            // after that.
            if (!IsAlive)
                return;

            if (response.IsLogIn)
            {
                _host.Common.FinalizeLogin(email, response.NickName, isHttpSession: true);
                GameLog.Info(LogModule.UI, $"LogIn with {source}");
                DBManager.Instance.TrackEvent("login_action", $"login_success_{source}");
            }
            else if (source != AccountManager.LoginSourceBusy)
            {
                ShowFailure(response.LoginResult);
            }
        }
        finally
        {
            // Runs after success, failure and exceptions alike, so that a card that is still open
            // gets its button back.
            if (IsAlive)
            {
                _host.Common.RefreshResumeBanner();
                _view.LoginButton.IsEnabled = true;
            }
        }
    }

    private static void ShowFailure(ELoginResult why)
    {
        // Only three results have a text of their own. Any other counts as a wrong account or
        // password.
        string text = why switch
        {
            ELoginResult.NetworkError => AccountManager.HasUntrustedCertificate ? "ServerCertificateStrange" : "NetworkError",
            ELoginResult.Banned => "ErrorCodeBanUser",
            ELoginResult.LockedOut => "WebLockedOut",
            _ => "ErrorCodeAccountOrPasswordError"
        };
        GameDialog.Tell(LocalizationManager.Get(text));
        DBManager.Instance.TrackEvent("login_action", why == ELoginResult.Banned ? "login_failed_banned" : "all_login_failed");
    }

    private static void OnForgetPassClicked(object? sender, RoutedEventArgs e)
    {
        DBManager.Instance.TrackEvent("login_panel_action", "forget_pass");
        WebViewManager.Instance.OpenURL($"{AccountManager.baseUrl}/{WebPaths.ForgotPasswordPage}");
    }

    private static void OnRegisterAccountClicked(object? sender, RoutedEventArgs e)
    {
        DBManager.Instance.TrackEvent("login_panel_action", "register");
        WebViewManager.Instance.OpenURL($"{AccountManager.baseUrl}/{WebPaths.RegisterPage}");
    }
}
