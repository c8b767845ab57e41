namespace Vantrel.Core.GameMode;

/// <summary>Constants of the wave mode that do not depend on the difficulty.</summary>
public static class RoguelikeConst
{
    // Points before the run's multiplier. Those for damage are given for each unit of it.
    public const int ScorePerKillRankMultiplier = 150, BossKillBonus = 1000;
    public const int ScorePerDamageUnit = 15, DamageUnitSize = 100;
    public const int WaveClearBaseBonus = 200, WaveClearBonusPerWave = 100, NoDamageBonusScore = 500;

    /// <summary>Points for the first level, and the increase with each further level.</summary>
    public const int BaseScorePerLevel = 800, ScoreGrowthPerLevel = 600;

    public const int MaxLives = 5;

    /// <summary>Chance that a drafted vehicle is offered a part instead of upgrades.</summary>
    public const float DIYPartChoiceChance = 0.35f;
    public const float RespawnCountdownSeconds = 5, PlayerSpawnFallbackSeconds = 10, BuffSelectionTimeoutSeconds = 15;

    /// <summary>Timeout of a wave. Enemies may be stuck, so the wave then counts as cleared.</summary>
    public const float WaveTimeoutBaseSeconds = 120, WaveTimeoutPerEnemySeconds = 15;

    /// <summary>
    /// Speed at which the slowest enemies approach, in metres a second. If they
    /// cannot arrive within the base time, the wave's timeout is longer.
    /// </summary>
    public const float MinApproachSpeed = 4;

    /// <summary>A boss's buffs grow by this step with each wave, up to this multiple of their initial strength.</summary>
    public const float BossBuffWaveScaleStep = 0.08f, BossBuffWaveScaleCap = 3;
}
