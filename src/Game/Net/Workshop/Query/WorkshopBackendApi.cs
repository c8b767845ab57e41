/*
 * Asks the workshop for JSON and sorts each outcome into one of three results: Success with the
 * content, Logic if the server answered but refused, and Transport if no usable answer came.
 * GetJsonAsync and PostJsonAsync differ only in the sending function they give to AskAsync, which
 * builds the address, sends and judges the reply. Failures of the exchange come back as results,
 * so callers look at the result instead of catching exceptions.
 */
using System.Text;
using WorkshopNetwork.Common;

namespace Frontend.Runtime.Impl.WorkshopImpl.Query;

/// <summary>Requests to the workshop's web side. Everybody may ask, so they carry no sign-in.</summary>
public static class WorkshopBackendApi
{
    private const int HTTP_TIMEOUT_SEC = 10, WEB_CODE_MODPACK_NOT_FOUND = 5601;
    /// <summary>
    /// 64 MiB. A larger reply makes HttpClient throw, which ends as a Transport result.
    /// </summary>
    private const long LargestReply = 64 << 20;

    private static HttpClient? _http;

    private static HttpClient Http => _http ??= new HttpClient(CommonDataManager.GetHttpHandler())
    {
        Timeout = TimeSpan.FromSeconds(HTTP_TIMEOUT_SEC),
        MaxResponseContentBufferSize = LargestReply
    };

    /// <summary>What the reply holds.</summary>
    /// <param name="path">Below the address of the server's requests.</param>
    public static Task<WorkshopQueryResult<T>> GetJsonAsync<T>(string path) => AskAsync<T>(path, static url => Http.GetAsync(url));

    public static Task<WorkshopQueryResult<T>> PostJsonAsync<T>(string path, object body)
    {
        // Written before AskAsync starts, so later changes to the object do not reach the request.
        // An object that cannot be written throws here, at the caller, and not as a result.
        string json = WebJson.Write(body);
        return AskAsync<T>(path, url => Http.PostAsync(url, new StringContent(json, Encoding.UTF8, "application/json")));
    }

    /// <summary>
    /// Only 5601 means that the package is not there. Any other code, also the -1 for a reply
    /// without an envelope, becomes the general network error.
    /// </summary>
    public static ErrorCode MapWebCode(int code) => code == WEB_CODE_MODPACK_NOT_FOUND ? ErrorCode.ErrorCodeFileNotFound : ErrorCode.ErrorCodeInternalNetworkError;

    private static async Task<WorkshopQueryResult<T>> AskAsync<T>(string path, Func<string, Task<HttpResponseMessage>> send)
    {
        // Checked first, as there would be no address to build the request from.
        if (!AccountManager.IsConfigured)
            return WorkshopQueryResult<T>.Transport($"{path}: there is no server");

        // The slash is added here, so the path should not start with one.
        string url = $"{AccountManager.backendUrl}/{path}";
        return await Work.Aside(async () =>
        {
            try
            {
                using HttpResponseMessage reply = await send(url).ConfigureAwait(false);
                // An error status throws before the body is read, so it becomes Transport, and an
                // envelope in such a reply is not looked at.
                reply.EnsureSuccessStatusCode();
                byte[] json = await reply.Content.ReadAsByteArrayAsync().ConfigureAwait(false);
                // Success needs both a true state and a content. A true state with null content is
                // a Logic result by the envelope's code.
                return WebJson.Read<ServerResponse<T>>(json) is not { } envelope ? WorkshopQueryResult<T>.Logic(MapWebCode(-1))
                    : envelope is { state: true, content: { } content } ? WorkshopQueryResult<T>.Success(content)
                    : WorkshopQueryResult<T>.Logic(MapWebCode(envelope.code));
            }
            catch (BadDataException e)
            {
                return WorkshopQueryResult<T>.Transport($"{path}: bad json ({e.Message})");
            }
            catch (Exception e)
            {
                // Also catches the client's timeout after 10 seconds.
                return WorkshopQueryResult<T>.Transport($"{path}: {e.Message}");
            }
        });
    }
}
