namespace Vantrel.Core.AssetSystem;

public enum PackageOriginKind { UserDirectory = 0, BuiltIn = 1, Network = 2 }

/// <summary>A package as it was found, before anybody asked whether it can be used.</summary>
/// <param name="RootLocator">Full path of its folder.</param>
/// <param name="Metadata">Made up from the folder's name if the package says nothing.</param>
public sealed record RawPackage(string RootLocator, ModPackageInfo Metadata, IReadOnlyList<IPackageFile> Files, PackageOriginKind OriginKind)
{
    public IPackageSource? Source { get; init; }

    /// <summary>What is wrong with its <c>package.json</c>; null if that could be read, or if there is none.</summary>
    public string? MetadataFault { get; init; }

    /// <summary>It has a bundle that says which of the others need which.</summary>
    public bool HasManifest { get; init; }

    /// <summary>Null unless it is a folder of the player's.</summary>
    public string? UserDirectoryFullName => OriginKind == PackageOriginKind.UserDirectory ? RootLocator : null;
}

/// <summary>Where a package came from.</summary>
public readonly record struct PackageOrigin(PackageOriginKind Kind, DirectoryInfo? UserDirectory)
{
    public static PackageOrigin BuiltIn => new(PackageOriginKind.BuiltIn, null);

    /// <summary>The game's own packages stay; no screen may offer to delete them.</summary>
    public bool CanRemove => Kind == PackageOriginKind.UserDirectory && UserDirectory is not null;

    public static PackageOrigin FromUser(DirectoryInfo folder) => new(PackageOriginKind.UserDirectory, folder);
}
