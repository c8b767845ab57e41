using System.Text;
using WorkshopNetwork.Common;

namespace Frontend.Runtime.Impl.WorkshopImpl.Query;

/// <summary>HTTP requests to the workshop. They are public, and need no sign-in.</summary>
public static class WorkshopBackendApi
{
    private const int HTTP_TIMEOUT_SEC = 10, WEB_CODE_MODPACK_NOT_FOUND = 5601;
    private const long MaxReplyBytes = 64 << 20;

    /// <summary>
    /// Enough for the list of about 40,000 packages. An empty object takes 3 letters in a reply, and over 100 bytes of memory.
    /// </summary>
    private const int MaxListObjects = 500_000, MaxValues = 5_000_000;

    /// <summary>Maximum objects of all other replies. A package's page has up to 100 versions, and each may need 50 other packages.</summary>
    private const int MaxObjects = 6000;

    private static HttpClient? _http;

    private static HttpClient Http => _http ??= new HttpClient(CommonDataManager.GetHttpHandler())
    {
        Timeout = Timeout.InfiniteTimeSpan,
        MaxResponseContentBufferSize = MaxReplyBytes
    };

    /// <summary>Returns the content of the reply.</summary>
    /// <param name="path">Relative to the base address of the server's requests.</param>
    /// <param name="isWholeList">Whether the reply may be as long as the workshop's whole list.</param>
    public static Task<WorkshopQueryResult<T>> GetJsonAsync<T>(string path, bool isWholeList = false) =>
        AskAsync<T>(HttpMethod.Get, path, null, isWholeList);

    public static Task<WorkshopQueryResult<T>> PostJsonAsync<T>(string path, object body) =>
        AskAsync<T>(HttpMethod.Post, path, new StringContent(WebJson.Write(body), Encoding.UTF8, "application/json"));

    public static ErrorCode MapWebCode(int code) => code == WEB_CODE_MODPACK_NOT_FOUND ? ErrorCode.ErrorCodeFileNotFound : ErrorCode.ErrorCodeInternalNetworkError;

    private static async Task<WorkshopQueryResult<T>> AskAsync<T>(HttpMethod method, string path, HttpContent? body, bool isWholeList = false)
    {
        if (!AccountManager.IsConfigured)
            return WorkshopQueryResult<T>.Transport($"{path}: there is no server");

        string url = $"{AccountManager.backendUrl}/{path}";
        (long longest, int maxObjects) = isWholeList ? (MaxReplyBytes, MaxListObjects) : (IdleTimeoutRequest.DefaultMaxReplyBytes, MaxObjects);
        return await Work.RunIO(async cancel =>
        {
            try
            {
                using var request = new HttpRequestMessage(method, url) { Content = body };
                byte[] json = await Http.SendWithIdleTimeoutAsync(request, HTTP_TIMEOUT_SEC, cancel, longest: longest).ConfigureAwait(false);
                return WebJson.Read<ServerResponse<T>>(json, maxObjects, MaxValues) is not { } envelope ? WorkshopQueryResult<T>.Logic(MapWebCode(-1))
                    : envelope is { state: true, content: { } content } ? WorkshopQueryResult<T>.Success(content)
                    : WorkshopQueryResult<T>.Logic(MapWebCode(envelope.code));
            }
            catch (BadDataException e)
            {
                return WorkshopQueryResult<T>.Transport($"{path}: bad json ({e.Message})");
            }
            catch (Exception e) when (!cancel.IsCancellationRequested)
            {
                return WorkshopQueryResult<T>.Transport($"{path}: {e.Message}");
            }
        });
    }
}
