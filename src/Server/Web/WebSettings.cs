namespace Vantrel.Server;

/// <summary>The section <c>Web</c> of the settings.</summary>
public sealed class WebSettings
{
    /// <summary>For everybody, with TLS.</summary>
    public ushort Port { get; set; } = DefaultPorts.Web;

    /// <summary>For this machine alone, without.</summary>
    public ushort LocalPort { get; set; } = 10912;

    /// <summary>What friends type, as <c>https://example.org</c>, if it is not this machine's own address: behind a router or a proxy, or with a name.</summary>
    public string Address { get; set; } = "";

    /// <summary>Of reverse proxies on other machines, as in <c>10.0.0.7, 172.18.0.0/16</c>. Only they and this machine may say for whom they ask.</summary>
    public string Proxies { get; set; } = "";

    /// <summary>Of the envelope around requests: 32 and 16 letters, which games then need too.</summary>
    public string EnvelopeKey { get; set; } = WebEnvelope.DefaultKey;
    public string EnvelopeIv { get; set; } = WebEnvelope.DefaultIv;

    /// <summary>Of one address, over some time; ten times as many at once.</summary>
    public int RequestsPerSecond { get; set; } = 50;

    /// <summary>Of one address, until their answers have been read. More wait, and downloads have a number of their own.</summary>
    public int RequestsAtOnce { get; set; } = 64;

    /// <summary>Of one address: pieces of packages, designs and pictures. Ten times as many at once, and more wait.</summary>
    public int DownloadsPerSecond { get; set; } = 500;

    /// <summary>
    /// New ones of one address, forty times as many at once; more wait for some seconds. A game opens up to twenty for the pictures of a page,
    /// and a school may do so at the same moment.
    /// </summary>
    public int ConnectionsPerSecond { get; set; } = 100;

    /// <summary>That are open at the same time. Each takes about 50 KB, and a home may have two addresses.</summary>
    public int ConnectionsPerAddress { get; set; } = (int)Math.Min(8000, GC.GetGCMemoryInfo().TotalAvailableMemoryBytes / 8 / 50_000);
    public int LoginsPerMinute { get; set; } = 60;
    public int UploadsPerMinute { get; set; } = 60;
    public int AccountsPerDay { get; set; } = 100;

    /// <summary>For forgotten passwords. Nobody gets more than a few, whoever asks.</summary>
    public int LettersPerDay { get; set; } = 40;

    /// <summary>Megabytes of posts, descriptions and whatever else stays in the database.</summary>
    public int TextPerDay { get; set; } = 64;

    /// <summary>Posts, packages, designs and skins: all see them in lists that show only so many. New versions of packages
    /// are free, but a design counts each time it is shared: thirty friends who build for an evening share some ten each.</summary>
    public int EntriesPerDay { get; set; } = 300;

    /// <summary>Under posts.</summary>
    public int CommentsPerDay { get; set; } = 500;

    /// <summary>Reactions, likes and reviews; five times as many at once.</summary>
    public int VotesPerMinute { get; set; } = 60;

    /// <summary>That games report, one for each life. Thirty friends have some 2,000 in an evening.</summary>
    public int BattlesPerDay { get; set; } = 20_000;

    /// <summary>Collect what games report about their use, without account or device.</summary>
    public bool Analytics { get; set; }
}
