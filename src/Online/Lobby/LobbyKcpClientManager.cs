using Frontend.Runtime.Impl.GameImpl.Message.Lobby;
using Frontend.Runtime.KcpClientManager;
using GServerSharedLibs.Interface;
using Network.Common;
using Vantrel.Core.Delegate;

namespace Frontend.Runtime.Impl.GameImpl.Manager;

/// <summary>The connection to the lobby: login, heartbeat, and the queue for matches.</summary>
public sealed partial class LobbyKcpClientManager : AbstractKcpClientManager<LobbyKcpClientManager>
{
    private const double HEART_BEAT_INTERVAL = 7;

    /// <summary>Exponential backoff of reconnects: first and maximum delay in seconds.</summary>
    private const float InitialReconnectDelay = 2, MaxReconnectDelay = 60;

    private readonly RoundTripTimer _heartBeats = new();
    private double _networkTime, _lastPingTime;
    private bool _isLoggingIn;

    /// <summary>The account of the latest login.</summary>
    private string? _userId;

    /// <summary>
    /// Whether the player is logged in. Also checks the connection, since the stage changes only a moment after it has been closed.
    /// </summary>
    private bool IsLoggedIn => IsConnected && LobbyService.LogInStage == ELogInStage.LogInSucceed;

    /// <summary>Whether the latest login was without an account.</summary>
    public bool IsGuest { get; private set; }

    /// <summary>True during an automatic attempt to reconnect. Failures are then not shown to the player.</summary>
    public bool IsReconnecting { get; private set; }

    /// <summary>The lobby's clock, in seconds since 1970.</summary>
    public double GetNetworkTime() => _networkTime;

    /// <summary>Half the round-trip time, in seconds.</summary>
    public double GetPing() => _heartBeats.Ping;

    public void SetHeartBeat(double clientTime, double serverTime)
    {
        _networkTime = serverTime;
        _heartBeats.OnAnswered(clientTime);
    }

    /// <summary>Logs in to the lobby. Shows the progress, and the reason if it fails.</summary>
    public async Task<bool> AsyncLogInLobby()
    {
        if (IsLoggedIn)
            return true;

        // Show the loading screen first: an automatic attempt may be in progress for seconds.
        VtrEventManager.DispatchEvent(new GameMainCommonShowLoadingEvent { CommonInfo = LocalizationManager.Get("LogInLobby") });
        try
        {
            return await ImplAsyncLogInLobby() == ELoginResult.Success;
        }
        finally
        {
            VtrEventManager.FastDispatchEvent<GameMainCommonHideLoadingEvent>();
        }
    }

    /// <summary>
    /// Waits for any login in progress, then logs in if necessary. Tells the player if that fails, except while the game reconnects by itself.
    /// </summary>
    public async Task<ELoginResult> ImplAsyncLogInLobby()
    {
        // Check again: only the first of several waiting callers may continue.
        while (_isLoggingIn)
            await Frame.Until(() => !_isLoggingIn, Object.Token);
        if (IsLoggedIn)
            return ELoginResult.Success;

        _isLoggingIn = true;
        try
        {
            return await TryLogIn();
        }
        finally
        {
            _isLoggingIn = false;
        }
    }

    protected override MainThreadMessageHandler GetMessageHandler() => new LobbyMessageHandler();

    protected override void OnFirstFrame()
    {
        base.OnFirstFrame();
        Listen<NetworkBridgeJoinMatchEvent>(OnJoinMatch);
        Listen(AccountManager.Instance.SessionRevision, OnAccountChanged);
        IService<LobbyService>.AddService<LobbyService>();
    }

    protected override void OnRemoved()
    {
        base.OnRemoved();
        LobbyService.ShutDown();
        _matchQueue = null;
    }

    protected override void OnFrame(float dt)
    {
        base.OnFrame(dt);
        if (!IsConnected)
            return;

        _networkTime += GameTime.RealDelta;
        if (_networkTime - _lastPingTime > HEART_BEAT_INTERVAL)
            SendHeartbeat();
    }

    protected override void OnConnectedOnMainThread()
    {
        base.OnConnectedOnMainThread();
        SendHeartbeat();
    }

    protected override void NormalDisconnectMainThreadCallback()
    {
        base.NormalDisconnectMainThreadCallback();
        LobbyService.ShutDown();
    }

