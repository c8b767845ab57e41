namespace Vantrel.Core.AssetSystem;

/// <summary>How folders become the game's packages. Each folder is read once, as long as it stays in the list.</summary>
public sealed partial class AssetSystemEntry
{
    private readonly AssetSystemConfig _config;
    private readonly List<DirectoryInfo> _externalPackageDirs = [];
    private readonly Dictionary<string, RawPackage?> _dirRawCache = new(StringComparer.OrdinalIgnoreCase);
    private Task _resolving = Task.CompletedTask;

    /// <summary>Looks for packages in all known places and brings the registry up to date.</summary>
    /// <param name="newInstallGuids">What the player has just installed.</param>
    public Task ResolveAndApplyAsync(IReadOnlyCollection<string>? newInstallGuids = null) =>
        // One after the other: a run that began earlier must not overwrite the result of a later one.
        _resolving = ResolveAfterAsync(_resolving, newInstallGuids ?? []);

    /// <summary>Adds folders that are packages themselves, wherever they lie. Nothing happens if all are known.</summary>
    public Task RegisterExternalPackagesAsync(IEnumerable<DirectoryInfo> dirs, IReadOnlyCollection<string>? newInstallGuids = null)
    {
        int before = _externalPackageDirs.Count;
        _externalPackageDirs.AddRange(dirs.Where(dir => !_externalPackageDirs.Exists(known => known.FullName == dir.FullName)));
        return _externalPackageDirs.Count > before ? ResolveAndApplyAsync(newInstallGuids) : Task.CompletedTask;
    }

    public Task UnregisterExternalPackagesAsync(IEnumerable<DirectoryInfo> dirs)
    {
        HashSet<string> gone = [.. dirs.Select(dir => dir.FullName)];
        return _externalPackageDirs.RemoveAll(dir => gone.Contains(dir.FullName)) > 0 ? ResolveAndApplyAsync() : Task.CompletedTask;
    }

    /// <summary>Whether a folder of the player's is meant for this system. Its name says so.</summary>
    internal static bool VerifyPackageName(string name, bool isWindows) =>
        !isWindows || !name.Contains('(') &&
        (name.Contains("lua", StringComparison.OrdinalIgnoreCase) || name.StartsWith("Universal_") || name.StartsWith("StandaloneWindows64_"));

    private async Task ResolveAfterAsync(Task before, IReadOnlyCollection<string> newInstallGuids)
    {
        await before.ConfigureAwait(ConfigureAwaitOptions.ContinueOnCapturedContext | ConfigureAwaitOptions.SuppressThrowing);

        OrderedDictionary<string, PackageOriginKind> folders = ListFolders();
        string[] fresh = [.. folders.Keys.Where(folder => !_dirRawCache.ContainsKey(folder))];
        if (fresh.Length > 0)
        {
            RawPackage?[] found = await Work.Run(
                () => Array.ConvertAll(fresh, folder => DirectoryPackageSource.TryBuild(new DirectoryInfo(folder), folders[folder])), "reading packages");
            for (int i = 0; i < fresh.Length; i++)
                _dirRawCache[fresh[i]] = found[i];
        }

        foreach (string folder in _dirRawCache.Keys.Where(folder => !folders.ContainsKey(folder)).ToArray())
            _dirRawCache.Remove(folder);

        ResolveResult result = PackageResolver.Resolve([.. folders.Keys.Select(folder => _dirRawCache[folder]).OfType<RawPackage>()]);
        List<ResolvedPackage> added = Packages.Apply(result, newInstallGuids);
        if (Registry is not null)
            await Registry.OnPackagesAddedAsync(added);
    }

    /// <summary>Every folder that should be a package. The game's own come first.</summary>
    private OrderedDictionary<string, PackageOriginKind> ListFolders()
    {
        var folders = new OrderedDictionary<string, PackageOriginKind>(StringComparer.OrdinalIgnoreCase);
        void Add(IEnumerable<DirectoryInfo> found, PackageOriginKind origin)
        {
            foreach (DirectoryInfo folder in found)
                folders.TryAdd(folder.FullName, origin);
        }

        Add(_config.BuiltInRoots.SelectMany(DirectoryPackageSource.ExpandRoot), PackageOriginKind.BuiltIn);
        if (!GameDataManager.isSupervisedVersion)
        {
            Add(_config.ModRoots.SelectMany(DirectoryPackageSource.ExpandRoot)
                .Where(folder => VerifyPackageName(folder.Name, OperatingSystem.IsWindows())), PackageOriginKind.UserDirectory);
        }

        Add(_externalPackageDirs, PackageOriginKind.UserDirectory);
        return folders;
    }
}
