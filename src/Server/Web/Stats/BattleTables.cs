using Microsoft.EntityFrameworkCore.Metadata.Builders;

namespace Vantrel.Server;

/// <summary>One life of a player's vehicle in a battle, as reported by the game.</summary>
public sealed class BattleRecord
{
    public long Id { get; set; }
    public required string UserId { get; set; }
    public required string VehicleGuid { get; set; }
    public int Kills { get; set; }
    public long Damage { get; set; }
    public long BlockedDamage { get; set; }
    public int HitCount { get; set; }
    public long DurationMs { get; set; }

    /// <summary>Time of the report.</summary>
    public long Time { get; set; }

    /// <summary>Days since 1970, for sums by day.</summary>
    public int Day { get; set; }
}

/// <summary>Totals of a player with one vehicle. After years there are too many battles to sum up each time.</summary>
public sealed class VehicleTally
{
    public required string UserId { get; set; }
    public required string VehicleGuid { get; set; }

    /// <summary>The latest name from the player's game.</summary>
    public string VehicleName { get; set; } = "";
    public int Battles { get; set; }
    public int Kills { get; set; }
    public long Damage { get; set; }
    public long BlockedDamage { get; set; }
    public int HitCount { get; set; }
    public long DurationMs { get; set; }
}

/// <summary>Totals of a player's wins and matches.</summary>
public sealed class MatchTally
{
    public required string UserId { get; set; }
    public int Matches { get; set; }
    public int Wins { get; set; }
    public int Streak { get; set; }
    public int LongestStreak { get; set; }
}

public sealed class BattleTables : IEntityTypeConfiguration<BattleRecord>, IEntityTypeConfiguration<VehicleTally>, IEntityTypeConfiguration<MatchTally>
{
    public void Configure(EntityTypeBuilder<BattleRecord> battles)
    {
        battles.ToTable("Battles");
        battles.HasIndex(battle => new { battle.UserId, battle.VehicleGuid });
        battles.HasIndex(battle => new { battle.UserId, battle.Day });
        battles.HasIndex(battle => battle.Time);
        battles.HasOne<Account>().WithMany().HasForeignKey(battle => battle.UserId);
    }

    public void Configure(EntityTypeBuilder<VehicleTally> tallies)
    {
        tallies.ToTable("VehicleTallies");
        tallies.HasKey(tally => new { tally.UserId, tally.VehicleGuid });
        tallies.HasOne<Account>().WithMany().HasForeignKey(tally => tally.UserId);
    }

    public void Configure(EntityTypeBuilder<MatchTally> tallies)
    {
        tallies.ToTable("MatchTallies");
        tallies.HasKey(tally => tally.UserId);
        tallies.HasOne<Account>().WithOne().HasForeignKey<MatchTally>(tally => tally.UserId);
    }
}
