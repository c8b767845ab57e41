/*
 * Runs a battle in which each vehicle that one side loses gives the other side a point.
 * OnStartNode prepares the presets and opens the settings form, whose controls write straight into
 * the fields. Confirm loads the map and then the battle UI, after which BeginBattle sets up the
 * teams, the player and the bots. From then on, destruction events drive the score, while
 * AskForVehicle and OnVehiclePicked form the player's respawn loop. Scoring and that loop both do
 * nothing while _isGameLogic is false.
 */
namespace Vantrel.Core.GameMode;

/// <summary>Skirmish: unlimited respawns. Unless the battle is endless, a side wins when the enemy has lost enough vehicles.</summary>
public sealed class TotalWarGameMode : SkirmishBaseGameMode
{
    private const string StorageGroup = "skirmish", QueueStorageGroup = "skirmish_queue", PresetStorageGroup = "skirmish_presets";
    private const int DefaultScoreToEnd = 50, MaxPoints = 200;

    private MapData? _selectedMap;
    /// <summary>
    /// Each limit is compared with the score of the side it is named after, so a higher
    /// _friendScoreToEnd makes the player's victory harder.
    /// </summary>
    private int _friendScoreToEnd = DefaultScoreToEnd, _enemyScoreToEnd = DefaultScoreToEnd;

    /// <summary>Whether the battle goes on for ever. The score is then counted, but decides nothing.</summary>
    private bool _isInfinite;
    /// <summary>
    /// Counts the other side's losses. Who or what destroyed the vehicle plays no part.
    /// </summary>
    private int _friendTeamScore, _enemyTeamScore;

    public override string GetModeName() => "Skirmish";
    public override string GetModeDescription() => "SkirmishFullDes";

    public override void OnStartNode()
    {
        base.OnStartNode();
        // Must exist before the form opens, since both storage methods use it without a null
        // check. The key strings have to match the ones in those methods.
        _presetHelper = new BattlePresetHelper(PresetStorageGroup, "Default",
        [
            .. GetCommonConfigKeys(StorageGroup, QueueStorageGroup),
            BattlePresetHelper.ConfigKey.Num(StorageGroup, "FriendScoreToEnd", DefaultScoreToEnd),
            BattlePresetHelper.ConfigKey.Num(StorageGroup, "EnemyScoreToEnd", DefaultScoreToEnd),
            BattlePresetHelper.ConfigKey.Num(StorageGroup, "IsInfinite", 0)
        ], GetModeName());
        _presetHelper.Load();
        OpenForm(GetModeName(), GetCommonConfigStorage, SetCommonConfigStorage, FillForm, Confirm);
    }

    protected override MapData? ChosenMap => _selectedMap;
    protected override string GetStorageGroup() => StorageGroup;
    protected override string GetQueueStorageGroup() => QueueStorageGroup;

    protected override void GetCommonConfigStorage()
    {
        base.GetCommonConfigStorage();
        string group = _presetHelper!.ResolveGroup(StorageGroup);
        _friendScoreToEnd = (int)StorageAPI.GetNumberValue(group, "FriendScoreToEnd", DefaultScoreToEnd);
        _enemyScoreToEnd = (int)StorageAPI.GetNumberValue(group, "EnemyScoreToEnd", DefaultScoreToEnd);
        // Storage holds the flag as a number: 1 for endless, 0 for not, and a missing value counts
        // as 0.
        _isInfinite = StorageAPI.GetNumberValue(group, "IsInfinite", 0) > 0;
    }

    protected override void SetCommonConfigStorage()
    {
        string group = _presetHelper!.ResolveGroup(StorageGroup);
        StorageAPI.SetNumberValue(group, "FriendScoreToEnd", _friendScoreToEnd);
        StorageAPI.SetNumberValue(group, "EnemyScoreToEnd", _enemyScoreToEnd);
        StorageAPI.SetNumberValue(group, "IsInfinite", _isInfinite ? 1 : 0);
        base.SetCommonConfigStorage();
    }

    protected override void OnBattlePlayerDestroyed(AbstractBattlePlayer player)
    {
        if (!_isGameLogic)
            return;

        // The player passed in is the one who lost the vehicle, so the point goes to the opposite
        // side.
        if (player.GetTeam() == GameDataManager.PlayerTeam)
            _enemyTeamScore++;
        else
            _friendTeamScore++;

        GameModeManager.UpdateScore(_friendTeamScore, _enemyTeamScore, _friendScoreToEnd, _enemyScoreToEnd);
        // One call adds one point to one side. With both limits at 50, a change from 49:49 to
        // 49:50 ends the battle as a defeat, because the friendly score is still below its limit.
        if (!_isInfinite && (_friendTeamScore >= _friendScoreToEnd || _enemyTeamScore >= _enemyScoreToEnd))
            EndBattle(isVictory: _friendTeamScore >= _friendScoreToEnd);
    }

