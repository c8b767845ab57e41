/*
 * Drives a run from the settings form to its result, and decides what follows each event.
 * Confirming the form builds the score, wave, offer and enemy objects around one shared config,
 * then loads the map, the interface and the player in that order. The player's first vehicle
 * starts wave 1. From there callbacks close the loop: a cleared wave opens an offer, and its
 * outcome opens another offer or starts the next wave. Winning, losing the last life and leaving
 * all pass through StopRun, which clears the flag that the callbacks check.
 */
namespace Vantrel.Core.GameMode;

/// <summary>
/// Waves of bots hunt a player who has only a few lives. Kills, damage and cleared waves bring points and levels.
/// Between two waves, the player chooses an upgrade, and one more for each new level.
/// </summary>
public sealed partial class RoguelikeGameMode : BaseGameMode, IRoguelikeGameMode
{
    /// <summary>
    /// Survives the loss of a vehicle: OnMainPlayerVehicleReady applies the whole list to each new
    /// one.
    /// </summary>
    private readonly List<RoguelikeBuffDefinition> _acquiredBuffs = [];

    /// <summary>Created when the player confirms the form.</summary>
    private RoguelikeWaveConfig? _waveConfig;
    private RoguelikeWaveSystem? _waveSystem;
    private RoguelikeScoreSystem? _scoreSystem;
    private RoguelikeEnemySpawner _enemySpawner = null!;
    private RoguelikeBuffPool _buffPool = null!;
    private RoguelikeSelectionFlow? _selectionFlow;
    /// <summary>
    /// Exists from OnStartNode on, before the other parts of the run, because the form already
    /// reads and changes the growth path.
    /// </summary>
    private RoguelikeDIYSystem _diySystem = null!;

    /// <summary>True from the player's first vehicle until the run is decided or left.</summary>
    private bool _isGameLogic;

    public int CurrentWave => _waveSystem?.CurrentWave ?? 0;
    public int RemainingLives { get; private set; }
    /// <summary>
    /// Zero means endless or not yet confirmed. Waves count from 1, so the victory check in
    /// OnWaveCleared does not match in an endless run.
    /// </summary>
    public int TotalWaves => _waveConfig is { IsEndless: false } ? _waveConfig.WaveCount : 0;
    public IReadOnlyList<RoguelikeBuffDefinition> AcquiredBuffs => _acquiredBuffs;
    public int Score => _scoreSystem?.Score ?? 0;
    public bool IsDIYMode => _diySystem.IsDIYMode;

    public override bool IsOfflineMode() => true;
    public override string GetModeName() => "Wave";
    public override string GetModeDescription() => "WaveFullDes";
    /// <summary>
    /// Grows with the wave up to a cap: 500 m in wave 1, 600 m in wave 3, and 1500 m from wave 21.
    /// </summary>
    public override float GetBotAttackRange() => _waveConfig?.CalcBotAttackRange(CurrentWave) ?? 0;

    public override void OnStartNode()
    {
        base.OnStartNode();
        botTaskParameter.IsStraightToTarget = true;
        GameDataManager.PlayerTeam = TeamManager.Team.red;
        // The lambda looks up the selection flow only when parts are offered, since the flow is
        // not created until the form is confirmed. Wave 0 marks an offer before the first wave.
        _diySystem = new RoguelikeDIYSystem(parts => _selectionFlow!.OfferParts(parts, isDraft: true, wave: 0), OnDraftComplete, GameModeManager.Instance.ExitGameMode);
        OpenForm("BattleConfig", BuildConfigOptions, OnConfigConfirmed);
    }

    public override void OnLogicUpdated(float deltaTime)
    {
        base.OnLogicUpdated(deltaTime);
        // Runs before the wave system, so a choice settled by timeout reaches it within the same
        // update.
        _selectionFlow?.Tick(deltaTime);
        _waveSystem?.Tick(deltaTime);
    }

    public override void OnExitMode()
    {
        base.OnExitMode();
        StopRun();
        GameDataManager.showEnemyTag = false;
        UDocUIManager.Instance.RemoveUI(UDocUIEnum.ROGUELIKE_PANEL);
    }

    public void ConfirmBuffSelection(RoguelikeBuffDefinition card) => _selectionFlow?.ConfirmBuff(card);
    public void ConfirmPartSelection(RoguelikePartDefinition part) => _selectionFlow?.ConfirmPart(part);
    public void SkipPartSelection() => _selectionFlow?.Skip();
    public void MarkSelection(int card) => _selectionFlow?.Select(card);

