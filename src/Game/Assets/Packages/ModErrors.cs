namespace Vantrel.Core.AssetSystem;

/// <summary>
/// Where problems of single packages are reported. They are no exceptions: the package or file is left out and everything
/// else goes on.
/// </summary>
public static class ModErrors
{
    // The first packages are looked at long before anybody listens.
    private static readonly List<ModPackageError> PendingErrors = [];
    private static Action<ModPackageError>? _listeners;

    /// <summary>The first listener also hears what was reported before it came.</summary>
    public static event Action<ModPackageError> OnReported
    {
        add
        {
            _listeners += value;
            foreach (ModPackageError error in PendingErrors)
                value(error);
            PendingErrors.Clear();
        }
        remove => _listeners -= value;
    }

    /// <summary>What nobody has heard of concerns a game that is over.</summary>
    internal static void Forget() => PendingErrors.Clear();

    /// <summary>A file of a package stays out.</summary>
    public static void Report(ModPackage package, IPackageFile file, string finder, string fault) =>
        Report(new AssetRegistrarError(package.Metadata.guid, package.PackageName, finder, file.Name, fault));

    public static void Report(ModPackageError error)
    {
        if (_listeners is null)
            PendingErrors.Add(error);
        else
            _listeners(error);
    }
}
