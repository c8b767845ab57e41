using Microsoft.EntityFrameworkCore.Metadata.Builders;

namespace Vantrel.Server;

/// <summary>One line of a chat between friends or of a clan.</summary>
public sealed class ChatLine
{
    public long Id { get; set; }

    /// <summary>Name of the conversation, which tells who can read it, see <see cref="Chat"/>.</summary>
    public required string Conversation { get; set; }
    public required string SenderId { get; set; }

    /// <summary>The sender's nickname when the line was written.</summary>
    public required string SenderName { get; set; }
    public required string Text { get; set; }

    /// <summary>Unix time in milliseconds.</summary>
    public long Time { get; set; }
}

public sealed class ChatLineTable : IEntityTypeConfiguration<ChatLine>
{
    public void Configure(EntityTypeBuilder<ChatLine> lines)
    {
        lines.ToTable("ChatLines");
        lines.HasIndex(line => new { line.Conversation, line.Id });
        lines.HasIndex(line => line.SenderId);
    }
}
