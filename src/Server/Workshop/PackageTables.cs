using Microsoft.EntityFrameworkCore.Metadata.Builders;
using WorkshopNetwork.Common;

namespace Vantrel.Server;

/// <summary>A package of the workshop, with what all its versions share.</summary>
public sealed class Package
{
    public const int MaxGuidLength = 64;

    public required string Guid { get; set; }

    /// <summary>
    /// The first publisher: nobody else may add versions. Null for the server's samples, and if the account is deleted.
    /// </summary>
    public string? OwnerId { get; set; }
    public bool IsFeatured { get; set; }

    /// <summary>Whether the operator has blocked the package, which games then remove.</summary>
    public bool IsBlocked { get; set; }

    /// <summary>Whether every player of this server should have the package. Games offer to download it.</summary>
    public bool IsPreinstalled { get; set; }

    /// <summary>IDs of stored files, the cover first.</summary>
    public List<string> PictureIds { get; set; } = [];
    public List<string> Tags { get; set; } = [];
    public long CreatedAt { get; set; }
    public long UpdatedAt { get; set; }
}

/// <summary>One archive of a package, for a version and platform.</summary>
public sealed class PackageBuild
{
    public required string Guid { get; set; }
    public int Version { get; set; }
    public Platform Platform { get; set; }
    public required string FileId { get; set; }
    public long Size { get; set; }
    public uint XxHash32 { get; set; }

    /// <summary>A serialized <see cref="SharedModPackageInfoConfig"/>.</summary>
    public required byte[] Config { get; set; }

    /// <summary>The package's contents as JSON, from its <c>package.json</c>.</summary>
    public string Contents { get; set; } = "[]";
    public string Changelog { get; set; } = "";
    public long CreatedAt { get; set; }

    /// <summary>Drops what only the newest build needs. The requirements stay, since pages show those of older builds, too.</summary>
    public void DropDetails()
    {
        SharedModPackageInfoConfig old = Wire.Read<SharedModPackageInfoConfig>(Config);
        var config = new SharedModPackageInfoConfig { EngineVersion = old.EngineVersion, ClientVersion = old.ClientVersion, RenderPipline = old.RenderPipline };
        config.Dependencies.AddRange(old.Dependencies);
        (Config, Contents) = (Wire.Write(config), "[]");
    }
}

/// <summary>A player's vote on a package.</summary>
public sealed class PackageReview
{
    public required string Guid { get; set; }
    public required string UserId { get; set; }
    public bool IsYes { get; set; }
    public string Text { get; set; } = "";
    public long CreatedAt { get; set; }
}

public sealed class PackageTables : IEntityTypeConfiguration<Package>, IEntityTypeConfiguration<PackageBuild>, IEntityTypeConfiguration<PackageReview>
{
    public void Configure(EntityTypeBuilder<Package> packages)
    {
        packages.ToTable("Packages");
        packages.HasKey(package => package.Guid);
        packages.HasIndex(package => package.OwnerId);
        packages.HasOne<Account>().WithMany().HasForeignKey(package => package.OwnerId).OnDelete(DeleteBehavior.Cascade);
    }

    public void Configure(EntityTypeBuilder<PackageBuild> builds)
    {
        builds.ToTable("PackageBuilds");
        builds.HasKey(build => new { build.Guid, build.Platform, build.Version });
        builds.Property(build => build.XxHash32).HasConversion<long>();
        builds.HasOne<Package>().WithMany().HasForeignKey(build => build.Guid);
    }

    public void Configure(EntityTypeBuilder<PackageReview> reviews)
    {
        reviews.ToTable("PackageReviews");
        reviews.HasKey(review => new { review.Guid, review.UserId });
        reviews.HasOne<Package>().WithMany().HasForeignKey(review => review.Guid);
        reviews.HasOne<Account>().WithMany().HasForeignKey(review => review.UserId);
    }
}
