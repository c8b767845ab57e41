namespace Vantrel.Core;

/// <summary>Texts about packages for the lists of mods.</summary>
internal static class PackageViews
{
    /// <summary>
    /// Packages whose dependencies are met first, then the others; within both groups the game's own packages first, then by name.
    /// </summary>
    public static List<IModPackageView> All() => [.. Sorted(isResolved: true).Concat(Sorted(isResolved: false)).DistinctBy(static package => package.PackageName)];

    /// <summary>Title of a package; null if the package no longer exists.</summary>
    public static string? TitleOf(string guid) => All().Find(package => package.Metadata.guid == guid)?.Title();

    public static string Title(this IModPackageView package) => package.GetDisplayName(LocalizationManager.lang);

    public static string Description(this IModPackageView package) => package.Metadata.GetDescription(LocalizationManager.lang);

    /// <summary>Support address of the author; empty for packages exported by the game, which have a marker in its place.</summary>
    public static string Support(this IModPackageView package) => package.Metadata.supportURL is ModPackageInfo.ExportedByGame ? "" : package.Metadata.supportURL;

    /// <summary>The unmet dependency, or else the package's ID.</summary>
    public static string Meta(this IModPackageView package) => package.UnresolvedInfo switch
    {
        { UnresolvedType: EUnresolvedType.Dependency, Extra: PackageResolver.NeedsUnusable } => LocalizationManager.Format("PackageDependencyUnusable", package.Title()),
        { UnresolvedType: EUnresolvedType.Dependency } lack => LocalizationManager.Format("PackageDependency", package.Title(), lack.Extra),
        { UnresolvedType: EUnresolvedType.DependencyVersion } lack => LocalizationManager.Format("PackageDependencyVersion", package.Title(), lack.Extra),
        { } lack => lack.Extra,
        null => package.Metadata.uuid.Length > 0 ? package.Metadata.uuid : package.Metadata.guid
    };

    /// <summary>Conflicts and errors of the package, one per line.</summary>
    public static string Errors(this IModPackageView package) =>
        string.Join('\n', ModErrorMgr.Instance.GetErrors(package.Metadata.guid).Select(Describe).Where(static line => line.Length > 0).Distinct());

    public static bool Matches(this IModPackageView package, string filter) =>
        TextSearch.Finds(filter, package.Title());

    private static IEnumerable<IModPackageView> Sorted(bool isResolved) =>
        AssetBundleManager.GetPackageInfos(isResolved).OrderBy(static package => package.Origin.CanRemove).ThenBy(static package => package.Title(), TextSearch.Order);

    private static string Describe(ModPackageError error) => error is BundleNameCollisionError collision
        ? LocalizationManager.Format("PackageBundleCollision", TitleOf(collision.OwnerGuid) ?? collision.OwnerName) : error.Message;
}
