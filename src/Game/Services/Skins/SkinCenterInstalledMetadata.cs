namespace Vantrel.Core;

/// <summary>Origin of an installed skin. Stored beside the skin's own description.</summary>
public sealed class SkinCenterInstalledMetadata
{
    public const string FileName = SkinSchema.InstalledFileName;

    public string packId = "", authorName = "", description = "", previewThumbnailResourceId = "";
    public int previewImageCount;
    public string modpackResourceId = "";
    public List<string> textureThumbnails = [];

    /// <summary>In seconds since 1970.</summary>
    public long installedAt;

    public static SkinCenterInstalledMetadata FromPack(SkinPackSummary pack) => new()
    {
        packId = pack.id,
        authorName = pack.authorName,
        description = pack.description,
        previewThumbnailResourceId = pack.previewThumbnailResourceId,
        previewImageCount = pack.previewImageCount,
        modpackResourceId = pack.modpackResourceId,
        textureThumbnails = pack.textureThumbnails,
        installedAt = DateTimeOffset.UtcNow.ToUnixTimeSeconds()
    };

    /// <summary>Reads the origin of a skin. Null if the file does not exist or cannot be read.</summary>
    public static SkinCenterInstalledMetadata? Read(string folder)
    {
        string path = Path.Combine(folder, FileName);
        try
        {
            return File.Exists(path) ? WebJson.Read<SkinCenterInstalledMetadata>(File.ReadAllText(path)) : null;
        }
        catch (Exception e) when (e is BadDataException or IOException or UnauthorizedAccessException)
        {
            GameLog.Error(LogModule.Resource, $"{path} cannot be read: {e.Message}");
            return null;
        }
    }
}
