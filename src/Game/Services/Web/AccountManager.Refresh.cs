namespace Vantrel.Core;

// Refresh-token rotation: the access token is short-lived, and the refresh token is exchanged for a new pair. All requests that find the token
// expired share one refresh.
public sealed partial class AccountManager
{
    private Task<bool>? _inFlightRefresh;

    /// <summary>Incremented when a new login begins or times out, and on logout. Earlier requests may neither store nor clear tokens.</summary>
    private int _loginEpoch;

    /// <summary>Like <see cref="SendJsonAsync"/>, but refreshes an expired token and then retries once.</summary>
    public Task<string?> SendJsonWithRefreshAsync(string url, string json) => WithRefreshAsync(url, () => SendJsonAsync(url, json));

    /// <summary>Like a signed <see cref="GetRawAsync"/>, but refreshes an expired token and then retries once.</summary>
    public Task<string?> GetWithRefreshAsync(string url) => WithRefreshAsync(url, () => GetRawAsync(url, isSigned: true));

    /// <summary>Whether the server has refused the request for lack of a valid access token.</summary>
    public static bool ShouldAttemptRefresh(string? reply, string url)
    {
        if (string.IsNullOrEmpty(reply) || url.Contains(WebPaths.RefreshToken.TrimEnd('/'), StringComparison.Ordinal))
            return false;

        try
        {
            return WebJson.Read<ServerResponse>(reply) is { state: false, code: WebCode.Unauthorized };
        }
        catch (BadDataException)
        {
            return false;
        }
    }

    /// <summary>Refreshes the access token. Returns true if there is a new one now.</summary>
    public Task<bool> RefreshAccessTokenAsync() =>
        _inFlightRefresh is { IsCompleted: false } running ? running : _inFlightRefresh = DoRefreshAsync();

    private async Task<string?> WithRefreshAsync(string url, Func<Task<string?>> ask)
    {
        string? signedWith = TokenStorage.AccessToken;
        string? reply = await ask();
        if (!ShouldAttemptRefresh(reply, url))
            return reply;

        // Another request may have refreshed the token before this reply arrived. Then only repeat the request.
        bool isRenewed = signedWith is not null && TokenStorage.AccessToken is { } token && token != signedWith;
        return isRenewed || await RefreshAccessTokenAsync() ? await ask() : reply;
    }

    private async Task<bool> DoRefreshAsync()
    {
        int epoch = _loginEpoch;
        if (TokenStorage.RefreshToken is not { } token)
            return false;

        string? text = await SendJsonAsync($"{backendUrl}/{WebPaths.RefreshToken}", WebJson.Write(new RefreshTokenRequest { refreshToken = token }));
        ServerResponse<TokenPairContent>? reply = ReadQuietly<ServerResponse<TokenPairContent>>("POST", WebPaths.RefreshToken, text);
        if (reply is null || epoch != _loginEpoch)
            return false;

        if (reply is { state: true, content.accessToken.Length: > 0 })
        {
            TokenStorage.SetTokens(reply.content.accessToken, reply.content.refreshToken);
            return true;
        }

        GameLog.Error(LogModule.System, $"[AccountManager] RefreshToken failed code={reply.code} message={reply.message}");

        // Only a refusal, which has a code, ends the session. A server that does not answer may accept the token later.
        if (reply is { state: false, code: not 0 })
            EndSession(reply.code);
        return false;
    }
}