    /// <summary>
    /// Gives a bot its next vehicle. It prefers boats to tanks while the player has chosen a boat, since boats and tanks can hardly reach
    /// each other.
    /// </summary>
    protected override void RandomSpawnBotVehicle(AbstractBattlePlayer bot, List<VehicleInfo> vehicles)
    {
        // Only a list with ground vehicles is replaced, so a bot that was offered nothing but
        // aircraft keeps them. FindBoats runs last, and if it finds none, the bot falls back to
        // the land preference instead of getting an empty list.
        if (IsPlayerAtSea && vehicles.Exists(static vehicle => vehicle.type == VehicleInfo.Type.Ground) && FindBoats() is { Count: > 0 } boats)
            vehicles = boats;
        else
            vehicles = BotVehiclePicker.PreferLandVehicles(vehicles);
        base.RandomSpawnBotVehicle(bot, vehicles);

        // With queues, the boats must come from the list passed in. Otherwise that list is
        // ignored, and boats are searched in the tier range of the bot's own side.
        List<VehicleInfo> FindBoats() => _strategyType == VehicleStrategyType.Queue ? vehicles.FindAll(BotVehiclePicker.IsBoat)
            : bot.GetTeam() == GameDataManager.PlayerTeam ? BotVehiclePicker.FindBots(_friendMinRank, _friendMaxRank, isAtSea: true)
            : BotVehiclePicker.FindBots(_enemyMinRank, _enemyMaxRank, isAtSea: true);
    }

    /// <summary>
    /// Whether the player's choice is a boat that this battle allows. Before the first choice in the battle, the garage's vehicle counts.
    /// </summary>
    private bool IsPlayerAtSea => PlayerGameData.SelectedVehicleInfo is { } choice && BotVehiclePicker.IsBoat(choice) &&
        _mainPlayerList.Exists(vehicle => vehicle.GetLoadGUID() == choice.GetLoadGUID());

    private void FillForm(BattleConfigCtrl ctrl)
    {
        ctrl.AddSection("Battle");
        TeamChoice.AddRow(ctrl, _team, team => _team = team);
        // The minimum is 1 because a limit of 0 would already be met: at 0 for the friendly side,
        // the first vehicle lost by anyone would end the battle as a victory.
        ctrl.AddSlider("FriendScoreToEnd", _friendScoreToEnd, 1, MaxPoints, wholeNumbers: true, value => _friendScoreToEnd = (int)value);
        ctrl.AddSlider("EnemyScoreToEnd", _enemyScoreToEnd, 1, MaxPoints, wholeNumbers: true, value => _enemyScoreToEnd = (int)value);
        ctrl.AddToggle("Infinite", _isInfinite, isOn => _isInfinite = isOn);

        ctrl.AddBox("Vehicles");
        AddBanRow(ctrl);
        AddStrategyRows(ctrl, _strategyType, strategy => _strategyType = strategy, VehicleDetailRegion, () => BuildVehicleDetail(ctrl));

        AddMapSection(ctrl, _selectedMap, map => _selectedMap = map, MapData.Mode.InfiniteMode);
        ctrl.AddWeatherSection();
    }

    private void Confirm()
    {
        // The steps are chained through callbacks, so BeginBattle runs only when both the map and
        // the UI have reported back.
        GameModeManager.Instance.LoadBattleScene(_selectedMap, () => GameModeManager.Instance.LoadBattleUI(BeginBattle));
    }

    /// <summary>Called when the map and the battle HUD are loaded.</summary>
    private void BeginBattle()
    {
        SetupTeam();
        BeginBattleRecording();
        PrepareVehicles();
        OfflineMainBattlePlayer player = CreateMainPlayer();
        // Destruction changes the score at once, whereas the next vehicle is requested only when
        // the old one's scene node is gone.
        player.OnVehicleDestroyed.AddListener(() => OnBattlePlayerDestroyed(player));
        player.OnSceneNodeDestroyed.AddListener(AskForVehicle);
        SetupBots();
        // Must precede AskForVehicle, which would otherwise return without showing the first
        // vehicle choice.
        _isGameLogic = true;
        AskForVehicle();
    }

    private void AskForVehicle()
    {
        if (_isGameLogic)
            GameModeManager.ShowPickVehicleUIWithList(isForcePick: true, _mainPlayerList);
    }

    protected override void OnVehiclePicked(VehicleInfo vehicle)
    {
        // A choice that arrives while the battle logic is off is dropped.
        if (_isGameLogic)
            GetPlugin<SpawnZoneSelectionPlugin>()!.RequestSpawn(vehicle, _mainBattlePlayer!);
    }
}
