namespace Vantrel.Core.GameMode;

/// <summary>Schedules waves and their phases, and counts the enemies.</summary>
/// <param name="onSpawnPhase">Gets the number of enemies, their tier, and whether the first one is the boss. It must report each queued
/// enemy during the call.</param>
public sealed class RoguelikeWaveSystem(RoguelikeWaveConfig config, Action onWaveStarted, Action<int, int, bool> onSpawnPhase, Action onWaveCleared)
{
    /// <summary>The next step, and the seconds until it is due.</summary>
    private (Action Step, float Seconds)? _next;
    private float _secondsToTimeout;
    private int _totalWaveEnemies, _spawnedEnemyCount, _aliveEnemyCount;

    public int CurrentWave { get; private set; }
    public bool TookDamageThisWave { get; private set; }
    public bool IsRunning { get; private set; } = true;

    /// <summary>True while a wave is in progress.</summary>
    public bool IsWaveActive { get; private set; }

    public int CalcEnemyCount(int wave) => Math.Min(config.BaseEnemyCount + (int)(config.EnemyCountGrowthPerWave * (wave - 1)), config.EnemyCountCap);

    public int CalcEnemyRank(int wave) => Math.Clamp(config.EnemyRankBase + (wave - 1) / config.EnemyRankGrowthInterval, 1, config.EnemyRankCap);

    public void Begin(int waveNumber)
    {
        (CurrentWave, IsWaveActive, TookDamageThisWave, _next) = (waveNumber, true, false, null);
        (_totalWaveEnemies, _spawnedEnemyCount, _aliveEnemyCount) = (CalcEnemyCount(waveNumber), 0, 0);
        _secondsToTimeout = RoguelikeConst.WaveTimeoutBaseSeconds + _totalWaveEnemies * RoguelikeConst.WaveTimeoutPerEnemySeconds;

        VtrEventManager.DispatchEvent(new RoguelikeWaveStartEvent { WaveNumber = waveNumber, EnemyCount = _totalWaveEnemies });
        onWaveStarted();
        SpawnNextPhase();
    }

    /// <summary>Advances the waves by this much battle time.</summary>
    public void Tick(float seconds)
    {
        if (!IsRunning)
            return;

        if (_next is var (step, left))
        {
            _next = left > seconds ? (step, left - seconds) : null;
            if (_next is null)
                step();
        }

        if (IsWaveActive && (_secondsToTimeout -= seconds) <= 0)
        {
            GameLog.Error(LogModule.GameMode, $"Roguelike wave {CurrentWave} timed out ({_aliveEnemyCount} alive, {_spawnedEnemyCount}/{_totalWaveEnemies} spawned), force clearing");
            Resolve();
        }
    }

    public void SpawnNextPhase()
    {
        if (!IsWaveActive)
            return;

        int remaining = _totalWaveEnemies - _spawnedEnemyCount;
        bool isBoss = _spawnedEnemyCount == 0 && config.BossWaveInterval >= 1 && CurrentWave % config.BossWaveInterval == 0;
        if (remaining > 0)
            onSpawnPhase(_totalWaveEnemies > config.PhaseThreshold ? Math.Min(remaining, config.EnemiesPerPhase) : remaining, CalcEnemyRank(CurrentWave), isBoss);

        // A phase without any enemies gets no additional time: its wave ends only by the timeout.
        if (_aliveEnemyCount > 0)
            _secondsToTimeout += config.LargeMapSeconds;
        CheckProgress();
    }

    public void NotifyEnemyQueued()
    {
        _spawnedEnemyCount++;
        _aliveEnemyCount++;
    }

    public void NotifyEnemyDestroyed()
    {
        _aliveEnemyCount--;
        CheckProgress();
    }

    public void NotifyPlayerDamaged() => TookDamageThisWave = true;

    public void AdvanceToNextWaveDelayed() => _next = (() => Begin(CurrentWave + 1), config.WaveCooldownSeconds);

    /// <summary>Stops permanently.</summary>
    public void Stop() => IsRunning = IsWaveActive = false;

    private void CheckProgress()
    {
        if (!IsWaveActive || _aliveEnemyCount > 0)
            return;

        if (_spawnedEnemyCount < _totalWaveEnemies)
            _next = (SpawnNextPhase, config.PhaseCooldownSeconds);
        else
            Resolve();
    }

    private void Resolve()
    {
        (IsWaveActive, _next) = (false, null);
        onWaveCleared();
    }
}
