using System.Net;
using System.Net.Security;
using System.Net.Sockets;
using System.Security.Cryptography;
using System.Security.Cryptography.X509Certificates;

namespace Vantrel.Core;

/// <summary>
/// The only HTTP handler of the game, for requests, downloads and sockets. It connects to configured servers and their mirrors only, even
/// after a redirect, and does not pass the authorisation header for one server on to another.
/// </summary>
internal sealed class ServerHttpHandler : HttpMessageHandler
{
    private const int MaxRedirects = 5;

    private static readonly PlayerProxy Proxy = new();

    /// <summary>Timeout for connecting to one address of a server, if there is another one left to try.</summary>
    private static readonly TimeSpan AddressAttemptTimeout = TimeSpan.FromSeconds(2);

    // All handlers share this connection pool.
    private static readonly HttpMessageInvoker Line = Open(null);

    /// <summary>
    /// Connections to servers whose certificate is known by its fingerprint, without a search for its issuer: on Windows without internet,
    /// that would take longer than a request may last.
    /// </summary>
    private static readonly HttpMessageInvoker SelfSignedInvoker = Open(new X509ChainPolicy { DisableCertificateDownloads = true, RevocationMode = X509RevocationMode.NoCheck });

    /// <summary>Uses the player's own proxy, if one is set. False if its address is invalid.</summary>
    public static bool ApplyProxy(MiscSetting setting)
    {
        bool isWanted = setting.httpProxyEnable.ToBool() && setting.httpProxyUrl.Length > 0;
        Proxy.Address = isWanted ? ParseProxy(setting.httpProxyUrl) : null;
        return !isWanted || Proxy.Address is not null;
    }

    /// <summary>Parses the address of a proxy. The scheme may be missing, since browsers and systems write a proxy as host and port.</summary>
    internal static Uri? ParseProxy(string text) =>
        Uri.TryCreate(text.Contains("://", StringComparison.Ordinal) ? text : $"http://{text}", UriKind.Absolute, out Uri? address)
        && address is { Host.Length: > 0, Scheme: "http" or "https" or "socks4" or "socks4a" or "socks5" } ? address : null;

    protected override async Task<HttpResponseMessage> SendAsync(HttpRequestMessage request, CancellationToken token)
    {
        for (int redirects = 0; ; redirects++)
        {
            Uri address = request.RequestUri!;
            if (!Servers.IsKnown(address))
                throw new HttpRequestException($"{address.Authority} is none of the servers that this game knows");

            HttpMessageInvoker line = Servers.All.Any(server => server.fingerprint.Length > 0 && server.IsOn(address.IdnHost)) ? SelfSignedInvoker : Line;
            HttpResponseMessage reply = await line.SendAsync(request, token).ConfigureAwait(false);
            if (!IsRedirect(reply))
                return reply;

            using (reply)
            {
                if (redirects == MaxRedirects)
                    throw new HttpRequestException($"{address.Authority} sends on and on");

                Follow(request, reply);
            }
        }
    }

    /// <summary>Creates a connection pool. It ignores the system's proxy, which may not be able to reach a friend's machine.</summary>
    private static HttpMessageInvoker Open(X509ChainPolicy? chain) => new(new SocketsHttpHandler
    {
        AllowAutoRedirect = false,
        UseCookies = false,
        Proxy = Proxy,
        ConnectTimeout = TimeSpan.FromSeconds(10),
        ConnectCallback = ConnectAsync,
        PlaintextStreamFilter = OnHandshakeAsync,
        PooledConnectionLifetime = TimeSpan.FromMinutes(5),
        SslOptions = new SslClientAuthenticationOptions { RemoteCertificateValidationCallback = IsTrusted, CertificateChainPolicy = chain }
    });

