/*
 * Turns battle and match reports into stored figures and answers queries about them. ReportAsync
 * writes an accepted report twice: as its own battle row and as an increment of the player's tally
 * for that vehicle. Totals and vehicle tables come from the tallies, while the hourly limit, daily
 * activity, recent battles and weekly ranking read the battle rows. Match results go into one
 * counter row per player. Times are UTC milliseconds from the injected clock, and DayOf turns them
 * into the day numbers by which rows are stored and filtered, so both sides must keep using it.
 */
using System.Globalization;
using Microsoft.EntityFrameworkCore.Storage;

namespace Vantrel.Server;

/// <summary>Statistics of the battles that games report. Scoped to the request.</summary>
public sealed class BattleStats(ServerDb db, WeeklyRankingCache ranking, TimeProvider time)
{
    /// <summary>
    /// MaxVehicles caps what RowsAsync returns, and therefore also the total that PageAsync gives.
    /// </summary>
    private const int MaxRecent = 10, TopVehicles = 5, MaxGuidLength = 64, MaxVehicles = 500;

    // Limits for the reports of an hour, and for their figures. Larger ones are most likely made up: even endless waves
    // hardly bring as much.
    private const int MaxPerHour = 500, MaxKills = 10_000, MaxHits = 100_000;
    /// <summary>
    /// The longest accepted battle is six hours, 21,600,000 ms. The limits themselves are still
    /// accepted, as the checks refuse only larger values.
    /// </summary>
    private const long MaxDamage = 10_000_000, MaxBattleMs = 6 * 3_600_000;

    /// <summary>
    /// Builds a query without running it, so callers can add filters and sums that the database
    /// then evaluates. The rows are untracked, so changing them would save nothing.
    /// </summary>
    private IQueryable<BattleRecord> Of(string userId) => db.Set<BattleRecord>().AsNoTracking().Where(battle => battle.UserId == userId);

    /// <summary>Battles since a time. Also compares the day, which is in the index: otherwise all battles of the player would be read.</summary>
    private IQueryable<BattleRecord> Since(string userId, long time)
    {
        // The day is only a coarse filter. For a time at noon of day 1, it also admits that
        // morning's battles, which the exact comparison of Time then removes.
        int day = DayOf(time);
        return Of(userId).Where(battle => battle.Day >= day && battle.Time >= time);
    }

    /// <summary>
    /// ReportAsync creates a tally with zero battles before it counts anything. Leaving those out
    /// hides vehicles whose first report failed, and keeps RowsAsync from dividing by zero.
    /// </summary>
    private IQueryable<VehicleTally> Tallies(string userId) => db.Set<VehicleTally>().AsNoTracking().Where(tally => tally.UserId == userId && tally.Battles > 0);

