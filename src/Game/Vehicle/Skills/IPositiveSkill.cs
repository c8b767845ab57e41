namespace Vantrel.Core;

/// <summary>A skill that the player calls, and must wait for afterwards.</summary>
public interface IPositiveSkill
{
    bool IsInCd();
    /// <summary>The share of the wait that is over when the unit arrives.</summary>
    float GetInitialCdRatio();
    /// <summary>The share of the wait that is over.</summary>
    float GetCdPercentage();
    /// <summary>The whole wait, and how much of it is over, in seconds.</summary>
    float GetCdTime();
    float GetNowCdTime();
    /// <summary>Calls it, if it is ready.</summary>
    bool TryReleaseSkill();
    void CompleteCoolDown(float ratio);
    Texture? GetSkillIcon();
    string GetSkillDisplayName();
}
