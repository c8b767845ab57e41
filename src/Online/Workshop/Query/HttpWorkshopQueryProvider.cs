/*
 * Answers most queries by filtering the list that WorkshopListMirror holds, and goes to the server
 * for download addresses, blocked packages and recommendations. FromMirrorAsync is the common
 * path: it gets the entries, applies a synchronous function to them, or passes on the mirror's
 * error. Download and featured queries combine both sources, since the server's reply is joined
 * with the entry that FindEntry returns. The entries are shared by all callers, so each answer
 * builds a new list.
 */
using GServerCrossPlatformGameImplSharedLibs.Message;
using Frontend.Runtime.Impl.WorkshopImpl.Extension;
using WorkshopNetwork.Common;

namespace Frontend.Runtime.Impl.WorkshopImpl.Query;

/// <summary>Answers queries from a local copy of the workshop's list, and asks the HTTP server for the rest.</summary>
public sealed class HttpWorkshopQueryProvider : WorkshopQueryProvider
{
    /// <summary>
    /// The first limit holds for pages and search results alike. The second is only what the server
    /// is asked for; fewer packs remain if some don't fit this client.
    /// </summary>
    private const int MAX_PER_PAGE = 20, FEATURED_LIMIT = 24;

    /// <summary>GUIDs of packages that are blocked in addition to those in the server's list.</summary>
    private static readonly string[] LegacyBlockedGuids = ["d82d386e-ac0e-4e93-81da-d711023c1e2d"];

    /// <summary>
    /// Belongs to this instance: a second provider would load and hold a list of its own.
    /// </summary>
    private readonly WorkshopListMirror _mirror = new();

    public override Task<WorkshopQueryResult<WorkshopModPackagePage>> QueryPackagesAsync(int page, string? keyword) => FromMirrorAsync(entries =>
    {
        ClientMeta meta = BuildClientMeta();
        // Filtered before paging, or pages would have gaps. The order by rank is kept, so the best
        // packages come first.
        List<WorkshopMirrorEntry> fitting = entries.FindAll(entry => entry.Matches(meta));
        // Pages count from 0, and MaxPage is the index of the last one: 41 packages give 40 / 20 =
        // 2, 40 give 39 / 20 = 1, and none give -1 / 20 = 0. A search ignores the page and returns
        // the first 20 hits. It converts entries before comparing, since the texts depend on the
        // language.
        return string.IsNullOrEmpty(keyword)
            ? new WorkshopModPackagePage
            {
                Items = [.. fitting.Skip(page * MAX_PER_PAGE).Take(MAX_PER_PAGE).Select(entry => entry.ToQueryInfo(meta.ClientLang))],
                MaxPage = (fitting.Count - 1) / MAX_PER_PAGE
            }
            : new WorkshopModPackagePage { Items = [.. fitting.Select(entry => entry.ToQueryInfo(meta.ClientLang)).Where(info => Mentions(info, keyword)).Take(MAX_PER_PAGE)] };
    });

    public override async Task<WorkshopQueryResult<WorkshopDownloadInfo>> QueryDownloadUrlAsync(ModPackageFileMeta fileMeta)
    {
        WorkshopQueryResult<WorkshopMirrorEntry?> found = await FromMirrorAsync(entries => FindEntry(entries, fileMeta.Guid, fileMeta.Platform));
        if (!found.Ok)
            return found.As<WorkshopDownloadInfo>();
        // The list was available, but has no such package for this platform. That is a logic
        // error, so the failover doesn't ask the other provider.
        if (found.Value?.Config.FileMeta is not { } newest)
            return WorkshopQueryResult<WorkshopDownloadInfo>.Logic(ErrorCode.ErrorCodeFileNotFound);

        // Asks for the newest version, not the one passed in: for version 3 with 5 in the list, 5
        // is requested, and the result carries the metadata of 5.
        WorkshopQueryResult<JsonDownloadUrlContent> reply =
            await WorkshopBackendApi.GetJsonAsync<JsonDownloadUrlContent>(WebPaths.At(WebPaths.PackageDownload, newest.Guid, $"{newest.Version}", $"{(int)newest.Platform}"));
        if (!reply.Ok)
            return reply.As<WorkshopDownloadInfo>();
        if (reply.Value.resourceId.Length == 0)
            return WorkshopQueryResult<WorkshopDownloadInfo>.Logic(ErrorCode.ErrorCodeInternalNetworkError);

        // The name is escaped, since a character such as & would end the parameter: "a b&c"
        // becomes "a%20b%26c".
        string url = $"{AccountManager.FileUrl(reply.Value.resourceId)}?filename={Uri.EscapeDataString(reply.Value.fileName)}";
        return WorkshopQueryResult<WorkshopDownloadInfo>.Success(new WorkshopDownloadInfo(newest, url, (uint)reply.Value.xxHash32));
    }

