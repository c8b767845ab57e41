namespace Vantrel.Core;

/// <summary>What a player has done with one vehicle in online battles.</summary>
public sealed class VehicleDetailContent
{
    public BattleStatsVehicleEntry? summary;
    public List<VehicleDetailBattleRecord>? recentBattles;
}

/// <summary>The sums of all battles with a vehicle.</summary>
public sealed class BattleStatsVehicleEntry
{
    public string vehicleGuid = "";
    public int battles;
    public int kills;
    public int hitCount;
    public long damage;
    public long blockedDamage;
}

public sealed class VehicleDetailBattleRecord
{
    public int kills;
    public int hitCount;
    public long damage;
    public long blockedDamage;
    public long durationMs;

    /// <summary>When it began, in milliseconds since 1970.</summary>
    public long timestamp;
}
