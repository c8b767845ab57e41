namespace Vantrel.Protocol;

public sealed class ListForumPostsRequest
{
    public const string ThisGame = "tarnhold";

    public string gameId = "";

    /// <summary>Empty for all categories.</summary>
    public string category = "";
    public int page = 1, limit;
    public string sortBy = "", locale = "";
}

public sealed class ForumReactionCounts
{
    public int like, love, laugh, wow, sad;
}

public sealed class ForumPostSummary
{
    public string id = "", displayTitle = "", summary = "", gameId = "", category = "", authorId = "", authorName = "";
    public ForumReactionCounts reactionCounts = new();
    public int totalReactionCount, commentCount, viewCount;

    /// <summary>Where the post is pinned; "none" or empty for nowhere.</summary>
    public string pinScope = "";
    public bool isLocked;
    public string coverResourceId = "";

    /// <summary>Locales for which the author gave a title.</summary>
    public List<string> availableLocales = [];
    public string displayLocale = "";

    /// <summary>In ISO 8601.</summary>
    public string createdAt = "", lastActivityAt = "";
}

public sealed class ForumPagination
{
    public int page, limit, total, pages;
    public bool hasNext, hasPrev;
}

public sealed class ForumListV2Content
{
    public List<ForumPostSummary> stickies = [], posts = [];
    public ForumPagination pagination = new();
}

public sealed class TranslatePostTitleRequest
{
    public string id = "", targetLang = "";
}

public sealed class TranslatePostTitleContent
{
    public bool ok;
    public string kind = "", sourceLang = "", targetLang = "", title = "";
    public bool cached;
}
