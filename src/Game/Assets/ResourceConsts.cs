namespace Vantrel.Core.AssetSystem;

/// <summary>The folders for packages, and the game's other folders in the mod folder.</summary>
public static class ResourceConsts
{
    /// <summary>In the game's data: packages that come with the game, each in its own folder.</summary>
    public const string BUILT_IN_DIR = "BuiltInRes";

    /// <summary>In the game's data: packages that are listed in an index, in one folder for each build.</summary>
    public const string INDEXED_DIR = "builtin";

    // Folders in the mod folder.
    public const string INSTALLS_DIR = "Installs";
    public const string RVL_MAPS_DIR = "StandaloneWindows64_RvlMaps";
    public const string ASSET_CACHE_DIR = "asset-cache";
    public const string EXPORT_PACKAGE_DIR = "Export Package";
    public const string LOGS_DIR = "Logs";
    public const string WORKSHOP_DIR = "workshop";
    public const string WORKSHOP_LOCAL_CACHE_DIR = "workshop_local_dl_cache";
    public const string WORKSHOP_HTTP_CACHE_DIR = "workshop_http_dl_cache";
    public const string CAMOUFLAGES_DIR = "Camouflage Textures";
    public const string MASKS_DIR = "Mask Textures";
    public const string DECALS_DIR = "Decal Texture";
    public const string SIGHTS_DIR = "User Sights";
    public const string EXPORT_TEXTURES_DIR = "Export Textures";
    public const string DESIGN_PICTURES_DIR = "DIY Thumbnail";

    /// <summary>
    /// Replaced or deleted content that is kept for the player. It lies in a folder that older versions of the game do not search for
    /// packages either.
    /// </summary>
    public const string REPLACED_DIR = $"{EXPORT_PACKAGE_DIR}/Replaced Mods";

    /// <summary>Marks of content that the game has installed: see <see cref="FolderReplacement"/>.</summary>
    internal const string INSTALLED_MARKS_DIR = ".installed";

    /// <summary>Folder in which older versions of the game kept skins.</summary>
    public const string SKIN_CENTER_DIR = "SkinCenter";

    private const string SharedDir = "TarnholdMods";

    /// <summary>Reserved names in the mod folder. If you add a folder for the game itself, add its name here.</summary>
    private static readonly HashSet<string> ReservedNames = new(StringComparer.OrdinalIgnoreCase)
    {
        RVL_MAPS_DIR, INSTALLS_DIR, ASSET_CACHE_DIR, EXPORT_PACKAGE_DIR, LOGS_DIR, WORKSHOP_DIR, WORKSHOP_LOCAL_CACHE_DIR, WORKSHOP_HTTP_CACHE_DIR,
        CAMOUFLAGES_DIR, MASKS_DIR, DECALS_DIR, SIGHTS_DIR, EXPORT_TEXTURES_DIR, DESIGN_PICTURES_DIR, SKIN_CENTER_DIR,
        "lost+found"   // the mod folder may be a whole disk: Linux keeps this folder there, and only its administrator can read it
    };

    /// <summary>Folder of the player's packages and loose files.</summary>
    public static DirectoryInfo GetModDir() => new(GamePaths.Mods);

    /// <summary>
    /// The present path of a file or folder that was in a mod folder when the path was stored: players move the game's folder, or copy
    /// their files into that of a new release.
    /// </summary>
    public static string FindMoved(string path)
    {
        string mods = GetModDir().FullName, name = Path.GetFileName(mods);
        string[] parts = path.Split('/', '\\');
        for (int i = Array.IndexOf(parts, name); i >= 0; i = Array.IndexOf(parts, name, i + 1))
        {
            if (i + 1 < parts.Length && Path.Combine([mods, .. parts[(i + 1)..]]) is var now && Path.Exists(now))
                return now;
        }

        return path;
    }

    /// <summary>
    /// Whether this name in the mod folder is reserved, so that no package can be installed under it. That includes an empty name and
    /// every name with a leading dot.
    /// </summary>
    public static bool IsReservedName(string name) =>
        // Windows ignores dots and blanks at the end of a name.
        name.TrimEnd('.', ' ') is var plain && (plain.Length == 0 || plain[0] == '.' || ReservedNames.Contains(plain));

    /// <summary>Folder for loose files that several installations on this machine can share. Windows only.</summary>
    public static DirectoryInfo? GetSharedModDir() =>
        OperatingSystem.IsWindows() ? new DirectoryInfo(Path.Combine(GamePaths.Mods, "..", "..", SharedDir)) : null;

    /// <summary>Whether there is a writable shared folder. A missing one is created.</summary>
    public static bool TrySharedModDirPermission()
    {
        if (GetSharedModDir() is not { } shared)
            return false;

        try
        {
            if (shared.Exists)
                File.WriteAllText(Path.Combine(shared.FullName, "rw.txt"), "Test");
            else
                shared.Create();
            return true;
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            ResourceLog.Error("Failed to access public folder", e);
            return false;
        }
    }

    /// <summary>Folder of archives that the workshop has to import. Null if it cannot be created.</summary>
    public static DirectoryInfo? GetWorkshopLocalDir()
    {
        try
        {
            return GetModDir().CreateSubdirectory(WORKSHOP_LOCAL_CACHE_DIR);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            return null;
        }
    }
}