    /// <summary>
    /// Checks the figures, then the hourly limit, and only then writes. Returns a WebCode; a
    /// refused report leaves no trace in the tables.
    /// </summary>
    public async Task<int> ReportAsync(string userId, ReportBattleRequest report)
    {
        // Negative figures must be refused too, since they are added to the tally and would lower
        // its totals.
        if (report.vehicleGuid.Length is 0 or > MaxGuidLength || report.kills is < 0 or > MaxKills || report.hitCount is < 0 or > MaxHits
            || report.damage is < 0 or > MaxDamage || report.blockedDamage is < 0 or > MaxDamage || report.durationMs is < 0 or > MaxBattleMs)
            return WebCode.BadRequest;

        // The time comes from the server's clock, not from the report, and is used for both the
        // limit and the stored row.
        long now = time.GetUtcNow().ToUnixTimeMilliseconds(), hourAgo = now - 3_600_000;
        // With 500 battles in the last 60 minutes the next one is refused, until the oldest falls
        // out of that window.
        if (await Since(userId, hourAgo).CountAsync() >= MaxPerHour)
            return WebCode.LimitReached;

        string name = MessageBounds.ClampName(report.displayName, MessageBounds.DISPLAY_NAME);
        // ExecuteUpdateAsync below changes existing rows but creates none, so the tally must exist
        // first. It starts at zero, and this battle is added by the update.
        if (await db.Set<VehicleTally>().FindAsync(userId, report.vehicleGuid) is null)
        {
            db.Add(new VehicleTally { UserId = userId, VehicleGuid = report.vehicleGuid });
            await db.TrySaveAsync();
        }

        // The update runs at once and the battle row is inserted by SaveChangesAsync, so a
        // transaction joins them. If saving throws, for example because SubnetQuotas refuses the
        // row, the change is disposed without a commit and the increments are undone.
        await using IDbContextTransaction change = await db.Database.BeginTransactionAsync();
        // Adds within the database instead of loading, changing and saving the row, so that
        // simultaneous reports don't overwrite each other's sums. An empty name keeps the stored
        // one.
        await db.Set<VehicleTally>().Where(tally => tally.UserId == userId && tally.VehicleGuid == report.vehicleGuid).ExecuteUpdateAsync(set => set
            .SetProperty(tally => tally.VehicleName, tally => name == "" ? tally.VehicleName : name)
            .SetProperty(tally => tally.Battles, tally => tally.Battles + 1)
            .SetProperty(tally => tally.Kills, tally => tally.Kills + report.kills)
            .SetProperty(tally => tally.Damage, tally => tally.Damage + report.damage)
            .SetProperty(tally => tally.BlockedDamage, tally => tally.BlockedDamage + report.blockedDamage)
            .SetProperty(tally => tally.HitCount, tally => tally.HitCount + report.hitCount)
            .SetProperty(tally => tally.DurationMs, tally => tally.DurationMs + report.durationMs));
        db.Add(new BattleRecord
        {
            UserId = userId,
            VehicleGuid = report.vehicleGuid,
            Kills = report.kills,
            Damage = report.damage,
            BlockedDamage = report.blockedDamage,
            HitCount = report.hitCount,
            DurationMs = report.durationMs,
            Time = now,
            Day = DayOf(now)
        });
        await db.SaveChangesAsync();
        await change.CommitAsync();
        return WebCode.Ok;
    }

    public async Task<int> ReportResultAsync(string userId, bool isVictory)
    {
        // As in ReportAsync, the row must exist before the update can count in it.
        if (await db.Set<MatchTally>().FindAsync(userId) is null)
        {
            db.Add(new MatchTally { UserId = userId });
            await db.TrySaveAsync();
        }

        // Multiplying by 1 or 0 lets one statement handle both outcomes. The right-hand sides see
        // the row as it was before the update: with a streak and record of 3, a win gives 4 for
        // both, while a loss gives streak 0 and leaves the record at 3.
        int won = isVictory ? 1 : 0;
        await db.Set<MatchTally>().Where(tally => tally.UserId == userId).ExecuteUpdateAsync(set => set
            .SetProperty(tally => tally.Matches, tally => tally.Matches + 1)
            .SetProperty(tally => tally.Wins, tally => tally.Wins + won)
            .SetProperty(tally => tally.LongestStreak, tally => won * (tally.Streak + 1) > tally.LongestStreak ? tally.Streak + 1 : tally.LongestStreak)
            .SetProperty(tally => tally.Streak, tally => won * (tally.Streak + 1)));
        return WebCode.Ok;
    }

    /// <summary>
    /// The type parameter lets AllAsync have the same totals filled into its larger content.
    /// </summary>
    public async Task<T> SummaryAsync<T>(string userId) where T : BattleStatsSummaryContent, new()
    {
        // Grouping by a constant puts all tallies into one group, so that one query brings all
        // sums. Without tallies there is no group, sums is null, and the figures below become 0.
        var sums = await Tallies(userId).GroupBy(static _ => 1).Select(static tallies => new
        {
            Count = tallies.Sum(tally => tally.Battles),
            Kills = tallies.Sum(tally => tally.Kills),
            Damage = tallies.Sum(tally => tally.Damage),
            Blocked = tallies.Sum(tally => tally.BlockedDamage),
            Time = tallies.Sum(tally => tally.DurationMs)
        }).SingleOrDefaultAsync();
        MatchTally? tally = await db.Set<MatchTally>().AsNoTracking().FirstOrDefaultAsync(tally => tally.UserId == userId);
        return new T
        {
            matches = tally?.Matches ?? 0,
            wins = tally?.Wins ?? 0,
            maxWinStreak = tally?.LongestStreak ?? 0,
            currentWinStreak = tally?.Streak ?? 0,
            battles = sums?.Count ?? 0,
            totalKills = sums?.Kills ?? 0,
            totalDamage = sums?.Damage ?? 0,
            totalBlockedDamage = sums?.Blocked ?? 0,
            totalPlaytimeMs = sums?.Time ?? 0
        };
    }

