/*
 * Holds the data of package pages: showcase texts fetched for many GUIDs at once, the detail page
 * with its versions, and shorter lists of required, blocked and featured packages. The classes
 * have no logic. Their data sits in public fields, which a serializer that handles only properties
 * would skip. Strings and lists start empty, but the showcase and the review summary of a detail
 * page start as null.
 */
namespace Vantrel.Protocol;

public sealed class ShowcaseBatchRequest
{
    public List<string> guids = [];
    public string lang = "";
}

public sealed class ShowcaseBatchResponse
{
    public List<ShowcaseBatchItem> items = [];
}

public sealed class ShowcaseBatchItem
{
    public string guid = "", title = "", description = "", coverImageId = "";
    public List<string> tags = [];
    public bool hasShowcase;

    /// <summary>Percentage of positive reviews.</summary>
    public float recommendationRate;
    /// <summary>
    /// Read this before the rate: with 0 reviews the rate's default is 0 too, which looks the same
    /// as a package that nobody recommends.
    /// </summary>
    public int totalReviews;
}

/// <summary>A package's page.</summary>
public sealed class ModpackDetail
{
    public string guid = "", displayName = "", description = "", author = "";
    public List<string> imgUrls = [], supportedPlatforms = [];
    public List<ModpackDetailVersion> versions = [];

    /// <summary>In milliseconds since 1970.</summary>
    public long createdTime, updatedTime;
    /// <summary>
    /// Null if there is none, so test it before reading the cover or the gallery.
    /// </summary>
    public ModpackDetailShowcase? showcase;
    public List<ModpackDetailVehicle> vehicles = [];
    public ModpackDetailReview? reviewSummary;
}

public sealed class ModpackDetailVersion
{
    public int version;
    public string platform = "", targetEngine = "", clientVersion = "", renderPipeline = "";
    public long size;
    /// <summary>
    /// The creation time is text here, while the package's own times are numbers of milliseconds.
    /// </summary>
    public string changelog = "", createdAt = "";
    public List<ModpackDetailDependency> dependencies = [];
}

public sealed class ModpackDetailDependency
{
    public string guid = "";
    public int version;
}

public sealed class ModpackDetailShowcase
{
    public string coverImageId = "";
    public List<string> galleryImageIds = [], availableLocales = [], tags = [];
    public string forumPostId = "";
}

public sealed class ModpackDetailVehicle
{
    public string guid = "", displayName = "", type = "", nation = "";
    public int rank;
    public string posterResourceId = "", thumbResourceId = "";
}

public sealed class ModpackDetailReview
{
    public float recommendationRate;
    public int totalReviews;
}

/// <summary>Packages that the server requires its players to have.</summary>
public sealed class PreinstallConfig
{
    /// <summary>
    /// Tells an empty list that was set on purpose from one that was never set, as the GUIDs are an
    /// empty list in both cases.
    /// </summary>
    public bool configured;
    public List<string> guids = [];
}

public sealed class JsonBlockListContent
{
    public List<string> guids = [];
}

public sealed class JsonDownloadUrlContent
{
    public string resourceId = "", fileName = "";
    public long xxHash32, size;
}

public sealed class JsonFeaturedContent
{
    public List<JsonFeaturedCard> items = [];
}

public sealed class JsonFeaturedCard
{
    public string guid = "", displayName = "", description = "", author = "", coverImageId = "";
    public float recommendationRate;
    public int totalReviews;
}
