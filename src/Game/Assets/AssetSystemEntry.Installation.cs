using System.Text.RegularExpressions;

namespace Vantrel.Core.AssetSystem;

/// <summary>
/// Installs archives as packages. Archives may come from strangers, so a refused one stays where it is and changes nothing. It is reported in
/// the log and in the player's news.
/// </summary>
public sealed partial class AssetSystemEntry
{
    private const string InstalledMarker = "installed";

    /// <summary>
    /// Finds the operating system in the name of a download from the workshop, as in "PLATFORM_WIN64" or "Platform1". The word "platform"
    /// alone does not match, since a mod's own name may contain it.
    /// </summary>
    [GeneratedRegex("platform_?(win64|android|ios|[1-3])", RegexOptions.IgnoreCase | RegexOptions.CultureInvariant)]
    private static partial Regex WorkshopBuild();

    /// <summary>Limits installation to one archive at a time, since two archives may belong in the same folder.</summary>
    private readonly PriorityLoadGate _unpacking = new(1);

    /// <summary>Unpacks in the background. Entries that would be written outside the folder are skipped.</summary>
    public static Task UncompressFromZipAsync(string archivePath, string outFolder, CancellationToken ct = default) => Work.Run(
        () => ZipFolder.Unpack(archivePath, outFolder, ReportSkippedFolder, ct),
        $"unpacking {Path.GetFileName(archivePath)}");

    /// <summary>As <see cref="UncompressFromZipAsync"/>, but replaces the whole folder or changes nothing. A failure is logged.</summary>
    public static Task SafeUncompressAsync(string archive, string outFolder, bool deleteAfter, CancellationToken ct = default) => Work.Run(() =>
    {
        var folder = new FolderReplacement(outFolder);
        var skipped = new SkippedEntries();
        try
        {
            folder.Prepare();
            ZipFolder.Unpack(archive, folder.Fresh, skipped.Add, ct, bytes => PackageArchive.CheckSize(archive, folder.Fresh, bytes));
            folder.Swap(then: () =>
            {
                if (deleteAfter && skipped.IsEmpty)
                    RetryingFile.Delete(archive);
                else if (deleteAfter)
                    skipped.Report(archive, MarkAsDone(new FileInfo(archive)));
            });
        }
        catch (Exception e)
        {
            ResourceLog.ErrorWithCause($"Failed to uncompress {archive}: {e.Message}", e);
            InstallReports.AddError(archive, e);
        }
        finally
        {
            folder.CleanUp();
        }
    }, $"unpacking {Path.GetFileName(archive)}");

    /// <summary>The guid of an unpacked package; null if none can be read.</summary>
    public static async Task<string?> ReadPackageGuidAsync(DirectoryInfo root, CancellationToken ct = default) => (await Work.Run(() => ReadIdentity(root.FullName, out _)).WaitAsync(ct))?.Guid;

    /// <summary>Installs the archives that players have put into the "Installs" folder of each mod folder.</summary>
    public async Task InstallModPacksAsync(CancellationToken ct = default)
    {
        foreach (DirectoryInfo root in _config.ModRoots)
        {
            try
            {
                // Unpack all archives before registering any package: the packages may depend on each other.
                var all = new List<Unpacked>();
                foreach (FileInfo archive in await Work.Run(() => FindWaitingAsync(root, ct)))
                {
                    if (await UnpackAsync(root, archive, "", InstalledMarker, ct) is { } unpacked)
                        all.Add(unpacked);
                }

                if (all.Count > 0)
                    await RegisterAsync(all, ct);
            }
            catch (Exception e) when (e is not OperationCanceledException)
            {
                ResourceLog.ErrorWithCause($"Failed to process installs under {root.FullName}: {e.Message}", e);
            }
        }
    }

    /// <summary>
    /// Installs an archive into the package's folder or a new one, and marks the archive as installed. An archive older than the installed
    /// version waits until that has been removed.
    /// </summary>
    /// <returns>Null if the archive was not installed, or its package is not in the game afterwards; the log has the reason.</returns>
    public async Task<ResolvedPackage?> InstallPackageArchiveAsync(
        DirectoryInfo modRoot, FileInfo? archive, string folderPrefix, string installedMarkerExt, CancellationToken ct = default) =>
        await UnpackAsync(modRoot, archive, folderPrefix, installedMarkerExt, ct) is { } unpacked ? (await RegisterAsync([unpacked], ct))[0] : null;

