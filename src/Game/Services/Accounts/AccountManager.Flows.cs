using Vantrel.Core.Delegate;

namespace Vantrel.Core;

// Login flows, one at a time.
public sealed partial class AccountManager
{
    /// <summary>How the player has signed in, for usage reports.</summary>
    public const string LoginSourceResume = "resume", LoginSourceBackend = "backend";

    /// <summary>Why the login failed: another login is under way, or any other reason.</summary>
    public const string LoginSourceBusy = "busy", LoginSourceAll = "all";

    /// <summary>The e-mail that was typed last. The form offers it next time, also after a wrong password.</summary>
    public const string LastAccountKey = "Account";

    private const float LoginTimeout = 8;

    private bool _isPrevalidating;

    public static bool IsLoginFlowBusy { get; private set; }

    /// <summary>The account whose stored session still works. Null if there is none, or it has not been checked.</summary>
    public static UserInfo? ResumeInfo { get; private set; }

    /// <summary>
    /// Signs in from the start screen. The screen then enters the lobby with this account.
    /// </summary>
    public async Task<(NetworkLogInResponse response, string source)> PasswordLoginAsync(string email, string password)
    {
        if (IsLoginFlowBusy)
            return (Failed(ELoginResult.AuthError), LoginSourceBusy);

        IsLoginFlowBusy = true;
        KeyValueStore.Shared.Set(LastAccountKey, email);
        try
        {
            if (ResumeInfo is not null && IsStored(email, password))
                return (ResumeStoredSession(), LoginSourceResume);

            if (NetworkDelegateUtil.ResetLobbySessionDelegate is { } reset)
                await reset();
            NetworkLogInResponse response = await CheckPasswordAsync(email, password);
            return (response, response.IsLogIn ? LoginSourceBackend : LoginSourceAll);
        }
        finally
        {
            IsLoginFlowBusy = false;
        }
    }

    /// <summary>Signs in with the login form inside the running game.</summary>
    public async Task<NetworkLogInResponse> RuntimeHttpLoginAsync(string email, string password)
    {
        if (IsLoginFlowBusy)
            return Failed(ELoginResult.AuthError);

        IsLoginFlowBusy = true;
        KeyValueStore.Shared.Set(LastAccountKey, email);
        try
        {
            return await CheckPasswordAsync(email, password);
        }
        finally
        {
            IsLoginFlowBusy = false;
        }
    }

    /// <summary>Changes the server. The player is a guest on the new one until the next login.</summary>
    public void ChooseServer(EServerOption region)
    {
        StopPresencePing();   // before the server changes, since this tells the old server that the player has left
        Servers.Choose(region);
        LeaveSession();
    }

    /// <summary>Checks whether the stored session still works, so that one click can resume it.</summary>
    public async Task<UserInfo?> PrevalidateResumeAsync()
    {
        while (_isPrevalidating)
            await Frame.Until(() => !_isPrevalidating, Object.Token);
        if (!IsConfigured || IsLoginFlowBusy)
            return null;

        _isPrevalidating = true;
        ResumeInfo = null;
        int epoch = _loginEpoch;
        try
        {
            await Frame.Next(Object.Token);
            UserInfo? info = await TryAutoLoginAsync() == ELoginResult.Success ? await GetInfo() : null;

            // If another login has begun in the meantime, keep its result.
            return epoch == _loginEpoch ? ResumeInfo = info : null;
        }
        finally
        {
            _isPrevalidating = false;
        }
    }

    /// <summary>Signs in with the session that <see cref="PrevalidateResumeAsync"/> has found.</summary>
    public async Task<NetworkLogInResponse> ResumeLoginAsync()
    {
        if (IsLoginFlowBusy)
            return Failed(ELoginResult.AuthError);

        IsLoginFlowBusy = true;
        try
        {
            return ResumeStoredSession();
        }
        finally
        {
            IsLoginFlowBusy = false;
        }
    }

    /// <summary>Signs in with the tokens that another device has confirmed.</summary>
    public async Task<(ELoginResult result, UserInfo? info)> QrLoginAsync(QrStatusResult confirmed)
    {
        if (IsLoginFlowBusy)
            return (ELoginResult.AuthError, null);

        IsLoginFlowBusy = true;
        try
        {
            _loginEpoch++;
            ResumeInfo = null;
            TokenStorage.SetTokens(confirmed.accessToken, confirmed.refreshToken);
            TokenStorage.TokenOwnerEmail = confirmed.emailMasked;
            ELoginResult result = await AccessLogin();
            return (result, result == ELoginResult.Success ? await GetInfo() : null);
        }
        finally
        {
            IsLoginFlowBusy = false;
        }
    }

    private static bool IsStored(string email, string password) =>
        password.Length > 0 && password == TokenStorage.Password &&
        TokenStorage.TokenOwnerEmail is { } owner && owner.Trim().Equals(email.Trim(), StringComparison.OrdinalIgnoreCase);

    private static NetworkLogInResponse ResumeStoredSession()
    {
        if (ResumeInfo is not { } info)
            return Failed(ELoginResult.AuthError);

        Email = TokenStorage.TokenOwnerEmail ?? Email;
        return new NetworkLogInResponse { IsLogIn = true, NickName = info.nickName };
    }

    /// <summary>Signs in with a password. Success replaces the stored session, and a refusal ends it; without an answer, it stays.</summary>
    private async Task<NetworkLogInResponse> CheckPasswordAsync(string email, string password)
    {
        _loginEpoch++;
        NetworkLogInResponse response = await WithTimeoutFallbackAsync(TryHttpLoginAsync(email, password));
        if (response.IsLogIn)
        {
            Email = email;
            TokenStorage.Password = password;
        }
        else if (response.LoginResult != ELoginResult.NetworkError)
        {
            TokenStorage.ClearTokens();
        }

        if (response.LoginResult != ELoginResult.NetworkError)
            ResumeInfo = null;
        return response;
    }

    private async Task<NetworkLogInResponse> TryHttpLoginAsync(string email, string password)
    {
        int epoch = _loginEpoch;
        ELoginResult result = await Login(email, password);
        if (result != ELoginResult.Success)
            return Failed(result);

        // The stored session belongs to this account now, even if its profile does not arrive.
        if (epoch == _loginEpoch)
            ResumeInfo = null;
        return await GetInfo() is { } info ? new NetworkLogInResponse { IsLogIn = true, NickName = info.nickName } : Failed(ELoginResult.NetworkError);
    }

    /// <summary>Waits for a login, but only for a limited time. An answer that comes later is dropped.</summary>
    private async Task<NetworkLogInResponse> WithTimeoutFallbackAsync(Task<NetworkLogInResponse> login)
    {
        double end = GameTime.RealNow + LoginTimeout;
        while (!login.IsCompleted && GameTime.RealNow < end)
            await Frame.Next(Object.Token);

        if (login.IsCompletedSuccessfully)
            return await login;

        _loginEpoch++;
        login.Forget("Signing in");
        return Failed(ELoginResult.NetworkError);
    }

    private static NetworkLogInResponse Failed(ELoginResult why) => new() { LoginResult = why };
}
