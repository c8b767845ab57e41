namespace Vantrel.Core.AssetSystem;

/// <summary>An index file: lists the folders beside it that are packages.</summary>
public sealed class BuiltInPackagesIndex
{
    public List<string> packages = [];
}

/// <summary>Description of a package, with the list of its files. It lies in the package's folder, which need not be searched then.</summary>
public sealed class PackageContentManifest
{
    public string name = "";
    public ModPackageInfo modPackageInfo = new();
    public List<PackageContentEntry> files = [];
}

public sealed class PackageContentEntry
{
    /// <summary>Relative to the package's folder, with slashes of either kind.</summary>
    public string path = "";
    public long size;
    public long hash;
}

/// <summary>Finds the game's own packages through an index.</summary>
/// <param name="buildTarget">The folder below "builtin" in the game's data.</param>
/// <param name="isOptional">Whether the index may be missing, which is then no error.</param>
public sealed class BuiltInPackageSource(string sourceId, string buildTarget, string? indexFileName, bool isOptional) : IPackageSource
{
    public const string DefaultIndexFile = "builtin_packages.json";
    public const string ProvisionalIndexFile = "builtin_provisional_packages.json";

    private readonly string _root = Path.Combine(GamePaths.GameData, ResourceConsts.INDEXED_DIR, buildTarget);

    public string SourceId => sourceId;

    public Task<IReadOnlyList<RawPackage>> DiscoverAsync(CancellationToken ct = default) => Work.Run<IReadOnlyList<RawPackage>>(() =>
    {
        string path = Path.Combine(_root, string.IsNullOrEmpty(indexFileName) ? DefaultIndexFile : indexFileName);
        var index = Read<BuiltInPackagesIndex>(path, isOptional ? null : "Built-in package index missing at", "Failed to parse built-in index");
        return [.. (index?.packages ?? []).Select(folder => TryBuild(folder, ct)).OfType<RawPackage>()];
    }, $"reading {sourceId}");

    private static T? Read<T>(string path, string? missing, string broken) where T : class
    {
        try
        {
            if (File.Exists(path) && File.ReadAllBytes(path) is { Length: > 0 } json)
                return RecordJson.Read<T>(json);
            if (missing is not null)
                ResourceLog.Error($"{missing} {path}");
        }
        catch (Exception e) when (e is BadDataException or IOException or UnauthorizedAccessException)
        {
            ResourceLog.Error($"{broken} {path}: {e.Message}");
        }

        return null;
    }

    private RawPackage? TryBuild(string folder, CancellationToken ct)
    {
        ct.ThrowIfCancellationRequested();
        string root = Path.Combine(_root, folder);
        if (Read<PackageContentManifest>(Path.Combine(root, PackageFiles.ContentList), "Package manifest missing at", "Failed to parse package manifest") is not { } content)
            return null;

        ModPackageInfo info = content.modPackageInfo;
        if (info.guid.Length == 0)
            info = new ModPackageInfo { modName = info.modName.Length > 0 ? info.modName : folder, guid = root };
        IPackageFile[] files = [.. content.files.Select(entry => new BuiltInPackageFile(root, entry.path.Replace('\\', '/'), entry.size))];
        return new RawPackage(root, info, files, PackageOriginKind.BuiltIn)
        {
            Source = this,
            HasManifest = files.Any(static file => file.Name == PackageFiles.ManifestMark) && files.Any(static file => file.Name == PackageFiles.ManifestBundle)
        };
    }

    /// <summary>A file from the package's list, which is trusted to be right about the file's existence and length.</summary>
    private sealed class BuiltInPackageFile(string root, string relativePath, long length) : IPackageFile
    {
        public string Name { get; } = Path.GetFileName(relativePath);
        public string RelativePath => relativePath;
        public long Length => length;
        public bool Exists => true;

        public string GetReadPath() => Path.Combine(root, relativePath);

        public Task<byte[]> ReadAllBytesAsync(CancellationToken ct = default) => Work.Run(ReadAll, $"reading {Name}").WaitAsync(ct);

        public Stream OpenRead() => new MemoryStream(ReadAll());

        private byte[] ReadAll()
        {
            try
            {
                return File.ReadAllBytes(GetReadPath());
            }
            catch (Exception e) when (e is IOException or UnauthorizedAccessException)
            {
                throw new IOException($"Built-in file read failed: {GetReadPath()} ({e.Message})", e);
            }
        }
    }
}
