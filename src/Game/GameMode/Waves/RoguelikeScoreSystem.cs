namespace Vantrel.Core.GameMode;

/// <summary>The points of a run, and the levels that they bring. Each level is worth one more choice when the wave is over.</summary>
public sealed class RoguelikeScoreSystem(RoguelikeWaveConfig waveConfig, Action onChanged)
{
    private int _scoreAtLastLevel, _pendingLevelRewards;

    public int Score { get; private set; }
    public int Level { get; private set; }

    /// <summary>Points from the present level to the next.</summary>
    public int GetScoreForNextLevel() => RoguelikeConst.BaseScorePerLevel + Level * RoguelikeConst.ScoreGrowthPerLevel;

    /// <param name="points">The points before they are multiplied by the run's factor.</param>
    public void Add(int points)
    {
        int delta = IntMath.Round(waveConfig.ScoreMultiplier * points);
        Score += delta;
        while (Score - _scoreAtLastLevel >= GetScoreForNextLevel())
        {
            _scoreAtLastLevel += GetScoreForNextLevel();
            _pendingLevelRewards++;
            VtrEventManager.DispatchEvent(new RoguelikeLevelUpEvent { NewLevel = ++Level });
        }

        VtrEventManager.DispatchEvent(new RoguelikeScoreChangedEvent
        {
            TotalScore = Score,
            Delta = delta,
            CurrentLevel = Level,
            ScoreSinceLastLevel = Score - _scoreAtLastLevel,
            ScoreForNextLevel = GetScoreForNextLevel()
        });
        onChanged();
    }

    public bool TryConsumePendingReward()
    {
        if (_pendingLevelRewards == 0)
            return false;

        _pendingLevelRewards--;
        return true;
    }
}
