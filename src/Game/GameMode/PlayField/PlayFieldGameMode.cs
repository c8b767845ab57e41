namespace Vantrel.Core.GameMode;

/// <summary>A map to try things on: any vehicle, any bots, no score and no end.</summary>
/// <param name="trialVehicle">The player begins in this one, with targets around it, and is not asked first.</param>
public sealed class PlayFieldGameMode(VehicleInfo? trialVehicle) : BaseGameMode
{
    private MapData? _selectedMap;
    private OfflineMainBattlePlayer? _mainBattlePlayer;
    private PlayFieldEditorPlugin _editorPlugin = null!;

    /// <summary>From the loss of a vehicle until the player has chosen the next.</summary>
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

    /// <summary>The player's vehicle was lost while the editor was open, and that has closed now.</summary>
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

    /// <summary>Any rules will do for a trial, but not any map.</summary>
    protected override string? GetStartError() =>
        trialVehicle is null || _selectedMap is null || trialVehicle.CanSpawnOnMap(_selectedMap.GetMapSupportVehicleTypes()) ? null : LocalizationManager.Get("VehicleNotForMap");

    /// <summary>Here everything is offered that the map has a place for.</summary>
    protected override string? GetStartHint() => trialVehicle is not null ? null
        : FindGarageHint(_selectedMap, VehicleInfoManager.Instance.GetFilteredVehicles(int.MinValue, int.MaxValue, _selectedMap));

    private void FillForm(BattleConfigCtrl ctrl)
    {
        AddMapSection(ctrl, _selectedMap, map => _selectedMap = map, MapData.Mode.PlayField);
        ctrl.AddWeatherSection();
    }

    /// <summary>The map and the displays of the battle are there.</summary>
    private void BeginBattle()
    {
        // The last battle may have been fought on the other side.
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

    /// <summary>Whatever the player has goes first: a vehicle in the field, one that is being put together, or a place in the line for one.</summary>
    private void ChangeVehicle(VehicleInfo vehicle)
    {
        PointManager.Instance.CancelSpawnRequests();
        if (_mainBattlePlayer!.IsAlive)
            _mainBattlePlayer.Vehicle!.basePawn!.OnDeadActionCalled(EDeadActionType.Abandon);
        else if (_mainBattlePlayer.Vehicle is { IsBeingAssembled: true })
            _mainBattlePlayer.WithdrawVehicle();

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
