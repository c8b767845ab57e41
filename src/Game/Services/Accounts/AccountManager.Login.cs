using System.Runtime.InteropServices;
using Vantrel.Core.Delegate;

namespace Vantrel.Core;

// Signing in, and the state of the session. A request does not make its login current: the screen decides which login counts and applies it.
public sealed partial class AccountManager
{
    private const float EndOfSessionMs = 5000;

    /// <summary>
    /// The server's reason for ending the session. Stored for a request that fails for this reason, since its own reply only says that the
    /// token is no longer valid.
    /// </summary>
    private int _sessionEndCode;

    /// <summary>The e-mail with which the player has signed in; empty without one.</summary>
    public static string Email { get; private set; } = "";

    /// <summary>The account's id. Null until the profile has arrived.</summary>
    public static string? CachedUserId { get; private set; }

    /// <summary>Whether the player has signed in. Chats require it.</summary>
    public static bool IsAnyLoginSucceed { get; private set; }

    public Task<ELoginResult> Login(string email, string password) => LoginAsync(WebPaths.Login, email, password);

    /// <param name="hashedPassword">The SHA-256 of the password's UTF-8 bytes, as lower-case hexadecimal digits.</param>
    public Task<ELoginResult> SafeLogin(string email, string hashedPassword) => LoginAsync(WebPaths.SafeLogin, email, hashedPassword);

    /// <summary>Signs in with the stored access token.</summary>
    public async Task<ELoginResult> AccessLogin() => TokenStorage.AccessToken is { } token
        ? await PerformLoginAsync(WebPaths.AccessLogin, new AccessLoginRequest { accessToken = token, platformUid = PlatformUid, deviceMeta = BuildDeviceMeta() })
        : ELoginResult.AuthError;

    /// <summary>Checks whether the stored session still works, and refreshes its tokens if necessary.</summary>
    public async Task<ELoginResult> TryAutoLoginAsync()
    {
        int epoch = _loginEpoch;
        if (!TokenStorage.HasRefreshToken)
            return ELoginResult.AuthError;

        ELoginResult result = await AccessLogin();
        if (result != ELoginResult.AuthError)
            return result;

        if (!await RefreshAccessTokenAsync())
            return TokenStorage.HasRefreshToken ? ELoginResult.NetworkError : ELoginResult.AuthError;   // a refusal has cleared the token

        result = await AccessLogin();
        if (result == ELoginResult.AuthError && epoch == _loginEpoch)
            TokenStorage.ClearTokens();
        return result;
    }

    /// <summary>The profile of the account that has signed in. Null if the server does not send it.</summary>
    public async Task<UserInfo?> GetInfo()
    {
        int epoch = _loginEpoch;
        UserInfo? info = await GetAsync<UserInfo>(WebPaths.UserInfo);
        if (info is { id.Length: > 0 } && epoch == _loginEpoch)
            CachedUserId = info.id;
        return info;
    }

    public async Task<string?> GetOrFetchUserId() => CachedUserId ?? (await GetInfo())?.id;

    /// <summary>
    /// A single-use ticket that identifies the player to the lobby, valid for a minute. Password and tokens must not travel there. It
    /// is empty for guests, and after a failure.
    /// </summary>
    public async Task<(ELoginResult Result, string Ticket)> GetLobbyTicketAsync()
    {
        if (!IsAuthenticated.Get())
            return (ELoginResult.Success, "");

        _sessionEndCode = WebCode.Ok;
        (int code, TicketContent? content) = await PostWithCodeAsync<EmptyRequestBody, TicketContent>(WebPaths.LobbyTicket, new EmptyRequestBody());
        return content is { ticket.Length: > 0 }
            ? (ELoginResult.Success, content.ticket)
            : ((_sessionEndCode != WebCode.Ok ? _sessionEndCode : code) switch { -1 => ELoginResult.NetworkError, WebCode.AccountBanned => ELoginResult.Banned, _ => ELoginResult.AuthError }, "");
    }

