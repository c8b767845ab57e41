/*
 * Runs a sign-in by QR code: it requests a session, shows its picture and remaining time, and
 * polls until the other device confirms, rejects or lets the code expire. Begin starts a flow with
 * a new token, and the picture, countdown and polling tasks all end with that token. After a
 * confirmation the flow is stopped, and IsFinalizing takes over as the sign that the login is
 * still wanted. Success goes to the host's common component. End and ShowError leave a refresh
 * button that calls Begin again.
 */
using Avalonia.Interactivity;
using Vantrel.Core.Delegate;

namespace Vantrel.Core;

/// <summary>Sign-in by QR code, which the player scans and confirms on another device.</summary>
public sealed class QrLoginPanelComponent : UIChildComponent, IUpdatable
{
    /// <summary>
    /// Waited before each poll, including the first.
    /// </summary>
    private const float PollInterval = 1.5f;

    private LoginCard_ViewBinding _view = null!;
    private ILoginAuthHost _host = null!;
    private Spinner _spinner = null!;

    /// <summary>Lifetime of the current code.</summary>
    private readonly Lifetime _flow = new();
    /// <summary>
    /// Last known state of the code, kept so that the status text can be rebuilt when the language
    /// changes.
    /// </summary>
    private EQrLoginStatus _status = EQrLoginStatus.Pending;

    /// <summary>Whether the other device has confirmed, and the login is being completed.</summary>
    public bool IsFinalizing { get; private set; }

    public override void OnActivate()
    {
        _host = (ILoginAuthHost)Parent!;
        _view = _host.AuthView;
        _spinner = new Spinner(_view.QrLoadingSpinner);
    }

    public override void AddListeners()
    {
        base.AddListeners();
        _view.RefreshButton.Click += OnRefreshClicked;
    }

    public override void BindL10n() => RefreshStatusText();

    /// <summary>Requests a new code, and cancels the previous one.</summary>
    public void Begin()
    {
        // Cleared first, so that a login still being completed for the previous code drops its
        // result.
        IsFinalizing = false;
        ResetVisuals();
        RunAsync(_flow.Begin()).Forget("Signing in by a picture");
    }

    /// <summary>Stops polling. The card keeps its content.</summary>
    public void Stop() => _flow.End();

    public void Update(float dt) => _spinner.Update();

    public override void OnDeactivate()
    {
        Stop();
        base.OnDeactivate();
    }

    private void OnRefreshClicked(object? sender, RoutedEventArgs e) => Begin();

    private async Task RunAsync(CancellationToken token)
    {
        QrCreateResult session = await AccountManager.Instance.CreateQrSessionAsync();
        // The request itself does not get the token, so an answer can arrive after the flow has
        // ended. It must not change the card, which may already show a newer code.
        token.ThrowIfCancellationRequested();
        // An answer without a token is an error too, as there would be nothing to poll with.
        if (!session.ok || session.qrToken.Length == 0)
        {
            ShowError(session.error);
            return;
        }

        // Do not wait for the image of the QR code: the polling below must start even if the image is late or missing.
        ShowPictureAsync(session.qrImageUrl, token).Forget("Loading the picture to sign in by");
        CountDownAsync(session.expiresAt, token).Forget("The time that a picture has left");
        // Only the polling is awaited. Picture and countdown run beside it, and a failure in
        // either does not stop the sign-in.
        await PollAsync(session.qrToken, token);
    }

    private async Task ShowPictureAsync(string address, CancellationToken token)
    {
        UiSprite? picture = await RemoteImageCache.Default.GetAsync(address, RemoteImageCache.SizeCard);
        token.ThrowIfCancellationRequested();
        _view.QrImage.Sprite = picture;
        // Without a picture the spinner keeps turning, while polling goes on.
        _view.QrLoadingSpinner.IsVisible = picture is null;
    }

    /// <summary>Shows the time that is left. The server decides when the code expires, as players' clocks may be wrong.</summary>
    private async Task CountDownAsync(long expiresAt, CancellationToken token)
    {
        while (DateTimeOffset.FromUnixTimeMilliseconds(expiresAt) - DateTimeOffset.UtcNow is var left && left > TimeSpan.Zero)
        {
            // With 125.4 seconds left this gives "2:05": 2 whole minutes, then the seconds part
            // padded to two digits.
            _view.CountdownLabel.Text = $"{(int)left.TotalMinutes}:{left.Seconds:D2}";
            await Frame.DelayReal(1, token);
        }

        // Reaching zero only hides the time. Polling continues until the server reports a final
        // status.
        _view.CountdownLabel.IsVisible = false;
    }