    /// <summary>
    /// Version 3 with 5 in the list gives an upgrade; 5 with 5 gives none. If the package isn't in
    /// the list, the comparison with null is false, so the pair is dropped and the later
    /// null-forgiving access holds.
    /// </summary>
    public override Task<WorkshopQueryResult<List<ModPackageFileMeta>>> QueryUpgradesAsync(IReadOnlyList<ModPackageFileMeta> installed) => FromMirrorAsync<List<ModPackageFileMeta>>(entries =>
    [
        .. installed.Select(own => (own, newest: FindEntry(entries, own.Guid, own.Platform)?.Config.FileMeta))
            .Where(static pair => pair.own.Version < pair.newest?.Version).Select(static pair => pair.newest!)
    ]);

    public override async Task<WorkshopQueryResult<List<string>>> QueryBlockedGuidsAsync()
    {
        WorkshopQueryResult<JsonBlockListContent> reply = await WorkshopBackendApi.GetJsonAsync<JsonBlockListContent>(WebPaths.PackagesBlocked);
        // The built-in GUIDs are added only to a successful reply; a failure is passed on, so that
        // callers can tell it from a short list.
        return reply.Ok
            ? WorkshopQueryResult<List<string>>.Success([.. LegacyBlockedGuids.Concat(reply.Value.guids).Where(static guid => !string.IsNullOrEmpty(guid)).Distinct()])
            : reply.As<List<string>>();
    }

    /// <summary>
    /// Packages that aren't in the list are left out, so the result can be shorter than the input:
    /// match by GUID, not by position.
    /// </summary>
    public override Task<WorkshopQueryResult<List<ModPackageQueryInfo>>> QueryFromMetasAsync(IReadOnlyList<ModPackageFileMeta> fileMetas) => FromMirrorAsync<List<ModPackageQueryInfo>>(entries =>
        [.. fileMetas.Select(meta => FindEntry(entries, meta.Guid, meta.Platform)).OfType<WorkshopMirrorEntry>().Select(static entry => entry.ToQueryInfo(LocalizationManager.lang))]);

    public override Task<WorkshopQueryResult<List<ModPackageQueryInfo>>> QuerySharedContentAsync(IReadOnlyList<SharedContent> sharedContents) => FromMirrorAsync<List<ModPackageQueryInfo>>(entries =>
    {
        ClientMeta meta = BuildClientMeta();
        return [.. entries.Where(entry => entry.Config.FileMeta!.Platform == meta.Platform && entry.HasAnyContent(sharedContents)).Select(entry => entry.ToQueryInfo(meta.ClientLang))];
    });

    /// <summary>
    /// The packages that contain the given content in another version, with their names for the player. Not available over the KCP connection.
    /// </summary>
    public Task<WorkshopQueryResult<List<(string Package, int Wanted, int Here)>>> QueryOtherVersionsAsync(IReadOnlyList<SharedContent> sharedContents) => FromMirrorAsync(entries =>
    {
        ClientMeta meta = BuildClientMeta();
        var others = new List<(string, int, int)>();
        foreach (WorkshopMirrorEntry entry in entries.Where(entry => entry.Matches(meta)))
        {
            // A var pattern with parentheses doesn't match null, so entries without another
            // version are skipped here.
            if (entry.FindOtherVersion(sharedContents) is var (wanted, here))
                others.Add((entry.ToQueryInfo(meta.ClientLang).DisplayName, wanted, here));
        }

        return others;
    });

