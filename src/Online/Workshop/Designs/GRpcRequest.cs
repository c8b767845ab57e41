using System.Net.Http.Headers;

namespace Frontend.Runtime.Impl.WorkshopImpl.Util;

/// <summary>HTTP requests whose reply is a single Protobuf record.</summary>
public static class GRpcRequest
{
    private const long MaxReplyBytes = 32 << 20;
    private const int TimeoutSeconds = 30;

    private static HttpClient? _http;

    private static HttpClient Http => _http ??= new HttpClient(CommonDataManager.GetHttpHandler()) { MaxResponseContentBufferSize = MaxReplyBytes, Timeout = Timeout.InfiniteTimeSpan };

    /// <summary>Sends the command and returns the reply. Null if there was no readable reply.</summary>
    public static async Task<TRsp?> SendRequest<TCmd, TRsp>(string url, TCmd command) where TCmd : WireRecord where TRsp : WireRecord, new()
    {
        using var body = new ByteArrayContent(Wire.Write(command)) { Headers = { ContentType = new MediaTypeHeaderValue("application/x-protobuf") } };
        using var request = new HttpRequestMessage(HttpMethod.Post, url) { Content = body };
        try
        {
            return await AskAsync<TRsp>(request);
        }
        catch (BadDataException e)
        {
            GameLog.Error(LogModule.Network, $"{url} gives a reply that cannot be read: {e.Message}");
            return null;
        }
    }

    /// <summary>Downloads a record that is stored as a file. Null if that fails.</summary>
    /// <exception cref="BadDataException">The file itself is damaged, so trying again is useless.</exception>
    public static async Task<TRsp?> Download<TRsp>(string url) where TRsp : WireRecord, new()
    {
        using var request = new HttpRequestMessage(HttpMethod.Get, url);
        return await AskAsync<TRsp>(request);
    }

    private static Task<T?> AskAsync<T>(HttpRequestMessage request) where T : WireRecord, new() => Work.RunIO(async cancel =>
    {
        try
        {
            return Wire.Read<T>(await Http.SendWithIdleTimeoutAsync(request, TimeoutSeconds, cancel).ConfigureAwait(false));
        }
        catch (Exception e) when (e is HttpRequestException or IOException or TimeoutException)
        {
            GameLog.Error(LogModule.Network, $"Failed to send grpc: {e.Message}  internal exception : {e.InnerException?.Message}");
            return null;
        }
    });
}