    private async Task PollAsync(string qrToken, CancellationToken token)
    {
        while (true)
        {
            await Frame.DelayReal(PollInterval, token);
            QrStatusResult result = await AccountManager.Instance.PollQrStatusAsync(qrToken);
            token.ThrowIfCancellationRequested();

            EQrLoginStatus status = result.status;
            // A failed poll or an unknown status is tried again after the interval. NotFound is
            // the exception: it passes even if the poll failed, since it ends the code below.
            if (!result.ok && status != EQrLoginStatus.NotFound || status == EQrLoginStatus.Unknown)
                continue;

            if (status == EQrLoginStatus.Confirmed)
            {
                // The polling loop ends here whatever the login brings. After a failure, the
                // player needs a new code.
                await LogInAsync(result);
                return;
            }

            if (status is EQrLoginStatus.Rejected or EQrLoginStatus.Expired or EQrLoginStatus.NotFound)
            {
                End(status);
                return;
            }

            _status = status;
            RefreshStatusText();
            // Joins both parts if there is a masked e-mail address, otherwise shows the nickname
            // alone. The label appears only after a scan, and only if it has text.
            _view.ScannedNickLabel.Text = result.emailMasked.Length > 0 ? $"{result.nickName}  {result.emailMasked}" : result.nickName;
            _view.ScannedNickLabel.IsVisible = status == EQrLoginStatus.Scanned && _view.ScannedNickLabel.Text.Length > 0;
        }
    }

    private async Task LogInAsync(QrStatusResult result)
    {
        // Ends the countdown and any picture still loading. This method takes no token, so it
        // carries on by itself.
        Stop();
        IsFinalizing = true;
        _status = EQrLoginStatus.Confirmed;
        RefreshStatusText();
        _view.ScannedNickLabel.IsVisible = _view.CountdownLabel.IsVisible = false;
        if (result.accessToken.Length == 0)
        {
            ShowError("missing-token");
            return;
        }

        (ELoginResult login, UserInfo? info) = await AccountManager.Instance.QrLoginAsync(result);
        // IsFinalizing does the work of the token here: Begin clears it, so the result is dropped
        // if a new code was requested meanwhile. Merely switching tabs calls Stop, which leaves it
        // set, and the login completes.
        if (!IsAlive || !IsFinalizing)
            return;

        if (login != ELoginResult.Success || info is null)
        {
            // Success without user data is reported as "network", any other result as "auth".
            ShowError(login == ELoginResult.Success ? "network" : "auth");
            return;
        }

        IsFinalizing = false;
        // The masked e-mail address serves as the account name, or the nickname if there is none.
        _host.Common.FinalizeLogin(result.emailMasked.Length > 0 ? result.emailMasked : info.nickName, info.nickName, isHttpSession: true);
        DBManager.Instance.TrackEvent("login_action", "login_success_qr");
    }

    /// <summary>Ends the current code. The player can request another.</summary>
    private void End(EQrLoginStatus status)
    {
        // Handles the three final statuses. Only a rejection has its own icon and text. NotFound
        // looks like an expired code.
        Stop();
        _status = status;
        RefreshStatusText();
        bool isRejected = status == EQrLoginStatus.Rejected;
        _view.QrLoadingSpinner.IsVisible = _view.CountdownLabel.IsVisible = _view.ScannedNickLabel.IsVisible = false;
        _view.RefreshButton.IsVisible = _view.QrTerminalOverlay.IsVisible = true;
        _view.QrTerminalIcon.Text = isRejected ? "X" : "!";
        _view.QrTerminalLabel.Text = LocalizationManager.Get(isRejected ? "QrStatusRejected" : "QrTerminalExpired");
    }

    /// <summary>
    /// Ends the flow with an error instead of a status. An empty code gives the general network
    /// message, any other is inserted into the text.
    /// </summary>
    private void ShowError(string code)
    {
        Stop();
        IsFinalizing = false;
        _view.StatusLabel.Text = "";
        _view.QrLoadingSpinner.IsVisible = _view.CountdownLabel.IsVisible = _view.ScannedNickLabel.IsVisible = false;
        _view.RefreshButton.IsVisible = _view.ErrorLabel.IsVisible = true;
        _view.ErrorLabel.Text = code.Length == 0 ? LocalizationManager.Get("QrNetworkError") : LocalizationManager.Format("QrNetworkErrorCode", code);
    }

    private void ResetVisuals()
    {
        // Set before the text is refreshed, as the text is derived from it. Everything that End or
        // ShowError made visible is hidden again below.
        _status = EQrLoginStatus.Pending;
        RefreshStatusText();
        _view.QrImage.Sprite = null;
        _view.QrTerminalOverlay.IsVisible = _view.ScannedNickLabel.IsVisible = _view.RefreshButton.IsVisible = _view.ErrorLabel.IsVisible = false;
        _view.QrLoadingSpinner.IsVisible = _view.CountdownLabel.IsVisible = true;
        // Shown until the session arrives and CountDownAsync writes the real remaining time.
        _view.CountdownLabel.Text = "3:00";
    }

    /// <summary>
    /// The only place that turns a status into text. Pending, and any status not listed, reads as
    /// waiting.
    /// </summary>
    private void RefreshStatusText() => _view.StatusLabel.Text = LocalizationManager.Get(_status switch
    {
        EQrLoginStatus.Scanned => "QrStatusScanned",
        EQrLoginStatus.Confirmed => "QrStatusSigningIn",
        EQrLoginStatus.Rejected => "QrStatusRejected",
        EQrLoginStatus.Expired or EQrLoginStatus.NotFound => "QrStatusExpired",
        _ => "QrStatusWaiting"
    });
}
