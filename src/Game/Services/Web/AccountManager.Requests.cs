using System.Net.Http.Headers;
using System.Net.Mime;
using System.Security.Authentication;
using System.Text;

namespace Vantrel.Core;

// Common code of all requests. They start and end on the scene's thread, but do not block it while they wait. A failed request does not throw.
public sealed partial class AccountManager
{
    /// <summary>Seconds without data after which a request fails. Large uploads get more time.</summary>
    public const int maxRequestTime = 10;

    private const long MaxReplyBytes = 64 << 20;

    /// <summary>Maximum objects of a reply. The longest lists have 500 friends or vehicles.</summary>
    private const int MaxObjects = 2000;

    private static HttpClient? _web;

    /// <summary>True if the last failed request failed because the server's certificate is not trusted. Trying again is useless then.</summary>
    public static bool HasUntrustedCertificate { get; private set; }

    private static HttpClient Web => _web ??= new HttpClient(CommonDataManager.GetHttpHandler())
    {
        Timeout = Timeout.InfiniteTimeSpan,
        MaxResponseContentBufferSize = MaxReplyBytes
    };

    /// <summary>The text of the reply, out of its envelope; null if there is none.</summary>
    /// <param name="url">The complete address.</param>
    /// <param name="isSigned">Whether to sign the request with the player's token, if he has one.</param>
    /// <param name="bringsDesign">Whether the reply contains a design, and may therefore be long.</param>
    public Task<string?> GetRawAsync(string url, bool isSigned, bool bringsDesign = false) => SendAsync(url, "GET", null, isSigned, bringsDesign);

    /// <summary>Requests data that belongs to no account, without signing the request.</summary>
    public Task<string?> GetExternalAsync(string url) => GetRawAsync(url, isSigned: false);

    /// <inheritdoc cref="GetRawAsync"/>
    public Task<string?> SendJsonAsync(string url, string json, bool isSigned = true) =>
        SendAsync(url, "POST", MakeJson(json), isSigned);

    /// <summary>Sends bytes. Returns true if the server has accepted them.</summary>
    public async Task<bool> PostBinaryAsync(string path, byte[] bytes)
    {
        var content = new ByteArrayContent(bytes) { Headers = { ContentType = new MediaTypeHeaderValue(MediaTypeNames.Application.Octet) } };
        return Read<ServerResponse>("POST Binary", path, await SendAsync($"{backendUrl}/{path}", "POST Binary", content, isSigned: true)) is { state: true };
    }

    /// <summary>The content of the reply. Null always means that the request failed: an empty result is a record that says so.</summary>
    /// <param name="path">Relative to <see cref="backendUrl"/>.</param>
    /// <param name="isSigned">False for requests that need no account.</param>
    public async Task<T?> GetAsync<T>(string path, bool isSigned = true) where T : class, new()
    {
        string url = $"{backendUrl}/{path}";
        return ContentOf(Read<ServerResponse<T>>("GET", path, await (isSigned ? GetWithRefreshAsync(url) : GetExternalAsync(url))));
    }

    /// <summary>Sends a record. Returns true if the server has accepted it.</summary>
    public async Task<bool> PostAsync<T>(string path, T payload) => Read<ServerResponse>("POST", path, await PostRawAsync(path, payload)) is { state: true };

    /// <inheritdoc cref="GetAsync"/>
    public async Task<TRsp?> PostAsync<TReq, TRsp>(string path, TReq payload) where TRsp : class, new() =>
        ContentOf(Read<ServerResponse<TRsp>>("POST", path, await PostRawAsync(path, payload)));

    public Task<string?> PostRawAsync<T>(string path, T payload) => SendJsonWithRefreshAsync($"{backendUrl}/{path}", WebJson.Write(payload));

    /// <summary>
    /// Sends a request and returns the code of the reply, so that the caller can tell the player why it was refused. The code is -1 if no
    /// valid reply came.
    /// </summary>
    public async Task<(int code, TRsp? content)> PostWithCodeAsync<TReq, TRsp>(string path, TReq payload) where TRsp : class, new()
    {
        if (ReadQuietly<ServerResponse<TRsp>>("POST", path, await PostRawAsync(path, payload)) is { } reply)
            return (reply.code, ContentOf(reply));

        ShowError(null, path);
        return (-1, null);
    }

    /// <summary>
    /// Sends a request for an action of the player, and tells him if it fails. Exception: if the item no longer exists, the refreshed list
    /// shows that.
    /// </summary>
    public async Task<bool> PostForPlayerAsync<T>(string path, T payload)
    {
        bool wasSignedIn = IsHttpLoginSucceed;
        int code = (await PostWithCodeAsync<T, object>(path, payload)).code;
        bool hasReadWhy = wasSignedIn && !IsHttpLoginSucceed;   // the server has ended the session
        if (code is not (WebCode.Ok or WebCode.NotFound) && !hasReadWhy)
            GameDialog.ShowToast(LocalizationManager.Get(code == -1 ? "NetworkError" : "TokenOpFailed"));
        return code == WebCode.Ok;
    }

