/*
 * Joins the parts of the sign-in card: it switches tabs and servers, offers to resume the last
 * session, and completes logins. The account and QR components call FinalizeLogin on success, as
 * does the resume button here, so each login takes the same path to the host.
 * AccountManager.IsLoginFlowBusy is the shared lock: while it is set, Update animates the card,
 * and resuming or changing the server is ignored. The host must have its AuthView ready before it
 * adds this component.
 */
using Avalonia.Interactivity;
using Vantrel.Core.Delegate;

namespace Vantrel.Core;

/// <summary>Common parts of all ways to sign in: tabs, choice of server, resuming the last session, and completing a login.</summary>
public sealed class LoginPanelCommonComponent : UIChildComponent, IUpdatable
{
    private ILoginAuthHost _host = null!;
    private LoginCard_ViewBinding _view = null!;
    private ServerPings? _pings;
    private Spinner _spinner = null!;
    private AdviceLine _advice = null!;
    /// <summary>
    /// Number of dots on the login button, where 0 means the normal caption. Kept so that Update
    /// writes the caption only when it changes.
    /// </summary>
    private int _shownDotCount;
    private bool _isQrTabActive;

    public override void OnActivate()
    {
        _host = (ILoginAuthHost)Parent!;
        _view = _host.AuthView;
        _spinner = new Spinner(_view.Spinner);
        _advice = new AdviceLine(_view.SloganLabel);
        // The server can be chosen only on the start screen, and only if there are at least two.
        _view.ServerTab.IsVisible = Servers.All.Count > 1 && !_host.IsRuntimeLogin;
        MarkServer();
        RefreshResumeBanner();
        ShowAccountTab();
        // In a running game, opening this component starts neither pings nor the session check.
        // They wait for a separate call.
        if (!_host.IsRuntimeLogin)
            OnRuntimePanelShown();
    }

    public override void AddListeners()
    {
        base.AddListeners();
        _view.ResumeButton.Click += OnResumeButtonClicked;
        _view.AccountTab.Click += OnAccountTabClicked;
        _view.QrTab.Click += OnQrTabClicked;
        _view.SingaporeButton.Click += OnFirstServerClicked;
        _view.HongkongButton.Click += OnSecondServerClicked;
    }

    public override void BindL10n()
    {
        (_view.SingaporeNameLabel.Text, _view.HongkongNameLabel.Text) = (NameOf(EServerOption.SG), NameOf(EServerOption.HK));
        // Keeps the dots if the language changes during a login, as the caption depends on the
        // stored count.
        ShowLoginCaption();
        RefreshResumeBanner();
    }

    /// <summary>Checks whether the last session is still valid, and pings the servers if there is a choice.</summary>
    public void OnRuntimePanelShown()
    {
        // Relies on OnActivate having set the visibility of the server tab, which stands for
        // "there is a choice".
        if (_view.ServerTab.IsVisible)
            _pings = new ServerPings(_view);
        PreValidateResumeAsync().Forget("Looking for the session of last time");
    }

    public void OnRuntimePanelHidden()
    {
        _pings?.Stop();
        _pings = null;
        // Besides showing the other tab, this stops the polling for a QR code.
        ShowAccountTab();
    }

    /// <summary>Restarts the tips at the start of a login.</summary>
    public void ResetAdviceForLoginStart() => _advice.Reset();

    public void Update(float dt)
    {
        bool isBusy = AccountManager.IsLoginFlowBusy;
        _view.Connecting.IsVisible = isBusy;
        // Cycles through 1, 2 and 3 dots, one step for each third that RealNow grows. At 10.5, the
        // product 31.5 is cut to 31, the remainder is 1, and 2 dots are shown.
        int dots = isBusy ? 1 + (int)(GameTime.RealNow * 3) % 3 : 0;
        if (dots != _shownDotCount)
        {
            _shownDotCount = dots;
            ShowLoginCaption();
        }

        // Placed after the caption update, so that the end of a login still brings back the normal
        // text.
        if (!isBusy)
            return;

        _spinner.Update();
        _advice.Update();
    }

    /// <summary>Completes a successful login of any kind, unless the screen ignores further logins.</summary>
    /// <param name="isHttpSession">Whether the player is signed in to the account service, not only to the lobby.</param>
    public void FinalizeLogin(string account, string nickName, bool isHttpSession)
    {
        if (_host.IsLogined)
            return;

        // The session is applied before the host is told, because the host may start loading the
        // game at once.
        AccountManager.Instance.ApplyLoginSession(account, nickName, isHttpSession);
        AntiAddictionManager.Instance.ValidateFCM();
        _host.HandleLoginCompleted(account);
    }

