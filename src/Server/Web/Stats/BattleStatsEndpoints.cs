/*
 * Connects the web paths of the statistics to BattleStats, which does the work, and wraps its
 * results with Reply. Reports pass through ReportDeduplicator first, so that a repeated one is
 * answered without being counted again. Queries use the ID of the requesting player, even where
 * the path names one.
 */
namespace Vantrel.Server;

public static class BattleStatsEndpoints
{
    /// <summary>
    /// The handlers are static and capture nothing. BattleStats is scoped to the request, so it
    /// must arrive as a parameter and not be kept here.
    /// </summary>
    public static void MapBattleStats(this IEndpointRouteBuilder endpoints)
    {
        // Only a report answered with Ok is remembered, so a refused one can be sent again with
        // the same ID. Reports with an empty ID are counted each time.
        endpoints.MapPost(WebPaths.ReportBattle, static async (Player me, ReportBattleRequest report, ReportDeduplicator counted, BattleStats stats) =>
            Reply.For(await counted.OnceAsync(me.Id, report, () => stats.ReportAsync(me.Id, report))));
        endpoints.MapPost(WebPaths.ReportMatchResult, static async (Player me, ReportMatchResultRequest report, ReportDeduplicator counted, BattleStats stats) =>
            Reply.For(await counted.OnceAsync(me.Id, report, () => stats.ReportResultAsync(me.Id, report.isVictory))));

        endpoints.MapGet(WebPaths.Stats, static async (Player me, BattleStats stats) => Reply.Of(await stats.AllAsync(me.Id)));
        endpoints.MapGet(WebPaths.StatsActivity, static async (Player me, BattleStats stats) => Reply.Of(await stats.ActivityAsync(me.Id)));
        endpoints.MapGet(WebPaths.StatsWeekly, static async (Player me, BattleStats stats) => Reply.Of(await stats.WeekAsync(me.Id)));
        endpoints.MapGet(WebPaths.StatsVehicle, static async (string vehicleGuid, Player me, BattleStats stats) => Reply.Of(await stats.VehicleAsync(me.Id, vehicleGuid)));

        // The paths name a player, but players only see their own figures.
        endpoints.MapGet(WebPaths.StatsOfUser, static async (string userId, Player me, BattleStats stats) =>
            userId != me.Id ? Reply.Refuse(WebCode.Forbidden) : Reply.Of(await stats.AllAsync(me.Id)));
        endpoints.MapGet(WebPaths.StatsSummary, static async (string userId, Player me, BattleStats stats) =>
            userId != me.Id ? Reply.Refuse(WebCode.Forbidden) : Reply.Of(await stats.SummaryAsync<BattleStatsSummaryContent>(me.Id)));
        // A missing sort becomes "battles" here, as PageAsync returns the sort to the caller.
        endpoints.MapGet(WebPaths.StatsVehicles, static async (string userId, int? page, int? pageSize, string? sort, Player me, BattleStats stats) =>
            userId != me.Id ? Reply.Refuse(WebCode.Forbidden) : Reply.Of(await stats.PageAsync(me.Id, new Paging(page, pageSize, 12), sort ?? "battles")));
        // A vehicle without battles gives a row with just its GUID set, not an error.
        endpoints.MapGet(WebPaths.StatsVehicleRow, static async (string userId, string vehicleGuid, Player me, BattleStats stats) =>
            userId != me.Id
                ? Reply.Refuse(WebCode.Forbidden)
                : Reply.Of((await stats.RowsAsync(me.Id, vehicleGuid)).FirstOrDefault() ?? new VehicleStatsRow { vehicleGuid = vehicleGuid }));
    }
}
