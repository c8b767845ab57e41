namespace Vantrel.Core.GameMode;

// Settings that the player chooses before the battle.
public sealed partial class NvsNGameMode
{
    private const string StorageGroup = "nvn", PresetGroup = "nvn_presets";
    private const string Title = "Blitzkrieg", DurationRegion = "duration-detail";
    private const int MaxTanks = 20, MaxSorties = 10;
    private const int MinMinutes = 5, DefaultMinutes = 10, MaxMinutes = 30;

    private MapData? _selectedMap;
    private string _team = TeamChoice.Default;

    /// <summary>Vehicles on each side. The player counts as one of the friends.</summary>
    private int _friendTankNum = 5, _enemyTankNum = 5;

    /// <summary>How far the bots' tiers may lie from that of the player's first vehicle.</summary>
    private int _botLowerOffset = VehicleInfoManager.DefaultBotLowerOffset, _botUpperOffset = VehicleInfoManager.DefaultBotUpperOffset;

    /// <summary>Number of vehicles for each player and bot.</summary>
    private int _sorties = 3;

    /// <summary>In minutes; 0 derives the duration from the size of the battle.</summary>
    private int _manualDuration;

    private (string Key, int Value)[] Numbers =>
    [
        ("FriendTankNum", _friendTankNum), ("EnemyTankNum", _enemyTankNum), ("BotLowerOffset", _botLowerOffset), ("BotUpperOffset", _botUpperOffset),
        ("Sorties", _sorties), ("ManualDuration", _manualDuration)
    ];

    private void LoadPresets()
    {
        _presetHelper = new BattlePresetHelper(PresetGroup, "Default",
        [
            BattlePresetHelper.ConfigKey.Str(StorageGroup, "Team", _team),
            .. Numbers.Select(static number => BattlePresetHelper.ConfigKey.Num(StorageGroup, number.Key, number.Value))
        ], Title);
        _presetHelper.Load();
    }

    private void ReadSettings()
    {
        string group = _presetHelper!.ResolveGroup(StorageGroup);
        _team = StorageAPI.GetStringValue(group, "Team", _team);
        Read("FriendTankNum", ref _friendTankNum);
        Read("EnemyTankNum", ref _enemyTankNum);
        Read("BotLowerOffset", ref _botLowerOffset);
        Read("BotUpperOffset", ref _botUpperOffset);
        Read("Sorties", ref _sorties);
        Read("ManualDuration", ref _manualDuration);

        void Read(string key, ref int value) => value = (int)StorageAPI.GetNumberValue(group, key, value);
    }

    private void SaveSettings()
    {
        string group = _presetHelper!.ResolveGroup(StorageGroup);
        StorageAPI.SetStringValue(group, "Team", _team);
        foreach ((string key, int value) in Numbers)
            StorageAPI.SetNumberValue(group, key, value);
        StorageAPI.SaveStorage();
    }

    private void FillForm(BattleConfigCtrl ctrl)
    {
        ctrl.AddSection("Battle");
        TeamChoice.AddRow(ctrl, _team, team => _team = team);
        AddBanRow(ctrl);

        ctrl.AddBox("Number");
        ctrl.AddSlider("FriendTankNum", _friendTankNum, 1, MaxTanks, wholeNumbers: true, value => _friendTankNum = (int)value);
        ctrl.AddSlider("EnemyTankNum", _enemyTankNum, 1, MaxTanks, wholeNumbers: true, value => _enemyTankNum = (int)value);
        ctrl.AddRangeSlider("RankRange", _botLowerOffset, _botUpperOffset, -VehicleInfoManager.MaxBotRankOffset, VehicleInfoManager.MaxBotRankOffset,
            value => _botLowerOffset = (int)value, value => _botUpperOffset = (int)value);
        ctrl.AddSlider("Sorties", _sorties, 1, MaxSorties, wholeNumbers: true, value => _sorties = (int)value);
        ctrl.AddOptionToggle("Playtime", ["Auto", "Manual"], _manualDuration > 0 ? 1 : 0, index =>
        {
            _manualDuration = index == 0 ? 0 : DefaultMinutes;
            ctrl.InvalidateRegion(DurationRegion);
        });
        ctrl.BuildRegion(DurationRegion, () =>
        {
            if (_manualDuration > 0)
                ctrl.AddSlider("Playtime", _manualDuration, MinMinutes, MaxMinutes, wholeNumbers: true, value => _manualDuration = (int)value);
        });

        AddMapSection(ctrl, _selectedMap, map => _selectedMap = map);
        ctrl.AddWeatherSection();
    }

    protected override string? GetStartError() => FindBotObstacle(_selectedMap);
    protected override string? GetStartHint() => FindGarageHint(_selectedMap, FindFirstVehicles(_selectedMap));

    private void Confirm()
    {
        GameModeManager.Instance.LoadBattleScene(_selectedMap, () => GameModeManager.Instance.LoadBattleUI(BeginBattle));
    }

    /// <summary>In seconds.</summary>
    private float GetDuration()
    {
        const int shortest = MinMinutes * 60, longest = MaxMinutes * 60;
        int tanks = Math.Max(_friendTankNum, _enemyTankNum);
        return _manualDuration > 0 ? _manualDuration * 60 : Math.Clamp((tanks + 20) * tanks * _sorties, shortest, longest);
    }
}
