/*
 * Defines the rows of the forum and how EF Core stores them. Comments and reactions belong to a
 * post and a player through foreign keys, while a post may have no author. Titles and texts are
 * dictionaries by locale, kept as JSON in one column each, so the database sees them as plain
 * strings. Forum reads and writes these rows.
 */
using System.Text.Json;
using Microsoft.EntityFrameworkCore.ChangeTracking;
using Microsoft.EntityFrameworkCore.Metadata.Builders;
using Microsoft.EntityFrameworkCore.Storage.ValueConversion;

namespace Vantrel.Server;

public sealed class ForumPost
{
    public const int MaxTitleLength = 120, MaxTextLength = 20_000;

    /// <summary>Categories for players; "news" is the operator's. Games have a text for each.</summary>
    public static readonly string[] Categories = ["general", "help", "vehicles", "maps", "mods", "bugs"];
    /// <summary>
    /// News is not among the categories above, so Forum.WriteAsync refuses it. Forum.ListAsync
    /// treats any scope other than Unpinned as pinned.
    /// </summary>
    public const string News = "news", PinnedEverywhere = "global", Unpinned = "none";

    public string Id { get; set; } = Guid.NewGuid().ToString("N");

    /// <summary>Null for the operator.</summary>
    public string? AuthorId { get; set; }
    public required string Category { get; set; }

    /// <summary>Titles by locale, such as en-US: the author may give several.</summary>
    public Dictionary<string, string> Titles { get; set; } = [];
    /// <summary>
    /// Texts by locale, like the titles, but Forum.WriteAsync fills in just one.
    /// </summary>
    public Dictionary<string, string> Texts { get; set; } = [];
    public string PinScope { get; set; } = Unpinned;
    public bool IsLocked { get; set; }
    public string CoverId { get; set; } = "";
    /// <summary>
    /// The stored part of the views; Forum adds what ViewCounter holds for the post.
    /// </summary>
    public int ViewCount { get; set; }
    public long CreatedAt { get; set; }
    /// <summary>
    /// In Unix milliseconds, like CreatedAt. Equal to it at first, then renewed by new comments.
    /// </summary>
    public long LastActivityAt { get; set; }
}

public sealed class ForumComment
{
    /// <summary>
    /// Forum sorts by this number to tell newer comments from older ones.
    /// </summary>
    public long Id { get; set; }
    public required string PostId { get; set; }
    public required string AuthorId { get; set; }
    public required string Text { get; set; }
    public long CreatedAt { get; set; }
}

/// <summary>
/// EF Core stores enums as numbers by default, so reordering the names would change the meaning of
/// saved reactions. A new kind also needs its own count in Forum.
/// </summary>
public enum ReactionKind { Like, Love, Laugh, Wow, Sad }

/// <summary>The reaction of a player to a post, at most one.</summary>
public sealed class ForumReaction
{
    public required string PostId { get; set; }
    public required string UserId { get; set; }
    public ReactionKind Kind { get; set; }
}

public sealed class ForumTables : IEntityTypeConfiguration<ForumPost>, IEntityTypeConfiguration<ForumComment>, IEntityTypeConfiguration<ForumReaction>
{
    /// <summary>
    /// Queries cannot look into the dictionaries through this conversion, so Forum picks the locale
    /// after loading.
    /// </summary>
    private static readonly ValueConverter<Dictionary<string, string>, string> AsJson =
        new(static texts => JsonSerializer.Serialize(texts, JsonSerializerOptions.Default),
            static json => JsonSerializer.Deserialize<Dictionary<string, string>>(json, JsonSerializerOptions.Default)!);

    // The texts are compared by reference: code that changes them sets a new dictionary.
    private static readonly ValueComparer<Dictionary<string, string>> Same =
        new(static (one, other) => ReferenceEquals(one, other), static texts => texts.Count, static texts => texts);

    public void Configure(EntityTypeBuilder<ForumPost> posts)
    {
        posts.ToTable("ForumPosts");
        // Serves the order of the list of posts.
        posts.HasIndex(post => post.LastActivityAt);
        posts.Property(post => post.Titles).HasConversion(AsJson, Same);
        posts.Property(post => post.Texts).HasConversion(AsJson, Same);
        // Stated explicitly because the author is optional, and EF Core does not cascade optional
        // relationships by default. Deleting an account deletes its posts.
        posts.HasOne<Account>().WithMany().HasForeignKey(post => post.AuthorId).OnDelete(DeleteBehavior.Cascade);
    }

    public void Configure(EntityTypeBuilder<ForumComment> comments)
    {
        comments.ToTable("ForumComments");
        comments.HasIndex(comment => comment.PostId);
        comments.HasOne<ForumPost>().WithMany().HasForeignKey(comment => comment.PostId);
        comments.HasOne<Account>().WithMany().HasForeignKey(comment => comment.AuthorId);
    }

    public void Configure(EntityTypeBuilder<ForumReaction> reactions)
    {
        reactions.ToTable("ForumReactions");
        // One row for each post and player, which limits players to one reaction. FindAsync in
        // Forum relies on this order of the columns.
        reactions.HasKey(reaction => new { reaction.PostId, reaction.UserId });
        reactions.HasOne<ForumPost>().WithMany().HasForeignKey(reaction => reaction.PostId);
        reactions.HasOne<Account>().WithMany().HasForeignKey(reaction => reaction.UserId);
    }
}
