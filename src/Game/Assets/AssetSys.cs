namespace Vantrel.Core.AssetSystem;

/// <summary>Shortcuts to the running asset system. Until it has started, the properties are null, and most methods throw.</summary>
public static class AssetSys
{
    public static AssetSystemEntry? Entry => AssetSystemEntry.Instance;
    public static BundleLoadScheduler? Scheduler => Entry?.Scheduler;
    public static PackageRegistry? Packages => Entry?.Packages;
    public static AssetRegistryHub? Registry => Entry?.Registry;
    public static AssetSystemMetrics? Metrics => Entry?.Metrics;

    private static AssetSystemEntry Running => Entry ?? throw new InvalidOperationException("The asset system is not running.");

    public static Task<IAssetHandle<T>?> LoadAsync<T>(string bundleName, LoadOptions options = default, CancellationToken ct = default) where T : EngineObject =>
        Running.Scheduler.LoadAssetAsync<T>(bundleName, options, ct);

    public static Task<IAssetHandle?> LoadBundleOnlyAsync(string bundleName, LoadOptions options = default, CancellationToken ct = default) =>
        Running.Scheduler.LoadBundleOnlyAsync(bundleName, options, ct);

    /// <inheritdoc cref="BundleLoadScheduler.FlushIdle"/>
    public static void FlushIdle() => Scheduler?.FlushIdle();

    public static Task RegisterExternalPackagesAsync(IEnumerable<DirectoryInfo>? dirs, IEnumerable<string>? newInstallGuids = null, CancellationToken ct = default) =>
        Running.RegisterExternalPackagesAsync(dirs, newInstallGuids, ct);

    public static Task RegisterNestedExternalPackagesAsync(IEnumerable<DirectoryInfo>? dirs, IEnumerable<string>? newInstallGuids = null, CancellationToken ct = default) =>
        Running.RegisterNestedExternalPackagesAsync(dirs, newInstallGuids, ct);

    public static Task UnregisterExternalPackagesAsync(IEnumerable<DirectoryInfo> dirs, CancellationToken ct = default) => Running.UnregisterExternalPackagesAsync(dirs, ct);
    public static Task LoadProvisionalBuiltInAsync(CancellationToken ct = default) => Running.LoadProvisionalBuiltInAsync(ct);
    public static Task RescanAsync(CancellationToken ct = default) => Running.RescanAsync(ct);

    public static Task<ResolvedPackage?> InstallExtractedPackageAsync(DirectoryInfo? extractedRoot, CancellationToken ct = default) =>
        Running.InstallExtractedPackageAsync(extractedRoot, ct);

    public static Task<ResolvedPackage?> InstallPackageArchiveAsync(
        DirectoryInfo modRoot, FileInfo? archive, string folderPrefix, string installedMarkerExt, CancellationToken ct = default) =>
        Running.InstallPackageArchiveAsync(modRoot, archive, folderPrefix, installedMarkerExt, ct);

    public static Task UncompressFromZipAsync(string archivePath, string outFolder, CancellationToken ct = default) =>
        AssetSystemEntry.UncompressFromZipAsync(archivePath, outFolder, ct);

    public static IReadOnlyList<IModPackageView> GetResolvedViews() => Running.Packages.GetResolvedViews();
    public static IReadOnlyList<IModPackageView> GetUnresolvedViews() => Running.Packages.GetUnresolvedViews();
    public static IReadOnlyList<IModPackageView> GetNewlyInstalledViews() => Running.Packages.GetNewlyInstalledViews();
}
