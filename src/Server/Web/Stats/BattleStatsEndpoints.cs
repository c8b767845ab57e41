namespace Vantrel.Server;

public static class BattleStatsEndpoints
{
    public static void MapBattleStats(this IEndpointRouteBuilder server)
    {
        server.MapPost(WebPaths.ReportBattle, static async (Player me, ReportBattleRequest report, CountedReports counted, BattleStats stats) =>
            Reply.For(await counted.OnceAsync(me.Id, report, () => stats.ReportAsync(me.Id, report))));
        server.MapPost(WebPaths.ReportMatchResult, static async (Player me, ReportMatchResultRequest report, CountedReports counted, BattleStats stats) =>
            Reply.For(await counted.OnceAsync(me.Id, report, () => stats.ReportResultAsync(me.Id, report.isVictory))));

        server.MapGet(WebPaths.Stats, static async (Player me, BattleStats stats) => Reply.Of(await stats.AllAsync(me.Id)));
        server.MapGet(WebPaths.StatsActivity, static async (Player me, BattleStats stats) => Reply.Of(await stats.ActivityAsync(me.Id)));
        server.MapGet(WebPaths.StatsWeekly, static async (Player me, BattleStats stats) => Reply.Of(await stats.WeekAsync(me.Id)));
        server.MapGet(WebPaths.StatsVehicle, static async (string vehicleGuid, Player me, BattleStats stats) => Reply.Of(await stats.VehicleAsync(me.Id, vehicleGuid)));

        // The addresses name a player, but each sees only the own figures.
        server.MapGet(WebPaths.StatsOfUser, static async (string userId, Player me, BattleStats stats) => userId != me.Id ? Reply.Refuse(WebCode.Forbidden) : Reply.Of(await stats.AllAsync(me.Id)));
        server.MapGet(WebPaths.StatsSummary, static async (string userId, Player me, BattleStats stats) =>
            userId != me.Id ? Reply.Refuse(WebCode.Forbidden) : Reply.Of(await stats.SummaryAsync<BattleStatsSummaryContent>(me.Id)));
        server.MapGet(WebPaths.StatsVehicles, static async (string userId, int? page, int? pageSize, string? sort, Player me, BattleStats stats) =>
            userId != me.Id ? Reply.Refuse(WebCode.Forbidden) : Reply.Of(await stats.PageAsync(me.Id, new Paging(page, pageSize, 12), sort ?? "battles")));
        server.MapGet(WebPaths.StatsVehicleRow, static async (string userId, string vehicleGuid, Player me, BattleStats stats) =>
            userId != me.Id ? Reply.Refuse(WebCode.Forbidden) : Reply.Of((await stats.RowsAsync(me.Id, vehicleGuid)).FirstOrDefault() ?? new VehicleStatsRow { vehicleGuid = vehicleGuid }));
    }
}
