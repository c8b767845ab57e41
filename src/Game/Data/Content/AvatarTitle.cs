namespace Vantrel.Core;

/// <summary>A title that players can earn and show.</summary>
public sealed class AvatarTitle
{
    public LocalizedName title = new();
    public string guid = "";
    public AbstractAchievementTitleConditionRef conditionRef = new();

    /// <summary>A store keeps an achievement of the same kind.</summary>
    public bool syncToGooglePlay;
    public string googlePlayAchievementId = "";
}

public sealed class AbstractAchievementTitleConditionRef : SafeRef<AbstractAvatarTitleCondition>;
