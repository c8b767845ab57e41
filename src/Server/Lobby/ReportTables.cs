using Microsoft.EntityFrameworkCore.Metadata.Builders;

namespace Vantrel.Server;

/// <summary>A player who was reported in one battle.</summary>
public sealed class ReportCase
{
    public int Id { get; set; }

    /// <summary>Key of the reported player, see <see cref="LobbyUser"/>.</summary>
    public string UserKey { get; set; } = "";
    public string NickName { get; set; } = "";

    /// <summary>The battle's room and the name of its recording, a <see cref="Network.Common.ReplayFileShare"/>.</summary>
    public byte[] Battle { get; set; } = [];

    /// <summary>In Unix seconds.</summary>
    public long FiledAt { get; set; }

    public List<ReportReason> Reasons { get; } = [];
    public List<ReviewVote> Votes { get; } = [];

    /// <summary>Designs and maps of the room: nobody could see the battle without them. Only one case of each battle has them.</summary>
    public List<ReportPiece> Pieces { get; } = [];
}

public sealed class ReportReason
{
    public int Id { get; set; }
    public int CaseId { get; set; }
    public string ReporterKey { get; set; } = "";
    public string Reason { get; set; } = "";
}

public sealed class ReviewVote
{
    public int CaseId { get; set; }
    public string VoterKey { get; set; } = "";

    /// <summary>Whether the voter agrees with the report.</summary>
    public bool IsAgreed { get; set; }
}

public sealed class ReportPiece
{
    public int Id { get; set; }
    public int CaseId { get; set; }
    public byte[] Bytes { get; set; } = [];
}

/// <summary>The ban of a guest. Bans of accounts are stored with the account.</summary>
public sealed class GuestBan
{
    public string UserKey { get; set; } = "";

    /// <summary>In Unix seconds.</summary>
    public long Until { get; set; }
}

/// <summary>The last reserved room ID, in a single row. IDs never return: a ticket for an old room must not open a new one.</summary>
public sealed class RoomCounter
{
    public int Id { get; set; }
    public long Last { get; set; }
}

internal sealed class ReportTables : IEntityTypeConfiguration<ReportCase>, IEntityTypeConfiguration<ReviewVote>,
    IEntityTypeConfiguration<GuestBan>, IEntityTypeConfiguration<RoomCounter>
{
    public void Configure(EntityTypeBuilder<ReportCase> table)
    {
        table.HasIndex(static report => report.UserKey);
        table.HasMany(static report => report.Reasons).WithOne().HasForeignKey(static reason => reason.CaseId);
        table.HasMany(static report => report.Votes).WithOne().HasForeignKey(static vote => vote.CaseId);
        table.HasMany(static report => report.Pieces).WithOne().HasForeignKey(static piece => piece.CaseId);
    }

    // One vote for each voter: the database decides when two arrive at once.
    public void Configure(EntityTypeBuilder<ReviewVote> table) => table.HasKey(static vote => new { vote.CaseId, vote.VoterKey });

    public void Configure(EntityTypeBuilder<GuestBan> table) => table.HasKey(static ban => ban.UserKey);

    public void Configure(EntityTypeBuilder<RoomCounter> table) => table.Property(static counter => counter.Id).ValueGeneratedNever();
}
