namespace Vantrel.Core;

/// <summary>Finds the loose files that the player has put into the mod folders. Pictures are only noted down, and read when they are needed.</summary>
public static class UserModFilesLoader
{
    /// <summary>Once, before the packages are looked at: of two things with one name, the player's comes first.</summary>
    public static void LoadAll()
    {
        LoadFromModRoot(ResourceConsts.GetModDir());
        if (ResourceConsts.TrySharedModDirPermission())
            LoadFromModRoot(ResourceConsts.GetSharedModDir()!);
    }

    /// <summary>Nothing in one folder keeps the others, and the packages, from being read.</summary>
    public static void LoadFromModRoot(DirectoryInfo modFolder)
    {
        // Whoever has failed to make it has said so.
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

    /// <summary>Kind by kind and then by name, a file before its copies, without those of folders below. A missing folder is made, so that the player finds it.</summary>
    internal static IEnumerable<FileInfo> FilesIn(DirectoryInfo modFolder, string folder, params string[] patterns)
    {
        DirectoryInfo inside = modFolder.CreateSubdirectory(folder);
        var anyCase = new EnumerationOptions { MatchCasing = MatchCasing.CaseInsensitive };
        return patterns.SelectMany(pattern => inside.EnumerateFiles(pattern, anyCase).OrderBy(static file => Path.GetFileNameWithoutExtension(file.Name), StringComparer.Ordinal));
    }
}
