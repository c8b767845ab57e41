namespace Vantrel.Protocol;

/// <summary>Totals of all battles that an account has reported.</summary>
public class BattleStatsSummaryContent
{
    public int matches, battles, wins, totalKills;
    public long totalDamage, totalBlockedDamage, totalPlaytimeMs;
    public int maxWinStreak, currentWinStreak;
}

public sealed class BattleStatsContent : BattleStatsSummaryContent
{
    /// <summary>Totals by the GUID of the vehicle.</summary>
    public Dictionary<string, BattleStatsVehicleEntry> vehicleStats = [];
}

/// <summary>Totals of all battles with a vehicle.</summary>
public class BattleStatsVehicleEntry
{
    public int battles, kills;
    public long damage, blockedDamage;
    public int hitCount;
}

public sealed class DailyActivityContent
{
    /// <summary>Reported battles by day, as yyyy-MM-dd of UTC. A day without any is missing.</summary>
    public Dictionary<string, int> days = [];
}

public sealed class VehicleStatsRow
{
    public string vehicleGuid = "";

    /// <summary>The latest name that a game has sent. Empty if none has.</summary>
    public string displayName = "";
    public int battles, kills;
    public long damage, blockedDamage;
    public int hitCount;
    public float avgKills, avgDamage;
}

/// <summary>Sort keys for the list of vehicles. The largest value comes first.</summary>
public static class VehicleStatsSort
{
    public const string Battles = "battles", Kills = "kills", AverageKills = "avgKills", Damage = "damage", AverageDamage = "avgDamage", Blocked = "blocked";
}

public sealed class VehicleStatsPageContent
{
    public List<VehicleStatsRow> rows = [];
    public int total;

    /// <summary>Counts from 1.</summary>
    public int page;
    public int pageSize;
    public string sort = "";
}

public sealed class WeeklyTopVehicleEntry
{
    public string vehicleGuid = "", displayName = "";
    public long durationMs;
    public int battles;
}

public sealed class WeeklyPlayerEntry
{
    public int rank;
    public long totalDurationMs;
    public int battles;
    public List<WeeklyTopVehicleEntry> topVehicles = [];
}

public sealed class PlayerWeeklyContent
{
    public int totalRanked;

    /// <summary>Null without a reported battle this week.</summary>
    public WeeklyPlayerEntry? player;
}

/// <summary>A player's results with one vehicle.</summary>
public sealed class VehicleDetailContent
{
    public BattleStatsVehicleEntry? summary;
    public List<VehicleDetailBattleRecord>? recentBattles;
}

public sealed class VehicleDetailBattleRecord
{
    public int kills;
    public long damage, blockedDamage;
    public int hitCount;
    public long durationMs;

    /// <summary>Time when the report arrived, in milliseconds since 1970.</summary>
    public long timestamp;
}

/// <summary>A game's report about a battle, or about one life of the player's vehicle in it.</summary>
public abstract class BattleReport
{
    /// <summary>ID of the report, which stays the same when it is sent again, so that it counts only once. Empty from older games.</summary>
    public Guid reportId;
}

public sealed class ReportBattleRequest : BattleReport
{
    public string vehicleGuid = "";

    /// <summary>
    /// The vehicle's name in the game, since its GUID may no longer be known when the statistics are shown. Empty from older games.
    /// </summary>
    public string displayName = "";

    /// <summary>GUID of the commander. Empty without one.</summary>
    public string crewGuid = "";
    public int kills;
    public long damage, blockedDamage;
    public int hitCount, coin, exp;
    public float friendShip;
    public long durationMs;
}

public sealed class ReportMatchResultRequest : BattleReport
{
    public bool isVictory;
}
