/*
 * Holds the package list as two documents: one with only a version number and one with the full
 * rows, so that a reader with a copy can compare the number first. Each row pairs a package with
 * one version of it. Strings and lists start empty, while nested objects start as null.
 */
namespace Vantrel.Protocol;

// The whole list of packages, of which games keep a copy.

public sealed class JsonListVersionContent
{
    /// <summary>Changes whenever the list does.</summary>
    public long version;
}

public sealed class JsonListFullContent
{
    public List<JsonListFullRow> rows = [];
}

public sealed class JsonListFullRow
{
    /// <summary>
    /// Either half stays null if the data lacks it, so check both before use.
    /// </summary>
    public JsonListFullMain? main;
    public JsonListFullVersion? version;
}

public sealed class JsonListFullMain
{
    public string guid = "";
    public JsonLocalizedName? displayName, description;
    public string author = "", ownerEmail = "";
    public List<string> imgUrls = [];
    public long createdTimeMs;
    public double rankScore;
}

public sealed class JsonListFullVersion
{
    public string guid = "";
    public int version;
    public string platform = "", clientVersion = "", renderPipeline = "", targetEngine = "";
    /// <summary>
    /// An unsigned 32-bit hash goes up to 4294967295, more than an int can hold, hence long.
    /// </summary>
    public long size, xxHash32;
    public List<JsonSharedContent> contents = [], dependencies = [];
    public string resourceId = "", fileName = "", createdAt = "";
    public JsonLocalizedName? displayName, description;
}

public sealed class JsonSharedContent
{
    public string guid = "";
    public int version;
}

public sealed class JsonLocalizedName
{
    public string defaultName = "";
    public List<JsonLocalizedItem> items = [];
}

public sealed class JsonLocalizedItem
{
    public string lang = "", localizedName = "";
}
