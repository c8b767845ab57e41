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
    /// <summary>0 to 5.</summary>
    public float score;
    public int totalReviews;
}

/// <summary>A promotion for the house banner. Its texts go by language, en-US and the like.</summary>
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

/// <summary>Whether the server's operator wants to know what players do.</summary>
public sealed class AnalyticsStatusContent
{
    public bool enabled;
}

/// <summary>Says nothing about who it was.</summary>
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

    /// <summary>What the player's game calls it, for the account page.</summary>
    public string title = "";

    /// <summary>How far it is at least, for those that count; 0 unlocks the others.</summary>
    public int steps;

    /// <summary>How many steps earn it; 0 for those that do not count.</summary>
    public int totalSteps;
    public bool isIncremental;
}
