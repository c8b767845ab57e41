using Frontend.Runtime.Impl.WorkshopImpl.Helper;
using WorkshopNetwork.Common;

namespace Frontend.Runtime.Impl.WorkshopImpl.Manager;

/// <summary>
/// Installs archives of packages: at once, after the running mode, or, if the package is installed already, at the next start. The old version
/// stays until the new one has been checked.
/// </summary>
public sealed class WorkshopPackageInstaller : IDisposable
{
    private readonly WorkshopSubscriptionStore _store;

    /// <summary>Installed packages with missing dependencies, by their folders.</summary>
    private readonly Dictionary<string, ModPackageInfo> _missingDependencies = [];

    /// <summary>The latest installation run. The next one begins when it has ended: two in one folder would delete each other's files.</summary>
    private Task _lastPass = Task.CompletedTask;

    public WorkshopPackageInstaller(WorkshopSubscriptionStore store)
    {
        _store = store;
        VtrEventManager.AddListener<ModeExitedEvent>(OnModeExited);
    }

    /// <summary>Contains a folder for each package.</summary>
    public static string InstallRoot => Path.GetFullPath(Path.Combine(AssetBundleManager.GetModDir().FullName, ResourceConsts.WORKSHOP_DIR));

    public static string GetInstallFolder(string guid) => Path.Combine(InstallRoot, guid);

    /// <summary>Whether a GUID is safe as a folder name. GUIDs come from untrusted packages.</summary>
    public static bool IsSafeGuid(string guid) => PortableName.IsValid(guid) && guid[0] != '.';

    public void Dispose() => VtrEventManager.RemoveListener<ModeExitedEvent>(OnModeExited);

    public async Task InstallFromDownloadAsync(string archive, ModPackageFileMeta fileMeta)
    {
        if (!WorkshopService.IsFileInBuiltInBundle(fileMeta.Guid) || !IsSafeGuid(fileMeta.Guid))
            return;

        // Update the package in its present folder, which may have another name if the player has copied it there.
        string folder = _store.TryGet(fileMeta.Guid, out WorkshopSubscribeInfo? known) && IsUpdate(known) && IsOwnFolder(known.installFolder)
            ? known.installFolder : GetInstallFolder(fileMeta.Guid);
        WorkshopSubscribeInfo info = _store.Upsert(fileMeta.Guid, fileMeta.Version, folder, "");
        info.modPackFilePath = archive;
        info.subscriptionStage = WorkshopSubscriptionStage.PendingInstall;
        string end;
        if (IsUpdate(info))
        {
            end = "update, applied on next startup";
            Toast("NewContentPendingInstall", info);
        }
        else if (GameModeManager.HasActiveGameMode)
        {
            end = "pending mode exit";
            Toast("NewContentAfterMode", info);
        }
        else
        {
            await InstallPendingRowsAsync(fireInstallEvent: true, includeUpdates: false);
            end = info.subscriptionStage == WorkshopSubscriptionStage.Installed ? "installed" : "not installed yet";
        }

        GameLog.Info(LogModule.Network, $"Download {archive} -> {folder} as {end}");
        _store.SaveAndNotify();
    }

    /// <param name="fireInstallEvent">Whether to register the installed packages. False at the start, when all folders are registered later.</param>
    public Task InstallAllPendingAsync(bool fireInstallEvent) => InstallPendingRowsAsync(fireInstallEvent, includeUpdates: true);

    /// <summary>Deletes the package's folder and unregisters its content. Only the workshop's own folders are ever deleted.</summary>
    /// <returns>False if the folder cannot be deleted, for example because another program uses it. The player has been told then.</returns>
    public async Task<bool> UnregisterAsync(WorkshopSubscribeInfo info)
    {
        if (info.installFolder.Length == 0 || !Directory.Exists(info.installFolder))
        {
            _missingDependencies.Remove(info.installFolder);
            return true;
        }

        string folder = Path.GetFullPath(info.installFolder);
        if (!IsOwnFolder(folder))
        {
            ResourceLog.Error($"{folder} is not below {InstallRoot}, so it stays");
            return true;
        }

        try
        {
            await Work.Run(() => new FolderReplacement(Path.TrimEndingDirectorySeparator(folder)).Remove(), "deleting a package");
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            ResourceLog.Error($"Failed to delete {folder}: {e.Message}");
            GameDialog.Tell(LocalizationManager.Format("ModNotDeleted", info.GetDisplayName(), e.Message));
            return false;
        }

        _missingDependencies.Remove(info.installFolder);
        AssetBundleManager.UnregisterExternalPackagesAsync([new DirectoryInfo(folder)]).Forget("Unregistering a package");
        return true;
    }

    private static bool IsOwnFolder(string folder) => Path.GetFullPath(folder).StartsWith(InstallRoot + Path.DirectorySeparatorChar, StringComparison.Ordinal);

