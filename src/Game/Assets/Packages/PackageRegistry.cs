using System.Diagnostics.CodeAnalysis;

namespace Vantrel.Core.AssetSystem;

/// <summary>The packages in the game, and those that could not be loaded. Tells listeners about additions and removals.</summary>
public sealed class PackageRegistry
{
    private readonly OrderedDictionary<string, ResolvedPackage> _resolved = new(StringComparer.Ordinal);
    private readonly HashSet<string> _newlyInstalled = [];

    /// <summary>Guids of newly installed packages that wait for their dependencies, which the workshop may install later.</summary>
    private readonly HashSet<string> _missingDependencies = [];
    private readonly List<LiveSubscription> _subscriptions = [];

    public event Action<ResolvedPackage>? PackageLoaded;

    /// <summary>Raised before the package is removed. Holders of its content must release it now.</summary>
    public event Action<ResolvedPackage>? PackagePreRemoved;
    public event Action<ResolvedPackage>? PackageRemoved;

    /// <summary>Like <see cref="PackageLoaded"/>, for newly installed packages.</summary>
    public event Action<ResolvedPackage>? PackageInstalled;
    public event Action<UnresolvedPackage>? PackageInstallFailed;

    public IReadOnlyCollection<ResolvedPackage> Resolved => _resolved.Values;
    public IReadOnlyList<UnresolvedPackage> Unresolved { get; private set; } = [];

    public bool TryGetResolved(string guid, [NotNullWhen(true)] out ResolvedPackage? package) => _resolved.TryGetValue(guid, out package);

    public bool TryGetUnresolved(string guid, [NotNullWhen(true)] out UnresolvedPackage? package) =>
        (package = Unresolved.FirstOrDefault(other => other.Metadata.guid == guid)) is not null;

    public IReadOnlyList<IModPackageView> GetResolvedViews() => [.. _resolved.Values];
    public IReadOnlyList<IModPackageView> GetUnresolvedViews() => Unresolved;

    /// <summary>The newly installed packages that are not yet marked as seen.</summary>
    public IReadOnlyList<IModPackageView> GetNewlyInstalledViews() =>
        [.. _resolved.Values.Where(package => _newlyInstalled.Contains(package.Metadata.guid))];

    public void ClearNewlyInstalled() => _newlyInstalled.Clear();

    /// <summary>The files of usable packages whose names match a pattern like "*.atlas".</summary>
    public List<(ResolvedPackage Package, IPackageFile File)> QueryFiles(string pattern) =>
        [.. _resolved.Values.SelectMany(package => FilesOf(package, pattern).Select(file => (package, file)))];

    /// <summary>Reports the matching files, and later additions and removals until the result is disposed of.</summary>
    public IDisposable Subscribe(string pattern, Action<ResolvedPackage, IPackageFile>? onAdded, Action<ResolvedPackage, IPackageFile>? onRemoved)
    {
        var subscription = new LiveSubscription(this, pattern, onAdded, onRemoved);
        _subscriptions.Add(subscription);
        foreach (ResolvedPackage package in _resolved.Values.ToArray())
            subscription.OnAdded(package);
        return subscription;
    }

    /// <summary>Updates the registry to the result.</summary>
    /// <param name="newInstallGuids">The packages that have just been installed.</param>
    /// <returns>The added packages.</returns>
    public List<ResolvedPackage> Apply(ResolveResult result, IReadOnlyCollection<string> newInstallGuids)
    {
        _missingDependencies.UnionWith(newInstallGuids);
        HashSet<string> wanted = [.. result.Resolved.Select(package => package.Metadata.guid)];
        foreach (ResolvedPackage package in _resolved.Values.Where(package => !wanted.Contains(package.Metadata.guid)).ToArray())
            Drop(package);

        var added = new List<ResolvedPackage>();
        foreach (ResolvedPackage package in result.Resolved)
        {
            string guid = package.Metadata.guid;
            if (_resolved.TryGetValue(guid, out ResolvedPackage? known))
            {
                if (!PackageOverride.Prefer(package.Raw, known.Raw))
                    continue;
                Drop(known);
            }

            _resolved.Add(guid, package);
            added.Add(package);
            bool isNew = _missingDependencies.Remove(guid);
            if (isNew)
                _newlyInstalled.Add(guid);

            // The scheduler's listener comes first, so that subscribers can load the files they are told about.
            PackageLoaded?.Invoke(package);
            foreach (LiveSubscription subscription in _subscriptions.ToArray())
                subscription.OnAdded(package);
            if (isNew)
                PackageInstalled?.Invoke(package);
        }

        Unresolved = result.Unresolved;
        _missingDependencies.IntersectWith(Unresolved.Select(static package => package.Metadata.guid));
        foreach (UnresolvedPackage package in Unresolved)
        {
            if (newInstallGuids.Contains(package.Metadata.guid))
                PackageInstallFailed?.Invoke(package);
        }

        return added;
    }

    /// <summary>Removes every usable package whose <see cref="ModPackage.Raw"/> is not one of these objects.</summary>
    internal void DropAllBut(IEnumerable<RawPackage> found)
    {
        var staying = new HashSet<RawPackage>(found, ReferenceEqualityComparer.Instance);
        foreach (ResolvedPackage package in _resolved.Values.Where(package => !staying.Contains(package.Raw)).ToArray())
            Drop(package);
    }

    private static IEnumerable<IPackageFile> FilesOf(ResolvedPackage package, string pattern) =>
        package.Files.Values.Where(file => PackageFiles.Matches(pattern, file.Name));

    private void Drop(ResolvedPackage package)
    {
        PackagePreRemoved?.Invoke(package);
        foreach (LiveSubscription subscription in _subscriptions.ToArray())
            subscription.OnRemoved(package);
        _resolved.Remove(package.Metadata.guid);
        PackageRemoved?.Invoke(package);
    }

    private sealed class LiveSubscription(
        PackageRegistry owner, string pattern, Action<ResolvedPackage, IPackageFile>? onAdded, Action<ResolvedPackage, IPackageFile>? onRemoved) : IDisposable
    {
        private bool _isDisposed;

        public void OnAdded(ResolvedPackage package) => Notify(onAdded, package);
        public void OnRemoved(ResolvedPackage package) => Notify(onRemoved, package);

        public void Dispose()
        {
            _isDisposed = true;
            owner._subscriptions.Remove(this);
        }

        private void Notify(Action<ResolvedPackage, IPackageFile>? listener, ResolvedPackage package)
        {
            foreach (IPackageFile file in FilesOf(package, pattern).TakeWhile(_ => !_isDisposed))
                listener?.Invoke(package, file);
        }
    }
}