    /// <summary>
    /// Address fallback, one after the other (RFC 8305 does it in parallel). A router may block some of a name's addresses, so the next
    /// one is tried soon.
    /// </summary>
    private static async ValueTask<Stream> ConnectAsync(SocketsHttpConnectionContext context, CancellationToken token)
    {
        DnsEndPoint server = context.DnsEndPoint;
        IPAddress[] addresses = await Dns.GetHostAddressesAsync(server.Host, token).ConfigureAwait(false);
        for (int i = 0; ; i++)
        {
            bool isLast = i >= addresses.Length - 1;
            using var patience = CancellationTokenSource.CreateLinkedTokenSource(token);
            if (!isLast)
                patience.CancelAfter(AddressAttemptTimeout);
            var socket = new Socket(SocketType.Stream, ProtocolType.Tcp) { NoDelay = true };
            try
            {
                await socket.ConnectAsync(addresses[i], server.Port, patience.Token).ConfigureAwait(false);
                return new NetworkStream(socket, ownsSocket: true);
            }
            catch (Exception e) when (e is SocketException or OperationCanceledException)
            {
                socket.Dispose();
                if (isLast || token.IsCancellationRequested)
                    throw;
            }
        }
    }

    private static bool IsRedirect(HttpResponseMessage reply) => (int)reply.StatusCode is 301 or 302 or 303 or 307 or 308 && reply.Headers.Location is not null;

    private static void Follow(HttpRequestMessage request, HttpResponseMessage reply)
    {
        var next = new Uri(request.RequestUri!, reply.Headers.Location!);
        if (next.Authority != request.RequestUri!.Authority)
            request.Headers.Authorization = null;

        // Only the redirects 307 and 308 repeat a POST with its content.
        if ((int)reply.StatusCode < 307 && request.Method != HttpMethod.Head)
        {
            request.Method = HttpMethod.Get;
            request.Content = null;
        }

        request.RequestUri = next;
    }

    /// <summary>Trusts a certificate if the system accepts it, or if the player was given its fingerprint with the address.</summary>
    private static bool IsTrusted(object connection, X509Certificate? certificate, X509Chain? chain, SslPolicyErrors problems)
    {
        if (problems == SslPolicyErrors.None)
            return true;
        if (certificate is null)
            return false;

        string host = ((SslStream)connection).TargetHostName, print = certificate.GetCertHashString(HashAlgorithmName.SHA256);
        return Servers.All.Any(server => server.IsOn(host) && server.fingerprint.Equals(print, StringComparison.OrdinalIgnoreCase));
    }

    /// <summary>Verifies the server's fingerprint after the handshake: only then has the server proved that it owns the certificate.</summary>
    private static ValueTask<Stream> OnHandshakeAsync(SocketsHttpPlaintextStreamFilterContext connection, CancellationToken token)
    {
        if (connection.PlaintextStream is SslStream { RemoteCertificate: { } certificate })
        {
            string print = certificate.GetCertHashString(HashAlgorithmName.SHA256);
            foreach (ServerEntry server in Servers.All)
                server.VerifyFingerprint(connection.InitialRequestMessage.RequestUri!, print);
        }

        return ValueTask.FromResult(connection.PlaintextStream);
    }

    /// <summary>
    /// The connection pool reads the property Credentials once, at its first request, and asks that object for a login whenever a proxy
    /// requires one. So the property must always return this object.
    /// </summary>
    private sealed class PlayerProxy : IWebProxy, ICredentials
    {
        private volatile Uri? _address;
        private NetworkCredential? _login;

        public Uri? Address
        {
            get => _address;
            set
            {
                string[] login = value?.UserInfo.Split(':', 2) ?? [];
                _login = login is [{ Length: > 0 } name, ..] ? new NetworkCredential(Uri.UnescapeDataString(name), Uri.UnescapeDataString(login.ElementAtOrDefault(1) ?? "")) : null;

                // Errors name the address, and the log must not hold the password.
                _address = value is null ? null : new UriBuilder(value) { UserName = "", Password = "" }.Uri;
            }
        }

        public ICredentials? Credentials
        {
            get => this;
            set => throw new NotSupportedException();
        }

        public NetworkCredential? GetCredential(Uri uri, string authType) => _login;

        public Uri? GetProxy(Uri destination) => IsBypassed(destination) ? null : _address;
        public bool IsBypassed(Uri host) => _address is null || host.IsLoopback;
    }
}
