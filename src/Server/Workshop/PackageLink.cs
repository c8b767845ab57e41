/*
 * Answers package requests that arrive as UDP messages. Tick fetches the list from Catalogue in
 * the background, and Receive answers from the last one fetched, without waiting. Answers with
 * package records are kept below the size of a message by AsFit, and Paginate plans pages for
 * browsing by the same limit. PackageLinkHost opens the link when the server starts, passes
 * PackageLink as its handler and closes it at the end. The handler's fields have no lock, so its
 * calls must not overlap.
 */
using Frontend.Runtime.Impl.WorkshopImpl.Extension;
using GServerSharedLibs.Message;
using Microsoft.Extensions.Options;
using WorkshopNetwork.Common;
using WorkshopNetwork.Lobby;

namespace Vantrel.Server;

/// <summary>
/// The workshop over UDP, for games that cannot reach the web side: six kinds of requests, each with one answer, in the order in which they came.
/// The list is in memory, so an answer is sent before the next request is read.
/// </summary>
public sealed class PackageLink(Catalogue catalogue, ServerAddress address) : ILinkHandler
{
    /// <summary>
    /// PerPage limits a page and a keyword search, MaxAnswers the packages looked up by file or
    /// content, and MaxTextLength the link of a picture.
    /// </summary>
    private const int PerPage = 20, MaxAnswers = 50, MaxTextLength = 1000;

    // A message holds about 145 KB. A longer answer would not be sent, and the client would wait in vain.
    private const int MaxBlocked = 2000, MaxBytes = 130_000, BytesAroundOne = 4;

    /// <summary>
    /// Empty until the first list has been taken over. Requests before that are answered as if
    /// there were no packages.
    /// </summary>
    private CatalogueList _list = new(0, [], []);
    /// <summary>
    /// Set from the start of a fetch until a later tick has taken its result, so no two fetches run
    /// at once.
    /// </summary>
    private Task<CatalogueList>? _next;
    private string? _here;

    public void Connect(IPeer link)
    {
    }

    public void Disconnect(IPeer link)
    {
    }

    public void Tick()
    {
        // One tick starts the fetch and a later one takes the result, so no tick waits for the
        // database. AsTask is needed because a ValueTask may not be looked at again and again. If
        // the fetch failed, the old list stays and the next tick tries again.
        if (_next is null)
            _next = catalogue.GetAsync().AsTask();
        else if (_next.IsCompleted)
            (_list, _next) = (_next.IsCompletedSuccessfully ? Taken(_next) : _list, null);
    }

    public void Receive(IPeer link, WireRecord message, int length)
    {
        // Cleared for each request, so a changed address shows in the next answer.
        _here = null;
        if (Answer(message) is { } answer)
            link.Send(answer);
    }

    /// <summary>
    /// Called only after the task has succeeded, so GetResult neither blocks nor throws.
    /// </summary>
    private static CatalogueList Taken(Task<CatalogueList> done) => done.GetAwaiter().GetResult();

