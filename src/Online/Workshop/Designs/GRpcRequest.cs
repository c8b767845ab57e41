using System.Net.Http.Headers;

namespace Frontend.Runtime.Impl.WorkshopImpl.Util;

/// <summary>Requests whose body is one bare record, as is the reply.</summary>
public static class GRpcRequest
{
    private const long LargestReply = 32 << 20;
    private const int PatienceSeconds = 30;

    private static HttpClient? _http;

    private static HttpClient Http => _http ??= new HttpClient(CommonDataManager.GetHttpHandler()) { MaxResponseContentBufferSize = LargestReply, Timeout = Timeout.InfiniteTimeSpan };

    /// <summary>Null if no reply came, or none that can be read.</summary>
    public static Task<TRsp?> SendRequest<TCmd, TRsp>(string url, TCmd command) where TCmd : WireRecord where TRsp : WireRecord, new() => AskAsync(async () =>
    {
        using var body = new ByteArrayContent(Wire.Write(command)) { Headers = { ContentType = new MediaTypeHeaderValue("application/x-protobuf") } };
        using var request = new HttpRequestMessage(HttpMethod.Post, url) { Content = body };
        return Wire.Read<TRsp>(await Http.AskPatientlyAsync(request, PatienceSeconds).ConfigureAwait(false));
    });

    /// <summary>A record that lies there as a file.</summary>
    public static Task<TRsp?> Download<TRsp>(string url) where TRsp : WireRecord, new() =>
        AskAsync(async () =>
        {
            using var request = new HttpRequestMessage(HttpMethod.Get, url);
            return Wire.Read<TRsp>(await Http.AskPatientlyAsync(request, PatienceSeconds).ConfigureAwait(false));
        });

    private static Task<T?> AskAsync<T>(Func<Task<T>> ask) where T : class => Work.Aside(async () =>
    {
        try
        {
            return await ask().ConfigureAwait(false);
        }
        catch (Exception e) when (e is HttpRequestException or IOException or TimeoutException or OperationCanceledException or BadDataException)
        {
            GameLog.Error(LogModule.Network, $"Failed to send grpc: {e.Message}  internal exception : {e.InnerException?.Message}");
            return null;
        }
    });
}
