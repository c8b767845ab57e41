namespace Vantrel.Core.AssetSystem;

/// <summary>Logs the problems of packages, and stores them for the package screens.</summary>
public sealed class ModErrorMgr : IManager<ModErrorMgr>
{
    private readonly Dictionary<string, List<ModPackageError>> _byGuid = [];

    /// <summary>Raised when problems have been added to <see cref="GetErrors"/>, or removed.</summary>
    public StableEvent OnErrorsChanged { get; } = new();

    /// <summary>Whether any package has unusable files, which may explain missing content.</summary>
    public bool HasRefusedFiles => _byGuid.Values.Any(static errors => errors.Exists(static error => error is AssetRegistrarError));

    /// <summary>The problems of a package, in the order in which they were reported.</summary>
    public IReadOnlyList<ModPackageError> GetErrors(string guid) => _byGuid.GetValueOrDefault(guid) ?? [];

    /// <summary>Removes errors that no longer apply, or will be reported again.</summary>
    public void Forget(IEnumerable<ModPackageError> errors)
    {
        foreach (ModPackageError error in errors)
            _byGuid.GetValueOrDefault(error.PackageGuid)?.Remove(error);
        OnErrorsChanged.Invoke();
    }

    /// <summary>Removes errors of bundles that are no longer shadowed by another package.</summary>
    internal void ForgetCollisions(IEnumerable<(ResolvedPackage Package, IPackageFile File)> found) => Forget(
    [
        .. found.SelectMany(bundle => GetErrors(bundle.Package.Metadata.guid).OfType<BundleNameCollisionError>().Where(error => error.BundleName == bundle.File.Name))
    ]);

    /// <summary>Removes the errors of a package's files, since it is being unloaded.</summary>
    internal void ForgetFiles(ModPackage package)
    {
        if (GetErrors(package.Metadata.guid).OfType<AssetRegistrarError>().ToArray() is { Length: > 0 } errors)
            Forget(errors);
    }

    protected override void OnCreated()
    {
        base.OnCreated();
        Listen(() => ModErrors.OnReported += Keep, () => ModErrors.OnReported -= Keep);
    }

    private void Keep(ModPackageError error)
    {
        // Ignore known problems: a search for packages may report them again.
        string line = error.ToString();
        if (GetErrors(error.PackageGuid).Any(known => known.ToString() == line))
            return;

        ResourceLog.Error(line);
        if (error.PackageGuid.Length == 0)
            return;

        if (!_byGuid.TryGetValue(error.PackageGuid, out List<ModPackageError>? errors))
            _byGuid.Add(error.PackageGuid, errors = []);
        errors.Add(error);
        OnErrorsChanged.Invoke();
    }
}