    // Do not disturb the player, who may not need the lobby at the moment. If he was logged in, reconnect in the background.
    protected override void UnexpectedDisconnectMainThreadCallback()
    {
        bool wasIn = LobbyService.LogInStage == ELogInStage.LogInSucceed;
        LobbyService.ShutDown();
        if (wasIn)
            ReconnectLater();
    }

    /// <summary>Starts to reconnect in the background, after a lost connection or because of maintenance.</summary>
    public void ReconnectLater() => ReconnectAsync(_userId).Forget("Returning to the lobby");

    /// <summary>
    /// Retries the login until it is accepted or refused, or the account changes. Maintenance does not count as a refusal.
    /// </summary>
    private async Task ReconnectAsync(string? userId)
    {
        ELoginResult result = ELoginResult.NetworkError;
        for (float pause = InitialReconnectDelay; result == ELoginResult.NetworkError; pause = MathF.Min(2 * pause, MaxReconnectDelay))
        {
            await Frame.DelayReal(pause, Object.Token);
            while (_isLoggingIn)
                await Frame.Until(() => !_isLoggingIn, Object.Token);
            if (IsLoggedIn || AccountManager.CachedUserId != userId)
                return;

            IsReconnecting = true;
            try
            {
                result = await ImplAsyncLogInLobby();
            }
            finally
            {
                IsReconnecting = false;
            }
        }
    }

    private async Task<ELoginResult> TryLogIn()
    {
        LobbyService.LastLogInErrorCode = ErrorCode.ErrorCodeSuccess;
        if (!await ImplAsyncConnectServer())
            return HandleNoResponse();

        (ELoginResult result, string ticket) = await AccountManager.Instance.GetLobbyTicketAsync();
        if (result != ELoginResult.Success)
        {
            ShowNoTicket(result);
            return result;
        }

        LobbyService service = IService<LobbyService>.Registered ?? IService<LobbyService>.AddService<LobbyService>();
        if (!SendLobbyMessageHelper.CmdLogin(ticket))
            return HandleNoResponse();

        IsGuest = ticket.Length == 0;
        _userId = AccountManager.CachedUserId;
        service.BeginLogIn();
        await Frame.Until(static () => LobbyService.LogInStage != ELogInStage.Logging, Object.Token);
        switch (LobbyService.LogInStage)
        {
            case ELogInStage.LogInSucceed:
                return ELoginResult.Success;
            case ELogInStage.LogInFailed when IsReconnecting && LobbyService.LastLogInErrorCode == ErrorCode.ErrorCodeServerMaintain:
                return ELoginResult.NetworkError;
            case ELogInStage.LogInFailed:
                return LobbyService.LastLogInErrorCode == ErrorCode.ErrorCodeBanUser ? ELoginResult.Banned : ELoginResult.AuthError;
            default:
                return HandleNoResponse();
        }
    }

    private ELoginResult HandleNoResponse()
    {
        if (!IsReconnecting)
            Servers.ReportNoAnswer(ip);
        return ELoginResult.NetworkError;
    }

    private void ShowNoTicket(ELoginResult result)
    {
        if (IsReconnecting)
            return;
        if (result == ELoginResult.NetworkError)
            Servers.ReportNoAnswer(Servers.Current!.name);
        else
            GameErrorCodeHelper.Handle(result == ELoginResult.Banned ? ErrorCode.ErrorCodeBanUser : ErrorCode.ErrorCodeInvalidAuthTicket);
    }

    private void SendHeartbeat()
    {
        _lastPingTime = _networkTime;
        SendLobbyMessageHelper.CmdHeartBeat(_networkTime);
        _heartBeats.OnSent(_networkTime);
    }

    /// <summary>Logs in again if a guest has signed in, or the account has changed.</summary>
    private void OnAccountChanged(int before, int revision)
    {
        if ((IsGuest || _userId != AccountManager.CachedUserId) && LobbyService.LogInStage == ELogInStage.LogInSucceed)
            LogInAgain().Forget("Logging in to the lobby with the account");

        async Task LogInAgain()
        {
            await DelegateHandler.ResetLobbySession();
            await ImplAsyncLogInLobby();
        }
    }
}
