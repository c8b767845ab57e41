namespace Vantrel.Core.GameMode;

/// <summary>
/// Blitz: two sides, and only so many vehicles for everybody. A side wins by destroying all of the other's; when time runs out,
/// the player's side wins unless it has lost more. Whoever has none left watches the rest.
/// </summary>
public sealed partial class NvsNGameMode : BaseGameMode
{
    private readonly BattleClock _clock = new();

    private SpawnZoneSelectionPlugin _spawnPlugin = null!;
    private OfflineMainBattlePlayer? _mainBattlePlayer;
    private bool _isBattleActive;
    private int _friendTeamScore, _enemyTeamScore;

    /// <summary>The player's, after the present one.</summary>
    private int _remainingSorties;

    /// <summary>The tiers of the battle, which follow from the player's first vehicle, and what the player may return with.</summary>
    private int _battleMinRank, _battleMaxRank;
    private List<VehicleInfo> _playerVehiclePool = [];

    private int FriendTeamMaxScore => _sorties * _enemyTankNum;
    private int EnemyTeamMaxScore => _sorties * _friendTankNum;

    public override bool IsOfflineMode() => true;
    public override string GetModeName() => "Blitz";
    public override string GetModeDescription() => "BlitzFullDes";
    public override (int Min, int Max) GetArmyWeaponRankRange() => _battleMaxRank > 0 ? (_battleMinRank, _battleMaxRank) : DefaultArmyWeaponRankRange;

    /// <summary>Seconds that are left.</summary>
    public override float GetPassTime() => _clock.SecondsLeft;

    public override void OnStartNode()
    {
        base.OnStartNode();
        LoadPresets();
        OpenForm(Title, ReadSettings, FillForm, Confirm);
    }

    public override void RegisterPlugins()
    {
        base.RegisterPlugins();
        _spawnPlugin = AddPlugin(new SpawnZoneSelectionPlugin());
        AddPlugin(new SpectatorPlugin());
    }

    public override void AddListeners()
    {
        base.AddListeners();
        ModeAPI.RegisterPickVehicleCallBack(OnVehiclePicked);
    }

    public override void RemoveListeners()
    {
        base.RemoveListeners();
        ModeAPI.UnRegisterPickVehicleCallBack(OnVehiclePicked);
    }

    public override void OnFixedUpdated() { }
    public override void OnFrameUpdated() { }

    public override void OnLogicUpdated(float deltaTime)
    {
        base.OnLogicUpdated(deltaTime);
        if (_isBattleActive && _clock.HasRunOut)
            EndBattle(isVictory: _friendTeamScore >= _enemyTeamScore);
    }

    public override void OnExitMode()
    {
        base.OnExitMode();
        _isBattleActive = false;
        _mainBattlePlayer = null;
    }

    protected override void OnPlayerDeathHoldElapsed()
    {
        if (!_isBattleActive)
            return;

        if (_remainingSorties > 0)
        {
            _remainingSorties--;
            ModeAPI.ShowPickVehicleUIWithList(isForcePick: true, _playerVehiclePool);
        }
        else
        {
            GetPlugin<SpectatorPlugin>()!.Watch();
        }
    }

    /// <summary>The map and the displays of the battle are there.</summary>
    private void BeginBattle()
    {
        TeamChoice.Apply(_team);
        BeginBattleRecording();
        _isBattleActive = true;
        _remainingSorties = _sorties - 1;
        _clock.Duration = GetDuration();
        ModeAPI.ShowPickVehicleUI(isForcePick: true);
    }

    private void OnVehiclePicked(VehiclePickEvent pick)
    {
        if (pick.VehicleInfo is not { } vehicle || !_isBattleActive)
            return;

        if (_mainBattlePlayer is null)
            EnterBattle(vehicle);
        else
            _spawnPlugin.RequestSpawn(vehicle, _mainBattlePlayer);
    }

    /// <summary>The player's first vehicle decides which ones the bots get.</summary>
    private void EnterBattle(VehicleInfo vehicle)
    {
        _mainBattlePlayer = BattlePlayerManager.Instance.CreateOfflineMainPlayer(BattlePlayerManager.MainPlayerUid, null);
        Join(_mainBattlePlayer);
        _mainBattlePlayer.OnVehicleDestroyed.AddListener(SchedulePlayerDeathFlow);
        _spawnPlugin.RequestSpawn(vehicle, _mainBattlePlayer);

        int rank = vehicle.GetRank();
        _battleMinRank = Math.Max(rank + _botLowerOffset, VehicleInfoManager.MinRank);
        _battleMaxRank = Math.Max(Math.Min(rank + _botUpperOffset, VehicleInfoManager.MaxRank), _battleMinRank);

        // Not every rank has vehicles. The player may always return with one like the first.
        _playerVehiclePool = VehicleAPI.GetFilteredVehicles(Math.Min(rank, _battleMinRank), Math.Max(rank, _battleMaxRank));
        AddBots(rank);
        _clock.CountDown(Title, "DestroyAllEnemyVehicles");
    }

    private void Join(AbstractBattlePlayer player)
    {
        ModeAPI.AddBattlePlayer(player);
        _clock.HoldUntilStart(player);
        player.OnVehicleDestroyed.AddListener(() => ScoreLoss(player.GetTeam()));
    }

    private void ScoreLoss(TeamManager.Team loser)
    {
        if (!_isBattleActive)
            return;

        if (loser == GameDataManager.PlayerTeam)
            _enemyTeamScore++;
        else
            _friendTeamScore++;

        ModeAPI.UpdateScore(_friendTeamScore, _enemyTeamScore, FriendTeamMaxScore, EnemyTeamMaxScore);
        if (_friendTeamScore >= FriendTeamMaxScore || _enemyTeamScore >= EnemyTeamMaxScore)
            EndBattle(isVictory: _friendTeamScore >= FriendTeamMaxScore);
    }

    /// <summary>The result removes all units. By then nobody may return any more.</summary>
    private void EndBattle(bool isVictory)
    {
        _isBattleActive = false;
        ModeAPI.ShowVictoryOrDefeat(isVictory);
    }
}
