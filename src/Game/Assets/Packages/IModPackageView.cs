namespace Vantrel.Core.AssetSystem;

/// <summary>A package as shown on screens, usable or not.</summary>
public interface IModPackageView
{
    /// <summary>The full path of the package's folder. Screens show <see cref="GetDisplayName"/> instead.</summary>
    string PackageName { get; }
    ModPackageInfo Metadata { get; }
    bool IsResolved { get; }

    /// <summary>Why the package cannot be used; null if it can.</summary>
    UnresolvedInfo? UnresolvedInfo { get; }
    PackageOrigin Origin { get; }

    /// <param name="lang">Code of the language, as in "DE".</param>
    string GetDisplayName(string lang);

    /// <summary>The files whose name matches a pattern like "*.bytes". None if the package cannot be used.</summary>
    IReadOnlyList<IPackageFile> QueryFiles(string pattern);
}

public enum EUnresolvedType { None = 0, Dependency = 1, DependencyVersion = 2, LeftOut = 3 }

/// <summary>Why a package cannot be used.</summary>
/// <param name="Extra">Details, such as the name of the missing dependency.</param>
public sealed record UnresolvedInfo(EUnresolvedType UnresolvedType, string Extra);
