namespace Vantrel.Core.GameMode;

/// <summary>A map to try things on: any vehicle, any bots, no score and no end.</summary>
/// <param name="trialVehicle">If set, the player begins in this vehicle without choosing one, with targets around it.</param>
public sealed class PlayFieldGameMode(VehicleInfo? trialVehicle) : BaseGameMode
{
    private MapData? _selectedMap;
    private OfflineMainBattlePlayer? _mainBattlePlayer;
    private PlayFieldEditorPlugin _editorPlugin = null!;

    /// <summary>True after the loss of a vehicle, while the player may still have to be asked for the next.</summary>
    private bool _isWaitingRespawn;

    public PlayFieldGameMode() : this(null) { }

    public override bool IsOfflineMode() => true;
    public override bool HasBattleReward() => false;
    public override bool CanSpawnAllTeams() => true;
    public override string GetModeName() => "PlayField";
    public override string GetModeDescription() => "PlayFieldFullDes";

    public override void OnStartNode()
    {
        base.OnStartNode();
        OpenForm(GetModeName(), FillForm, () => GameModeManager.Instance.LoadBattleScene(_selectedMap, () => GameModeManager.Instance.LoadBattleUI(BeginBattle)));
    }

    public override void RegisterPlugins()
    {
        base.RegisterPlugins();
        AddPlugin(new SpawnZoneSelectionPlugin());
        AddPlugin(new BotSpawnPlugin(showSwitchVehicle: true));
        _editorPlugin = AddPlugin(new PlayFieldEditorPlugin());
        if (trialVehicle is not null)
            AddPlugin(new TrialTargetSpawnPlugin(trialVehicle));
    }

    public override void OnExitMode()
    {
        base.OnExitMode();
        _mainBattlePlayer = null;
    }

    /// <summary>Called when the editor closes after the player's vehicle was lost in it.</summary>
    public void HandleEditorExitWithDeadVehicle()
    {
        _isWaitingRespawn = false;
        ShowRespawnPickUI();
    }

    protected override void OnPlayerDeathHoldElapsed()
    {
        if (_isWaitingRespawn && !_editorPlugin.IsEditorActive.Get())
            ShowRespawnPickUI();
    }

    /// <summary>An error if the vehicle to be tried does not suit the map. The battle rules do not apply to a trial.</summary>
    protected override string? GetStartError() =>
        trialVehicle is null || _selectedMap is null || trialVehicle.CanSpawnOnMap(_selectedMap.GetMapSupportVehicleTypes()) ? null : LocalizationManager.Get("VehicleNotForMap");

    /// <summary>Tells the player if the garage's vehicle cannot be chosen. This mode offers vehicles of all tiers.</summary>
    protected override string? GetStartHint() => trialVehicle is not null ? null
        : FindGarageHint(_selectedMap, VehicleInfoManager.Instance.GetFilteredVehicles(int.MinValue, int.MaxValue, _selectedMap));

    private void FillForm(BattleConfigCtrl ctrl)
    {
        AddMapSection(ctrl, _selectedMap, map => _selectedMap = map, MapData.Mode.PlayField);
        ctrl.AddWeatherSection();
    }

    /// <summary>Called when the map and the battle HUD are loaded.</summary>
    private void BeginBattle()
    {
        // Reset the player's side, since the last battle may have been fought on the other one.
        TeamChoice.Apply(TeamChoice.Default);
        _mainBattlePlayer = BattlePlayerManager.Instance.CreateOfflineMainPlayer(BattlePlayerManager.MainPlayerUid, null);
        GameModeManager.Instance.AddBattlePlayer(_mainBattlePlayer);
        _mainBattlePlayer.OnVehicleDestroyed.AddListener(OnVehicleDestroyed);
        GameModeManager.ToggleScore(false);
        RestartClock();
        if (trialVehicle is null)
            ShowRespawnPickUI();
        else
            ChangeVehicle(trialVehicle);
    }

    protected override void OnVehiclePicked(VehicleInfo vehicle)
    {
        if (_mainBattlePlayer is not null)
            ChangeVehicle(vehicle);
    }

    /// <summary>
    /// Gives the player another vehicle. First gives up the present vehicle, one that is being assembled, or the place in the spawn queue.
    /// </summary>
    private void ChangeVehicle(VehicleInfo vehicle)
    {
        PointManager.Instance.CancelSpawnRequests();
        if (_mainBattlePlayer!.IsAlive)
        {
            CrewVoiceManager.Instance.Dismiss();
            _mainBattlePlayer.Vehicle!.basePawn!.OnDeadActionCalled(EDeadActionType.Abandon);
        }
        else if (_mainBattlePlayer.Vehicle is { IsBeingAssembled: true })
        {
            _mainBattlePlayer.WithdrawVehicle();
        }

        _isWaitingRespawn = false;
        GetPlugin<SpawnZoneSelectionPlugin>()!.RequestSpawn(
            vehicle, _mainBattlePlayer, (_, point) => _mainBattlePlayer.CreateVehicle(vehicle, SpawnPosition.For(vehicle, point.Position), point.Rotation));
    }

    private void OnVehicleDestroyed()
    {
        _editorPlugin.HandlePlayerVehicleDestroyed();
        _isWaitingRespawn = true;
        SchedulePlayerDeathFlow();
    }
}
