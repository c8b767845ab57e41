namespace Vantrel.Protocol;

/// <summary>The newest release of the game.</summary>
public sealed class GameStatus
{
    public int version;
    public string displayVersion = "", updateUri = "", updateNoteUri = "";
}

public sealed class ReviewScoreRequest
{
    public string targetId = "", targetType = "";
}

public sealed class ReviewScoreContent
{
    /// <summary>Rating from 0 to 5.</summary>
    public float score;
    public int totalReviews;
}

/// <summary>A promotion for the banner. Its texts are keyed by locale, such as en-US.</summary>
public sealed class PromoInfo
{
    public string id = "";
    public Dictionary<string, string> title = [], description = [], ctaLabel = [], clickUrl = [];
    public string imageResourceId = "";
    public int weight;
}

public sealed class PromoFeedContent
{
    public PromoInfo? promotion;
}

/// <summary>Whether the server's operator wants usage reports.</summary>
public sealed class AnalyticsStatusContent
{
    public bool enabled;
}

/// <summary>A usage event, without anything that identifies the player.</summary>
public sealed class AnalyticsEventRequest
{
    public string name = "";
    public List<AnalyticsParameter> parameters = [];
}

public sealed class AnalyticsParameter
{
    public string name = "", value = "";
}

public sealed class AchievementRequest
{
    public string achievementId = "";

    /// <summary>The title in the language of the player's game, for the account page.</summary>
    public string title = "";

    /// <summary>Progress so far in an achievement with steps. 0 unlocks an achievement without steps.</summary>
    public int steps;

    /// <summary>Steps that earn the achievement; 0 for achievements without steps.</summary>
    public int totalSteps;
    public bool isIncremental;
}
