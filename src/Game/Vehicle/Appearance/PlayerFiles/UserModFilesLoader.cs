namespace Vantrel.Core;

/// <summary>Finds the player's files in the mod folders. Images are only registered, and loaded when needed.</summary>
public static class UserModFilesLoader
{
    /// <summary>Loads the player's files. Call once, before packages are loaded: of two things with the same name, the first counts.</summary>
    public static void LoadAll()
    {
        LoadFromModRoot(ResourceConsts.GetModDir());
        if (ResourceConsts.TrySharedModDirPermission())
            LoadFromModRoot(ResourceConsts.GetSharedModDir()!);
    }

    /// <summary>Loads the player's files of all kinds from a mod folder. An error in one kind affects neither others nor packages.</summary>
    public static void LoadFromModRoot(DirectoryInfo modFolder)
    {
        // The folder is missing only if its creation has failed.
        if (!Directory.Exists(modFolder.FullName))
            return;

        Action<DirectoryInfo>[] loaders =
            [UserSightFilesLoader.Load, DecalTextureFilesLoader.Load, CamouflageTextureFilesLoader.Load, MaskTextureFilesLoader.Load, SkinSchemaFilesLoader.Load];
        foreach (Action<DirectoryInfo> load in loaders)
        {
            try
            {
                load(modFolder);
            }
            catch (Exception e)
            {
                GameLog.Error(LogModule.Resource, "Failed to load binary from folder", e);
            }
        }
    }

    /// <summary>
    /// The files in a folder without subfolders, sorted by pattern and then by name, so that a file
    /// comes before its copies. Creates a missing folder, so that the player finds it.
    /// </summary>
    internal static IEnumerable<FileInfo> FilesIn(DirectoryInfo modFolder, string folder, params string[] patterns)
    {
        DirectoryInfo inside = modFolder.CreateSubdirectory(folder);
        var anyCase = new EnumerationOptions { MatchCasing = MatchCasing.CaseInsensitive };
        return patterns.SelectMany(pattern => inside.EnumerateFiles(pattern, anyCase).OrderBy(static file => Path.GetFileNameWithoutExtension(file.Name), StringComparer.Ordinal));
    }
}
