using System.Diagnostics.CodeAnalysis;

namespace Vantrel.Core;

/// <summary>One server, in the format of <c>servers.json</c>. A missing name or host is derived from the address of its pages.</summary>
public sealed class ServerEntry
{
    /// <summary>The server's name for the player.</summary>
    public string name = "";

    /// <summary>
    /// Base address of pages and requests, without a slash at the end. Empty if only the host is known: then nobody can sign in.
    /// </summary>
    public string web = "";

    /// <summary>SHA-256 of the server's own certificate, which is trusted besides generally valid ones. Empty for none.</summary>
    public string fingerprint = "";

    /// <summary>Hosts of the connections for rooms and battles, and for lists of packages.</summary>
    public string lobbyHost = "", workshopHost = "";
    public int lobbyPort = DefaultPorts.Lobby, workshopPort = DefaultPorts.Workshop;

    /// <summary>Further addresses with the files below <c>/gcs/</c>.</summary>
    public List<string> mirrors = [];

    /// <summary>Keys of the envelope around requests, if the server's operator has chosen others.</summary>
    public string envelopeKey = "", envelopeIv = "";

    private const string FingerprintSeparator = "#sha256=";

    /// <summary>
    /// Key under which the game stores data of this server: its address, as friends enter it, with the fingerprint. Neither half is enough:
    /// two laptops have the same address at their hotspots, and anybody can combine a friend's fingerprint with an address of his own.
    /// </summary>
    public string Id => fingerprint.Length > 0 ? $"{Address}{FingerprintSeparator}{fingerprint}" : Address;

    /// <summary>Whether the server at the address of its pages has proved that it owns the certificate with this fingerprint.</summary>
    [field: NotStored] public bool IsVerified { get; private set; }

    private string Address => web.Length > 0 ? web : lobbyHost;

    private IEnumerable<Uri> Urls
    {
        get
        {
            foreach (string url in mirrors.Prepend(web))
            {
                if (Uri.TryCreate(url, UriKind.Absolute, out Uri? address))
                    yield return address;
            }
        }
    }

    /// <summary>Whether the address belongs to this server's pages or files. Everything that leaves this machine must be encrypted.</summary>
    public bool Reaches(Uri address) => (address.Scheme is "https" or "wss" || address.IsLoopback) && Urls.Any(place => place.Authority == address.Authority);

    public bool IsOn(string host) => Urls.Any(place => place.IdnHost.Equals(host, StringComparison.OrdinalIgnoreCase));

    /// <summary>
    /// Whether data stored under this id belongs to the server: the address is the same, and so is the fingerprint if both have one.
    /// </summary>
    public bool MatchesId(string mark) => mark.Split(FingerprintSeparator) is [var address, .. var digest] && address == Address
        && (digest.Length == 0 || fingerprint.Length == 0 || HasCertificateOf(mark));

    /// <summary>
    /// Whether the server of the given id had the same certificate as this one, at any address. Proves nothing until this server
    /// <see cref="IsVerified"/>.
    /// </summary>
    public bool HasCertificateOf(string mark) =>
        fingerprint.Length > 0 && mark.EndsWith(FingerprintSeparator + fingerprint, StringComparison.OrdinalIgnoreCase);

    /// <summary>
    /// Sets <see cref="IsVerified"/> if address and fingerprint are those of this entry. Called after a handshake in which the server at
    /// that address has proved that it owns the certificate.
    /// </summary>
    internal void VerifyFingerprint(Uri address, string presentedFingerprint) => IsVerified |=
        fingerprint.Equals(presentedFingerprint, StringComparison.OrdinalIgnoreCase) && Uri.TryCreate(web, UriKind.Absolute, out Uri? pages) && pages.Authority == address.Authority;

    /// <summary>
    /// The id under which to store data of this server from now on. Keeps <paramref name="mark"/> if it belongs to this server and only it
    /// has a fingerprint.
    /// </summary>
    public string ResolveId(string? mark) => mark is not null && fingerprint.Length == 0 && MatchesId(mark) ? mark : Id;

    /// <summary>Derives a missing name or host from the address of the pages.</summary>
    public void Complete()
    {
        web = web.TrimEnd('/');
        if (!Uri.TryCreate(web, UriKind.Absolute, out Uri? address))
            return;

        if (lobbyHost.Length == 0)
            lobbyHost = address.IdnHost;
        if (workshopHost.Length == 0)
            workshopHost = address.IdnHost;
        if (name.Length == 0)
            name = address.Host;
    }

    /// <summary>
    /// Parses the address that a server prints for its friends, <c>https://HOST:PORT#sha256=…,lobby=PORT,workshop=PORT</c>, or just its
    /// host. Plain HTTP is allowed for this machine only.
    /// </summary>
    public static bool TryParse(string address, [NotNullWhen(true)] out ServerEntry? entry)
    {
        entry = null;
        address = address.Trim();
        if (!address.Contains("://"))
        {
            if (Uri.CheckHostName(address.Trim('[', ']')) == UriHostNameType.Unknown)
                return false;

            entry = new ServerEntry { name = address, lobbyHost = address, workshopHost = address };
            return true;
        }

        if (!Uri.TryCreate(address, UriKind.Absolute, out Uri? uri) || uri.Scheme != Uri.UriSchemeHttps && !(uri.Scheme == Uri.UriSchemeHttp && uri.IsLoopback))
            return false;

        entry = new ServerEntry { web = uri.GetLeftPart(UriPartial.Path) };
        foreach (string part in uri.Fragment.TrimStart('#').Split(','))
        {
            string[] pair = part.Split('=', 2);
            string value = pair[^1];
            switch (pair[0].ToLowerInvariant())
            {
                case "sha256": entry.fingerprint = value; break;
                case "lobby" when ushort.TryParse(value, out ushort port): entry.lobbyPort = port; break;
                case "workshop" when ushort.TryParse(value, out ushort port): entry.workshopPort = port; break;
            }
        }

        entry.Complete();
        return true;
    }
}
