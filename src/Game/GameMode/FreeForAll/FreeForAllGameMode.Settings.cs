namespace Vantrel.Core.GameMode;

// What the player chooses before the battle, and the vehicles that come of it.
public sealed partial class FreeForAllGameMode
{
    private const string StorageGroup = "ffa", PresetGroup = "ffa_presets";
    private const int FewestKills = 3, MostKills = 30, FewestBots = 2, MostBots = 15;

    private MapData? _selectedMap;
    private int _botCount = 8, _killTarget = 10;

    /// <summary>How far the bots' tiers may lie from that of the player's vehicle.</summary>
    private int _botLowerOffset = VehicleInfoManager.DefaultBotLowerOffset, _botUpperOffset = VehicleInfoManager.DefaultBotUpperOffset;

    private void LoadSettings()
    {
        _presetHelper = new BattlePresetHelper(PresetGroup, "Default",
        [
            BattlePresetHelper.ConfigKey.Num(StorageGroup, "BotCount", _botCount),
            BattlePresetHelper.ConfigKey.Num(StorageGroup, "KillTarget", _killTarget),
            BattlePresetHelper.ConfigKey.Num(StorageGroup, "BotLowerOffset", _botLowerOffset),
            BattlePresetHelper.ConfigKey.Num(StorageGroup, "BotUpperOffset", _botUpperOffset)
        ], GetModeName());
        _presetHelper.Load();

        string group = _presetHelper.ResolveGroup(StorageGroup);
        _botCount = (int)StorageAPI.GetNumberValue(group, "BotCount", _botCount);
        _killTarget = Math.Clamp((int)StorageAPI.GetNumberValue(group, "KillTarget", _killTarget), FewestKills, MostKills);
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
        StorageAPI.SaveStorage();
    }

    private void FillForm(BattleConfigCtrl ctrl)
    {
        ctrl.AddSection("Battle");
        ctrl.AddSlider("BotNumber", _botCount, FewestBots, MostBots, wholeNumbers: true, value => _botCount = (int)value);
        ctrl.AddSlider("DestroyNumber", _killTarget, FewestKills, MostKills, wholeNumbers: true, value => _killTarget = (int)value);
        ctrl.AddBox("Filter");
        ctrl.AddRangeSlider("RankRange", -VehicleInfoManager.MaxBotRankOffset, VehicleInfoManager.MaxBotRankOffset, _botLowerOffset, _botUpperOffset,
            value => _botLowerOffset = (int)value, value => _botUpperOffset = (int)value);

        AddMapSection(ctrl, map => _selectedMap = map);
    }

    private void Confirm()
    {
        SaveSettings();
        ModeAPI.LoadBattleScene(_selectedMap, () => ModeAPI.LoadBattleUI(BeginBattle));
    }

    /// <summary>Vehicles near the player's tier, for the bots and for the player's next lives.</summary>
    private void ChooseVehicles(int rank)
    {
        int low = Math.Clamp(Math.Min(rank, rank + _botLowerOffset), VehicleInfoManager.MinRank, VehicleInfoManager.MaxRank);
        int high = Math.Clamp(Math.Max(rank, rank + _botUpperOffset), low, VehicleInfoManager.MaxRank);
        _botVehiclePool = VehicleAPI.GetFilteredBotVehicles(low, high, allowArtillery: false, VehicleInfo.Type.Ground);
        _botVehiclePool = VehicleAPI.RandomPickVehicleFromList(_botVehiclePool, BotVehiclePicker.ClampTypeBudget(_botVehiclePool.Count, 1));
        _playerVehiclePool = VehicleAPI.GetFilteredVehicles(low, high);
    }
}