    private static bool IsProcessable(WorkshopSubscribeInfo info) => info.installFolder.Length > 0 && WorkshopService.IsFileInBuiltInBundle(info.guid) && IsSafeGuid(info.guid);

    private static bool IsUpdate(WorkshopSubscribeInfo info) => info.installFolder.Length > 0 && Directory.Exists(info.installFolder);

    private static void Toast(string key, WorkshopSubscribeInfo info) =>
        GameDialog.ShowToast(LocalizationManager.Format(key, info.GetDisplayName()));

    /// <summary>
    /// Unpacks the archive into a temporary folder, checks that it contains the announced package, and only then replaces the installed version.
    /// </summary>
    private static void Unpack(WorkshopSubscribeInfo info)
    {
        Directory.CreateDirectory(InstallRoot);
        var folder = new FolderReplacement(Path.TrimEndingDirectorySeparator(info.installFolder));
        try
        {
            folder.Prepare();
            PackageArchive.Unpack(info.modPackFilePath, folder.Fresh, AssetSystemEntry.ReportSkippedFolder);
            Check(folder.Fresh, info);
            if (WorkshopDownloadCache.Holds(info.modPackFilePath) && InstalledVersion(info) is var installed && installed > info.version)
                throw new BadDataException($"it is older than version {installed}, which is installed");
            folder.Swap(then: static () => { });
        }
        finally
        {
            folder.CleanUp();
        }
    }

    private static void Check(string folder, WorkshopSubscribeInfo info)
    {
        if (PackageFiles.ReadMetadata(folder) is not { } manifest)
            throw new BadDataException($"it has no {ModPackageInfo.FileName}");

        string guid = manifest.guid.Trim();
        if (guid != info.guid && !(guid.Length == 0 && info.guid.StartsWith(ModPackageInfo.AnonymousPrefix, StringComparison.Ordinal)))
            throw new BadDataException($"it is the package '{guid}'");
        if (manifest.modVersion != info.version)
            throw new BadDataException($"it is version {manifest.modVersion}, not {info.version}");
    }

    /// <summary>
    /// The installed version; 0 if there is none, or its description is invalid. Used to refuse downgrades: an attacker who can forge the
    /// connection's datagrams may offer an old version with known faults.
    /// </summary>
    private static int InstalledVersion(WorkshopSubscribeInfo info)
    {
        try
        {
            return PackageFiles.ReadMetadata(info.installFolder)?.modVersion ?? 0;
        }
        catch (BadDataException)
        {
            return 0;
        }
    }

    /// <summary>Discards an invalid archive. The installed version, if any, is used again.</summary>
    private static async Task Discard(WorkshopSubscribeInfo info)
    {
        DeleteArchive(info.modPackFilePath, isBad: true);
        info.modPackFilePath = "";
        info.subscriptionStage = WorkshopSubscriptionStage.Unknown;
        if (await ReadInstalledAsync(info) is { } old)
            (info.version, info.subscriptionStage) = (old.modVersion, WorkshopSubscriptionStage.Installed);
    }

    /// <summary>Deletes an archive. If another program, such as a virus scanner, has locked it, it stays until the next start.</summary>
    /// <param name="isBad">
    /// Whether the archive is invalid. If the player has added it himself, it is then renamed instead, since it may be his only copy.
    /// </param>
    private static void DeleteArchive(string archive, bool isBad = false)
    {
        try
        {
            if (isBad && !WorkshopDownloadCache.Holds(archive))
                AssetSystemEntry.MarkAsDone(new FileInfo(archive), "refused");
            else
                RetryingFile.Delete(archive);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            ResourceLog.Error($"Failed to delete {archive}: {e.Message}");
        }
    }

    /// <summary>The description of the installed package. Null if the folder contains none that can be read.</summary>
    private static async Task<ModPackageInfo?> ReadInstalledAsync(WorkshopSubscribeInfo info)
    {
        try
        {
            return await Work.Run(() => PackageFiles.ReadMetadata(info.installFolder));
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException or BadDataException)
        {
            ResourceLog.Error($"The installed version of {info.guid} cannot be read: {e.Message}");
            return null;
        }
    }

    /// <summary>
    /// Whether the package has scripts that run only after a restart of the game, since the scripts of the other packages have run already.
    /// </summary>
    private static bool NeedsRestartForScripts(string guid) => AssetBundleManager.IsMainLuaEnvLoaded && AssetBundleManager.LuaEnvInfos.Exists(env => env.Mod.PackageGuid == guid);

