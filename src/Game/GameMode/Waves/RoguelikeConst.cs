namespace Vantrel.Core.GameMode;

/// <summary>The numbers of the wave mode that no difficulty changes.</summary>
public static class RoguelikeConst
{
    // Points, before the run's multiplier.
    public const int ScorePerKillRankMultiplier = 150, BossKillBonus = 1000;
    public const int ScorePerDamageUnit = 15, DamageUnitSize = 100;
    public const int WaveClearBaseBonus = 200, WaveClearBonusPerWave = 100, NoDamageBonusScore = 500;

    /// <summary>Points for the first level, and how many more each further one takes.</summary>
    public const int BaseScorePerLevel = 800, ScoreGrowthPerLevel = 600;

    public const int MaxLives = 5;

    /// <summary>How often a designed vehicle is offered a part in place of upgrades.</summary>
    public const float DIYPartChoiceChance = 0.35f;
    public const float RespawnCountdownSeconds = 5, PlayerSpawnFallbackSeconds = 10, BuffSelectionTimeoutSeconds = 15;

    /// <summary>A wave that takes longer has lost somebody in a ditch, and counts as cleared.</summary>
    public const float WaveTimeoutBaseSeconds = 120, WaveTimeoutPerEnemySeconds = 15;

    /// <summary>How fast the slowest enemies come nearer, in metres a second. Where they have farther to go than they get in the base time, a wave has longer.</summary>
    public const float MinApproachSpeed = 4;

    /// <summary>A boss's buffs grow by a step with each wave, up to so many times their first strength.</summary>
    public const float BossBuffWaveScaleStep = 0.08f, BossBuffWaveScaleCap = 3;
}