    private void OnConfigConfirmed()
    {
        // The player's vehicle will be drafted from parts, so none is selected yet.
        if (IsDIYMode)
            _selectedVehicleInfo = null;

        // Outside DIY mode a vehicle must be selected here. Its rank sets the enemies' range: on
        // Normal, rank 6 gives 2 to 8, within the global limits.
        _waveConfig = RoguelikeWaveConfig.FromDifficulty(_difficulty, IsDIYMode ? _diySystem.BaseRank : _selectedVehicleInfo!.GetRank(), IsEndless);
        _waveConfig.WaveCount = _configuredWaveCount;
        RemainingLives = _waveConfig.PlayerLives;

        // Outside the module mode vehicles have only hit points, so an upgrade for faster repairs would be useless.
        _buffPool = new RoguelikeBuffPool([.. RoguelikeBuffCatalog.GetAll().Where(static card => GameDataManager.IsModuleMode || card.BuffType != RoguelikeBuffType.RepairTime)]);
        _selectionFlow = new RoguelikeSelectionFlow(OnSelectionResolved);
        _scoreSystem = new RoguelikeScoreSystem(_waveConfig, UpdateScoreDisplay);
        // The spawner needs the wave system in its constructor, so it is created second. The
        // lambda reads the field at spawn time, when it is set.
        _waveSystem = new RoguelikeWaveSystem(_waveConfig, UpdateScoreDisplay, (count, rank, isBoss) => _enemySpawner.SpawnWave(count, rank, isBoss), OnWaveCleared);
        // The target is a function because the player's vehicle changes with each life, and is
        // null between two lives.
        _enemySpawner = new RoguelikeEnemySpawner(_waveConfig, _waveSystem, OnEnemyKilled, () => PlayerVehicle?.GetBotPoint(), IsAtSea);
        GameModeManager.Instance.LoadBattleScene(_selectedMap, () =>
        {
            GameDataManager.showEnemyTag = true;
            float distance = Vector3.Distance(PointManager.Instance.GetTeamSpawnCenter(GameDataManager.PlayerTeam), PointManager.Instance.GetTeamSpawnCenter(TeamManager.GetEnemyTeam()));
            // Gives the bots time to cross the map. With a speed of 5 and a base of 120 s, for
            // instance, 1000 m adds 80 s, while 500 m adds none.
            _waveConfig.LargeMapSeconds = MathF.Max(0, distance / RoguelikeConst.MinApproachSpeed - RoguelikeConst.WaveTimeoutBaseSeconds);
            GameModeManager.Instance.LoadBattleUI(() => UDocUIManager.Instance.ShowGameComponentUI(UDocUIEnum.ROGUELIKE_PANEL, _ => AddMainPlayer()));
        });
    }

    /// <summary>Shows the points on one side of the score bar, and the waves on the other.</summary>
    private void UpdateScoreDisplay() => GameModeManager.UpdateScore(Score, CurrentWave, 0, TotalWaves);

    private void OnEnemyKilled(int rank, bool wasBoss)
    {
        if (_isGameLogic)
            _scoreSystem!.Add(rank * RoguelikeConst.ScorePerKillRankMultiplier + (wasBoss ? RoguelikeConst.BossKillBonus : 0));
    }

    private void OnWaveCleared()
    {
        // CurrentWave is still the wave just cleared. Losing a vehicle also counts as damage and
        // forfeits the extra bonus.
        int bonus = RoguelikeConst.WaveClearBaseBonus + RoguelikeConst.WaveClearBonusPerWave * CurrentWave + (_waveSystem!.TookDamageThisWave ? 0 : RoguelikeConst.NoDamageBonusScore);
        // Must precede the end check and the offer, so that these points enter the final score and
        // any level reached now earns its choice. The event below reports the bonus before the
        // score multiplier.
        _scoreSystem!.Add(bonus);
        var pawn = PlayerVehicle?.basePawn as ISupplyable;
        pawn?.SupplyAmmunition(SupplyState.Complete, 0);
        pawn?.SupplyHP(SupplyState.Complete, 0);
        _enemySpawner.CleanupWaveBots();
        VtrEventManager.DispatchEvent(new RoguelikeWaveClearEvent { WaveNumber = CurrentWave, BonusScore = bonus });

        if (CurrentWave == TotalWaves)
            EndRun(isVictory: true);
        else
            TriggerBuffSelection();
    }

