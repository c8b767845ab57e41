namespace Vantrel.Core.GameMode;

/// <summary>
/// Blitz: two sides, with a limited number of vehicles for each player. A side wins by destroying all vehicles of the other.
/// When time runs out, the player's side wins unless it has lost more. Players without vehicles watch the rest.
/// </summary>
public sealed partial class NvsNGameMode : TimedBattleGameMode
{
    private SpawnZoneSelectionPlugin _spawnPlugin = null!;
    private int _friendTeamScore, _enemyTeamScore;

    /// <summary>The player's remaining vehicles, without the present one.</summary>
    private int _remainingSorties;

    /// <summary>The battle's range of tiers, derived from the player's first vehicle.</summary>
    private int _battleMinRank, _battleMaxRank;

    private int FriendTeamMaxScore => _sorties * _enemyTankNum;
    private int EnemyTeamMaxScore => _sorties * _friendTankNum;

    public override string GetModeName() => "Blitz";
    public override string GetModeDescription() => "BlitzFullDes";
    public override (int Min, int Max) GetArmyWeaponRankRange() => _battleMaxRank > 0 ? (_battleMinRank, _battleMaxRank) : DefaultArmyWeaponRankRange;

    public override void OnStartNode()
    {
        base.OnStartNode();
        LoadPresets();
        OpenForm(Title, ReadSettings, SaveSettings, FillForm, Confirm);
    }

    public override void RegisterPlugins()
    {
        base.RegisterPlugins();
        _spawnPlugin = AddPlugin(new SpawnZoneSelectionPlugin());
        AddPlugin(new SpectatorPlugin());
    }

    public override void OnLogicUpdated(float deltaTime)
    {
        base.OnLogicUpdated(deltaTime);
        if (IsBattleActive && Clock.HasRunOut)
            EndBattle(isVictory: _friendTeamScore >= _enemyTeamScore);
    }

    protected override void OnPlayerDeathHoldElapsed()
    {
        if (!IsBattleActive)
            return;

        if (_remainingSorties > 0)
        {
            _remainingSorties--;
            GameModeManager.ShowPickVehicleUIWithList(isForcePick: true, PlayerVehiclePool);
        }
        else
        {
            GetPlugin<SpectatorPlugin>()!.Watch();
        }
    }

    /// <summary>Called when the map and the battle HUD are loaded.</summary>
    private void BeginBattle()
    {
        TeamChoice.Apply(_team);
        _remainingSorties = _sorties - 1;
        BeginBattle(GetDuration());
    }

    protected override void RequestSpawn(VehicleInfo vehicle, AbstractBattlePlayer player) => _spawnPlugin.RequestSpawn(vehicle, player);

    protected override void EnterBattle(OfflineMainBattlePlayer player, VehicleInfo vehicle)
    {
        Join(player);
        player.OnVehicleDestroyed.AddListener(OnPlayerDestroyed);
        _spawnPlugin.RequestSpawn(vehicle, player);

        (int lowest, int highest) = VehicleInfoManager.GetTiers([vehicle]);
        _battleMinRank = Math.Max(lowest + _botLowerOffset, VehicleInfoManager.MinRank);
        _battleMaxRank = Math.Max(Math.Min(highest + _botUpperOffset, VehicleInfoManager.MaxRank), _battleMinRank);

        // The range of ranks may contain no vehicles. For the player, extend it to the rank of his first vehicle.
        bool isAtSea = BotVehiclePicker.IsBoat(vehicle);
        PlayerVehiclePool = FindPlayerVehicles(Math.Min(lowest, _battleMinRank), Math.Max(highest, _battleMaxRank), isAtSea);
        AddBots(highest, isAtSea);
        Clock.CountDown(Title, "DestroyAllEnemyVehicles");
    }

    private void OnPlayerDestroyed()
    {
        if (IsBattleActive)
            GameDialog.ShowToast(LocalizationManager.Label(LocalizationManager.Get("Roguelike_Lives"), $"{_remainingSorties}"));
        SchedulePlayerDeathFlow();
    }

    private void Join(AbstractBattlePlayer player)
    {
        GameModeManager.Instance.AddBattlePlayer(player);
        Clock.HoldUntilStart(player);
        player.OnVehicleDestroyed.AddListener(() => ScoreLoss(player.GetTeam()));
    }

    private void ScoreLoss(TeamManager.Team loser)
    {
        if (!IsBattleActive)
            return;

        if (loser == GameDataManager.PlayerTeam)
            _enemyTeamScore++;
        else
            _friendTeamScore++;

        GameModeManager.UpdateScore(_friendTeamScore, _enemyTeamScore, FriendTeamMaxScore, EnemyTeamMaxScore);
        if (_friendTeamScore >= FriendTeamMaxScore || _enemyTeamScore >= EnemyTeamMaxScore)
            EndBattle(isVictory: _friendTeamScore >= FriendTeamMaxScore);
    }
}
