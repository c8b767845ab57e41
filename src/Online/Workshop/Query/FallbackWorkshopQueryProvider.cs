/*
 * Runs each query on one of two providers and repeats it on the other if the first ends in a
 * transport error. The overrides wrap their call in a delegate, so that RunAsync can issue it
 * twice; StickTo then records which provider goes first. That choice is shared by all query types:
 * a page query that only the fallback could answer also sends the next download query there first.
 */
using WorkshopNetwork.Common;

namespace Frontend.Runtime.Impl.WorkshopImpl.Query;

/// <summary>Sticky failover: uses a second provider if the first cannot reach the workshop, and keeps using it for some minutes.</summary>
public sealed class FallbackWorkshopQueryProvider(WorkshopQueryProvider primary, WorkshopQueryProvider fallback) : WorkshopQueryProvider
{
    private const double REPROBE_INTERVAL_SEC = 300;

    /// <summary>Real time at which the fallback became the first choice; null if it is not.</summary>
    private double? _stickSince;

    public override Task<WorkshopQueryResult<WorkshopModPackagePage>> QueryPackagesAsync(int page, string? keyword) =>
        RunAsync(provider => provider.QueryPackagesAsync(page, keyword));

    public override Task<WorkshopQueryResult<WorkshopDownloadInfo>> QueryDownloadUrlAsync(ModPackageFileMeta fileMeta) =>
        RunAsync(provider => provider.QueryDownloadUrlAsync(fileMeta));

    public override Task<WorkshopQueryResult<List<ModPackageFileMeta>>> QueryUpgradesAsync(IReadOnlyList<ModPackageFileMeta> installed) =>
        RunAsync(provider => provider.QueryUpgradesAsync(installed));

    public override Task<WorkshopQueryResult<List<string>>> QueryBlockedGuidsAsync() => RunAsync(static provider => provider.QueryBlockedGuidsAsync());

    public override Task<WorkshopQueryResult<List<ModPackageQueryInfo>>> QueryFromMetasAsync(IReadOnlyList<ModPackageFileMeta> fileMetas) =>
        RunAsync(provider => provider.QueryFromMetasAsync(fileMetas));

    public override Task<WorkshopQueryResult<List<ModPackageQueryInfo>>> QuerySharedContentAsync(IReadOnlyList<SharedContent> sharedContents) =>
        RunAsync(provider => provider.QuerySharedContentAsync(sharedContents));

    private async Task<WorkshopQueryResult<T>> RunAsync<T>(Func<WorkshopQueryProvider, Task<WorkshopQueryResult<T>>> query)
    {
        // While the field is null, this comparison is false. If the fallback took over at 1000,
        // the primary goes first again from 1300 on; successes in between don't extend the time.
        if (GameTime.RealNow - _stickSince >= REPROBE_INTERVAL_SEC)
            _stickSince = null;

        (WorkshopQueryProvider first, WorkshopQueryProvider second) = _stickSince is null ? (primary, fallback) : (fallback, primary);
        // A logic error is an answer, too, so only a transport error leads to the second provider.
        WorkshopQueryResult<T> result = await query(first);
        if (result.Status != WorkshopQueryStatus.TransportError)
            return result;

        GameLog.Error(LogModule.Network, $"[WorkshopQuery] {NameOf(first)} path failed ({result.Error}), falling back to {NameOf(second)}");
        result = await query(second);
        if (result.Status != WorkshopQueryStatus.TransportError)
            StickTo(second);
        return result;
    }

    /// <summary>
    /// Overlapping queries may both fail over, so an earlier start time is kept. Success of the
    /// primary as second choice clears it.
    /// </summary>
    private void StickTo(WorkshopQueryProvider provider) => _stickSince = provider == fallback ? _stickSince ?? GameTime.RealNow : null;

    private string NameOf(WorkshopQueryProvider provider) => provider == primary ? "https" : "gserver";
}