    /// <summary>Registers a folder as a new or updated package.</summary>
    /// <returns>Null if the package is not in the game afterwards; the log has the reason.</returns>
    public async Task<ResolvedPackage?> InstallExtractedPackageAsync(DirectoryInfo? extractedRoot, CancellationToken ct = default)
    {
        if (extractedRoot is null || !Directory.Exists(extractedRoot.FullName))
            ResourceLog.Error($"Install aborted: folder missing at {extractedRoot?.FullName}");
        else if (await ReadPackageGuidAsync(extractedRoot, ct) is { } guid)
            return (await RegisterAsync([new Unpacked(extractedRoot, guid)], ct))[0];
        else
            ReportNoPackage(extractedRoot.FullName);
        return null;
    }

    /// <summary>
    /// A folder name that marks a package on every system. On Windows, the game ignores packages in folders with other names, and players copy
    /// their mods from Linux to Windows.
    /// </summary>
    internal static string FolderNameOf(string package) =>
        VerifyPackageName(package, isWindows: true) ? package : "Universal_" + package.Replace("(", "").Replace(")", "");

    /// <param name="target">The package's folder, or the archive that contains it.</param>
    /// <param name="fault">The reason if the result is null.</param>
    private static Identity? ReadIdentity(string target, out string fault)
    {
        fault = $"it has no {ModPackageInfo.FileName} with a guid";
        try
        {
            return PackageFiles.ReadMetadata(target) is { } info && info.guid.Trim() is { Length: > 0 } guid ? new Identity(guid, info.modVersion) : null;
        }
        catch (Exception e) when (e is BadDataException or IOException or UnauthorizedAccessException)
        {
            fault = $"{ModPackageInfo.FileName}: {e.Message}";
            ResourceLog.Error($"Failed to read package.json at {Path.Combine(target, ModPackageInfo.FileName)}: {e.Message}");
            return null;
        }
    }

    /// <summary>
    /// Finds the folder and the version of an installed package. If several folders contain it, returns the newest version.
    /// </summary>
    private static (string? Folder, int Version) FindInstalled(IEnumerable<DirectoryInfo> folders, string guid)
    {
        (string? Folder, int Version) found = default;
        foreach (DirectoryInfo folder in folders)
        {
            if (ReadIdentity(folder.FullName, out _) is { } other && other.Guid == guid && (found.Folder is null || other.Version > found.Version))
                found = (folder.FullName, other.Version);
        }

        return found;
    }

    internal static void ReportSkippedFolder(string entry, string fault) => ResourceLog.Error($"Zip entry {fault}, skipped: {entry}");

    private static void ReportNoPackage(string folder) => ResourceLog.Error($"Install aborted: invalid or missing package.json at {folder}");

    /// <summary>Finds the files that match a pattern, also in subfolders, which unpacked zips may have created.</summary>
    private static FileInfo[] FilesOf(DirectoryInfo folder, string pattern) =>
        [.. FileTree.Below(folder).Where(file => PackageFiles.Matches(pattern, file.Name)).OrderBy(static file => file.Name, StringComparer.Ordinal)];

    /// <summary>
    /// Moves an archive into a folder, with a number behind its name if the name is taken. It replaces the other archive only if that one is
    /// damaged, or contains the same package in no newer version.
    /// </summary>
    /// <returns>The archive's new path.</returns>
    private static string MoveArchive(FileInfo archive, string folder, string extension)
    {
        string stem = Path.Combine(folder, Path.GetFileNameWithoutExtension(archive.Name)), place = stem + extension;
        TryRead(archive.FullName, out ModPackageInfo? package);
        for (int number = 2; File.Exists(place) && TryRead(place, out ModPackageInfo? other) && (package is null || other?.guid != package.guid || other.modVersion > package.modVersion); number++)
            place = $"{stem}-{number}{extension}";
        RetryingFile.Move(archive.FullName, place, overwrite: true);
        return place;
    }

    /// <summary>
    /// Reads the package's description from an archive. Returns false for a damaged archive, and true without a description for one that is not
    /// a package.
    /// </summary>
    private static bool TryRead(string archive, out ModPackageInfo? package)
    {
        package = null;
        try
        {
            package = PackageFiles.ReadMetadata(archive);
            return true;
        }
        catch (Exception e) when (e is BadDataException or InvalidDataException)
        {
            return false;
        }
    }

    /// <summary>Renames an archive, so that the game does not install it again. The player keeps it.</summary>
    /// <returns>The archive's new path.</returns>
    public static string MarkAsDone(FileInfo archive, string marker = InstalledMarker) => MoveArchive(archive, archive.DirectoryName!, $".{marker}");

