namespace Vantrel.Core.AssetSystem;

/// <summary>
/// How archives become packages. They come from strangers: one that is refused gets a line in the log, stays where it is, and
/// has changed nothing.
/// </summary>
public sealed partial class AssetSystemEntry
{
    private const string InstalledMarker = "installed";

    /// <summary>Archives are unpacked one after the other: two may be meant for the same folder.</summary>
    private readonly PriorityLoadGate _unpacking = new(1);

    /// <summary>Unpacks in the background. Entries that would land outside the folder are left out.</summary>
    public static Task UncompressFromZipAsync(string archivePath, string outFolder, CancellationToken ct = default) => Work.Run(
        () => ZipFolder.Unpack(archivePath, outFolder, static (name, fault) => ResourceLog.Error($"Zip entry {fault}, skipped: {name}"), ct),
        $"unpacking {Path.GetFileName(archivePath)}");

    /// <summary>The same with a line in the log in place of a failure.</summary>
    public static async Task SafeUncompressAsync(string archive, string outFolder, bool deleteAfter, CancellationToken ct = default)
    {
        try
        {
            await UncompressFromZipAsync(archive, outFolder, ct);
            if (deleteAfter)
                PatientFile.Delete(archive);
        }
        catch (Exception e)
        {
            ResourceLog.Error($"Failed to uncompress {archive}: {e.Message}");
        }
    }

    /// <summary>The identity of an unpacked package; null if it does not tell it.</summary>
    public static async Task<string?> ReadPackageGuidAsync(DirectoryInfo root, CancellationToken ct = default)
    {
        string path = Path.Combine(root.FullName, PackageFiles.Metadata);
        if (!File.Exists(path))
            return null;

        try
        {
            string guid = await Work.Run(() => RecordJson.Read<ModPackageInfo>(File.ReadAllBytes(path)).guid.Trim()).WaitAsync(ct);
            return guid.Length > 0 ? guid : null;
        }
        catch (Exception e) when (e is BadDataException or IOException or UnauthorizedAccessException)
        {
            ResourceLog.Error($"Failed to read package.json at {path}: {e.Message}");
            return null;
        }
    }

    /// <summary>Works through what players have dropped into the "Installs" of each mod folder.</summary>
    public async Task InstallModPacksAsync(CancellationToken ct = default)
    {
        foreach (DirectoryInfo root in _config.ModRoots)
        {
            try
            {
                root.Create();
                var installs = new DirectoryInfo(Path.Combine(root.FullName, ResourceConsts.INSTALLS_DIR));
                if (installs.Exists)
                    await InstallWaitingAsync(root, installs, ct);
            }
            catch (Exception e) when (e is not OperationCanceledException)
            {
                ResourceLog.Error($"Failed to process installs under {root.FullName}: {e.Message}");
            }
        }
    }

    /// <summary>Installs an archive in place of the package's older version, else into the folder of its name, and renames it as done.</summary>
    /// <returns>Null if it is not in the game afterwards; the log says why.</returns>
    public async Task<ResolvedPackage?> InstallPackageArchiveAsync(
        DirectoryInfo modRoot, FileInfo? archive, string folderPrefix, string installedMarkerExt, CancellationToken ct = default) =>
        await UnpackAsync(modRoot, archive, folderPrefix, installedMarkerExt, ct) is { } unpacked ? (await RegisterAsync([unpacked], ct))[0] : null;

    /// <summary>Takes a folder into the game as a package that is new, or newly filled.</summary>
    /// <returns>Null if it is not in the game afterwards; the log says why.</returns>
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

    /// <summary>Where a package can stay: some systems pass over folders of other names at the next start.</summary>
    internal static string FolderNameOf(string package, bool isWindows) =>
        VerifyPackageName(package, isWindows) ? package : "Universal_" + package.Replace("(", "").Replace(")", "");

    private static async Task<string?> FindFolderOfAsync(DirectoryInfo modRoot, string guid, CancellationToken ct)
    {
        foreach (DirectoryInfo folder in modRoot.EnumerateDirectories())
        {
            if (!folder.Name.StartsWith('.') && VerifyPackageName(folder.Name, OperatingSystem.IsWindows()) && await ReadPackageGuidAsync(folder, ct) == guid)
                return folder.FullName;
        }

        return null;
    }

