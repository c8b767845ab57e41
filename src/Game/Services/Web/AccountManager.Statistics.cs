using Vantrel.Core.Data;

namespace Vantrel.Core;

// Battle statistics as counted by the server. All methods return null if the request fails.
public sealed partial class AccountManager
{
    private static string Language => Uri.EscapeDataString(LocalizationManager.GetBcp47());

    public Task<BattleStatsContent?> GetBattleStats() => GetAsync<BattleStatsContent>(WebPaths.Stats);

    public Task<BattleStatsContent?> GetBattleStatsByUserId(string userId) => GetAsync<BattleStatsContent>(WebPaths.At(WebPaths.StatsOfUser, userId));

    public Task<DailyActivityContent?> GetDailyActivity() => GetAsync<DailyActivityContent>(WebPaths.StatsActivity);

    public async Task<BattleStatsSummaryContent?> GetBattleStatsSummary() =>
        await GetOrFetchUserId() is { Length: > 0 } me ? await GetAsync<BattleStatsSummaryContent>(WebPaths.At(WebPaths.StatsSummary, me)) : null;

    /// <summary>Totals of all battles with one vehicle.</summary>
    public async Task<VehicleStatsRow?> GetVehicleStatsRow(string vehicleGuid) => await GetOrFetchUserId() is { Length: > 0 } me
        ? await GetAsync<VehicleStatsRow>($"{WebPaths.At(WebPaths.StatsVehicleRow, me, vehicleGuid)}?lang={Language}")
        : null;

    /// <param name="page">From 1.</param>
    /// <param name="pageSize">Rows on a page.</param>
    /// <param name="sort">One of <see cref="VehicleStatsSort"/>.</param>
    public async Task<VehicleStatsPageContent?> GetVehicleStatsPage(int page, int pageSize, string sort) => await GetOrFetchUserId() is { Length: > 0 } me
        ? await GetAsync<VehicleStatsPageContent>($"{WebPaths.At(WebPaths.StatsVehicles, me)}?page={page}&pageSize={pageSize}&sort={Uri.EscapeDataString(sort)}&lang={Language}")
        : null;

    /// <summary>The player's playing time this week, compared with others.</summary>
    public Task<PlayerWeeklyContent?> GetMyWeeklyRank() => GetAsync<PlayerWeeklyContent>($"{WebPaths.StatsWeekly}?lang={Language}");

    /// <summary>The player's statistics for one vehicle, with its last battles.</summary>
    public Task<VehicleDetailContent?> GetVehicleDetail(string vehicleGuid) => GetAsync<VehicleDetailContent>(WebPaths.At(WebPaths.StatsVehicle, vehicleGuid));
}
