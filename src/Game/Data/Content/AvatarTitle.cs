namespace Vantrel.Core;

/// <summary>A title that players can earn and show.</summary>
public sealed class AvatarTitle
{
    public LocalizedName title = new();
    public string guid = "";
    public AbstractAchievementTitleConditionRef conditionRef = new();

    /// <summary>Whether the title is reported to the account server.</summary>
    public bool syncToGooglePlay;
    public string googlePlayAchievementId = "";
}

public sealed class AbstractAchievementTitleConditionRef : SafeRef<AbstractAvatarTitleCondition>;