    /// <summary>
    /// Each path must lead on to the next wave. An offer does so through OnSelectionResolved; with
    /// nothing to offer, the wave is started here. An empty set of parts falls through to the
    /// upgrades.
    /// </summary>
    private void TriggerBuffSelection()
    {
        if (IsDIYMode && Rand.Game.Chance(RoguelikeConst.DIYPartChoiceChance) && _diySystem.GeneratePartChoices(_scoreSystem!.Level) is { Length: > 0 } parts)
            _selectionFlow!.OfferParts(parts, isDraft: false, CurrentWave);
        else if (_buffPool.SelectBuffs(CurrentWave, RemainingLives < RoguelikeConst.MaxLives ? null : RoguelikeBuffType.ExtraLife) is { Count: > 0 } offer)
            _selectionFlow!.OfferBuffs([.. offer], CurrentWave);
        else
            _waveSystem!.AdvanceToNextWaveDelayed();
    }

    private void OnSelectionResolved(RoguelikeSelectionResult choice)
    {
        if (choice.Buff is { } card)
        {
            _buffPool.MarkAcquired(card);
            ApplyRoguelikeBuff(card);
        }

        VtrEventManager.DispatchEvent(new RoguelikeBuffSelectedEvent { Selected = choice.Buff });
        // Draft picks happen before any wave, so they neither use up a level reward nor advance
        // the waves. The part is not null, because a draft cannot be skipped.
        if (choice.Kind == RoguelikeSelectionKind.Draft)
        {
            _diySystem.HandleDraftPick(choice.Part!).Forget("Drafting a vehicle");
            return;
        }

        if (choice.Part is { } part)
            ReplaceDIYPartAsync(part).Forget("Swapping a part");
        // Uses one reward per resolved offer. Two levels gained in a wave thus give three choices:
        // the regular one, then two more before the next wave.
        if (_scoreSystem!.TryConsumePendingReward())
            TriggerBuffSelection();
        else
            _waveSystem!.AdvanceToNextWaveDelayed();
    }

    /// <summary>
    /// Without a living vehicle, a vehicle upgrade is only recorded, and takes effect on the next
    /// one. Score cards multiply each other: two of value 2 turn a factor of 1.5 into 6.
    /// </summary>
    private void ApplyRoguelikeBuff(RoguelikeBuffDefinition card)
    {
        _acquiredBuffs.Add(card);
        if (card.BuffType == RoguelikeBuffType.AllySupport)
            SpawnAllies((int)card.CoffValue);
        else if (card.BuffType == RoguelikeBuffType.DoubleScore)
            _waveConfig!.ScoreMultiplier *= card.CoffValue;
        else if (card.BuffType == RoguelikeBuffType.ExtraLife)
            SetLives(Math.Min(RemainingLives + 1, RoguelikeConst.MaxLives));
        else
            PlayerVehicle?.VehicleBuffContainer?.AddBuff(card.CreateBuffCaster());
    }

    /// <summary>Adds allies. They stay from wave to wave, but do not respawn.</summary>
    private void SpawnAllies(int count)
    {
        // Allies match the player's rank, and several may get the same vehicle. Without candidates
        // none are added.
        List<VehicleInfo> candidates = _enemySpawner.FindBotVehiclesByRank(_selectedVehicleInfo!.GetRank());
        for (int i = 0; i < count && candidates.Count > 0; i++)
        {
            (OfflineBotBattlePlayer ally, VehicleInfo vehicle) = (_enemySpawner.AddBot(GameDataManager.PlayerTeam), Rand.Game.Pick(candidates));
            PointManager.Instance.AsyncSpawn(vehicle.GetPreferSpawnPointType(), ally.GetTeam(), point => ally.CreateVehicle(vehicle, point.Position, point.Rotation), ally);
        }
    }

    private void EndRun(bool isVictory)
    {
        // Comes first so that a vehicle destroyed from here on costs no life and schedules no
        // respawn.
        StopRun();
        VtrEventManager.DispatchEvent(new RoguelikeGameOverEvent { IsVictory = isVictory, FinalScore = Score, WavesCleared = isVictory ? CurrentWave : CurrentWave - 1 });

        // Create the prize before the result removes the vehicle, but queue it afterwards: the result queues the vehicle's last life first.
        var prize = new BattleRewardData(new WaveDefenceMissionResult(_selectedVehicleInfo!) { isWin = isVictory }, new BattleTemporarilyResult(_mainPlayer!.Vehicle!));
        GameModeManager.Instance.ShowVictoryOrDefault(isVictory);
        if (prize.coin > 0)
            BattleRewardData.battleRewardQueue.Enqueue(prize);
    }

    /// <summary>
    /// Clearing the pending request makes a late spawn callback or fallback fail its comparison, so
    /// no vehicle appears after the end. The null checks cover leaving before the form is
    /// confirmed.
    /// </summary>
    private void StopRun()
    {
        (_isGameLogic, _pendingSpawn) = (false, null);
        _selectionFlow?.Cancel();
        _waveSystem?.Stop();
        _diySystem.Clear();
    }
}
