namespace Vantrel.Core.GameMode;

// The player's lives. Each is the same vehicle, with all upgrades of the run.
public sealed partial class RoguelikeGameMode
{
    private OfflineMainBattlePlayer? _mainPlayer;

    /// <summary>Identifies the latest spawn request. Earlier ones are ignored.</summary>
    private object? _pendingSpawn;

    /// <summary>Damage of the present vehicle that has been converted into points.</summary>
    private int _lastTrackedDamage;

    private BaseInitSystem? PlayerVehicle => _mainPlayer is { IsAlive: true } ? _mainPlayer.Vehicle : null;

    public override float GetPlayerCameraKeepTime() => RoguelikeConst.RespawnCountdownSeconds;

    /// <summary>
    /// Between two vehicles there is no camera. Keeps the last view until
    /// the next vehicle is ready, instead of showing the map's initial view.
    /// </summary>
    public override void OnLateFrameUpdated()
    {
        base.OnLateFrameUpdated();
        if (_isGameLogic && PlayerVehicle is null && LocalPlayerController.Instance?.CameraManager is { HasLastOutput: true, LastOutput: var view })
            CamManager.Instance.SetBackgroundPose(view.Position, view.Rotation);
    }

    protected override void OnPlayerDeathHoldElapsed() => SpawnMainPlayerVehicle().Forget("The player's return");

    private void AddMainPlayer()
    {
        _mainPlayer = BattlePlayerManager.Instance.CreateOfflineMainPlayer(BattlePlayerManager.MainPlayerUid, null);
        GameModeManager.Instance.AddBattlePlayer(_mainPlayer);
        _mainPlayer.OnVehicleLoaded.AddListener(OnMainPlayerVehicleReady);
        _mainPlayer.OnVehicleDestroyed.AddListener(OnMainPlayerVehicleDestroyed);
        if (IsDIYMode)
            _diySystem.StartDraft();
        else
            SpawnMainPlayerVehicle().Forget("The player's first vehicle");
    }

    private void OnDraftComplete(VehicleInfo vehicle)
    {
        _selectedVehicleInfo = vehicle;
        SpawnMainPlayerVehicle().Forget("The player's first vehicle");
    }

    /// <summary>
    /// Rebuilds the vehicle with a new part where it stands, also while it is loading. A destroyed vehicle gets the part when it respawns.
    /// </summary>
    private async Task ReplaceDIYPartAsync(RoguelikePartDefinition part)
    {
        _diySystem.ReplacePart(part);
        if (_mainPlayer?.Vehicle is not { IsDestroyed: false, IsGone: false } old)
            return;

        (Vector3 position, Quaternion rotation) = old.IsLoaded ? (old.GetPosition(), old.GetRotation()) : (old.Anchor.Position, old.Anchor.Rotation);

        // Release the old vehicle's camera first. Otherwise the map's own view would be visible for a frame.
        LocalPlayerController.Instance?.CameraManager.ReleaseImmediate(old);
        _mainPlayer.WithdrawVehicle();
        await Frame.Next();
        if (_isGameLogic)
            CreateMainPlayerVehicle(position, rotation);
    }

    /// <summary>Spawns the player at a start point of his side. If all of them are occupied for too long, spawns him at their centre.</summary>
    private async Task SpawnMainPlayerVehicle()
    {
        object request = _pendingSpawn = new object();
        PointManager.Instance.AsyncSpawn(_selectedVehicleInfo!.GetPreferSpawnPointType(), GameDataManager.PlayerTeam, point =>
        {
            if (_pendingSpawn == request)
                CreateMainPlayerVehicle(point.Position, point.Rotation);
        }, _mainPlayer);

        await Frame.Delay(RoguelikeConst.PlayerSpawnFallbackSeconds);
        if (_pendingSpawn != request)
            return;

        GameLog.Error(LogModule.GameMode, "Player spawn point starved, using team spawn center");
        PointManager.Instance.CancelSpawnRequests(_mainPlayer!);
        CreateMainPlayerVehicle(PointManager.Instance.GetTeamSpawnCenter(GameDataManager.PlayerTeam) + 2 * Vector3.UnitY, Quaternion.Identity);
    }

    private void CreateMainPlayerVehicle(Vector3 position, Quaternion rotation)
    {
        _pendingSpawn = null;
        _mainPlayer!.CreateVehicle(_selectedVehicleInfo, position, rotation);
        if (_isGameLogic)
            return;

        _isGameLogic = true;
        BeginBattleRecording();
        _waveSystem!.Begin(1);
    }

    private void OnMainPlayerVehicleReady()
    {
        BaseInitSystem vehicle = _mainPlayer!.Vehicle!;

        // The drafted vehicle does not exist after the run, so a record would have no name.
        vehicle.SkipBattleRecord = IsDIYMode;
        foreach (RoguelikeBuffDefinition card in _acquiredBuffs)
            vehicle.VehicleBuffContainer!.AddBuff(card.CreateBuffCaster());

        IPawn pawn = vehicle.basePawn!;
        _lastTrackedDamage = pawn.totalDamage.Get();
        pawn.totalDamage.OnValueChanged += OnPlayerDamageChanged;
        pawn.OnDamaged.AddListener(_ => _waveSystem!.NotifyPlayerDamaged());
        _enemySpawner.UpdateChaseTargets();
    }

    /// <summary>Gives points for each full unit of damage. The remainder counts with the same vehicle's next hit.</summary>
    private void OnPlayerDamageChanged(int before, int total)
    {
        int units = (total - _lastTrackedDamage) / RoguelikeConst.DamageUnitSize;
        if (units < 1 || !_isGameLogic)
            return;

        _lastTrackedDamage += units * RoguelikeConst.DamageUnitSize;
        _scoreSystem!.Add(units * RoguelikeConst.ScorePerDamageUnit);
    }

    private void OnMainPlayerVehicleDestroyed()
    {
        if (!_isGameLogic)
            return;

        _waveSystem!.NotifyPlayerDamaged();
        SetLives(RemainingLives - 1);
        if (RemainingLives < 1)
        {
            EndRun(isVictory: false);
            return;
        }

        GameModeManager.EnableCountDown((int)RoguelikeConst.RespawnCountdownSeconds, "DeployCoolDown", LocalizationManager.Label(LocalizationManager.Get("Roguelike_Lives"), $"{RemainingLives}"), null);
        SchedulePlayerDeathFlow();
    }

    private void SetLives(int lives) => VtrEventManager.DispatchEvent(new RoguelikeLifeChangedEvent { RemainingLives = RemainingLives = lives });
}
