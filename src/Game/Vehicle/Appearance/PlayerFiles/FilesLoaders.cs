using System.Globalization;

namespace Vantrel.Core;

/// <summary>Sights of the player's own: a record of <see cref="UserSightData"/> as JSON in each file.</summary>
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

                // It is chosen by its guid, and whoever copies a sight to change it a little copies that, too.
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

/// <summary>Decals of the player's own. Each is called like its file.</summary>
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

/// <summary>Patterns of the player's own, in full colour. The name may tell a season, and how often the picture repeats: "forest_2_summer.png".</summary>
public static class CamouflageTextureFilesLoader
{
    /// <summary>At which a picture covers 4 m, as the game's own patterns do.</summary>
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
            float.TryParse(fileName.Split('_').ElementAtOrDefault(1), NumberStyles.Float, CultureInfo.InvariantCulture, out float tiling) && tiling is >= 0.1f and <= 20 ? tiling : 1)   // phones put the date there
    };
}

/// <summary>Masks of the player's own. Each is called like its file.</summary>
public static class MaskTextureFilesLoader
{
    public static void Load(DirectoryInfo modFolder)
    {
        foreach (FileInfo file in UserModFilesLoader.FilesIn(modFolder, ResourceConsts.MASKS_DIR, "*.png", "*.tga"))
            MaskTextureManager.Instance.AddFileMask(new MaskTexture { guid = file.Name, maskDisplayName = new LocalizedName(file.Name) }, file);
    }
}

/// <summary>Skins lie in folders of their own, anywhere below the mod folder, each with a file that describes it.</summary>
public static class SkinSchemaFilesLoader
{
    public static void Load(DirectoryInfo folder)
    {
        // On Linux a folder whose name is no UTF-8 is listed, but cannot be opened.
        foreach (FileInfo file in folder.EnumerateDirectories().Where(static inside => Directory.Exists(inside.FullName)).SelectMany(FilesIn))
        {
            if (!FolderReplacement.IsTemporary(Path.GetRelativePath(folder.FullName, file.FullName)))
                Load(file);
        }
    }

    /// <summary>The skins of a package that is installed while the game runs.</summary>
    public static void Load(ResolvedPackage package)
    {
        foreach (IPackageFile file in package.Raw.Files.Where(static file => PackageFiles.Matches(SkinSchema.FileName, file.Name)))
            Load(new FileInfo(file.GetReadPath()));
    }

    /// <summary>On Windows a link whose target is away exists, but cannot be listed.</summary>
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