    /// <summary>
    /// Builds the answer from the list in memory. Null means that nothing is sent: for unknown
    /// messages, and for those without the client or file data that their pattern demands.
    /// </summary>
    private WireRecord? Answer(WireRecord message)
    {
        switch (message)
        {
            case CmdQueryModPackage { ClientMeta: { } client } query:
                // Evaluated lazily, by whichever branch below goes through it.
                IEnumerable<CatalogueEntry> suiting = _list.Entries.Where(entry => entry.Suits(client));
                var page = new RspQueryModPackage { ErrorCode = ErrorCode.ErrorCodeSuccess };
                if (query.Keyword.Length > 0)
                {
                    // A search gives only the first hits in list order. It ignores the page number
                    // and leaves MaxPage unset.
                    page.ModPackageInfos.AddRange(AsFit(suiting.Select(entry => Describe(entry, client.ClientLang)).Where(info => Has(info, query.Keyword)).Take(PerPage)));
                }
                else
                {
                    // Pages are planned anew for each request. Their borders depend on the
                    // language and the list, so they can shift while a player turns pages.
                    List<List<CatalogueEntry>> pages = Paginate(suiting, client.ClientLang);
                    // The index of the last page, not their number: 45 small entries make three
                    // pages and give 2, and no entries give 0.
                    page.MaxPage = pages.Count - 1;
                    // A page number below zero or past the end gives an empty page instead of an
                    // exception.
                    page.ModPackageInfos.AddRange(AsFit((pages.ElementAtOrDefault(query.Page) ?? []).Select(entry => Describe(entry, client.ClientLang))));
                }

                return page;

            case CmdQueryUpgrade query:
                var upgrades = new RspQueryUpgrade { ErrorCode = ErrorCode.ErrorCodeSuccess };
                // Only a strictly higher version counts as an upgrade. Packages that are unlisted
                // or up to date become null, and OfType drops them.
                upgrades.FileMetas.AddRange(AsFit(query.FileMetas.Take(1000)
                    .Select(meta => _list.Find(meta.Guid, meta.Platform) is { } entry && entry.Build.Version > meta.Version ? entry.Config.FileMeta : null)
                    .OfType<ModPackageFileMeta>()));
                return upgrades;

            case CmdQueryBlockModPackage:
                var blocked = new RspQueryBlockModPackage { ErrorCode = ErrorCode.ErrorCodeSuccess };
                blocked.Guids.AddRange(_list.Blocked.Take(MaxBlocked));
                return blocked;

            case CmdQueryModPackageFromMetas query:
                var known = new RspQueryModPackageFromMetas { ErrorCode = ErrorCode.ErrorCodeSuccess };
                // Unlisted packages are dropped before Take, so they use up no places. Client data
                // is optional here; without it, texts come in their default language.
                known.ModPackageInfos.AddRange(AsFit(query.FileMetas.Select(meta => _list.Find(meta.Guid, meta.Platform))
                    .OfType<CatalogueEntry>().Take(MaxAnswers).Select(entry => Describe(entry, query.ClientMeta?.ClientLang))));
                return known;

            case CmdQuerySharedContent { ClientMeta: { } client } query:
                var bringing = new RspQuerySharedContent { ErrorCode = ErrorCode.ErrorCodeSuccess };
                // GUID and version must both match. Below, only the platform is compared, not the
                // client version or render pipeline as in Suits.
                HashSet<(string, int)> wanted = [.. query.SharedContents.Select(static content => (content.Guid, content.Version))];
                bringing.ModPackageInfos.AddRange(AsFit(_list.Entries.Where(entry =>
                    entry.Build.Platform == client.Platform && entry.Config.Contents.Exists(content => wanted.Contains((content.Guid, content.Version))))
                    .Take(MaxAnswers).Select(entry => Describe(entry, client.ClientLang))));
                return bringing;

            // Games match this answer to their request by the package that it names, so an error names it, too.
            case CmdQueryModPackageUrl { FileMeta: { } meta }:
                // Whatever version the request names, the answer describes the newest build. The
                // file name is escaped for the query: "a b#1.zip" becomes "a%20b%231.zip".
                return _list.Find(meta.Guid, meta.Platform) is not { } found
                    ? new RspQueryModPackageUrl { ErrorCode = ErrorCode.ErrorCodeFileNotFound, FileMeta = meta }
                    : new RspQueryModPackageUrl
                    {
                        ErrorCode = ErrorCode.ErrorCodeSuccess,
                        FileMeta = found.Config.FileMeta,
                        Url = $"{Here}/{WebPaths.At(WebPaths.Files, found.Build.FileId)}?filename={Uri.EscapeDataString(found.Config.ModPackageFileName)}",
                        Hash = found.Build.XxHash32
                    };

            default:
                return null;
        }
    }

    // The address is cached for each request: finding it takes a while, and each package of an answer has it.
    private string Here => _here ??= address.ForFriends.Split('#')[0];

    /// <summary>Splits a list into pages that each fit into one message.</summary>
    private static List<List<CatalogueEntry>> Paginate(IEnumerable<CatalogueEntry> entries, string? lang)
    {
        // Starts with one empty page, so there is always a last page to add to.
        List<List<CatalogueEntry>> pages = [[]];
        int bytes = 0;
        foreach (CatalogueEntry entry in entries)
        {
            int most = MostBytesOf(entry, lang);
            // An empty page takes its entry whatever the size, or a huge entry would open pages
            // forever. With estimates of 60,000 bytes, two entries share a page and the third
            // opens a new one.
            if (pages[^1].Count == PerPage || pages[^1].Count > 0 && bytes + most > MaxBytes)
            {
                pages.Add([]);
                bytes = 0;
            }

            pages[^1].Add(entry);
            bytes += most;
        }

        return pages;
    }