    /// <summary>
    /// Shows the button for resuming the last session if this session is still valid.
    /// While the button is visible, the form's login button is not highlighted.
    /// </summary>
    public void RefreshResumeBanner()
    {
        UserInfo? info = AccountManager.ResumeInfo;
        _view.ResumeButton.IsVisible = info is not null;
        _view.LoginButton.Classes.Set("main", info is null);
        if (info is not null)
        {
            // The button needs some name: the nickname if there is one, otherwise the e-mail
            // address stored with the token.
            string name = info.nickName.Length > 0 ? info.nickName : TokenStorage.TokenOwnerEmail ?? "";
            _view.ResumeAccountLabel.Text = LocalizationManager.Format("ResumeUseAccount", name);
        }
    }

    public override void OnDeactivate()
    {
        // The screen can close without OnRuntimePanelHidden having been called, so the pings are
        // stopped here too.
        _pings?.Stop();
        base.OnDeactivate();
    }

    private void ShowLoginCaption() => _view.LoginButton.Content = _shownDotCount > 0 ? new string('.', _shownDotCount) : LocalizationManager.Get("Login");

    /// <summary>
    /// Uses the enum value as an index into the server list. A region without an entry gets an
    /// empty name.
    /// </summary>
    private static string NameOf(EServerOption region) => Servers.All.ElementAtOrDefault((int)region)?.name ?? "";

    private async Task PreValidateResumeAsync()
    {
        await AccountManager.Instance.PrevalidateResumeAsync();
        if (IsAlive)
            RefreshResumeBanner();
    }

    private void OnResumeButtonClicked(object? sender, RoutedEventArgs e) => ResumeAsync().Forget("[ResumeBanner] click");

    private async Task ResumeAsync()
    {
        if (AccountManager.IsLoginFlowBusy)
            return;

        NetworkLogInResponse response = await AccountManager.Instance.ResumeLoginAsync();
        // If the card has closed during the request, even a successful answer is not completed.
        if (!IsAlive)
            return;

        if (!response.IsLogIn)
        {
            RefreshResumeBanner();   // there is no session to resume now
            return;
        }

        FinalizeLogin(TokenStorage.TokenOwnerEmail ?? "", response.NickName, isHttpSession: true);
        GameLog.Info(LogModule.UI, "LogIn with resume banner");
        DBManager.Instance.TrackEvent("login_action", "login_success_resume");
    }

    private void OnAccountTabClicked(object? sender, RoutedEventArgs e) => ShowAccountTab();

    private void ShowAccountTab()
    {
        ShowTab(isQr: false);
        // Qr is touched only if its tab was active. LoginPanelCtrl sets Qr after adding this
        // component, so it can still be null when OnActivate gets here.
        if (_isQrTabActive)
            _host.Qr.Stop();
        _isQrTabActive = false;
    }

    private void OnQrTabClicked(object? sender, RoutedEventArgs e)
    {
        // A second click on the open tab must not request a new code, which would replace the one
        // the player may be scanning.
        if (_isQrTabActive)
            return;

        _isQrTabActive = true;
        ShowTab(isQr: true);
        _host.Qr.Begin();
    }

    private void ShowTab(bool isQr)
    {
        _view.AccountTab.Classes.Set("g-selected", !isQr);
        _view.QrTab.Classes.Set("g-selected", isQr);
        _view.AccountTabContent.IsVisible = !isQr;
        _view.QrTabContent.IsVisible = isQr;
    }

    private void OnFirstServerClicked(object? sender, RoutedEventArgs e) => ChooseServer(EServerOption.SG);
    private void OnSecondServerClicked(object? sender, RoutedEventArgs e) => ChooseServer(EServerOption.HK);

    private void ChooseServer(EServerOption region)
    {
        if (AccountManager.IsLoginFlowBusy)
            return;

        // Nothing is switched before the player agrees. Consent is stored first, then this method
        // runs again from the top, including the busy check, and now gets past this point.
        if (Servers.Of(region) is { } server && PrivacyPromptCtrl.NeedsConsentFor(server))
        {
            PrivacyPromptCtrl.AskForConsent(server, () => ChooseServer(region));
            return;
        }

        // The order matters: the setting and AccountManager must point to the new server before
        // the password is filled in, and MarkServer reads the setting.
        CommonDataManager.Instance.GetMiscSetting().serverType = region;
        CommonDataManager.Instance.SaveStorage();
        AccountManager.Instance.ChooseServer(region);
        Entity.Get<LoginPanelAccountComponent>()?.FillInPassword();
        MarkServer();

        // Each server has its own sessions: check whether the last one on this server is still valid.
        PreValidateResumeAsync().Forget("Looking for the session of last time");
    }

    private void MarkServer()
    {
        // Reads the stored setting, not the clicked button, so a refused consent leaves the old
        // server marked.
        EServerOption chosen = CommonDataManager.Instance.GetMiscSetting().serverType;
        _view.SingaporeButton.Classes.Set("g-selected", chosen == EServerOption.SG);
        _view.HongkongButton.Classes.Set("g-selected", chosen == EServerOption.HK);
    }
}