    public async Task<BattleStatsContent> AllAsync(string userId)
    {
        // The totals cover all the player's tallies, but the entries by vehicle stop at
        // MaxVehicles.
        BattleStatsContent content = await SummaryAsync<BattleStatsContent>(userId);
        foreach (VehicleStatsRow row in await RowsAsync(userId))
            content.vehicleStats[row.vehicleGuid] = EntryOf(row);
        return content;
    }

    public async Task<DailyActivityContent> ActivityAsync(string userId)
    {
        // Read the days of a year, and of the current week.
        int first = DayOf(time.GetUtcNow().ToUnixTimeMilliseconds()) - 372;
        // The database counts by day, so at most one small row per day is loaded. Days without
        // battles are missing from the result rather than 0.
        var days = await Of(userId).Where(battle => battle.Day >= first).GroupBy(battle => battle.Day)
            .Select(battles => new { battles.Key, Count = battles.Count() }).ToListAsync();
        return new DailyActivityContent
        {
            days = days.ToDictionary(static day => DateOnly.FromDayNumber(Epoch + day.Key).ToString("yyyy-MM-dd", CultureInfo.InvariantCulture), static day => day.Count)
        };
    }

    /// <summary>Statistics by vehicle, those with most battles first.</summary>
    public Task<List<VehicleStatsRow>> RowsAsync(string userId, string? vehicleGuid = null) =>
        Tallies(userId).Where(tally => vehicleGuid == null || tally.VehicleGuid == vehicleGuid)
            .OrderByDescending(static tally => tally.Battles).Take(MaxVehicles).Select(static tally => new VehicleStatsRow
            {
                vehicleGuid = tally.VehicleGuid,
                displayName = tally.VehicleName,
                battles = tally.Battles,
                kills = tally.Kills,
                damage = tally.Damage,
                blockedDamage = tally.BlockedDamage,
                hitCount = tally.HitCount,
                avgKills = (float)tally.Kills / tally.Battles,
                avgDamage = (float)tally.Damage / tally.Battles
            }).ToListAsync();

    /// <summary>
    /// Sorts and cuts the pages in memory, from at most MaxVehicles rows. An unknown sort orders by
    /// battles, but is still returned as it was given.
    /// </summary>
    public async Task<VehicleStatsPageContent> PageAsync(string userId, Paging paging, string sort)
    {
        Func<VehicleStatsRow, double> by = sort switch
        {
            VehicleStatsSort.Kills => static row => row.kills,
            VehicleStatsSort.AverageKills => static row => row.avgKills,
            VehicleStatsSort.Damage => static row => row.damage,
            VehicleStatsSort.AverageDamage => static row => row.avgDamage,
            VehicleStatsSort.Blocked => static row => row.blockedDamage,
            _ => static row => row.battles
        };
        List<VehicleStatsRow> rows = await RowsAsync(userId);
        // Many rows can have equal figures. The GUID, unique among a player's tallies, settles
        // their order, so that a vehicle doesn't appear on two pages or on none.
        return new VehicleStatsPageContent
        {
            rows = [.. rows.OrderByDescending(by).ThenBy(static row => row.vehicleGuid, StringComparer.Ordinal).Skip(paging.Skip).Take(paging.Limit)],
            total = rows.Count,
            page = paging.Page,
            pageSize = paging.Limit,
            sort = sort
        };
    }

    /// <summary>
    /// The summary is null if the player has no counted battle with the vehicle. The battles are
    /// then an empty list.
    /// </summary>
    public async Task<VehicleDetailContent> VehicleAsync(string userId, string vehicleGuid)
    {
        VehicleStatsRow? row = (await RowsAsync(userId, vehicleGuid)).FirstOrDefault();
        return new VehicleDetailContent
        {
            summary = row is null ? null : EntryOf(row),
            recentBattles = await Of(userId).Where(battle => battle.VehicleGuid == vehicleGuid)
                .OrderByDescending(battle => battle.Id).Take(MaxRecent).Select(battle => new VehicleDetailBattleRecord
                {
                    kills = battle.Kills,
                    damage = battle.Damage,
                    blockedDamage = battle.BlockedDamage,
                    hitCount = battle.HitCount,
                    durationMs = battle.DurationMs,
                    timestamp = battle.Time
                }).ToListAsync()
        };
    }