    /// <summary>Upper bound for the size of an entry, without serializing it: there may be thousands.</summary>
    private static int MostBytesOf(CatalogueEntry entry, string? lang)
    {
        // In UTF-8, a char takes three bytes at most, as the four-byte characters consist of two
        // chars. The picture's share holds because Describe drops longer links. For example, 400
        // letters and two dependencies with GUIDs of 36 letters give 1200 + 1200 + 112 = 2512.
        const int numbersAndPicture = 200 + MaxTextLength, bytesPerLetter = 3, aroundDependency = 20;
        int letters = PackageEndpoints.NameOf(entry.Config.DisplayName, lang).Length + PackageEndpoints.NameOf(entry.Config.Description, lang).Length + entry.Config.Author.Length;
        return numbersAndPicture + bytesPerLetter * letters + entry.Config.Dependencies.Sum(static needed => needed.Guid.Length + aroundDependency);
    }

    /// <summary>Takes as many records as fit into one message.</summary>
    private static IEnumerable<T> AsFit<T>(IEnumerable<T> records) where T : WireRecord
    {
        int bytes = 0;
        // Stops at the first record that does not fit, even if a later one would: of three records
        // with 50,000 bytes each, two are sent. The sum lives outside the lazy sequence, so the
        // result must be enumerated only once.
        return records.TakeWhile(record => (bytes += Wire.Write(record).Length + BytesAroundOne) <= MaxBytes);
    }

    /// <summary>
    /// Searches the texts in the client's language, as Describe has chosen them, and ignores case.
    /// </summary>
    private static bool Has(ModPackageQueryInfo info, string keyword) =>
        info.DisplayName.Contains(keyword, StringComparison.OrdinalIgnoreCase) || info.Description.Contains(keyword, StringComparison.OrdinalIgnoreCase)
            || info.Author.Contains(keyword, StringComparison.OrdinalIgnoreCase);

    private ModPackageQueryInfo Describe(CatalogueEntry entry, string? lang)
    {
        // The message has an int for the size. Larger files show the highest int, as a plain cast
        // could turn negative.
        var info = new ModPackageQueryInfo
        {
            DisplayName = PackageEndpoints.NameOf(entry.Config.DisplayName, lang),
            Description = PackageEndpoints.NameOf(entry.Config.Description, lang),
            Author = entry.Config.Author,
            FileMeta = entry.Config.FileMeta,
            FileSize = (int)Math.Min(entry.Build.Size, int.MaxValue)
        };
        // Only the first picture is considered. If its link is too long, it is left out rather
        // than cut, and no other takes its place.
        info.ImgUrls.AddRange(PackageEndpoints.PicturesOf(entry.Package, entry.Config, Here).Take(1).Where(static address => address.Length <= MaxTextLength));
        info.Dependencies.AddRange(entry.Config.Dependencies);
        return info;
    }
}

/// <summary>The section <c>Workshop</c> of the settings.</summary>
public sealed class WorkshopSettings
{
    /// <summary>UDP port.</summary>
    public ushort Port { get; set; } = DefaultPorts.Workshop;

    /// <summary>Connections from one address, which all players behind a router share. 0 for any number.</summary>
    public int ConnectionsPerAddress { get; set; } = 64;

    /// <summary>Folder of samples that a new server publishes, listed in its <c>samples.json</c>.</summary>
    public string Samples { get; set; } = "";
}

/// <summary>
/// Ties the link to the lifetime of the server. Settings are read once at the start, so changes
/// need a restart.
/// </summary>
public sealed class PackageLinkHost(PackageLink rules, IOptions<WorkshopSettings> settings, LimitLog limits, ILogger<PackageLinkHost> log) : IHostedService, IDisposable
{
    private ServerLink? _link;

    /// <summary>
    /// Valid only between start and stop; at other times there is no link, and this throws.
    /// </summary>
    public int Port => _link!.Port;

    public Task StartAsync(CancellationToken cancellation)
    {
        // Hands the link its handler and the decoder for workshop messages. Reached connection
        // limits are logged under the name of the setting to change.
        _link = new ServerLink("workshop", settings.Value.Port, rules, new ConnectionRateLimiter(50, 200_000, 4, 200), log, MessageCodec.UnpackWorkshop)
        {
            ConnectionsPerAddress = settings.Value.ConnectionsPerAddress,
            LimitReached = subnet => limits.Warn(subnet, "Workshop:ConnectionsPerAddress")
        };
        log.LogInformation("The workshop's link listens on UDP port {Port}.", Port);
        return Task.CompletedTask;
    }

    public Task StopAsync(CancellationToken cancellation)
    {
        Dispose();
        return Task.CompletedTask;
    }

    /// <summary>
    /// Runs on stopping and may run again when the host is disposed. The second call finds null and
    /// does nothing.
    /// </summary>
    public void Dispose()
    {
        _link?.Dispose();
        _link = null;
    }
}