    private static void LeaveToWorkshop(FileInfo download)
    {
        try
        {
            if (ResourceConsts.GetWorkshopLocalDir() is { } cache)
                MoveArchive(download, cache.FullName, download.Extension);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            ResourceLog.Error($"Failed to redirect {download.Name} to workshop cache: {e.Message}");
        }
    }

    /// <summary>
    /// Finds the archives to install in this folder. Before that, cleans up after interrupted installations, and moves archives of the workshop
    /// to its own folder.
    /// </summary>
    private static async Task<List<FileInfo>> FindWaitingAsync(DirectoryInfo root, CancellationToken ct)
    {
        DirectoryInfo installs = Directory.CreateDirectory(Path.Combine(root.FullName, ResourceConsts.INSTALLS_DIR));
        FolderReplacement.RecoverAll(root.FullName);
        FolderReplacement.RecoverAll(installs.FullName);
        List<FileInfo> archives = await OpenZipsAsync(installs, mayHoldZips: true, ct);
        foreach (FileInfo download in FilesOf(installs, "*.modpack").Where(static file => WorkshopBuild().IsMatch(file.Name)))
            LeaveToWorkshop(download);
        archives.AddRange(FilesOf(installs, "*.modpack"));

        // Sort by version: if there are several versions of a package, the newest is installed last, and does not make the others outdated.
        return [.. archives.OrderBy(VersionOf)];
    }

    /// <summary>The version of the package in an archive; 0 if it cannot be read, which is reported when the archive is installed.</summary>
    private static int VersionOf(FileInfo archive)
    {
        try
        {
            return PackageFiles.ReadMetadata(archive.FullName)?.modVersion ?? 0;
        }
        catch (Exception e) when (e is BadDataException or InvalidDataException or IOException or UnauthorizedAccessException)
        {
            return 0;
        }
    }

    /// <summary>Unpacks zips that contain archives, each into its own folder, since archives from different zips may have the same name.</summary>
    /// <returns>The zips that are packages themselves.</returns>
    private static async Task<List<FileInfo>> OpenZipsAsync(DirectoryInfo folder, bool mayHoldZips, CancellationToken ct)
    {
        var packages = new List<FileInfo>();
        foreach (FileInfo zip in FilesOf(folder, "*.zip"))
        {
            try
            {
                if (PackageArchive.IsPackage(zip.FullName))
                {
                    packages.Add(zip);
                }
                else if (mayHoldZips && PackageArchive.IsCarrier(zip.FullName))
                {
                    var content = new DirectoryInfo(FindFreeName(Path.ChangeExtension(zip.FullName, null)));
                    await SafeUncompressAsync(zip.FullName, content.FullName, deleteAfter: true, ct);
                    if (Directory.Exists(content.FullName))
                        packages.AddRange(await OpenZipsAsync(content, mayHoldZips: false, ct));
                }
                else
                {
                    const string fault = "it holds neither one package nor archives of packages";
                    ResourceLog.Error($"{zip.Name} stays where it is: {fault}");
                    InstallReports.AddError(zip.FullName, fault);
                }
            }
            catch (Exception e) when (e is InvalidDataException or IOException or UnauthorizedAccessException)
            {
                ResourceLog.Error($"Failed to uncompress {zip.FullName}: {e.Message}");
                InstallReports.AddError(zip.FullName, e);
            }
        }

        return packages;
    }

    internal static string FindFreeName(string path)
    {
        string free = path;
        for (int number = 2; Path.Exists(free); number++)
            free = $"{path}-{number}";
        return free;
    }

    private async Task<Unpacked?> UnpackAsync(DirectoryInfo modRoot, FileInfo? archive, string folderPrefix, string markerExt, CancellationToken ct)
    {
        if (archive is null || !File.Exists(archive.FullName))
        {
            ResourceLog.Error($"Install aborted: archive missing at {archive?.FullName}");
            return null;
        }

        // The archive's name becomes a folder name: "..modpack" must not stand for the mod folder, nor "...modpack" for its parent.
        string stem = Path.GetFileNameWithoutExtension(archive.Name), name = folderPrefix + stem;
        if (stem.Trim('.', ' ').Length == 0 || ResourceConsts.IsReservedName(name) || !IOHelper.IsPlainFileName(name))
        {
            ResourceLog.Error($"Install aborted: a package cannot have the name of {archive.Name}");
            InstallReports.AddError(archive.FullName, new IOException("a package cannot have this name"));
            return null;
        }

        await _unpacking.WaitAsync(highPriority: false);
        try
        {
            return await Work.Run(() => Unpack(modRoot, archive, name, markerExt, ct), $"unpacking {archive.Name}");
        }
        catch (Exception e)
        {
            ResourceLog.ErrorWithCause($"Install aborted: extract failed for {archive.Name}: {e.Message}", e);
            InstallReports.AddError(archive.FullName, e);
            return null;
        }
        finally
        {
            _unpacking.Release();
        }
    }

