/*
 * Brings the stored subscriptions into line with the archives and package folders on the disk.
 * Importing turns archives into subscriptions that wait for installation, and recovering turns
 * package folders without a valid subscription into installed ones. Registering reads only the
 * store, so it must come after recovering to include those packages. Files are read inside
 * Work.Run, while the store is changed only after the await. Each step saves the store once, and
 * only if something changed, except registering, which changes nothing in it.
 */
using Frontend.Runtime.Impl.WorkshopImpl.Extension;
using WorkshopNetwork.Common;

namespace Frontend.Runtime.Impl.WorkshopImpl.Manager;

/// <summary>Synchronizes the subscriptions in the profile with the files on the disk, before the game looks for packages.</summary>
public sealed class WorkshopLocalDiscovery
{
    private readonly WorkshopSubscriptionStore _store;

    public WorkshopLocalDiscovery(WorkshopSubscriptionStore store)
    {
        _store = store;
        try
        {
            Directory.CreateDirectory(WorkshopPackageInstaller.InstallRoot);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            // Ignore the error: if the folder cannot be created, no packages are installed either. The game tells the player about missing write
            // access when it saves.
        }
    }

    /// <summary>
    /// Creates subscriptions for the archives in the import folder. Archives for other systems, outdated ones, and those without a description
    /// are renamed.
    /// </summary>
    public async Task ImportLocalModpacksAsync()
    {
        if (ResourceConsts.GetWorkshopLocalDir() is not { } folder)
            return;

        bool isChanged = false;
        // GetFiles returns a finished array, so renaming an archive inside the loop does not
        // disturb it.
        foreach (FileInfo archive in folder.GetFiles("*.modpack"))
        {
            try
            {
                // The operator |= evaluates its right side even if isChanged is already true, so
                // no archive is left out.
                isChanged |= await TryImportModpackAsync(archive);
            }
            catch (Exception e) when (e is BadDataException or InvalidDataException or IOException or UnauthorizedAccessException)
            {
                // An error concerns one archive only, and the loop goes on. The archive is not
                // marked as done, so the next import tries it again.
                ResourceLog.Error($"Failed to import local modpack {archive.FullName}: {e.Message}");
                InstallReports.AddError(archive.FullName, e);
            }
        }

        if (isChanged)
            _store.Save();
    }

    /// <summary>Adds subscriptions for installed packages that have none, and corrects outdated ones.</summary>
    public async Task RecoverOrphanInstallsAsync()
    {
        // A waiting package counts without a look at the disk, so that the old folder does not
        // overwrite its pending version. An installed one counts only if its folder exists; if the
        // folder was moved, the entry is corrected below.
        HashSet<string> tracked =
        [
            .. _store.All.Where(static info => info.subscriptionStage == WorkshopSubscriptionStage.PendingInstall
                || (info.subscriptionStage == WorkshopSubscriptionStage.Installed && Directory.Exists(info.installFolder))).Select(static info => info.guid)
        ];
        bool isChanged = false;
        foreach ((string folder, ModPackageInfo manifest) in await Work.Run(FindInstalled))
        {
            string guid = manifest.guid.Trim();
            Platform platform = LobbyExtension.ToWorkshop(manifest.buildTarget);
            if (!tracked.Contains(guid))
            {
                // The GUID comes from a file on the disk, and must be able to name a folder.
                if (!WorkshopPackageInstaller.IsSafeGuid(guid))
                    continue;

                WorkshopSubscribeInfo info = _store.Upsert(guid, manifest.modVersion, folder, manifest.GetModMame(LocalizationManager.lang));
                // An unspecified platform leaves the recorded one as it is.
                if (platform != Platform.PlatformUnspecified)
                    info.platform = (int)platform;
                // Keeps a server that is already recorded, whereas an import overwrites it.
                info.server ??= "";
                info.subscriptionStage = WorkshopSubscriptionStage.Installed;
                ResourceLog.Log($"Recover installed file from local: {info.packageName} ({guid}) version {info.version}");
                isChanged = true;
            }
            else if (platform != Platform.PlatformUnspecified && _store.TryGet(guid, out WorkshopSubscribeInfo? known) && known.platform == 0)
            {
                // Only fills in a missing platform; a recorded one is not compared with the
                // manifest.
                known.platform = (int)platform;
                isChanged = true;
            }
        }

        if (isChanged)
            _store.Save();
    }

