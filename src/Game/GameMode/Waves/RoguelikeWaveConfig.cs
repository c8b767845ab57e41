namespace Vantrel.Core.GameMode;

public enum RoguelikeDifficulty { Easy = 0, Normal = 1, Hard = 2 }

/// <summary>Settings of one run: its waves, and how they grow.</summary>
public sealed class RoguelikeWaveConfig
{
    /// <summary>Number of waves, unless the run is endless.</summary>
    public int WaveCount { get; set; } = 15;
    public bool IsEndless { get; set; }
    public int PlayerLives { get; set; } = 3;
    public float ScoreMultiplier { get; set; } = 1;
    public float WaveCooldownSeconds { get; set; } = 5;

    public int BaseEnemyCount { get; set; } = 3;
    public float EnemyCountGrowthPerWave { get; set; } = 1;
    public int EnemyCountCap { get; set; } = 15;

    public int EnemyRankBase { get; set; } = 4;

    /// <summary>Number of waves after which the enemies' tier rises by one.</summary>
    public int EnemyRankGrowthInterval { get; set; } = 3;
    public int EnemyRankCap { get; set; } = 10;

    public int BossWaveInterval { get; set; } = 5;
    public int BossExtraRank { get; set; } = 2;

    /// <summary>A wave with more enemies than this comes in phases, each after the previous one is destroyed.</summary>
    public int PhaseThreshold { get; set; } = 8;
    public int EnemiesPerPhase { get; set; } = 6;
    public float PhaseCooldownSeconds { get; set; } = 3;

    /// <summary>Additional seconds for each phase on a large map.</summary>
    public float LargeMapSeconds { get; set; }

    /// <summary>In metres.</summary>
    public float BotAttackRangeBase { get; set; } = 500;
    public float BotAttackRangeGrowthPerWave { get; set; } = 50;
    public float BotAttackRangeCap { get; set; } = 1500;

    public static RoguelikeWaveConfig FromDifficulty(RoguelikeDifficulty difficulty, int playerRank, bool isEndless)
    {
        var config = new RoguelikeWaveConfig { IsEndless = isEndless };
        if (!Enum.IsDefined(difficulty))
            return config;

        config.BaseEnemyCount = By(2, 3, 4);
        config.EnemyCountGrowthPerWave = By(0.8f, 1, 1.5f);
        config.EnemyCountCap = By(10, 15, 20);
        config.EnemyRankBase = Math.Max(playerRank - By(5, 4, 3), VehicleInfoManager.MinRank);
        config.EnemyRankGrowthInterval = By(3, 2, 2);
        config.EnemyRankCap = Math.Min(playerRank + By(1, 2, 3), VehicleInfoManager.MaxRank);
        config.BossWaveInterval = By(7, 5, 4);
        config.PlayerLives = isEndless ? By(3, 2, 1) : By(5, 3, 1);
        config.ScoreMultiplier = By(0.8f, 1, 1.5f);
        config.PhaseThreshold = By(8, 8, 10);
        config.EnemiesPerPhase = By(5, 6, 7);
        config.PhaseCooldownSeconds = By(4, 3, 2.5f);
        return config;

        T By<T>(T easy, T normal, T hard) => difficulty == RoguelikeDifficulty.Easy ? easy : difficulty == RoguelikeDifficulty.Normal ? normal : hard;
    }

    public float CalcBotAttackRange(int wave) => MathF.Min(BotAttackRangeBase + BotAttackRangeGrowthPerWave * (wave - 1), BotAttackRangeCap);
}
