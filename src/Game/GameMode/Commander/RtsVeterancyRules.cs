namespace Vantrel.Core.GameMode;

public enum ERtsVeterancyRank { Recruit = 0, VeteranOne = 1, VeteranTwo = 2, Ace = 3 }

/// <summary>Bonus of a rank: the relative change of each property.</summary>
public readonly record struct RtsVeterancyBonus(float ReloadTimeCoefficient, float DamageTakenCoefficient, float ViewRangeCoefficient, float MaxSpeedCoefficient);

/// <summary>Experience rules of a commander's units. Each point of damage dealt gives one point of experience.</summary>
public static class RtsVeterancyRules
{
    public const int KillExperience = 500;
    public const int VeteranOneExperience = 500, VeteranTwoExperience = 1500, AceExperience = 3000;

    public static ERtsVeterancyRank GetRank(int experience) => experience switch
    {
        >= AceExperience => ERtsVeterancyRank.Ace,
        >= VeteranTwoExperience => ERtsVeterancyRank.VeteranTwo,
        >= VeteranOneExperience => ERtsVeterancyRank.VeteranOne,
        _ => ERtsVeterancyRank.Recruit
    };

    public static RtsVeterancyBonus GetBonus(ERtsVeterancyRank rank) => rank switch
    {
        ERtsVeterancyRank.VeteranOne => new(-0.04f, -0.03f, 0.04f, 0),
        ERtsVeterancyRank.VeteranTwo => new(-0.08f, -0.06f, 0.08f, 0.03f),
        ERtsVeterancyRank.Ace => new(-0.12f, -0.10f, 0.12f, 0.06f),
        _ => default
    };
}
