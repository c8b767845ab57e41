namespace Vantrel.Core.AssetSystem;

/// <summary>A problem with a package, as reported in the log.</summary>
/// <param name="packageName">The package's name in the log.</param>
public abstract class ModPackageError(string packageGuid, string packageName)
{
    public string PackageGuid { get; } = packageGuid;
    public string PackageName { get; } = packageName;
    public DateTime UtcTime { get; } = DateTime.UtcNow;

    /// <summary>The message for the lists of mods. It may be empty.</summary>
    public virtual string Message => "";

    protected abstract string Category { get; }

    public override string ToString() => $"[{Category}] {Describe()} (pkg={PackageName}/{PackageGuid})";

    protected abstract string Describe();
}

/// <summary>The package's description cannot be read. Its content is in the game, but without its own name, version and dependencies.</summary>
public sealed class MetadataError(string packageGuid, string packageName, string fault) : ModPackageError(packageGuid, packageName)
{
    public override string Message => $"{ModPackageInfo.FileName}: {fault}";

    protected override string Category => "Resolve";
    protected override string Describe() => Message;
}

public sealed class MissingDependencyError(string packageGuid, string packageName, string dependencyName, string dependencyGuid)
    : ModPackageError(packageGuid, packageName)
{
    protected override string Category => "Resolve";
    protected override string Describe() => $"Missing dependency: {dependencyName} ({dependencyGuid})";
}

public sealed class DependencyVersionError(
    string packageGuid, string packageName, string dependencyName, string dependencyGuid, int requiredVersion, int actualVersion)
    : ModPackageError(packageGuid, packageName)
{
    protected override string Category => "Resolve";
    protected override string Describe() => $"Dependency {dependencyName} ({dependencyGuid}) requires version >= {requiredVersion}, have {actualVersion}";
}

public sealed class DependencyCycleError(string packageGuid, string packageName) : ModPackageError(packageGuid, packageName)
{
    protected override string Category => "Resolve";
    protected override string Describe() => "Part of a dependency cycle";
}

/// <summary>Two folders have the same package guid. The one with this error is left out.</summary>
public sealed class DuplicateGuidError(string packageGuid, string packageName, string keptName) : ModPackageError(packageGuid, packageName)
{
    protected override string Category => "Resolve";
    protected override string Describe() => $"Has the same GUID as [{keptName}], which is used in its place";
}

public sealed class ManifestNameError(string packageGuid, string packageName, string name) : ModPackageError(packageGuid, packageName)
{
    protected override string Category => "Resolve";
    protected override string Describe() => $"The manifest names '{name}', which leads out of the package; the name is ignored";
}

/// <summary>Two packages contain a bundle of the same name. That of the package with this error cannot be loaded by its name.</summary>
public sealed class BundleNameCollisionError(string packageGuid, string packageName, string ownerGuid, string ownerName, string bundleName)
    : ModPackageError(packageGuid, packageName)
{
    public string BundleName { get; } = bundleName;
    public string OwnerGuid { get; } = ownerGuid;
    public string OwnerName { get; } = ownerName;

    protected override string Category => "Conflict";
    protected override string Describe() => $"Bundle '{BundleName}' shadowed by [{OwnerName}] ({OwnerGuid}); this package's copy will not load";
}

/// <summary>A file of the package could not be registered or loaded.</summary>
public sealed class AssetRegistrarError(string packageGuid, string packageName, string registrarName, string fileName, string message)
    : ModPackageError(packageGuid, packageName)
{
    public override string Message => $"{fileName}: {message}";

    protected override string Category => "Registrar";
    protected override string Describe() => $"Registrar {registrarName} failed for {fileName}: {message}";
}
