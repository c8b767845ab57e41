/*
 * Sends a record by POST, or fetches one by GET, and reads the bytes of the reply as another
 * record. SendRequest and Download only describe their exchange; AskAsync runs it through
 * Work.Aside and turns the expected failures into a log entry and null. They share one client,
 * made at first use. It has no time limit of its own, so each request must bring a token that ends
 * it.
 */
using System.Net.Http.Headers;

namespace Frontend.Runtime.Impl.WorkshopImpl.Util;

/// <summary>Requests whose body is one bare record, as is the reply.</summary>
public static class GRpcRequest
{
    /// <summary>
    /// 32 MiB. HttpClient fails with an HttpRequestException beyond that, so the caller gets null.
    /// </summary>
    private const long LargestReply = 32 << 20;
    private const int PatienceSeconds = 30, SlowestUploadPerSecond = 100_000;

    private static HttpClient? _http;

    /// <summary>
    /// A limit on the client would hold for all requests alike and could cut off a large upload
    /// that its own token still allows.
    /// </summary>
    private static HttpClient Http => _http ??= new HttpClient(CommonDataManager.GetHttpHandler()) { MaxResponseContentBufferSize = LargestReply, Timeout = Timeout.InfiniteTimeSpan };

    /// <summary>Null if no reply came, or none that can be read.</summary>
    public static Task<TRsp?> SendRequest<TCmd, TRsp>(string url, TCmd command) where TCmd : WireRecord where TRsp : WireRecord, new() => AskAsync(async () =>
    {
        byte[] record = Wire.Write(command);
        // The time grows with the upload, in whole seconds: 2,500,000 bytes get 30 + 25 = 55
        // seconds, and anything below 100,000 bytes gets 30.
        using var patience = new CancellationTokenSource(TimeSpan.FromSeconds(PatienceSeconds + record.Length / SlowestUploadPerSecond));
        using var body = new ByteArrayContent(record) { Headers = { ContentType = new MediaTypeHeaderValue("application/x-protobuf") } };
        using HttpResponseMessage reply = await Http.PostAsync(url, body, patience.Token).ConfigureAwait(false);
        // PostAsync returns once the whole body is buffered, so the token has covered the download
        // too, and this read needs none.
        return Wire.Read<TRsp>(await reply.EnsureSuccessStatusCode().Content.ReadAsByteArrayAsync().ConfigureAwait(false));
    });

    /// <summary>A record that lies there as a file.</summary>
    public static Task<TRsp?> Download<TRsp>(string url) where TRsp : WireRecord, new() =>
        AskAsync(async () =>
        {
            // Nothing is uploaded here, so the time is fixed.
            using var patience = new CancellationTokenSource(TimeSpan.FromSeconds(PatienceSeconds));
            return Wire.Read<TRsp>(await Http.GetByteArrayAsync(url, patience.Token).ConfigureAwait(false));
        });

    /// <summary>
    /// Running out of time arrives as an OperationCanceledException and gives null as well.
    /// Exceptions of other kinds pass through to the caller.
    /// </summary>
    private static Task<T?> AskAsync<T>(Func<Task<T>> ask) where T : class => Work.Aside(async () =>
    {
        try
        {
            return await ask().ConfigureAwait(false);
        }
        catch (Exception e) when (e is HttpRequestException or OperationCanceledException or BadDataException)
        {
            GameLog.Error(LogModule.Network, $"Failed to send grpc: {e.Message}  internal exception : {e.InnerException?.Message}");
            return null;
        }
    });
}
