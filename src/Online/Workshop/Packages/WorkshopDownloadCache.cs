namespace Frontend.Runtime.Impl.WorkshopImpl.Manager;

/// <summary>The folder of archives during their download and until their installation.</summary>
public static class WorkshopDownloadCache
{
    private const string DIR_NAME = ResourceConsts.WORKSHOP_HTTP_CACHE_DIR;

    public static string Dir => Path.Combine(AssetBundleManager.GetModDir().FullName, DIR_NAME);

    public static string FilePath(string guid, int version) => Path.Combine(Dir, $"{guid}-{version}.bin");

    /// <summary>Whether the archive was downloaded, and not added by the player himself.</summary>
    public static bool Holds(string archive) => Path.GetDirectoryName(Path.GetFullPath(archive)) == Path.GetFullPath(Dir);

    public static void EnsureDir() => Directory.CreateDirectory(Dir);

    /// <summary>Deletes all files of a package, in every version.</summary>
    public static void Delete(string guid)
    {
        foreach (string file in Files())
        {
            // "abc-def-1.bin" belongs to the package "abc-def", not to "abc".
            string name = ArchiveOf(Path.GetFileName(file));
            int dash = name.LastIndexOf('-');
            if (dash >= 0 && name[..dash] == guid && name.EndsWith(".bin", StringComparison.Ordinal))
                DeleteQuietly(file);
        }
    }

    /// <summary>Marks downloads that were complete when the game ended for installation, and the others as stopped.</summary>
    public static void AdoptCompleted(WorkshopSubscriptionStore store)
    {
        foreach (WorkshopSubscribeInfo info in store.GetNotDownloaded())
        {
            string archive = FilePath(info.guid, info.version);
            if (!File.Exists(archive) || File.Exists(archive + FileDownloader.SidecarExtension))
            {
                info.subscriptionStage = WorkshopSubscriptionStage.Unknown;
                continue;
            }

            if (info.installFolder.Length == 0)
                info.installFolder = WorkshopPackageInstaller.GetInstallFolder(info.guid);
            info.modPackFilePath = archive;
            info.subscriptionStage = WorkshopSubscriptionStage.PendingInstall;
            GameLog.Info(LogModule.Network, $"Adopt finished download {info.guid} v{info.version} as pending install");
        }
    }

    /// <summary>Deletes files that no subscription needs any more.</summary>
    public static void Sweep(WorkshopSubscriptionStore store)
    {
        var needed = new HashSet<string>(StringComparer.OrdinalIgnoreCase);
        foreach (WorkshopSubscribeInfo info in store.All)
        {
            if (info.subscriptionStage != WorkshopSubscriptionStage.Installed)
                needed.Add(Path.GetFullPath(FilePath(info.guid, info.version)));
            if (info.modPackFilePath.Length > 0)
                needed.Add(Path.GetFullPath(info.modPackFilePath));
        }

        foreach (string file in Files())
        {
            if (!needed.Contains(ArchiveOf(Path.GetFullPath(file))))
                DeleteQuietly(file);
        }
    }

    private static string[] Files() => Directory.Exists(Dir) ? Directory.GetFiles(Dir) : [];

    /// <summary>
    /// Name of the archive to which a file belongs. A download's resume file belongs to its archive, and is deleted together with it.
    /// </summary>
    private static string ArchiveOf(string file) => file.EndsWith(FileDownloader.SidecarExtension, StringComparison.Ordinal) ? file[..^FileDownloader.SidecarExtension.Length] : file;

    private static void DeleteQuietly(string path)
    {
        try
        {
            RetryingFile.Delete(path);
            GameLog.Info(LogModule.Network, $"Removed workshop cache file {Path.GetFileName(path)}");
        }
        catch (IOException)
        {
            // The file may be in use. The next start tries again.
        }
        catch (UnauthorizedAccessException e)
        {
            GameLog.Error(LogModule.Network, $"Failed to remove {path}: {e.Message}");
        }
    }
}