    /// <summary>Makes a login current: from now on the game shows and requests the data of this account.</summary>
    /// <param name="nickName">Null leaves the name as it is.</param>
    /// <param name="isHttpSession">False if only the lobby knows the player.</param>
    public void ApplyLoginSession(string? account, string? nickName, bool isHttpSession)
    {
        IsAnyLoginSucceed = true;
        if (nickName is not null)
            CommonDataManager.Instance.SetCloudNickName(nickName);

        SessionEmail.Set(TokenStorage.TokenOwnerEmail ?? account ?? "");
        SessionDisplayName.Set(CommonDataManager.Instance.GetNickName());
        IsAuthenticated.Set(IsAuthenticated.Get() || isHttpSession);
        if (isHttpSession)
        {
            StartPresencePing();
            SendReportsAsync().Forget("Reporting earlier battles");
        }

        SessionRevision.Set(SessionRevision.Get() + 1);
    }

    /// <summary>Makes the player a guest. Later answers to the old session are ignored, or their tokens would be stored.</summary>
    public void LeaveSession()
    {
        _loginEpoch++;
        BecomeGuest();
    }

    /// <summary>Ends the session. A player who was signed in is told why. Called when the server refuses to renew it, as after a ban.</summary>
    private void EndSession(int refusal)
    {
        _sessionEndCode = refusal;
        TokenStorage.ClearTokens();
        if (IsAuthenticated.Get())
            GameDialog.ShowToast(LocalizationManager.Get(refusal == WebCode.AccountBanned ? "ErrorCodeBanUser" : "ErrorCodeInvalidAuthTicket"), EndOfSessionMs);
        BecomeGuest();
    }

    /// <summary>Makes the player a guest until the next login.</summary>
    private void BecomeGuest()
    {
        Email = "";
        CachedUserId = null;
        ResumeInfo = null;
        IsAnyLoginSucceed = false;
        StopPresencePing();
        if (!IsAuthenticated.Get())
            return;

        IsAuthenticated.Set(false);
        SessionEmail.Set("");
        CommonDataManager.Instance.SetCloudNickName("");
        SessionDisplayName.Set(CommonDataManager.Instance.GetNickName());
        SessionRevision.Set(SessionRevision.Get() + 1);
    }

    protected override void OnCreated()
    {
        base.OnCreated();
        Email = "";
        CachedUserId = null;
        ResumeInfo = null;
        IsAnyLoginSucceed = IsLoginFlowBusy = false;
    }

    private static string PlatformUid => DeviceIdentity.For(Servers.Current!);

    /// <summary>Tells the server what kind of device signs in.</summary>
    private static string BuildDeviceMeta() =>
        $"Model {RuntimeInformation.OSDescription} Name {Environment.MachineName} Graphic {SceneHost.Current.Service<DisplayService>().Display.Gl?.Renderer}";

    private async Task<ELoginResult> LoginAsync(string path, string email, string password)
    {
        GameLog.Info(LogModule.System, $"Log In from {backendUrl}");
        int epoch = _loginEpoch;
        ELoginResult result = await PerformLoginAsync(path, new LoginRequest { email = email, password = password, platformUid = PlatformUid, deviceMeta = BuildDeviceMeta() });
        if (result == ELoginResult.Success && epoch == _loginEpoch)
            TokenStorage.TokenOwnerEmail = email;
        return result;
    }

    private async Task<ELoginResult> PerformLoginAsync<T>(string path, T request)
    {
        int epoch = _loginEpoch;
        string? text = await SendJsonAsync($"{backendUrl}/{path}", WebJson.Write(request));
        if (Read<ServerResponse<TokenPairContent>>("POST", path, text) is not { } reply)
            return ELoginResult.NetworkError;

        if (!reply.state)
            return reply.code switch { WebCode.AccountBanned => ELoginResult.Banned, WebCode.LockedOut => ELoginResult.LockedOut, _ => ELoginResult.AuthError };

        if (reply is { content.accessToken.Length: > 0 } && epoch == _loginEpoch)
            TokenStorage.SetTokens(reply.content.accessToken, reply.content.refreshToken);
        return ELoginResult.Success;
    }
}
