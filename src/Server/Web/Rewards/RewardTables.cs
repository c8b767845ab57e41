using Microsoft.EntityFrameworkCore.Metadata.Builders;

namespace Vantrel.Server;

/// <summary>The token balance of a player, in thousandths, since many small rewards must add up exactly.</summary>
public sealed class Purse
{
    public const int Whole = 1000;

    public required string UserId { get; set; }
    public int Earned { get; set; }
    public int Spent { get; set; }
}

/// <summary>A daily check-in of a player. The primary key refuses a second one on the same day.</summary>
public sealed class CheckIn
{
    public required string UserId { get; set; }

    /// <summary>Days since 1970, by the server's local time.</summary>
    public int Day { get; set; }
}

/// <summary>A package that a player got from the shop or a campaign.</summary>
public sealed class Grant
{
    public long Id { get; set; }
    public required string UserId { get; set; }
    public required string PackageGuid { get; set; }

    /// <summary>ID of the shop's item or of the campaign.</summary>
    public required string Source { get; set; }
    public required string Title { get; set; }
    public int Day { get; set; }
    public long Time { get; set; }

    /// <summary>0 if the player keeps the package for ever.</summary>
    public long EndsAt { get; set; }
}

/// <summary>A player's participation in a campaign.</summary>
public sealed class CampaignEntry
{
    public required string Slug { get; set; }
    public required string UserId { get; set; }

    /// <summary>0 until the player gets the reward.</summary>
    public long RewardedAt { get; set; }
}

public enum LinkState { Waiting, Approved, Refused }

/// <summary>A player's post for a campaign, which the operator checks.</summary>
public sealed class CampaignLink
{
    public long Id { get; set; }
    public required string Slug { get; set; }
    public required string UserId { get; set; }

    /// <summary>Unique in a campaign, so that each post counts for one player only.</summary>
    public required string Url { get; set; }
    public LinkState State { get; set; }
}

public sealed class Achievement
{
    public required string UserId { get; set; }
    public required string AchievementId { get; set; }

    /// <summary>The title in the language of the player's game.</summary>
    public string Title { get; set; } = "";
    public int Steps { get; set; }

    /// <summary>Steps that earn the achievement. 0 if it has no steps, or if an old game reported it last.</summary>
    public int TotalSteps { get; set; }
    public long Time { get; set; }
}

public sealed class RewardTables : IEntityTypeConfiguration<Purse>, IEntityTypeConfiguration<CheckIn>, IEntityTypeConfiguration<Grant>,
    IEntityTypeConfiguration<CampaignEntry>, IEntityTypeConfiguration<CampaignLink>, IEntityTypeConfiguration<Achievement>
{
    public void Configure(EntityTypeBuilder<Purse> purses)
    {
        purses.ToTable("Purses");
        purses.HasKey(purse => purse.UserId);
        purses.HasOne<Account>().WithOne().HasForeignKey<Purse>(purse => purse.UserId);
    }

    public void Configure(EntityTypeBuilder<CheckIn> checkIns)
    {
        checkIns.ToTable("CheckIns");
        checkIns.HasKey(checkIn => new { checkIn.UserId, checkIn.Day });
        checkIns.HasOne<Account>().WithMany().HasForeignKey(checkIn => checkIn.UserId);
    }

    public void Configure(EntityTypeBuilder<Grant> grants)
    {
        grants.ToTable("Grants");
        grants.HasIndex(grant => new { grant.UserId, grant.Source });
        grants.HasOne<Account>().WithMany().HasForeignKey(grant => grant.UserId);
    }

    public void Configure(EntityTypeBuilder<CampaignEntry> entries)
    {
        entries.ToTable("CampaignEntries");
        entries.HasKey(entry => new { entry.Slug, entry.UserId });
        entries.HasOne<Account>().WithMany().HasForeignKey(entry => entry.UserId);
    }

    public void Configure(EntityTypeBuilder<CampaignLink> links)
    {
        links.ToTable("CampaignLinks");
        links.HasIndex(link => new { link.Slug, link.Url }).IsUnique();
        links.HasIndex(link => link.UserId);
        links.HasOne<Account>().WithMany().HasForeignKey(link => link.UserId);
    }

    public void Configure(EntityTypeBuilder<Achievement> achievements)
    {
        achievements.ToTable("Achievements");
        achievements.HasKey(achievement => new { achievement.UserId, achievement.AchievementId });
        achievements.HasOne<Account>().WithMany().HasForeignKey(achievement => achievement.UserId);
    }
}
