using System.Net;
using System.Net.NetworkInformation;
using System.Net.Sockets;
using System.Security.Cryptography;
using System.Security.Cryptography.X509Certificates;
using Microsoft.AspNetCore.Hosting.Server;
using Microsoft.AspNetCore.Hosting.Server.Features;
using Microsoft.AspNetCore.HttpOverrides;
using Microsoft.Extensions.Options;

namespace Vantrel.Server;

/// <summary>Builds the addresses of this server, above all the one that friends enter in their games.</summary>
public sealed class ServerAddress(
    IServer server, ServerCertificate certificate, IOptions<WebSettings> settings, IOptions<ForwardedHeadersOptions> proxy,
    IOptions<LobbySettings> lobby, IOptions<WorkshopSettings> workshop)
{
    /// <summary>
    /// The address that friends enter. It ends in the fingerprint of the server's own certificate if games see that one, and in the ports of
    /// lobby and workshop if they are not the default ones.
    /// </summary>
    public string ForFriends
    {
        get
        {
            // Leave out the fingerprint behind a proxy, which has a certificate of its own.
            if (settings.Value.Address is { Length: > 0 } address)
                return address.TrimEnd('/') + Ending(certificate.IsOwn && proxy.Value.ForwardedHeaders == ForwardedHeaders.None);

            foreach (string text in server.Features.Get<IServerAddressesFeature>()?.Addresses ?? [])
            {
                BindingAddress bound = BindingAddress.Parse(text);
                if (bound.Scheme == Uri.UriSchemeHttps)
                    return $"https://{(IsEverywhere(bound.Host) ? OwnHost() : bound.Host)}:{bound.Port}{Ending(certificate.IsOwn)}";
            }

            // Use the address without TLS if the server has no other. If a command asks while no server runs, use the port from the settings.
            return server.Features.Get<IServerAddressesFeature>()?.Addresses.FirstOrDefault() is { } plain
                ? plain + Ending(isOwn: false)
                : $"https://{OwnHost()}:{settings.Value.Port}{Ending(isOwn: true)}";
        }
    }

    /// <summary>
    /// Other addresses of this machine in its networks. Empty if <see cref="ForFriends"/> has another host.
    /// </summary>
    public IReadOnlyList<string> OtherHosts => ForFriends.Contains($"//{OwnHost()}:", StringComparison.Ordinal) ? [.. OwnHosts().Skip(1)] : [];

    /// <summary>The server's address for the sender of this request, without a slash at the end. Games fetch nothing from unknown hosts.</summary>
    public string For(HttpContext context) =>
        settings.Value.Address is { Length: > 0 } address && !context.Request.IsHttps ? address.TrimEnd('/') : $"{context.Request.Scheme}://{context.Request.Host}";

    /// <summary>The server's address for other devices, such as a phone or a friend's computer.</summary>
    public string ForOthers(HttpContext context)
    {
        if (settings.Value.Address is { Length: > 0 } address)
            return address.TrimEnd('/');
        string host = context.Request.Host.Host;
        return host == "localhost" || IPAddress.TryParse(host, out IPAddress? number) && IPAddress.IsLoopback(number) ? ForFriends.Split('#')[0] : For(context);
    }

    private string Ending(bool isOwn)
    {
        var parts = new List<string>();
        if (isOwn)
            parts.Add($"sha256={certificate.Fingerprint}");
        AddPort("lobby", lobby.Value.Port, DefaultPorts.Lobby);
        AddPort("workshop", workshop.Value.Port, DefaultPorts.Workshop);
        return parts.Count > 0 ? $"#{string.Join(',', parts)}" : "";   // not joined by '&', at which a shell would end the command

        void AddPort(string link, int port, int usual)
        {
            if (port > 0 && port != usual)
                parts.Add($"{link}={port}");
        }
    }

    private static bool IsEverywhere(string host) => host is "*" or "+" or "[::]" or "0.0.0.0";

    // The address of this machine for others in the same network.
    private static string OwnHost() => OwnHosts().FirstOrDefault(IPAddress.Loopback.ToString());

    private static IEnumerable<string> OwnHosts() =>
        NetworkInterface.GetAllNetworkInterfaces()
            .Where(static net => net.OperationalStatus == OperationalStatus.Up && net.NetworkInterfaceType != NetworkInterfaceType.Loopback)
            .OrderByDescending(static net => net.GetIPProperties().GatewayAddresses.Count)
            .SelectMany(static net => net.GetIPProperties().UnicastAddresses)
            .Where(static address => address.Address.AddressFamily == AddressFamily.InterNetwork)
            .Select(static address => address.Address.ToString());
}

/// <summary>The self-signed certificate that the server makes if the operator has no other.</summary>
public sealed class ServerCertificate(string path, TimeProvider time)
{
    private readonly Lazy<X509Certificate2> _certificate = new(() => Load(path, time));

    /// <summary>Whether the server uses this certificate.</summary>
    public bool IsOwn => _certificate.IsValueCreated;
    public X509Certificate2 Value => _certificate.Value;
    public string Fingerprint => Convert.ToHexStringLower(SHA256.HashData(Value.RawData));

    private static X509Certificate2 Load(string path, TimeProvider time)
    {
        if (!File.Exists(path))
        {
            using var key = ECDsa.Create(ECCurve.NamedCurves.nistP256);
            var request = new CertificateRequest("CN=Tarnhold server", key, HashAlgorithmName.SHA256);
            var names = new SubjectAlternativeNameBuilder();
            names.AddDnsName("localhost");
            request.CertificateExtensions.Add(names.Build());
            request.CertificateExtensions.Add(new X509EnhancedKeyUsageExtension([new Oid("1.3.6.1.5.5.7.3.1")], critical: false));
            DateTimeOffset now = time.GetUtcNow();
            using X509Certificate2 made = request.CreateSelfSigned(now.AddDays(-1), now.AddYears(20));
            PrivateFile.Write(path, made.Export(X509ContentType.Pkcs12));
        }

        try
        {
            return X509CertificateLoader.LoadPkcs12FromFile(path, null);
        }
        catch (CryptographicException e)
        {
            throw new BadDataException($"{path} is damaged. Put back your copy of it; without one, delete it, and give friends the new address.", e);
        }
    }
}