    /// <summary>The packages that the server recommends. Not available over the KCP connection.</summary>
    public async Task<WorkshopQueryResult<List<WorkshopFeaturedPack>>> QueryFeaturedAsync()
    {
        ClientMeta meta = BuildClientMeta();
        WorkshopQueryResult<JsonFeaturedContent> reply = await WorkshopBackendApi.GetJsonAsync<JsonFeaturedContent>(
            $"{WebPaths.PackagesFeatured}?limit={FEATURED_LIMIT}&lang={Uri.EscapeDataString(LocalizationManager.GetBcp47())}{BuildCapabilityQuery(meta)}");
        if (!reply.Ok)
            return reply.As<List<WorkshopFeaturedPack>>();
        // Returns before the mirror is used, which may have to load the whole list.
        if (reply.Value.items.Count == 0)
            return WorkshopQueryResult<List<WorkshopFeaturedPack>>.Success([]);

        // Keeps the server's order. Cards without a GUID, and packages that are missing from the
        // list or don't fit this client, are dropped.
        return await FromMirrorAsync<List<WorkshopFeaturedPack>>(entries =>
        [
            .. reply.Value.items.Where(static card => card is { guid.Length: > 0 })
                .Select(card => (card, entry: FindEntry(entries, card.guid, meta.Platform)))
                .Where(pair => pair.entry?.Matches(meta) == true)
                .Select(pair => ToPack(pair.card, pair.entry!.ToQueryInfo(meta.ClientLang)))
        ]);
    }

    /// <summary>Query parameters that describe this client. Unknown values are left out.</summary>
    internal static string BuildCapabilityQuery(ClientMeta meta) =>
        Param("platform", LobbyExtension.ToWire(meta.Platform)) + Param("clientEngine", LobbyExtension.ToWire(meta.EngineVersion)) +
        Param("clientVersion", LobbyExtension.ToWire(meta.ClientVersion)) + Param("renderPipeline", LobbyExtension.ToWire(meta.RenderPipline));

    /// <summary>
    /// Starts with &amp;, so the result must follow another parameter. The value is inserted
    /// unescaped and must already suit a URL.
    /// </summary>
    private static string Param(string key, string? value) => value is null ? "" : $"&{key}={value}";

    /// <summary>
    /// The mirror keeps one entry per GUID and platform, so the first hit is the only one. It also
    /// skips rows without FileMeta, which the null-forgiving access relies on.
    /// </summary>
    private static WorkshopMirrorEntry? FindEntry(List<WorkshopMirrorEntry> entries, string guid, Platform platform) =>
        entries.Find(entry => entry.Config.FileMeta!.Guid == guid && entry.Config.FileMeta.Platform == platform);

    private static bool Mentions(ModPackageQueryInfo info, string keyword) =>
        TextSearch.Finds(keyword, info.DisplayName, info.Description, info.Author);

    /// <summary>
    /// The card's texts replace the package's own unless they are empty, and are cut to the limits
    /// here. This changes the info that is passed in.
    /// </summary>
    private static WorkshopFeaturedPack ToPack(JsonFeaturedCard card, ModPackageQueryInfo info)
    {
        if (card.displayName.Length > 0)
            info.DisplayName = WorkshopMirrorEntry.Cut(card.displayName, MessageBounds.DISPLAY_NAME);
        if (card.description.Length > 0)
            info.Description = WorkshopMirrorEntry.Cut(card.description, WorkshopMirrorEntry.MaxDescriptionLength);
        return new WorkshopFeaturedPack { Info = info, CoverImageId = card.coverImageId, RecommendationRate = card.recommendationRate, TotalReviews = card.totalReviews };
    }

    /// <summary>
    /// A mirror that can't refresh still returns its old list as a success, so an error gets here
    /// only if no list has been loaded yet.
    /// </summary>
    private async Task<WorkshopQueryResult<T>> FromMirrorAsync<T>(Func<List<WorkshopMirrorEntry>, T> answer)
    {
        WorkshopQueryResult<List<WorkshopMirrorEntry>> mirror = await _mirror.GetEntriesAsync();
        return mirror.Ok ? WorkshopQueryResult<T>.Success(answer(mirror.Value)) : mirror.As<T>();
    }
}
