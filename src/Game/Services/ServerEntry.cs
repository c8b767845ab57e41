using System.Diagnostics.CodeAnalysis;

namespace Vantrel.Core;

/// <summary>One server, as <c>servers.json</c> lists it. What is left out follows from the address of its pages.</summary>
public sealed class ServerEntry
{
    /// <summary>For the player, where there is a choice.</summary>
    public string name = "";

    /// <summary>Its pages and requests, without a slash at the end. Empty if only the host is known: then there is just the lobby, for guests.</summary>
    public string web = "";

    /// <summary>SHA-256 of the one certificate that counts besides generally valid ones. Empty for none.</summary>
    public string fingerprint = "";

    /// <summary>The links for rooms and battles, and for lists of packages.</summary>
    public string lobbyHost = "", workshopHost = "";
    public int lobbyPort = DefaultPorts.Lobby, workshopPort = DefaultPorts.Workshop;

    /// <summary>Further places with the files below <c>/gcs/</c>.</summary>
    public List<string> mirrors = [];

    /// <summary>Of the envelope around requests, if the server's operator has chosen others.</summary>
    public string envelopeKey = "", envelopeIv = "";

    private const string FingerprintSeparator = "#sha256=";

    /// <summary>
    /// What the game keeps for this server goes by its mark, the address as friends enter it. Neither half is enough: two laptops have the
    /// same address at their hotspots, and anybody can write a friend's digest behind an address of his own.
    /// </summary>
    public string Id => fingerprint.Length > 0 ? $"{Address}{FingerprintSeparator}{fingerprint}" : Address;

    /// <summary>Whoever is at the address of its pages has proved that the certificate with its fingerprint is theirs.</summary>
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

    /// <summary>Whether this is an address of its pages or files. Whatever leaves this machine is encrypted.</summary>
    public bool Reaches(Uri address) => (address.Scheme is "https" or "wss" || address.IsLoopback) && Urls.Any(place => place.Authority == address.Authority);

    public bool IsOn(string host) => Urls.Any(place => place.IdnHost.Equals(host, StringComparison.OrdinalIgnoreCase));

    /// <summary>Whether this server's things lie under the mark: the address is the same, and so is the digest where both have one.</summary>
    public bool MatchesId(string mark) => mark.Split(FingerprintSeparator) is [var address, .. var digest] && address == Address
        && (digest.Length == 0 || fingerprint.Length == 0 || HasCertificateOf(mark));

    /// <summary>Whether a server of that mark had this one's certificate, at whatever address. Worth nothing until it <see cref="IsVerified"/>.</summary>
    public bool HasCertificateOf(string mark) =>
        fingerprint.Length > 0 && mark.EndsWith(FingerprintSeparator + fingerprint, StringComparison.OrdinalIgnoreCase);

    /// <summary>Somebody has answered there, and the certificate with that fingerprint is theirs.</summary>
    internal void VerifyFingerprint(Uri address, string presentedFingerprint) => IsVerified |=
        fingerprint.Equals(presentedFingerprint, StringComparison.OrdinalIgnoreCase) && Uri.TryCreate(web, UriKind.Absolute, out Uri? pages) && pages.Authority == address.Authority;

    /// <summary>The mark for what has lain under another one so far. A digest that was known once stays.</summary>
    public string ResolveId(string? mark) => mark is not null && fingerprint.Length == 0 && MatchesId(mark) ? mark : Id;

    /// <summary>Fills in what follows from the address of the pages.</summary>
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
    /// Reads what a server prints for its friends, <c>https://HOST:PORT#sha256=…,lobby=PORT,workshop=PORT</c>, or just its host. Plain HTTP
    /// is good for this machine alone.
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
