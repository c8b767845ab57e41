/*
 * Describes how shared designs and the votes on them are stored. SharedDesigns fills and queries
 * both kinds of row, while DesignTables gives Entity Framework their keys, indexes and foreign
 * keys, with one Configure overload for each. The share code ties them together: it is the key of
 * a design, and votes point to it.
 */
using Microsoft.EntityFrameworkCore.Metadata.Builders;
using WorkshopNetwork.Lobby;

namespace Vantrel.Server;

/// <summary>Games know two formats for shared designs, each with codes of its own.</summary>
public enum DesignForm { Json, Record }

/// <summary>A vehicle or a map that players share by a code.</summary>
public sealed class SharedDesign
{
    public required string Code { get; set; }
    public DesignForm Form { get; set; }
    public EUgcType Kind { get; set; }

    /// <summary>Null for the server's samples.</summary>
    public string? OwnerId { get; set; }
    public required string FileId { get; set; }

    /// <summary>The design's own GUID.</summary>
    public string Guid { get; set; } = "";
    public string Name { get; set; } = "";
    public string NameKey { get; set; } = "";
    public string Description { get; set; } = "";
    /// <summary>
    /// ListAsync adds what ViewCounter holds for the code to this number, on untracked rows, so
    /// that sum is not saved.
    /// </summary>
    public int DownloadCount { get; set; }
    public long CreatedAt { get; set; }
}

public sealed class DesignVote
{
    public required string Code { get; set; }
    public required string UserId { get; set; }
    public bool IsLike { get; set; }
}

public sealed class DesignTables : IEntityTypeConfiguration<SharedDesign>, IEntityTypeConfiguration<DesignVote>
{
    public void Configure(EntityTypeBuilder<SharedDesign> designs)
    {
        designs.ToTable("SharedDesigns");
        designs.HasKey(design => design.Code);
        designs.HasIndex(design => new { design.Form, design.Kind, design.CreatedAt });
        designs.HasIndex(design => design.OwnerId);
        // Deleting an account takes its designs along. A null owner refers to no account, so
        // samples satisfy the constraint.
        designs.HasOne<Account>().WithMany().HasForeignKey(design => design.OwnerId).OnDelete(DeleteBehavior.Cascade);
        designs.HasOne<StoredFile>().WithMany().HasForeignKey(design => design.FileId);
    }

    public void Configure(EntityTypeBuilder<DesignVote> votes)
    {
        votes.ToTable("DesignVotes");
        // One row per player and design: VoteAsync relies on a second insert failing, and then
        // updates the row that exists.
        votes.HasKey(vote => new { vote.Code, vote.UserId });
        votes.HasOne<SharedDesign>().WithMany().HasForeignKey(vote => vote.Code);
        votes.HasOne<Account>().WithMany().HasForeignKey(vote => vote.UserId);
    }
}
