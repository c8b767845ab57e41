using System.Net;
using System.Text;

namespace Vantrel.Core.DebugServer;

/// <summary>
/// Receives requests and sends replies of the debug server on background threads, so that slow or disconnected clients cost no frames. Only
/// programs on this computer are accepted. Requests with the marks of a browser are refused, since any web page could send them.
/// </summary>
internal static class LoopbackRequests
{
    private const int MaxBodyBytes = 64 << 20;

    /// <summary>The accepted host names. Any other name may come from a foreign DNS server (DNS rebinding).</summary>
    public static readonly string[] Hosts = ["localhost", "127.0.0.1"];

    private static readonly string[] BrowserHeaders = ["Origin", "Referer", "Sec-Fetch-Site"];

    /// <param name="visitor">The incoming request.</param>
    /// <param name="welcome">Called with the complete request, on any thread.</param>
    public static async Task ReceiveAsync(HttpListenerContext visitor, Action<DebugRequest> welcome)
    {
        try
        {
            HttpListenerRequest request = visitor.Request;

            // Ignore a POST without a length: the listener has already answered it, but still passes it on.
            if (request.HttpMethod is "POST" or "PUT" && request.ContentLength64 < 0 && request.Headers["Transfer-Encoding"] is null)
                return;

            if (GetRejectionReason(request) is { } reason)
            {
                await SendAsync(visitor.Response, 403, "text/plain; charset=utf-8", Encoding.UTF8.GetBytes(reason)).ConfigureAwait(false);
                return;
            }

            string? body = request.HasEntityBody ? await ReadAsync(request).ConfigureAwait(false) : null;
            welcome(new DebugRequest(request.Url!.AbsolutePath.TrimStart('/'), request.QueryString, body,
                (status, type, content) => SendAsync(visitor.Response, status, type, content).Forget("An answer of the debug server")));
        }
        catch (BadDataException e)
        {
            await SendAsync(visitor.Response, 413, "text/plain; charset=utf-8", Encoding.UTF8.GetBytes(e.Message)).ConfigureAwait(false);
        }
        catch (Exception e) when (IsDisconnect(e))
        {
            visitor.Response.Abort();
        }
    }

    private static string? GetRejectionReason(HttpListenerRequest request)
    {
        if (!IPAddress.IsLoopback(request.RemoteEndPoint.Address))
            return "Only programs on the same computer may ask.";
        if (!Hosts.Contains(request.Url?.Host, StringComparer.OrdinalIgnoreCase))
            return $"Ask for one of these hosts: {string.Join(", ", Hosts)}.";

        string? mark = Array.Find(BrowserHeaders, header => request.Headers[header] is not null);
        return mark is null ? null : $"Pages in a browser may not ask, and this request has the header {mark}. Use curl or a program of your own.";
    }

    private static async Task<string> ReadAsync(HttpListenerRequest request)
    {
        var body = new MemoryStream();
        byte[] buffer = new byte[64 << 10];
        int length;
        while ((length = await request.InputStream.ReadAsync(buffer).ConfigureAwait(false)) > 0)
        {
            if (body.Length + length > MaxBodyBytes)
                throw new BadDataException($"A request may have {MaxBodyBytes >> 20} MB at most.");
            body.Write(buffer, 0, length);
        }

        return request.ContentEncoding.GetString(body.GetBuffer(), 0, (int)body.Length);
    }

    private static async Task SendAsync(HttpListenerResponse response, int status, string type, byte[] content)
    {
        // Leave the calling thread at once: even sending the first bytes may block.
        await Task.CompletedTask.ConfigureAwait(ConfigureAwaitOptions.ForceYielding);
        try
        {
            (response.StatusCode, response.ContentType, response.ContentLength64) = (status, type, content.Length);
            await response.OutputStream.WriteAsync(content).ConfigureAwait(false);
            response.Close();
        }
        catch (Exception e) when (IsDisconnect(e))
        {
            response.Abort();
        }
    }

    /// <summary>Whether the exception means that the client has disconnected, or the server was stopped.</summary>
    private static bool IsDisconnect(Exception e) => e is HttpListenerException or IOException or ObjectDisposedException or InvalidOperationException;
}
