using System.Net.Security;
using System.Security.Cryptography;
using System.Security.Cryptography.X509Certificates;

namespace Vantrel.Core;

/// <summary>
/// The one way out to the web, for requests, downloads and sockets. It reaches nothing but the servers that the player has named and
/// their mirrors, also when a reply sends it elsewhere, and takes no sign-in from one to another.
/// </summary>
internal sealed class ServerHandler : HttpMessageHandler
{
    private const int MostRedirects = 5;

    // All handlers share their connections. No proxy: a local one would see the way to a friend's machine.
    private static readonly HttpMessageInvoker Line = new(new SocketsHttpHandler
    {
        AllowAutoRedirect = false,
        UseCookies = false,
        UseProxy = false,
        ConnectTimeout = TimeSpan.FromSeconds(10),
        PooledConnectionLifetime = TimeSpan.FromMinutes(5),
        SslOptions = new SslClientAuthenticationOptions { RemoteCertificateValidationCallback = IsTrusted }
    });

    protected override async Task<HttpResponseMessage> SendAsync(HttpRequestMessage request, CancellationToken token)
    {
        for (int redirects = 0; ; redirects++)
        {
            Uri address = request.RequestUri!;
            if (!Servers.IsKnown(address))
                throw new HttpRequestException($"{address.Authority} is none of the servers that this game knows");

            HttpResponseMessage reply = await Line.SendAsync(request, token).ConfigureAwait(false);
            if (!IsRedirect(reply))
                return reply;

            using (reply)
            {
                if (redirects == MostRedirects)
                    throw new HttpRequestException($"{address.Authority} sends on and on");

                Follow(request, reply);
            }
        }
    }

    private static bool IsRedirect(HttpResponseMessage reply) => (int)reply.StatusCode is 301 or 302 or 303 or 307 or 308 && reply.Headers.Location is not null;

    private static void Follow(HttpRequestMessage request, HttpResponseMessage reply)
    {
        var next = new Uri(request.RequestUri!, reply.Headers.Location!);
        if (next.Authority != request.RequestUri!.Authority)
            request.Headers.Authorization = null;

        // Only 307 and 308 want the same request again.
        if ((int)reply.StatusCode < 307 && request.Method != HttpMethod.Head)
        {
            request.Method = HttpMethod.Get;
            request.Content = null;
        }

        request.RequestUri = next;
    }

    /// <summary>A certificate counts if the system vouches for it, or if the player was given its fingerprint together with the address.</summary>
    private static bool IsTrusted(object connection, X509Certificate? certificate, X509Chain? chain, SslPolicyErrors problems)
    {
        if (problems == SslPolicyErrors.None)
            return true;
        if (certificate is null)
            return false;

        string host = ((SslStream)connection).TargetHostName, print = certificate.GetCertHashString(HashAlgorithmName.SHA256);
        return Servers.All.Any(server => server.IsOn(host) && server.fingerprint.Equals(print, StringComparison.OrdinalIgnoreCase));
    }
}
