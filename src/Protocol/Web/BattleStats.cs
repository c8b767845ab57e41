namespace Vantrel.Protocol;

/// <summary>Sums over all battles that an account has reported.</summary>
public class BattleStatsSummaryContent
{
    public int matches, battles, wins, totalKills;
    public long totalDamage, totalBlockedDamage, totalPlaytimeMs;
    public int maxWinStreak, currentWinStreak;
}

public sealed class BattleStatsContent : BattleStatsSummaryContent
{
    /// <summary>By the vehicle's GUID.</summary>
    public Dictionary<string, BattleStatsVehicleEntry> vehicleStats = [];
}

/// <summary>The sums of all battles with a vehicle.</summary>
public class BattleStatsVehicleEntry
{
    public int battles, kills;
    public long damage, blockedDamage;
    public int hitCount;
}

public sealed class DailyActivityContent
{
    /// <summary>Battles by day, as yyyy-MM-dd of UTC. A day without any is missing.</summary>
    public Dictionary<string, int> days = [];
}

public sealed class VehicleStatsRow
{
    public string vehicleGuid = "";

    /// <summary>As it was called in the latest battle with it. Empty if no game has ever told.</summary>
    public string displayName = "";
    public int battles, kills;
    public long damage, blockedDamage;
    public int hitCount;
    public float avgKills, avgDamage;
}

/// <summary>By what a list of vehicles is sorted. The largest comes first.</summary>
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

    /// <summary>Null if the player has not fought this week.</summary>
    public WeeklyPlayerEntry? player;
}

/// <summary>What a player has done with one vehicle.</summary>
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

    /// <summary>When it was, in milliseconds since 1970.</summary>
    public long timestamp;
}

/// <summary>What a game tells of a battle that has ended.</summary>
public abstract class BattleReport
{
    /// <summary>The same each time it is sent, so that it counts once. Older games give it none.</summary>
    public Guid reportId;
}

public sealed class ReportBattleRequest : BattleReport
{
    public string vehicleGuid = "";

    /// <summary>What the game calls the vehicle: nobody may know its GUID by the time that somebody asks. Older games say nothing.</summary>
    public string displayName = "";

    /// <summary>Of the commander. Empty without one.</summary>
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
