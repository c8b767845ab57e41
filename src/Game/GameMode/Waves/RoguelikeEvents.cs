using Vantrel.Core.GameMode;

namespace Vantrel.Core;

public sealed class RoguelikeWaveStartEvent : IVtrEvent
{
    public int WaveNumber;
    public int EnemyCount;
}

public sealed class RoguelikeWaveClearEvent : IVtrEvent
{
    public int WaveNumber;
    public int BonusScore;
}

/// <summary>Raised when the score changes. Also carries the progress within the level.</summary>
public sealed class RoguelikeScoreChangedEvent : IVtrEvent
{
    public int TotalScore;
    public int Delta;
    public int CurrentLevel;
    public int ScoreSinceLastLevel;
    public int ScoreForNextLevel;
}

public sealed class RoguelikeLevelUpEvent : IVtrEvent
{
    public int NewLevel;
}

public sealed class RoguelikeGameOverEvent : IVtrEvent
{
    public bool IsVictory;
    public int FinalScore;
    public int WavesCleared;
}

public sealed class RoguelikeLifeChangedEvent : IVtrEvent
{
    public int RemainingLives;
}

/// <summary>Offers the player a choice of cards.</summary>
public sealed class RoguelikeBuffSelectionEvent : IVtrEvent
{
    public RoguelikeBuffDefinition[] Choices = [];

    /// <summary>Parts to choose from. Empty if upgrades are offered.</summary>
    public RoguelikePartDefinition[] PartChoices = [];

    /// <summary>Whether one of the parts must be taken.</summary>
    public bool IsDraftPick;
    public int WaveNumber;
}

/// <summary>Raised when the choice was made, by the player or by the timeout.</summary>
public sealed class RoguelikeBuffSelectedEvent : IVtrEvent
{
    public RoguelikeBuffDefinition? Selected;
}
