using Microsoft.EntityFrameworkCore.Metadata.Builders;

namespace Vantrel.Server;

/// <summary>A skin for a vehicle, shared with all players.</summary>
public sealed class SkinPack
{
    public string Id { get; set; } = Guid.NewGuid().ToString("N");

    /// <summary>Null for the server's samples.</summary>
    public string? OwnerId { get; set; }
    public required string SkinGuid { get; set; }
    public required string SkinName { get; set; }
    public required string VehicleName { get; set; }
    public required string VehicleGuid { get; set; }
    public string Description { get; set; } = "";

    /// <summary>The text that is searched for the typed words.</summary>
    public string SearchText => $"{SkinName} {VehicleName} {Description}";
    public string SearchKey { get; set; } = "";
    public required string FileId { get; set; }
    public required string FileLabel { get; set; }

    /// <summary>Thumbnails of the textures, and pictures of the skin on the vehicle.</summary>
    public List<string> TextureIds { get; set; } = [];
    public List<string> PreviewIds { get; set; } = [];
    public long CreatedAt { get; set; }
}

public sealed class SkinTables : IEntityTypeConfiguration<SkinPack>
{
    public void Configure(EntityTypeBuilder<SkinPack> skins)
    {
        skins.ToTable("SkinPacks");
        skins.HasIndex(skin => skin.VehicleGuid);
        skins.HasIndex(skin => skin.CreatedAt);
        skins.HasOne<Account>().WithMany().HasForeignKey(skin => skin.OwnerId).OnDelete(DeleteBehavior.Cascade);
    }
}
