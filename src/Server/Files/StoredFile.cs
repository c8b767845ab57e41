using Microsoft.EntityFrameworkCore.Metadata.Builders;

namespace Vantrel.Server;

/// <summary>A file below <c>/gcs/</c>. Its content never changes.</summary>
public sealed class StoredFile
{
    public string Id { get; set; } = Tickets.NewRandomId();

    /// <summary>Null if the operator owns it.</summary>
    public string? OwnerId { get; set; }
    public required string Name { get; set; }

    /// <summary>MIME type of a picture that could be decoded. Empty for all other files, which browsers may only save.</summary>
    public string PictureType { get; set; } = "";
    public long Size { get; set; }
    public uint XxHash32 { get; set; }

    /// <summary>Whether the operator has blocked the file, which is then no longer served.</summary>
    public bool IsBlocked { get; set; }
    public long CreatedAt { get; set; }
}

public sealed class StoredFileTable : IEntityTypeConfiguration<StoredFile>
{
    public void Configure(EntityTypeBuilder<StoredFile> files)
    {
        files.ToTable("Files");
        files.Property(file => file.XxHash32).HasConversion<long>();
        files.HasIndex(file => file.OwnerId);
    }
}
