using Microsoft.EntityFrameworkCore.Metadata.Builders;

namespace Vantrel.Server;

/// <summary>A friendship or the request for one. One row for both players, so that they cannot ask each other at the same time.</summary>
public sealed class Friendship
{
    /// <summary>The smaller of the two players' IDs.</summary>
    public required string FirstId { get; set; }
    public required string SecondId { get; set; }

    /// <summary>The player who sent the request.</summary>
    public required string AskedById { get; set; }
    public bool IsAccepted { get; set; }
    public long CreatedAt { get; set; }

    public static (string First, string Second) Order(string one, string other) => string.CompareOrdinal(one, other) < 0 ? (one, other) : (other, one);
}

public sealed class Clan
{
    public const int MaxMembers = 200, MaxNameLength = 24, MaxDescriptionLength = 500;

    public string Id { get; set; } = Guid.NewGuid().ToString("N");
    public required string Name { get; set; }

    /// <summary>Key of the name for searches and the unique index, see <see cref="Account.KeyOf"/>.</summary>
    public required string NameKey { get; set; }
    public string Description { get; set; } = "";

    /// <summary>In the form #rrggbb.</summary>
    public string Color { get; set; } = "#3399ff";

    /// <summary>Stored with the clan, so that two players who join at the same time cannot both take the last place.</summary>
    public int MemberCount { get; set; }
    public long CreatedAt { get; set; }
}

public sealed class ClanMember
{
    /// <summary>The primary key, so that no player is in two clans.</summary>
    public required string UserId { get; set; }
    public required string ClanId { get; set; }
    public ClanRole Role { get; set; }
    public long JoinedAt { get; set; }
}

/// <summary>A player who was excluded from a clan, and cannot join it until the leader lifts the exclusion.</summary>
public sealed class ClanOutcast
{
    public required string ClanId { get; set; }
    public required string UserId { get; set; }
}

public sealed class PeopleTables : IEntityTypeConfiguration<Friendship>, IEntityTypeConfiguration<Clan>, IEntityTypeConfiguration<ClanMember>, IEntityTypeConfiguration<ClanOutcast>
{
    public void Configure(EntityTypeBuilder<Friendship> friendships)
    {
        friendships.ToTable("Friendships");
        friendships.HasKey(friendship => new { friendship.FirstId, friendship.SecondId });
        friendships.HasIndex(friendship => friendship.SecondId);
        friendships.HasOne<Account>().WithMany().HasForeignKey(friendship => friendship.FirstId);
        friendships.HasOne<Account>().WithMany().HasForeignKey(friendship => friendship.SecondId);
    }

    public void Configure(EntityTypeBuilder<Clan> clans)
    {
        clans.ToTable("Clans");
        clans.HasIndex(clan => clan.NameKey).IsUnique();
    }

    public void Configure(EntityTypeBuilder<ClanMember> members)
    {
        members.ToTable("ClanMembers");
        members.HasKey(member => member.UserId);
        members.HasIndex(member => member.ClanId);
        members.HasOne<Account>().WithOne().HasForeignKey<ClanMember>(member => member.UserId);
        members.HasOne<Clan>().WithMany().HasForeignKey(member => member.ClanId);
    }

    public void Configure(EntityTypeBuilder<ClanOutcast> outcasts)
    {
        outcasts.ToTable("ClanOutcasts");
        outcasts.HasKey(outcast => new { outcast.ClanId, outcast.UserId });
        outcasts.HasOne<Clan>().WithMany().HasForeignKey(outcast => outcast.ClanId);
        outcasts.HasOne<Account>().WithMany().HasForeignKey(outcast => outcast.UserId);
    }
}