    private static void ReportNoPackage(string folder) => ResourceLog.Error($"Install aborted: invalid or missing package.json at {folder}");

    /// <summary>Also in folders that a zip has brought.</summary>
    private static FileInfo[] FilesOf(DirectoryInfo folder, string pattern) =>
        [.. folder.EnumerateFiles("*", new EnumerationOptions { RecurseSubdirectories = true, AttributesToSkip = FileAttributes.ReparsePoint }).Where(file => PackageFiles.Matches(pattern, file.Name)).OrderBy(static file => file.Name, StringComparer.Ordinal)];

    private static void LeaveToWorkshop(FileInfo download)
    {
        try
        {
            if (ResourceConsts.GetWorkshopLocalDir() is { } cache)
                PatientFile.Move(download.FullName, Path.Combine(cache.FullName, download.Name), overwrite: true);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            ResourceLog.Error($"Failed to redirect {download.Name} to workshop cache: {e.Message}");
        }
    }

    private async Task InstallWaitingAsync(DirectoryInfo root, DirectoryInfo installs, CancellationToken ct)
    {
        foreach (FileInfo carrier in FilesOf(installs, "*.zip"))
            await SafeUncompressAsync(carrier.FullName, installs.FullName, deleteAfter: true, ct);
        foreach (FileInfo download in FilesOf(installs, "*Platform*modpack*"))
            LeaveToWorkshop(download);

        // All are unpacked before any is registered: they may need each other.
        var all = new List<Unpacked>();
        foreach (FileInfo archive in FilesOf(installs, "*.modpack"))
        {
            if (await UnpackAsync(root, archive, "", InstalledMarker, ct) is { } unpacked)
                all.Add(unpacked);
        }

        if (all.Count > 0)
            await RegisterAsync(all, ct);
    }

    private async Task<Unpacked?> UnpackAsync(DirectoryInfo modRoot, FileInfo? archive, string folderPrefix, string markerExt, CancellationToken ct)
    {
        if (archive is null || !File.Exists(archive.FullName))
        {
            ResourceLog.Error($"Install aborted: archive missing at {archive?.FullName}");
            return null;
        }

        // The folder of that name will be replaced: "..modpack" must not stand for the mod folder, nor "...modpack" for its parent.
        string stem = Path.GetFileNameWithoutExtension(archive.Name), name = folderPrefix + stem;
        if (stem.Trim('.', ' ').Length == 0 || ResourceConsts.IsReservedName(name) || !IOHelper.IsPlainFileName(name))
        {
            ResourceLog.Error($"Install aborted: a package cannot have the name of {archive.Name}");
            return null;
        }

        var folder = new FolderSwap(Path.Combine(modRoot.FullName, FolderNameOf(name, OperatingSystem.IsWindows())));
        await _unpacking.WaitAsync(highPriority: false);
        try
        {
            await Work.Run(folder.Prepare);
            await UncompressFromZipAsync(archive.FullName, folder.Fresh, ct);
            if (await ReadPackageGuidAsync(new DirectoryInfo(folder.Fresh), ct) is not { } guid)
            {
                ReportNoPackage(folder.Target);
                return null;
            }

            // A new version may come under another name. Beside the old one it would never be used.
            if (await FindFolderOfAsync(modRoot, guid, ct) is { } known && !known.Equals(folder.Target, StringComparison.OrdinalIgnoreCase))
            {
                var place = new FolderSwap(known);
                await Work.Run(() => place.TakeFrom(folder));
                folder = place;
            }

            await Work.Run(() => folder.Swap(then: () => PatientFile.Move(archive.FullName, Path.ChangeExtension(archive.FullName, markerExt), overwrite: true)));
            return new Unpacked(new DirectoryInfo(folder.Target), guid);
        }
        catch (Exception e)
        {
            ResourceLog.Error($"Install aborted: extract failed for {archive.Name}: {e.Message}");
            return null;
        }
        finally
        {
            await Work.Run(folder.CleanUp);
            _unpacking.Release();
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

    private sealed record Unpacked(DirectoryInfo Folder, string Guid);
}
