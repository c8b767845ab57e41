namespace Vantrel.Core.AssetSystem;

/// <summary>Reports problems of single packages. They are not exceptions, since loading continues.</summary>
public static class ModErrors
{
    // Errors that were reported before there was a listener, since packages are read early.
    private static readonly List<ModPackageError> PendingErrors = [];
    private static Action<ModPackageError>? _listeners;

    /// <summary>Raised for each problem. The first listener also receives those that were reported before it subscribed.</summary>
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

    /// <summary>Drops errors without a listener: they belong to a game that has ended.</summary>
    internal static void Forget() => PendingErrors.Clear();

    /// <summary>Reports a file that was left out.</summary>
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
