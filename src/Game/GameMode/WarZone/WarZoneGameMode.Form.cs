/*
 * Keeps the settings of a war zone battle, builds the form that edits them and checks whether they
 * allow a start. GetCommonConfigStorage reads stored values into the fields, the form's controls
 * change those fields directly, and SetCommonConfigStorage writes them back. LoadPresets has to
 * run before either storage method, since both need _presetHelper. GetStartError and GetStartHint
 * judge the current fields, using the same tier and price rules as the battle. Confirm then fixes
 * the selection as CurConfig and loads its map.
 */
using Vantrel.Data;

namespace Vantrel.Core.GameMode;

// Settings that the player chooses before the battle.
public sealed partial class WarZoneGameMode
{
    private const string StorageGroup = "warzone", QueueStorageGroup = "warzone_queue", PresetStorageGroup = "warzone_presets";
    private const string BotVehicleRegion = "bot-vehicle-detail";
    private const int MinTickets = 500, MaxTickets = 2000, MaxBots = 20;

    /// <summary>
    /// Null until FillForm selects an entry, and still null afterwards if there are no
    /// configurations.
    /// </summary>
    private WarZoneModeConfig? _selectedConfig;
    private int _initialTickets = 1000, _friendNum = 5, _enemyNum = 5;

    /// <summary>The bots' range of tiers, relative to the player's lowest and highest vehicle.</summary>
    private int _botLowerOffset = -2, _botUpperOffset = 2;

    /// <summary>
    /// Built anew on each access, so it reflects the fields at that moment: LoadPresets takes them
    /// as defaults, SetCommonConfigStorage as values to save. A new number needs an entry here and
    /// a matching Read call in GetCommonConfigStorage.
    /// </summary>
    private (string Key, int Value)[] Numbers =>
        [("FriendNum", _friendNum), ("EnemyNum", _enemyNum), ("InitialTickets", _initialTickets), ("BotLowerOffset", _botLowerOffset), ("BotUpperOffset", _botUpperOffset)];

    protected override MapData? ChosenMap => _selectedConfig is null ? null : MapDataManager.Instance.GetMapDataByGuid(_selectedConfig.mapGuid);
    protected override string GetStorageGroup() => StorageGroup;
    protected override string GetQueueStorageGroup() => QueueStorageGroup;

    protected override void GetCommonConfigStorage()
    {
        base.GetCommonConfigStorage();
        string group = _presetHelper!.ResolveGroup(StorageGroup);
        Read("FriendNum", ref _friendNum);
        Read("EnemyNum", ref _enemyNum);
        Read("InitialTickets", ref _initialTickets);
        Read("BotLowerOffset", ref _botLowerOffset);
        Read("BotUpperOffset", ref _botUpperOffset);

        // Select the first queue by default, so that new players can begin without knowing what a queue is.
        _playerQueue ??= CommonDataManager.Instance.GetWarZoneQueues().FirstOrDefault();

        // The field's present value is the fallback, so a missing InitialTickets leaves the
        // initial 1000 in place. The cast drops any fraction.
        void Read(string key, ref int value) => value = (int)StorageAPI.GetNumberValue(group, key, value);
    }

    protected override void SetCommonConfigStorage()
    {
        foreach ((string key, int value) in Numbers)
            StorageAPI.SetNumberValue(_presetHelper!.ResolveGroup(StorageGroup), key, value);
        base.SetCommonConfigStorage();
    }

    /// <summary>
    /// It is no error if none of the vehicles in the player's queue can be
    /// used: the battle then gives the player other vehicles, and says so.
    /// </summary>
    protected override string? GetStartError() => ChosenMap is not { } map ? LocalizationManager.Get("NoMapForMode")
        : _playerQueue is null ? LocalizationManager.Get("NoQueueSelected")
        : _strategyType == VehicleStrategyType.Queue ? FindQueueObstacle(_friendQueue)
        : BotVehiclePicker.HasBots(IsAtSea(VehicleQueueUtil.VehiclesOf(_playerQueue, map)), map) ? null
        : Explain("Enemy", "NoVehicleFits");

    /// <summary>Tells the player if the garage's vehicle is not in the queue, or is too expensive for the start.</summary>
    protected override string? GetStartHint()
    {
        List<VehicleInfo> queue = VehicleQueueUtil.VehiclesOf(_playerQueue, ChosenMap);
        // The garage hint comes first. The price is checked only if there is no such hint.
        if (FindGarageHint(ChosenMap, queue, "VehicleNotInQueue") is { } hint)
            return hint;

        // Called for its side effect: it sets BattleAvgRank, on which all prices below depend.
        // Without it, Fill and CanAfford would use an outdated average.
        DecideRanks(queue);
        // Fill grants 450 points, or the cheapest vehicle's price if that is higher. Without price
        // overrides, a queue with a 150-point tank and a 500-point aircraft starts at 450, so the
        // aircraft in the garage causes the hint. A queue with only that aircraft starts at 500
        // and causes none.
        return PlayerGameData.SelectedVehicleInfo is { } vehicle && !CanAfford(Fill(queue), vehicle)
            ? LocalizationManager.Label(vehicle.GetDisplayName(), LocalizationManager.Get("SpInsufficient"))
            : null;
    }

