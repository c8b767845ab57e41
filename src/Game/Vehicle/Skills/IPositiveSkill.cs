namespace Vantrel.Core;

/// <summary>A skill that the player triggers.</summary>
public interface IPositiveSkill
{
    bool IsInCd();
    /// <summary>Progress of the cooldown when the unit gets the skill, from 0 to 1.</summary>
    float GetInitialCdRatio();
    /// <summary>Progress of the cooldown, from 0 to 1.</summary>
    float GetCdPercentage();
    /// <summary>The whole cooldown and its elapsed part, in seconds.</summary>
    float GetCdTime();
    float GetNowCdTime();
    /// <summary>Uses the skill, if it is ready.</summary>
    bool TryReleaseSkill();
    void CompleteCoolDown(float ratio);
    Texture? GetSkillIcon();
    string GetSkillDisplayName();
}
