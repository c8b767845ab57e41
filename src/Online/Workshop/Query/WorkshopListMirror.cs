using System.IO.Compression;
using System.Text;
using WorkshopNetwork.Common;

namespace Frontend.Runtime.Impl.WorkshopImpl.Query;

/// <summary>
/// Versioned cache of the workshop's whole list, so that pages and searches need no request. Once loaded, it checks for a newer version every
/// half minute at most; concurrent callers share one request. The list can have many MB, so it is also stored on the disk for the next start.
/// </summary>
public sealed class WorkshopListMirror
{
    private const double PROBE_INTERVAL_SEC = 30;
    private const int MaxCacheBytes = 128 << 20;

    private static string CacheFile => Path.Combine(GamePaths.User, "cache", "workshop-list");

    /// <summary>Null until the first list is loaded. The list is replaced, never modified.</summary>
    private List<WorkshopMirrorEntry>? _entries;
    private long _lastSeenVersion = -1;
    private double _lastProbeAt = double.NegativeInfinity;
    private Task<WorkshopQueryResult<List<WorkshopMirrorEntry>>>? _refreshInFlight;

    /// <summary>The newest build of each package for each system, sorted by rank with the best first. Callers must not change the list.</summary>
    public Task<WorkshopQueryResult<List<WorkshopMirrorEntry>>> GetEntriesAsync()
    {
        if (_entries is not null && GameTime.RealNow - _lastProbeAt < PROBE_INTERVAL_SEC)
            return Task.FromResult(WorkshopQueryResult<List<WorkshopMirrorEntry>>.Success(_entries));

        return _refreshInFlight is { IsCompleted: false } running ? running : _refreshInFlight = RefreshAsync();
    }

    /// <summary>The newest build for each package and system.</summary>
    internal static List<WorkshopMirrorEntry> BuildEntries(List<JsonListFullRow> rows)
    {
        var newest = new Dictionary<(string, Platform), WorkshopMirrorEntry>();
        foreach (JsonListFullRow row in rows)
        {
            if (WorkshopMirrorEntry.From(row) is not { Config.FileMeta: { } meta } entry)
                continue;
            if (!newest.TryGetValue((meta.Guid, meta.Platform), out WorkshopMirrorEntry? other) || other.Config.FileMeta!.Version < meta.Version)
                newest[(meta.Guid, meta.Platform)] = entry;
        }

        return [.. newest.Values.OrderByDescending(static entry => entry.RankScore)];
    }

    private async Task<WorkshopQueryResult<List<WorkshopMirrorEntry>>> RefreshAsync()
    {
        WorkshopQueryResult<JsonListVersionContent> probe = await WorkshopBackendApi.GetJsonAsync<JsonListVersionContent>(WebPaths.PackageListVersion);
        _lastProbeAt = GameTime.RealNow;
        if (!probe.Ok)
            return ServeStaleOr(probe.As<List<WorkshopMirrorEntry>>(), $"list-version probe failed: {probe.Error}");
        if (_entries is not null && probe.Value.version == _lastSeenVersion)
            return WorkshopQueryResult<List<WorkshopMirrorEntry>>.Success(_entries);

        long version = probe.Value.version;
        string server = Servers.Current?.Id ?? "";
        List<WorkshopMirrorEntry>? entries = _entries is null ? await Work.Run(() => ReadCache(server, version)) : null;
        if (entries is null)
        {
            WorkshopQueryResult<JsonListFullContent> full = await WorkshopBackendApi.GetJsonAsync<JsonListFullContent>(WebPaths.PackageListFull, isWholeList: true);
            if (!full.Ok)
                return ServeStaleOr(full.As<List<WorkshopMirrorEntry>>(), $"list-full fetch failed: {full.Error}");

            entries = await Work.Run(() =>
            {
                WriteCache(new CachedList(server, version, full.Value.rows));
                return BuildEntries(full.Value.rows);
            });
        }

        (_entries, _lastSeenVersion) = (entries, version);
        GameLog.Info(LogModule.Network, $"[WorkshopListMirror] refreshed: packages={_entries.Count} version={_lastSeenVersion}");
        return WorkshopQueryResult<List<WorkshopMirrorEntry>>.Success(_entries);
    }

    /// <summary>
    /// Reads the cached list. Null if none of this version can be read. The server must match, too, since the pictures' addresses contain it.
    /// </summary>
    private static List<WorkshopMirrorEntry>? ReadCache(string server, long version)
    {
        try
        {
            return File.Exists(CacheFile) && WebJson.Read<CachedList>(GZipUtil.Decompress(RetryingFile.ReadAllBytes(CacheFile), MaxCacheBytes)) is { rows: not null } kept
                && kept.server == server && kept.version == version ? BuildEntries(kept.rows) : null;
        }
        catch (Exception e) when (e is BadDataException or IOException or UnauthorizedAccessException)
        {
            GameLog.Info(LogModule.Network, $"[WorkshopListMirror] the kept list cannot be read: {e.Message}");
            return null;
        }
    }

    private static void WriteCache(CachedList list)
    {
        try
        {
            Directory.CreateDirectory(Path.GetDirectoryName(CacheFile)!);
            using var file = new DeflateStream(File.Create(CacheFile), CompressionLevel.Fastest);
            file.Write(Encoding.UTF8.GetBytes(WebJson.Write(list)));
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            GameLog.Info(LogModule.Network, $"[WorkshopListMirror] the list cannot be kept: {e.Message}");
        }
    }

    private WorkshopQueryResult<List<WorkshopMirrorEntry>> ServeStaleOr(WorkshopQueryResult<List<WorkshopMirrorEntry>> failure, string reason)
    {
        if (_entries is null)
            return failure;

        GameLog.Error(LogModule.Network, $"[WorkshopListMirror] {reason} — serving stale mirror");
        return WorkshopQueryResult<List<WorkshopMirrorEntry>>.Success(_entries);
    }

    /// <param name="server">The server that the list comes from.</param>
    private sealed record CachedList(string server, long version, List<JsonListFullRow> rows);
}
