namespace Vantrel.Core.AssetSystem;

public enum PackageOriginKind { UserDirectory = 0, BuiltIn = 1, Network = 2 }

/// <summary>A package as found in its folder, before its dependencies are resolved.</summary>
/// <param name="RootLocator">Full path of its folder.</param>
/// <param name="Metadata">Derived from the folder's name if the package has no readable description.</param>
public sealed record RawPackage(string RootLocator, ModPackageInfo Metadata, IReadOnlyList<IPackageFile> Files, PackageOriginKind OriginKind)
{
    public IPackageSource? Source { get; init; }

    /// <summary>The fault in the package's <c>package.json</c>; null if that file could be read, or does not exist.</summary>
    public string? MetadataFault { get; init; }

    /// <summary>Why the package must not be used, although its description can be read; null if it may.</summary>
    public string? LeftOutReason { get; init; }

    /// <summary>Whether the package has a marked manifest bundle, which contains the dependencies between its other bundles.</summary>
    public bool HasManifest { get; init; }

    /// <summary>The path of the package if it is a folder of the player, else null.</summary>
    public string? UserDirectoryFullName => OriginKind == PackageOriginKind.UserDirectory ? RootLocator : null;
}

/// <summary>Where a package came from.</summary>
public readonly record struct PackageOrigin(PackageOriginKind Kind, DirectoryInfo? UserDirectory)
{
    public static PackageOrigin BuiltIn => new(PackageOriginKind.BuiltIn, null);

    /// <summary>Whether screens may offer to delete the package. The game's own packages must stay.</summary>
    public bool CanRemove => Kind == PackageOriginKind.UserDirectory && UserDirectory is not null;

    public static PackageOrigin FromUser(DirectoryInfo folder) => new(PackageOriginKind.UserDirectory, folder);
}