    /// <summary>The player's total battle time since Monday, and their rank by it.</summary>
    public async Task<PlayerWeeklyContent> WeekAsync(string userId)
    {
        // Weeks start on Monday at 00:00 UTC, wherever the player lives.
        DateTimeOffset today = new(time.GetUtcNow().Date, TimeSpan.Zero);
        // DayOfWeek is 0 on Sunday. The minus applies before the remainder: Sunday gives -6 % 7 =
        // -6 days, Monday -7 % 7 = 0, Wednesday -9 % 7 = -2.
        long monday = today.AddDays(-((int)today.DayOfWeek + 6) % 7).ToUnixTimeMilliseconds();

        // + "" keeps SQLite from using the index by player, in whose order it would read all battles instead of this week's.
        List<long> players = await ranking.GetAsync(monday, () => db.Set<BattleRecord>().Where(battle => battle.Time >= monday).GroupBy(battle => battle.UserId + "")
            .Select(static battles => battles.Sum(battle => battle.DurationMs)).ToListAsync());
        // Read anew each time, unlike the ranking, which may be ten minutes old. The player's
        // latest battles therefore count at once.
        var me = await Since(userId, monday).GroupBy(static _ => 1)
            .Select(static battles => new { Time = battles.Sum(battle => battle.DurationMs), Count = battles.Count() }).SingleOrDefaultAsync();
        if (me is null)
            return new PlayerWeeklyContent { totalRanked = players.Count };

        // Players with equal times share a rank. The list comes from the cache, which hands it to
        // other callers too, so it must not be changed here.
        int rank = 1 + players.Count(other => other > me.Time);
        // The cached list may lack this player. With times of 500 and 300 in it and 100 for the
        // player, the rank is 3 of 2 without the maximum, and 3 of 3 with it.
        var content = new PlayerWeeklyContent { totalRanked = Math.Max(rank, players.Count) };
        content.player = new WeeklyPlayerEntry
        {
            rank = rank,
            totalDurationMs = me.Time,
            battles = me.Count,
            topVehicles = await Since(userId, monday).GroupBy(battle => battle.VehicleGuid)
                .Select(battles => new WeeklyTopVehicleEntry { vehicleGuid = battles.Key, durationMs = battles.Sum(battle => battle.DurationMs), battles = battles.Count() })
                .OrderByDescending(entry => entry.durationMs).Take(TopVehicles).ToListAsync()
        };
        // Battle rows hold no names, so those of the top vehicles are fetched from the tallies in
        // one query. A vehicle without a tally gets an empty name.
        List<string> vehicles = content.player.topVehicles.ConvertAll(static entry => entry.vehicleGuid);
        Dictionary<string, string> names = await Tallies(userId).Where(tally => vehicles.Contains(tally.VehicleGuid))
            .ToDictionaryAsync(static tally => tally.VehicleGuid, static tally => tally.VehicleName);
        content.player.topVehicles.ForEach(entry => entry.displayName = names.GetValueOrDefault(entry.vehicleGuid, ""));
        return content;
    }

    /// <summary>
    /// DateOnly counts days from the year 1, stored days count from 1970. This is the difference:
    /// day 19,723 plus Epoch gives 2024-01-01.
    /// </summary>
    private static readonly int Epoch = DateOnly.FromDateTime(DateTime.UnixEpoch).DayNumber;

    private static BattleStatsVehicleEntry EntryOf(VehicleStatsRow row) =>
        new() { battles = row.battles, kills = row.kills, damage = row.damage, blockedDamage = row.blockedDamage, hitCount = row.hitCount };

    /// <summary>
    /// Whole UTC days since 1970: 86,399,999 is still day 0, and 86,400,000 is day 1. Stored rows
    /// keep the result, so another rule here would no longer match them.
    /// </summary>
    private static int DayOf(long time) => (int)(time / 86_400_000);
}