    /// <summary>
    /// Registers the package. If its dependencies have not arrived yet, it waits, and they are registered together. Dependencies that never
    /// arrive are reported at the next start.
    /// </summary>
    private async Task RegisterAsync(string folder, ModPackageInfo manifest)
    {
        _missingDependencies[folder] = manifest;
        ModPackageInfo[] there = [.. AssetBundleManager.GetPackageInfos(isResolvedPackage: true).Select(static package => package.Metadata)];
        Dictionary<string, ModPackageInfo> ready = new(_missingDependencies);
        while (ready.FirstOrDefault(pair => pair.Value.dependencies.Exists(Lacks)) is { Key: { } early })
            ready.Remove(early);
        if (ready.Count == 0)
            return;

        foreach (string known in ready.Keys)
            _missingDependencies.Remove(known);
        await AssetBundleManager.RegisterExternalPackagesAsync(ready.Keys.Select(static known => new DirectoryInfo(known)), ready.Values.Select(static package => package.guid.Trim()));
        foreach (ModPackageInfo package in ready.Values.Where(static package => NeedsRestartForScripts(package.guid)))
            GameDialog.ShowToast(LocalizationManager.Format("NewScriptsPendingStart", package.modName));

        bool Lacks(ModPackageDependencyData needed) => needed.packageGuid.Trim() is { Length: > 0 } guid
            && !there.Concat(ready.Values).Any(other => other.guid.Trim() == guid && other.modVersion >= needed.packageMiniVersion);
    }

    /// <summary>
    /// Installs a package. Returns false if that fails, or if the player has unsubscribed meanwhile. If the archive is at fault or cannot
    /// be unpacked now, the player is told.
    /// </summary>
    private async Task<bool> InstallPendingAsync(WorkshopSubscribeInfo info, bool fireInstallEvent)
    {
        if (File.Exists(info.modPackFilePath))
        {
            // Check the folder again: the profile may come from another machine, and the folder's content will be replaced.
            if (!IsOwnFolder(info.installFolder))
                info.installFolder = GetInstallFolder(info.guid);
            try
            {
                await Work.RunIO(_ => { Unpack(info); return Task.CompletedTask; });
            }
            catch (Exception e) when (e is IOException or UnauthorizedAccessException)
            {
                // The archive itself may be valid: the disk may be full, for example, or a file in use.
                ResourceLog.Error($"{info.guid} cannot be installed now and waits for the next start: {e.Message}");
                info.subscriptionStage = WorkshopSubscriptionStage.PendingInstall;
                Toast("NewContentPendingInstall", info);
                if (!RetryingFile.IsBusy(e))
                    InstallReports.AddError(info.GetDisplayName(), e);
                return false;
            }
            catch (BadDataException e)
            {
                ResourceLog.Error($"Unpack failed for {info.guid}: {e.Message}; reset to Unknown");
                await Discard(info);
                Toast("NewContentFailed", info);
                InstallReports.AddError(info.GetDisplayName(), e);
                return false;
            }

            // Delete the archive in the background, too: a large file takes a while.
            string archive = info.modPackFilePath;
            await Work.RunIO(_ => { DeleteArchive(archive); return Task.CompletedTask; });
            info.modPackFilePath = "";
            if (!_store.All.Contains(info))
            {
                await UnregisterAsync(info);   // the player has unsubscribed meanwhile
                return false;
            }
        }

        if (await ReadInstalledAsync(info) is not { } manifest)
        {
            info.subscriptionStage = WorkshopSubscriptionStage.Unknown;
            ResourceLog.Error($"Pending install for {info.guid} lost zip + dir; reset to Unknown");
            return false;
        }

        if (fireInstallEvent)
            await RegisterAsync(info.installFolder, manifest);
        (info.version, info.subscriptionStage) = (manifest.modVersion, WorkshopSubscriptionStage.Installed);
        return true;
    }

    private Task InstallPendingRowsAsync(bool fireInstallEvent, bool includeUpdates) => _lastPass = InstallPendingRowsAsync(_lastPass, fireInstallEvent, includeUpdates);

    private async Task InstallPendingRowsAsync(Task before, bool fireInstallEvent, bool includeUpdates)
    {
        await before.ConfigureAwait(ConfigureAwaitOptions.ContinueOnCapturedContext | ConfigureAwaitOptions.SuppressThrowing);
        bool isChanged = false;
        foreach (WorkshopSubscribeInfo info in _store.OfStage(WorkshopSubscriptionStage.PendingInstall))
        {
            if (!IsProcessable(info) || (!includeUpdates && IsUpdate(info)))
                continue;
            if (fireInstallEvent && GameModeManager.HasActiveGameMode)
                break;   // the player has started another mode meanwhile: install the rest after that

            try
            {
                if (await InstallPendingAsync(info, fireInstallEvent) && !fireInstallEvent)
                    Toast("NewContentInstalled", info);
                isChanged = true;
            }
            catch (Exception e) when (e is not OperationCanceledException)
            {
                ResourceLog.ErrorWithCause($"Failed to install pending {info.guid}: {e.Message}", e);
            }
        }

        if (isChanged && fireInstallEvent)
            _store.SaveAndNotify();
        else if (isChanged)
            _store.Save();
    }

    private void OnModeExited(ModeExitedEvent exit) => InstallPendingRowsAsync(fireInstallEvent: true, includeUpdates: false).Forget("Installing after the battle");
}
