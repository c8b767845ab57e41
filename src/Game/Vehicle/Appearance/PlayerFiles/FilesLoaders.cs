using System.Globalization;

namespace Vantrel.Core;

/// <summary>Loads the player's sights: each file is a <see cref="UserSightData"/> as JSON.</summary>
public static class UserSightFilesLoader
{
    public static void Load(DirectoryInfo modFolder)
    {
        foreach (FileInfo file in UserModFilesLoader.FilesIn(modFolder, ResourceConsts.SIGHTS_DIR, "*.txt", "*.json", "*.sightJson"))
        {
            try
            {
                var sight = new UserSightData { DisplayName = new LocalizedName(Path.GetFileNameWithoutExtension(file.Name)) };
                RecordJson.Fill(sight, File.ReadAllText(file.FullName));

                // Sights are selected by their guid, so each needs its own. Players who copy a sight to change it copy the guid as well.
                List<UserSightData> known = UserSightDataManager.Instance.UserSightDataList;
                if (sight.guid.Length == 0 || known.Exists(other => other.guid == sight.guid))
                    sight.guid = file.Name;
                known.Add(sight);
            }
            catch (Exception e) when (e is BadDataException or IOException or UnauthorizedAccessException)
            {
                GameLog.Error(LogModule.Resource, $"The sight {file.FullName} is left out: {e.Message}");
            }
        }
    }
}

/// <summary>Loads the player's decals, each named after its file.</summary>
public static class DecalTextureFilesLoader
{
    public static void Load(DirectoryInfo modFolder) => VehicleDecalDataManager.Instance.AddDecal(new VehicleDecalData
    {
        Name = "User Customize",
        texList =
        [
            .. UserModFilesLoader.FilesIn(modFolder, ResourceConsts.DECALS_DIR, "*.png", "*.jpg", "*.jpeg")
                .Select(static file => new DecalTextureInfo { name = file.Name, displayName = new LocalizedName(file.Name), file = file })
        ]
    });
}

/// <summary>
/// Loads the player's camouflage patterns, in full colour. The file name
/// may contain a season and a tiling factor: "forest_2_summer.png".
/// </summary>
public static class CamouflageTextureFilesLoader
{
    /// <summary>A scale at which an image covers 4 m, as the game's own patterns do.</summary>
    private const float DefaultScale = 6;

    private static readonly MapData.Season[] Seasons = [MapData.Season.Spring, MapData.Season.Summer, MapData.Season.Autumn, MapData.Season.Winter];

    public static void Load(DirectoryInfo modFolder)
    {
        foreach (FileInfo file in UserModFilesLoader.FilesIn(modFolder, ResourceConsts.CAMOUFLAGES_DIR, "*.png", "*.jpg", "*.jpeg"))
            CamouflageManager.Instance.AddFileCamo(Describe(file.Name), file);
    }

    public static CamouflageData Describe(string fileName) => new()
    {
        Name = fileName,
        texType = CamouflageData.TexType.RGBTex,
        season = Seasons.FirstOrDefault(season => fileName.Contains(season.ToString(), StringComparison.OrdinalIgnoreCase), MapData.Season.Universal),
        uvScale = new Vector2(DefaultScale) * (
            float.TryParse(fileName.Split('_').ElementAtOrDefault(1), NumberStyles.Float, CultureInfo.InvariantCulture, out float tiling) && tiling is >= 0.1f and <= 20 ? tiling : 1)   // photos have their date in this place
    };
}

/// <summary>Loads the player's masks, each named after its file.</summary>
public static class MaskTextureFilesLoader
{
    public static void Load(DirectoryInfo modFolder)
    {
        foreach (FileInfo file in UserModFilesLoader.FilesIn(modFolder, ResourceConsts.MASKS_DIR, "*.png", "*.tga"))
            MaskTextureManager.Instance.AddFileMask(new MaskTexture { guid = file.Name, maskDisplayName = new LocalizedName(file.Name) }, file);
    }
}

/// <summary>Loads skins. Each is in a folder of its own, anywhere below the mod folder, with a file that describes it.</summary>
public static class SkinSchemaFilesLoader
{
    public static void Load(DirectoryInfo folder)
    {
        // On Linux, a folder whose name is not valid UTF-8 is listed but cannot be opened.
        foreach (FileInfo file in folder.EnumerateDirectories().Where(static inside => Directory.Exists(inside.FullName)).SelectMany(FilesIn))
        {
            if (!FolderReplacement.IsTemporary(Path.GetRelativePath(folder.FullName, file.FullName)))
                Load(file);
        }
    }

    /// <summary>Loads the skins of a package that is installed while the game runs.</summary>
    public static void Load(ResolvedPackage package)
    {
        foreach (IPackageFile file in package.Raw.Files.Where(static file => PackageFiles.Matches(SkinSchema.FileName, file.Name)))
            Load(new FileInfo(file.GetReadPath()));
    }

    /// <summary>The skin files in a folder. None if it cannot be listed, as on Windows a link with a missing target.</summary>
    private static FileInfo[] FilesIn(DirectoryInfo inside)
    {
        try
        {
            return [.. FileTree.Below(inside, SkinSchema.FileName)];
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            GameLog.Error(LogModule.Resource, $"The skins in {inside.FullName} are left out: {e.Message}");
            return [];
        }
    }

    private static void Load(FileInfo file)
    {
        try
        {
            SkinSchema schema = RecordJson.Read<SkinSchema>(File.ReadAllText(file.FullName));
            if (string.IsNullOrEmpty(schema.vehicleName) || string.IsNullOrEmpty(schema.skinName))
                GameLog.Error(LogModule.Resource, $"Skip invalid skin schema at {file.FullName}");
            else
                VehicleCustomTextureManager.Instance.RegisterSkin(schema, file.DirectoryName!);
        }
        catch (Exception e) when (e is BadDataException or IOException or UnauthorizedAccessException)
        {
            GameLog.Error(LogModule.Resource, $"Failed to register skin schema at {file.FullName}: {e.Message}");
        }
    }
}
