namespace Vantrel.Core.GameMode;

// Settings that the player chooses before the battle, and the vehicles that result from them.
public sealed partial class FreeForAllGameMode
{
    private const string StorageGroup = "ffa", QueueStorageGroup = "ffa_queue", PresetGroup = "ffa_presets";
    private const string BotVehicleRegion = "bot-vehicle-detail";
    private const int MinKills = 3, MaxKills = 30, MinBots = 2, MaxBots = 15;

    private MapData? _selectedMap;
    private int _botCount = 8, _killTarget = 10;

    /// <summary>How far the bots' tiers may lie from that of the player's vehicle.</summary>
    private int _botLowerOffset = VehicleInfoManager.DefaultBotLowerOffset, _botUpperOffset = VehicleInfoManager.DefaultBotUpperOffset;

    private VehicleStrategyType _botStrategyType;
    private ClientUserVehicleQueue? _botQueue;

    private void LoadPresets()
    {
        _presetHelper = new BattlePresetHelper(PresetGroup, "Default",
        [
            BattlePresetHelper.ConfigKey.Num(StorageGroup, "BotCount", _botCount),
            BattlePresetHelper.ConfigKey.Num(StorageGroup, "KillTarget", _killTarget),
            BattlePresetHelper.ConfigKey.Num(StorageGroup, "BotStrategyType", 0),
            BattlePresetHelper.ConfigKey.Num(StorageGroup, "BotLowerOffset", _botLowerOffset),
            BattlePresetHelper.ConfigKey.Num(StorageGroup, "BotUpperOffset", _botUpperOffset),
            BattlePresetHelper.ConfigKey.Str(QueueStorageGroup, "BotQueueGuid", "")
        ], GetModeName());
        _presetHelper.Load();
    }

    private void ReadSettings()
    {
        string group = _presetHelper!.ResolveGroup(StorageGroup);
        _botStrategyType = (VehicleStrategyType)StorageAPI.GetNumberValue(group, "BotStrategyType", 0);
        _botQueue = VehicleQueueUtil.Read(_presetHelper.ResolveGroup(QueueStorageGroup), "BotQueueGuid");
        _botCount = (int)StorageAPI.GetNumberValue(group, "BotCount", _botCount);
        _killTarget = Math.Clamp((int)StorageAPI.GetNumberValue(group, "KillTarget", _killTarget), MinKills, MaxKills);
        _botLowerOffset = (int)StorageAPI.GetNumberValue(group, "BotLowerOffset", _botLowerOffset);
        _botUpperOffset = (int)StorageAPI.GetNumberValue(group, "BotUpperOffset", _botUpperOffset);
    }

    private void SaveSettings()
    {
        string group = _presetHelper!.ResolveGroup(StorageGroup);
        StorageAPI.SetNumberValue(group, "BotCount", _botCount);
        StorageAPI.SetNumberValue(group, "KillTarget", _killTarget);
        StorageAPI.SetNumberValue(group, "BotLowerOffset", _botLowerOffset);
        StorageAPI.SetNumberValue(group, "BotUpperOffset", _botUpperOffset);
        StorageAPI.SetNumberValue(group, "BotStrategyType", (int)_botStrategyType);
        VehicleQueueUtil.Write(_presetHelper.ResolveGroup(QueueStorageGroup), "BotQueueGuid", _botQueue);
        StorageAPI.SaveStorage();
    }

    private void FillForm(BattleConfigCtrl ctrl)
    {
        ctrl.AddSection("Battle");
        ctrl.AddSlider("BotNumber", _botCount, MinBots, MaxBots, wholeNumbers: true, value => _botCount = (int)value);
        ctrl.AddSlider("DestroyNumber", _killTarget, MinKills, MaxKills, wholeNumbers: true, value => _killTarget = (int)value);
        AddBanRow(ctrl);
        ctrl.AddBox("Filter");
        AddStrategyRows(ctrl, _botStrategyType, strategy => _botStrategyType = strategy, BotVehicleRegion, () => BuildBotVehicleDetail(ctrl));

        AddMapSection(ctrl, _selectedMap, map => _selectedMap = map);
        ctrl.AddWeatherSection();
    }

    private void BuildBotVehicleDetail(BattleConfigCtrl ctrl)
    {
        if (_botStrategyType == VehicleStrategyType.Queue)
        {
            AddQueueRow(ctrl, "VehicleQueue", _botQueue, queue => _botQueue = queue);
            return;
        }

        ctrl.AddRangeSlider("RankRange", _botLowerOffset, _botUpperOffset, -VehicleInfoManager.MaxBotRankOffset, VehicleInfoManager.MaxBotRankOffset,
            value => _botLowerOffset = (int)value, value => _botUpperOffset = (int)value);
    }

    protected override string? GetStartError() =>
        _botStrategyType == VehicleStrategyType.Queue ? FindQueueObstacle("VehicleQueue", _botQueue, _selectedMap) : FindBotObstacle(_selectedMap);

    protected override string? GetStartHint() =>
        FindGarageHint(_selectedMap, FindFirstVehicles(_selectedMap), _botStrategyType == VehicleStrategyType.Queue ? "VehicleNotInQueue" : "VehicleOutsideRanks");

    private void Confirm()
    {
        GameModeManager.Instance.LoadBattleScene(_selectedMap, () => GameModeManager.Instance.LoadBattleUI(BeginBattle));
    }

    /// <summary>
    /// Chooses the vehicles for the player's next lives, in the tiers of the first
    /// vehicle and of the bots. Also chooses those of the bots, unless they have a queue.
    /// </summary>
    private void ChooseVehicles(VehicleInfo first)
    {
        if (_botStrategyType == VehicleStrategyType.Queue)
        {
            (int min, int max) = VehicleInfoManager.GetTiers([first, .. _botVehiclePool]);
            PlayerVehiclePool = VehicleInfoManager.Instance.GetFilteredVehicles(min, max)
                .FindAll(vehicle => vehicle.type != VehicleInfo.Type.Ground || HasBots(BotVehiclePicker.IsBoat(vehicle)));
            return;
        }

        (int lowest, int highest) = VehicleInfoManager.GetTiers([first]);
        int low = Math.Clamp(lowest + Math.Min(0, _botLowerOffset), VehicleInfoManager.MinRank, VehicleInfoManager.MaxRank);
        int high = Math.Clamp(highest + Math.Max(0, _botUpperOffset), low, VehicleInfoManager.MaxRank);
        bool isAtSea = BotVehiclePicker.IsBoat(first);
        _botVehiclePool = BotVehiclePicker.FindBots(low, high, isAtSea);
        _botVehiclePool = VehicleInfoManager.RandomPickVehicleFromList(_botVehiclePool, BotVehiclePicker.ClampTypeBudget(_botVehiclePool.Count, 1));
        PlayerVehiclePool = FindPlayerVehicles(low, high, isAtSea);
    }

    /// <summary>Whether bots have vehicles for a fight at sea, or on land. If the bots use a queue, only its vehicles count.</summary>
    protected override bool HasBots(bool isAtSea, MapData? map = null) => _botStrategyType == VehicleStrategyType.Queue
        ? VehicleQueueUtil.VehiclesOf(_botQueue, map).Exists(bot => BotVehiclePicker.IsBoat(bot) == isAtSea)
        : base.HasBots(isAtSea, map);
}
