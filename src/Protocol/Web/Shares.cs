namespace Vantrel.Protocol;

public sealed class Base64UploadRequest
{
    /// <summary>The design as JSON, in UTF-8, in Base64.</summary>
    public string base64 = "";
}

public sealed class ShareCodeResponse
{
    public string shareCode = "";
}

public sealed class ShareIdRequest
{
    public string shareId = "";
}

/// <summary>A shared design: its content, or its address.</summary>
public sealed class UserDefineInfo
{
    public string url = "", base64 = "";
}

/// <summary>A shared map, as lists show it.</summary>
public sealed class MapShareBrowseItem
{
    public string? DefineName;
    public string? ShareCode;
    public int DownloadCount;
}

public sealed class MapShareBrowseContent
{
    public List<MapShareBrowseItem> userDefines = [];
}

public sealed class MapShareSearchContent
{
    public List<MapShareBrowseItem> resUserDefines = [];
}

public sealed class MapShareSearchByNameRequest
{
    public string definedName = "";
}

public sealed class NavmeshStatusContent
{
    public bool needed;
}

public sealed class SkinPackSummary
{
    public string id = "", authorId = "", authorName = "", skinGuid = "", skinName = "", vehicleName = "", vehicleGuid = "", description = "", fileLabel = "";
    public int textureCount;

    /// <summary>Thumbnails, in the order of the textures.</summary>
    public List<string> textureThumbnails = [];
    public string previewThumbnailResourceId = "";
    public int previewImageCount;
    public string modpackResourceId = "", createdAt = "", updatedAt = "";
}

public sealed class SkinPackPagination
{
    public int page, limit, total, pages;
    public bool hasNext, hasPrev;
}

public sealed class SkinPackListContent
{
    public List<SkinPackSummary> packs = [];
    public SkinPackPagination pagination = new();
}
