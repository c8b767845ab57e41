namespace Vantrel.Server;

/// <summary>The section <c>Web</c> of the settings.</summary>
public sealed class WebSettings
{
    /// <summary>HTTPS port for everybody.</summary>
    public ushort Port { get; set; } = DefaultPorts.Web;

    /// <summary>HTTP port for this machine only.</summary>
    public ushort LocalPort { get; set; } = 10912;

    /// <summary>
    /// Address that friends enter, such as <c>https://example.org</c>. Needed behind a router or a proxy, or for a domain name; otherwise the
    /// machine's own address is used. Games accept HTTPS only, except from this machine, so the setter completes the address.
    /// </summary>
    public string Address { get; set => field = Complete(value); } = "";

    /// <summary>
    /// Addresses of reverse proxies on other machines, such as <c>10.0.0.7, 172.18.0.0/16</c>. Only they and this machine may forward the
    /// client's address.
    /// </summary>
    public string Proxies { get; set; } = "";

    /// <summary>Key and initialization vector of the envelope around requests: 32 and 16 letters, which games then need too.</summary>
    public string EnvelopeKey { get; set; } = WebEnvelope.DefaultKey;
    public string EnvelopeIv { get; set; } = WebEnvelope.DefaultIv;

    /// <summary>Rate limit of one address. Ten times as many may come at once.</summary>
    public int RequestsPerSecond { get; set; } = 50;

    /// <summary>
    /// Maximum number of parallel requests of one address. A request counts until its answer has been read. Up to a thousand more wait, and
    /// downloads have a limit of their own.
    /// </summary>
    public int RequestsAtOnce { get; set; } = 64;

    /// <summary>Rate limit of one address for pieces of files. Ten times as many may come at once; further ones wait.</summary>
    public int DownloadsPerSecond { get; set; } = 500;

    /// <summary>
    /// New connections a second from one address. A burst of forty times as many is let in within some seconds; a few more wait, and the rest is
    /// refused. A game opens up to twenty for the pictures of a page, and a school may do so at the same moment.
    /// </summary>
    public int ConnectionsPerSecond { get; set; } = 100;

    /// <summary>Open connections of one address. Each takes about 50 KB, and a household may have two addresses.</summary>
    public int ConnectionsPerAddress { get; set; } = (int)Math.Min(8000, GC.GetGCMemoryInfo().TotalAvailableMemoryBytes / 8 / 50_000);
    public int LoginsPerMinute { get; set; } = 60;
    public int UploadsPerMinute { get; set; } = 60;
    public int AccountsPerDay { get; set; } = 100;

    /// <summary>E-mails for forgotten passwords. No recipient gets more than a few, whoever asks.</summary>
    public int LettersPerDay { get; set; } = 40;

    /// <summary>Megabytes of posts, descriptions and other content of the database that one address may add.</summary>
    public int TextPerDay { get; set; } = 64;

    /// <summary>New posts, packages, designs and skins, since lists show only a limited number. New versions of packages
    /// are free, but a design counts each time it is shared: thirty friends who build for an evening share some ten each.</summary>
    public int EntriesPerDay { get; set; } = 300;

    /// <summary>Comments under posts from one address.</summary>
    public int CommentsPerDay { get; set; } = 500;

    /// <summary>Reactions, likes and reviews from one address. Five times as many may come at once.</summary>
    public int VotesPerMinute { get; set; } = 60;

    /// <summary>Battle reports from the games at one address, one for each life. Thirty friends have some 2,000 in an evening.</summary>
    public int BattlesPerDay { get; set; } = 20_000;

    /// <summary>Whether to collect usage reports of games, without account or device.</summary>
    public bool Analytics { get; set; }

    /// <param name="address">Null if the settings file says so.</param>
    private static string Complete(string? address)
    {
        address = address?.Trim() ?? "";
        return address.Length == 0 || Uri.TryCreate(address, UriKind.Absolute, out Uri? uri) && (uri.Scheme == Uri.UriSchemeHttps || uri.Scheme == Uri.UriSchemeHttp && uri.IsLoopback)
            ? address
            : $"https://{address.Split("://")[^1]}";
    }
}
