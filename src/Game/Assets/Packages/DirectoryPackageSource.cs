namespace Vantrel.Core.AssetSystem;

/// <summary>Finds packages in folders. Everything in such a folder belongs to the package.</summary>
public sealed class DirectoryPackageSource(string sourceId, IEnumerable<DirectoryInfo> packageDirs, PackageOriginKind origin = PackageOriginKind.UserDirectory)
    : IPackageSource
{
    private readonly DirectoryInfo[] _packageDirs = [.. packageDirs];

    public string SourceId => sourceId;

    public Task<IReadOnlyList<RawPackage>> DiscoverAsync(CancellationToken ct = default) => Work.Run<IReadOnlyList<RawPackage>>(() =>
    [
        .. _packageDirs.Select(folder =>
        {
            ct.ThrowIfCancellationRequested();
            return TryBuild(folder, origin);
        }).OfType<RawPackage>().Select(package => package with { Source = this })
    ], "reading packages");

    /// <summary>The folders directly below a root; none if it does not exist.</summary>
    public static IEnumerable<DirectoryInfo> ExpandRoot(DirectoryInfo root) =>
        // Sort: file systems list folders in different orders, and of otherwise equal packages the first one wins.
        Directory.Exists(root.FullName) ? root.EnumerateDirectories().OrderBy(folder => folder.Name, StringComparer.Ordinal) : [];

    /// <summary>Reads one folder, on any thread. Null if it does not exist, or cannot be read, which is logged.</summary>
    public static RawPackage? TryBuild(DirectoryInfo folder, PackageOriginKind origin)
    {
        try
        {
            if (!folder.Exists)
                return null;

            string place = PackageFiles.FolderOf(folder.FullName);
            bool Has(string file) => File.Exists(Path.Combine(place, file));

            ModPackageInfo info = ReadMetadata(folder, out string? fault);
            return new RawPackage(folder.FullName, info, FilesOf(folder), origin) { HasManifest = Has(PackageFiles.ManifestMark) && Has(PackageFiles.ManifestBundle), MetadataFault = fault };
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            ResourceLog.Error($"The package {folder.FullName} cannot be read: {e.Message}");
            return null;
        }
    }

    private static ModPackageInfo ReadMetadata(DirectoryInfo folder, out string? fault)
    {
        fault = null;
        try
        {
            if (PackageFiles.ReadMetadata(folder.FullName) is { } info)
                return info;
        }
        catch (Exception e) when (e is BadDataException or IOException or UnauthorizedAccessException)
        {
            fault = e.Message;
        }

        return new ModPackageInfo { modName = folder.Name, guid = folder.FullName };
    }

    private static IPackageFile[] FilesOf(DirectoryInfo folder) =>
    [
        .. folder.EnumerateFiles("*", SearchOption.AllDirectories)
            .Select(file => new DirectoryPackageFile(file, Path.GetRelativePath(folder.FullName, file.FullName).Replace('\\', '/')))
            .OrderBy(file => file.RelativePath, StringComparer.Ordinal)
    ];
}
