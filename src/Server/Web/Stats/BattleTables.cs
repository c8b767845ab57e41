using Microsoft.EntityFrameworkCore.Metadata.Builders;

namespace Vantrel.Server;

/// <summary>A battle as a player's game has reported it.</summary>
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

    /// <summary>When the report came.</summary>
    public long Time { get; set; }

    /// <summary>The same as days since 1970, to sum up by.</summary>
    public int Day { get; set; }
}

/// <summary>What a player has done with a vehicle in all battles. After years they are too many to be summed up each time.</summary>
public sealed class VehicleTally
{
    public required string UserId { get; set; }
    public required string VehicleGuid { get; set; }

    /// <summary>What the player's game called it last.</summary>
    public string VehicleName { get; set; } = "";
    public int Battles { get; set; }
    public int Kills { get; set; }
    public long Damage { get; set; }
    public long BlockedDamage { get; set; }
    public int HitCount { get; set; }
    public long DurationMs { get; set; }
}

/// <summary>What a player has won and lost.</summary>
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