    private static Unpacked? Unpack(DirectoryInfo modRoot, FileInfo archive, string name, string markerExt, CancellationToken ct)
    {
        string fault = "it does not hold exactly one package";
        if (!PackageArchive.IsPackage(archive.FullName) || ReadIdentity(archive.FullName, out fault) is not { } package)
        {
            ReportNoPackage(archive.FullName);
            InstallReports.AddError(archive.FullName, fault);
            return null;
        }

        (string? known, int version) = FindInstalled(DirectoryPackageSource.ExpandRoot(modRoot).Where(static folder => VerifyPackageName(folder.Name, OperatingSystem.IsWindows())), package.Guid);

        // The workshop may have installed the package, too. The game uses the newer one.
        var workshop = new DirectoryInfo(Path.Combine(modRoot.FullName, ResourceConsts.WORKSHOP_DIR));
        version = Math.Max(version, FindInstalled(DirectoryPackageSource.ExpandRoot(workshop), package.Guid).Version);
        if (version > package.Version)
        {
            string reason = $"it is version {package.Version}, and version {version} is installed";
            ResourceLog.Log($"{archive.Name} ({package.Guid}) is passed over: {reason}");
            InstallReports.AddError(archive.FullName, new IOException(reason));
            return null;
        }

        // Use the known folder, whatever the name of the archive: a new version may have another name, and another package the same name.
        string path = known ?? FindFreeName(Path.Combine(modRoot.FullName, FolderNameOf(name)));
        var folder = new FolderReplacement(path);
        var skipped = new SkippedEntries();
        try
        {
            folder.Prepare();
            PackageArchive.Unpack(archive.FullName, folder.Fresh, skipped.Add, ct);
            if (ReadIdentity(folder.Fresh, out _) != package)
                throw new BadDataException($"its {ModPackageInfo.FileName} was skipped");
            folder.Swap(then: () => skipped.Report(archive.FullName, MarkAsDone(archive, markerExt)));
            return new Unpacked(new DirectoryInfo(path), package.Guid);
        }
        finally
        {
            folder.CleanUp();
        }
    }

    private async Task<List<ResolvedPackage?>> RegisterAsync(List<Unpacked> all, CancellationToken ct)
    {
        _changedDirs.UnionWith(all.Select(static unpacked => PathOf(unpacked.Folder)));
        AppendExternalDirs(all.Select(static unpacked => unpacked.Folder));
        await ResolveAndApplyAsync(all.Select(static unpacked => unpacked.Guid), ct);
        return all.ConvertAll(unpacked =>
        {
            if (Packages.TryGetResolved(unpacked.Guid, out ResolvedPackage? package))
                ResourceLog.Log($"Installed {package.PackageName} ({unpacked.Guid}) at {unpacked.Folder.FullName}");
            else
                ResourceLog.Error($"Install failed: {unpacked.Guid} at {unpacked.Folder.FullName} — {DescribeUnresolved(unpacked.Guid)}");
            return package;
        });
    }

    private sealed record Identity(string Guid, int Version);

    private sealed record Unpacked(DirectoryInfo Folder, string Guid);

    /// <summary>The entries that were skipped in an archive. The player keeps the archive, and is told where it is.</summary>
    private sealed class SkippedEntries
    {
        private const int MaxNamesShown = 5;

        private readonly List<string> _names = [];

        public bool IsEmpty => _names.Count == 0;

        public void Add(string entry, string fault)
        {
            ReportSkippedFolder(entry, fault);
            _names.Add(entry);
        }

        /// <param name="now">The archive's new name.</param>
        public void Report(string archive, string now)
        {
            if (!IsEmpty)
                InstallReports.Add(archive, () => $"{LocalizationManager.Format("ModFilesSkipped", now)}\n{string.Join('\n', _names.Take(MaxNamesShown))}{(_names.Count > MaxNamesShown ? "\n…" : "")}");
        }
    }
}
