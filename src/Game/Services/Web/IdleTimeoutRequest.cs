using System.IO.Compression;
using System.Net.Http.Headers;

namespace Vantrel.Core;

/// <summary>
/// Requests with an idle timeout instead of a fixed one, so that large contents arrive over a slow connection: a shared map may have 16 MB.
/// </summary>
internal static class IdleTimeoutRequest
{
    /// <summary>Maximum size of most replies, since the game keeps and shows their content.</summary>
    public const long DefaultMaxReplyBytes = 1 << 20;

    private const int MinUploadBytesPerSecond = 25_000, PieceSize = 81920;

    /// <summary>The bytes of the reply. Throws <see cref="TimeoutException"/> if no data arrives for too long.</summary>
    /// <param name="http">Limits the reply's length. It must have no timeout of its own.</param>
    /// <param name="request">For each 25 KB that it sends, the timeout is one second longer.</param>
    /// <param name="seconds">Timeout for the answer, and then for each piece of it.</param>
    /// <param name="cancel">Cancels the request.</param>
    /// <param name="time">Clock of the timeouts. The system's by default.</param>
    /// <param name="longest">Maximum bytes of the reply, if less than <paramref name="http"/> allows.</param>
    public static async Task<byte[]> SendWithIdleTimeoutAsync(
        this HttpClient http, HttpRequestMessage request, int seconds, CancellationToken cancel = default, TimeProvider? time = null, long longest = long.MaxValue)
    {
        using var silence = new CancellationTokenSource(Timeout.InfiniteTimeSpan, time ?? TimeProvider.System);
        using var patience = CancellationTokenSource.CreateLinkedTokenSource(cancel, silence.Token);
        request.Headers.AcceptEncoding.Add(new StringWithQualityHeaderValue("gzip"));
        silence.CancelAfter(TimeSpan.FromSeconds(seconds + (request.Content?.Headers.ContentLength ?? 0) / MinUploadBytesPerSecond));
        try
        {
            using HttpResponseMessage reply = await http.SendAsync(request, HttpCompletionOption.ResponseHeadersRead, patience.Token).ConfigureAwait(false);
            reply.EnsureSuccessStatusCode();
            Stream raw = await reply.Content.ReadAsStreamAsync(patience.Token).ConfigureAwait(false);
            await using Stream body = reply.Content.Headers.ContentEncoding.Contains("gzip") ? new GZipStream(raw, CompressionMode.Decompress) : raw;

            var content = new MemoryStream();
            byte[] piece = new byte[PieceSize];
            int count;
            do
            {
                silence.CancelAfter(TimeSpan.FromSeconds(seconds));
                count = await body.ReadAsync(piece, patience.Token).ConfigureAwait(false);
                content.Write(piece, 0, count);
                if (content.Length > Math.Min(longest, http.MaxResponseContentBufferSize))
                    throw new HttpRequestException("the reply is too long");
            }
            while (count > 0);

            return content.ToArray();
        }
        catch (OperationCanceledException e) when (!cancel.IsCancellationRequested)
        {
            throw new TimeoutException($"no answer within {seconds} s", e);
        }
        catch (InvalidDataException e)
        {
            throw new HttpRequestException($"the reply cannot be unpacked: {e.Message}", e);
        }
    }
}