    /// <summary>
    /// Tells the player that a request has failed. Does nothing if the server has ended the session, since he has already been told.
    /// </summary>
    public static void ShowNoResponse()
    {
        if (IsHttpLoginSucceed)
            GameDialog.ShowToast(LocalizationManager.Get("NetworkError"));
    }

    /// <summary>Logs a refusal. Null stands for a missing or invalid reply.</summary>
    public static void ShowError(ServerResponse? reply, string path)
    {
        if (IsConfigured)
            GameLog.Error(LogModule.System, $"[AccountManager] [{WithoutQuery(path)}] [{reply?.code ?? -1}] {(string.IsNullOrEmpty(reply?.message) ? "Network Error" : reply.message)}");
    }

    /// <summary>Opens a page of the server, signed in if possible.</summary>
    public void OpenFrontend(string path) => OpenFrontendAsync(path).Forget("Opening a page");

    public async Task OpenFrontendAsync(string path)
    {
        path = path.StartsWith('/') ? path[1..] : path;

        // Browsers keep and show addresses, so the page gets a single-use ticket instead of the token.
        TicketContent? ticket = IsHttpLoginSucceed ? await PostAsync<EmptyRequestBody, TicketContent>(WebPaths.PageTicket, new EmptyRequestBody()) : null;
        WebViewManager.Instance.OpenURL(ticket is { ticket.Length: > 0 }
            ? $"{baseUrl}/{WebPaths.AccessPage}?token={Uri.EscapeDataString(ticket.ticket)}&redirect={Uri.EscapeDataString("/" + path)}"
            : $"{baseUrl}/{path}");
    }

    private async Task<string?> SendAsync(string url, string kind, HttpContent? content, bool isSigned, bool bringsDesign = false)
    {
        if (!IsConfigured)
            return null;

        long longest = bringsDesign || url.EndsWith(WebPaths.SearchDesign, StringComparison.Ordinal) ? MaxReplyBytes : IdleTimeoutRequest.DefaultMaxReplyBytes;

        try
        {
            using HttpRequestMessage request = MakeRequest(url, content, isSigned);
            return await Work.RunIO(async cancel =>
                WebCrypto.UnwrapResponse(Encoding.UTF8.GetString(await Web.SendWithIdleTimeoutAsync(request, maxRequestTime, cancel, longest: longest).ConfigureAwait(false))), Object.Token);
        }
        catch (OperationCanceledException)
        {
            throw;   // the game ends
        }
        catch (Exception e)
        {
            HasUntrustedCertificate = e.InnerException is AuthenticationException;
            GameLog.Error(LogModule.System, $"[{kind}] {WithoutQuery(url)} {(e is HttpRequestException ? "error" : "exception")}: {e.Message}");
            return null;
        }
    }

    private static StringContent MakeJson(string json) => new(WebCrypto.WrapJson(json), Encoding.UTF8, new MediaTypeHeaderValue(MediaTypeNames.Application.Json));

    private static HttpRequestMessage MakeRequest(string url, HttpContent? content, bool isSigned)
    {
        var request = new HttpRequestMessage(content is null ? HttpMethod.Get : HttpMethod.Post, url) { Content = content };
        WebCrypto.ApplyToRequest(request);
        if (isSigned && url.StartsWith(backendUrl + "/", StringComparison.Ordinal) && TokenStorage.AccessToken is { } token)
            request.Headers.Authorization = new AuthenticationHeaderValue("Bearer", token);
        return request;
    }

    private static T? ContentOf<T>(ServerResponse<T>? reply) where T : class, new() => reply is { state: true } ? reply.content ?? new T() : null;

    /// <summary>Parses the reply, and logs a refusal.</summary>
    private static T? Read<T>(string kind, string path, string? text) where T : ServerResponse
    {
        T? reply = ReadQuietly<T>(kind, path, text);
        if (reply is not { state: true })
            ShowError(reply, path);
        return reply;
    }

    private static T? ReadQuietly<T>(string kind, string path, string? text) where T : ServerResponse
    {
        if (string.IsNullOrEmpty(text))
            return null;

        try
        {
            T? reply = WebJson.Read<T>(Encoding.UTF8.GetBytes(text), MaxObjects);
            GameLog.Info(LogModule.System, $"[{kind}] {WithoutQuery(path)} code={reply?.code} message={reply?.message}");
            return reply;
        }
        catch (BadDataException e)
        {
            // Treat an invalid reply as a missing one, so that every caller gets a result.
            GameLog.Error(LogModule.System, $"[{kind}] {WithoutQuery(path)} exception: {e.Message}");
            return null;
        }
    }

    /// <summary>Removes the query, which may contain a token.</summary>
    internal static string WithoutQuery(string address) => address.Split('?')[0];
}