    /// <summary>Registers the folders of installed packages with the game.</summary>
    public Task RegisterInstalledDirsAsync()
    {
        // In the supervised version only required packages pass, so ForceInstallPackageGuids must
        // be filled before this call. The stage is not checked: a package that waits for an update
        // is registered too if its folder exists.
        DirectoryInfo[] folders =
        [
            .. _store.All.Where(static info => (!GameDataManager.isSupervisedVersion || WorkshopService.ForceInstallPackageGuids.Contains(info.guid))
                && WorkshopService.IsFileInBuiltInBundle(info.guid) && Directory.Exists(info.installFolder)).Select(static info => new DirectoryInfo(info.installFolder))
        ];
        return folders.Length == 0 ? Task.CompletedTask : AssetBundleManager.RegisterExternalPackagesAsync(folders);
    }

    /// <summary>
    /// Finds packages by their description files below the install root. It does not touch the
    /// store, so it can run inside Work.Run.
    /// </summary>
    private static List<(string Folder, ModPackageInfo Manifest)> FindInstalled()
    {
        var found = new List<(string, ModPackageInfo)>();
        foreach (FileInfo description in FileTree.Below(new DirectoryInfo(WorkshopPackageInstaller.InstallRoot), ModPackageInfo.FileName))
        {
            string folder = description.DirectoryName!;
            // Tests only the start of the relative path: ".a/b" is skipped and "a/.b" is not. A
            // description directly in the root gives "." and is skipped, too.
            if (Path.GetRelativePath(WorkshopPackageInstaller.InstallRoot, folder).StartsWith('.'))
                continue;   // left from an interrupted installation

            try
            {
                if (PackageFiles.ReadMetadata(folder) is { } manifest)
                    found.Add((folder, manifest));
            }
            catch (Exception e) when (e is BadDataException or IOException or UnauthorizedAccessException)
            {
                // An unreadable description costs only its own package; the search goes on.
                ResourceLog.Error($"Failed to read {description.FullName}: {e.Message}");
            }
        }

        return found;
    }

    /// <summary>Whether the recorded version is installed, or waits for its installation.</summary>
    private static bool IsInstalledVersion(WorkshopSubscribeInfo info) => info.subscriptionStage switch
    {
        WorkshopSubscriptionStage.Installed => Directory.Exists(info.installFolder),
        WorkshopSubscriptionStage.PendingInstall => File.Exists(info.modPackFilePath),
        _ => false
    };

    /// <summary>
    /// Adds a subscription for the archive. False if the archive is not to be installed; the log has the reason.
    /// </summary>
    private async Task<bool> TryImportModpackAsync(FileInfo archive)
    {
        (ModPackageInfo? manifest, string guid) = await Work.Run(() =>
        {
            ModPackageInfo? read = PackageFiles.ReadMetadata(archive.FullName);
            // The exception is caught by the import loop, which logs and reports it.
            if (read is not null && !PackageArchive.IsPackage(archive.FullName))
                throw new BadDataException("it holds several packages");
            // The GUID is empty only without a manifest, and that case returns before the GUID is
            // used.
            return (read, read?.GetGuid(archive) ?? "");
        });
        // The test for null must come first, because the second one reads the manifest.
        if (manifest is null || !LobbyExtension.AssetTargets.Contains(LobbyExtension.ToWorkshop(manifest.buildTarget)))
        {
            string fault = manifest is null ? $"it has no {ModPackageInfo.FileName}" : $"it was built for '{manifest.buildTarget}'";
            ResourceLog.Log($"{archive.Name} is passed over: {fault}");
            AssetSystemEntry.MarkAsDone(archive);
            InstallReports.AddError(archive.FullName, fault);
            return false;
        }

        // Must precede GetInstallFolder, which gets the GUID to determine the folder.
        if (!WorkshopPackageInstaller.IsSafeGuid(guid))
            throw new BadDataException($"its GUID '{guid}' cannot name a folder");
        // Only a newer version that is really there wins. With version 5 installed, an archive of
        // version 4 is passed over, but version 5 is imported again. If the folder of version 5 is
        // gone, version 4 is accepted.
        if (_store.TryGet(guid, out WorkshopSubscribeInfo? known) && known.version > manifest.modVersion && IsInstalledVersion(known))
        {
            ResourceLog.Log($"{archive.Name} is passed over: it is version {manifest.modVersion} of {guid}, and there is version {known.version}");
            AssetSystemEntry.MarkAsDone(archive);
            return false;
        }

        WorkshopSubscribeInfo info = _store.Upsert(guid, manifest.modVersion, WorkshopPackageInstaller.GetInstallFolder(guid), manifest.GetModMame(LocalizationManager.lang));
        info.platform = (int)LobbyExtension.ToWorkshop(manifest.buildTarget);
        info.modPackFilePath = archive.FullName;
        info.server = "";
        // Also replaces the stage Installed, so an installed package waits for installation again.
        // Returning true makes the caller save the store.
        info.subscriptionStage = WorkshopSubscriptionStage.PendingInstall;
        ResourceLog.Log($"Import {manifest.guid} from local cached files");
        return true;
    }
}