    private void LoadPresets()
    {
        _presetHelper = new BattlePresetHelper(PresetStorageGroup, "Default",
        [
            BattlePresetHelper.ConfigKey.Str(StorageGroup, "Team", TeamChoice.Default),
            .. Numbers.Select(static number => BattlePresetHelper.ConfigKey.Num(StorageGroup, number.Key, number.Value)),
            BattlePresetHelper.ConfigKey.Num(StorageGroup, "StrategyType", 0),
            .. GetQueueKeys(QueueStorageGroup)
        ], GetModeName());
        _presetHelper.Load();
    }

    private void FillForm(BattleConfigCtrl ctrl)
    {
        WarZoneModeConfig[] configs = MapDataManager.Instance.WithMaps(ConfigManager.Instance.GetConfigList<WarZoneModeConfig>(EConfigType.WarZone));
        // FindIndex gives -1 if nothing was selected or the earlier map is no longer listed, and
        // Max turns that into the first entry.
        int chosen = Math.Max(0, Array.FindIndex(configs, config => config.mapGuid == _selectedConfig?.mapGuid));
        // With an empty list this yields null. ChosenMap is then null too, and GetStartError
        // reports that the mode has no map.
        _selectedConfig = configs.ElementAtOrDefault(chosen);

        ctrl.AddSection("Battle");
        TeamChoice.AddRow(ctrl, _team, team => _team = team);
        ctrl.AddSlider("InitialTickets", _initialTickets, MinTickets, MaxTickets, wholeNumbers: true, value => _initialTickets = (int)value);

        ctrl.AddBox("Vehicles");
        AddBanRow(ctrl);
        ctrl.AddQueuePicker("VehicleQueue", _playerQueue, CommonDataManager.Instance.GetWarZoneQueues(), WarZoneConst.QueueMaxVehicles,
            queue => _playerQueue = queue, CommonDataManager.Instance.SaveStorage);
        AddStrategyRows(ctrl, _strategyType, strategy => _strategyType = strategy, BotVehicleRegion, () => BuildBotVehicleDetail(ctrl));

        ctrl.AddBox("Number");
        // Counts bots only, since SetupPlayers creates the player separately. Zero is allowed on
        // either side.
        ctrl.AddSlider("FriendNumber", _friendNum, 0, MaxBots, wholeNumbers: true, value => _friendNum = (int)value);
        ctrl.AddSlider("EnemyNumber", _enemyNum, 0, MaxBots, wholeNumbers: true, value => _enemyNum = (int)value);

        ctrl.AddSection("Map");
        // The rows are built from configs in the same order, so the index that the group reports
        // can be used on that array directly.
        ctrl.AddMapRadioGroup([.. configs.Select(static config => (config.displayName.GetDisplayName(), MapDataManager.Instance.GetMapDataByGuid(config.mapGuid)!))],
            chosen, index => _selectedConfig = configs[index]);
        ctrl.AddWeatherSection();
    }

    private void BuildBotVehicleDetail(BattleConfigCtrl ctrl)
    {
        // Queues name the bots' vehicles outright, so the tier offsets matter for the choice of
        // bot vehicles only under the other strategies.
        if (_strategyType == VehicleStrategyType.Queue)
        {
            BuildFriendEnemyQueuePickers(ctrl, BotVehicleRegion, _friendQueue, queue => _friendQueue = queue, _enemyQueue, queue => _enemyQueue = queue);
        }
        else
        {
            // The offsets widen or shift the player's own tiers. With vehicles of tiers 4 to 6 and
            // offsets of -2 and 2, DecideRanks gets 2 to 8 and an average of 5, before it limits
            // the range to the tiers that exist.
            ctrl.AddRangeSlider("RankRange", _botLowerOffset, _botUpperOffset, -VehicleInfoManager.MaxBotRankOffset, VehicleInfoManager.MaxBotRankOffset,
                value => _botLowerOffset = (int)value, value => _botUpperOffset = (int)value);
        }
    }

    private void Confirm()
    {
        // Needs a selected configuration. It is stored before loading starts because the battle
        // reads CurConfig later, for example for the camera behind the vehicle bar.
        CurConfig = _selectedConfig!;
        GameModeManager.Instance.LoadBattleScene(MapDataManager.Instance.GetMapDataByGuid(CurConfig.mapGuid), OnBattleSceneLoaded);
    }
}
