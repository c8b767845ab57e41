/*
 * Sets up the battle before it starts. OpenForm gets the methods here as callbacks:
 * GetCommonConfigStorage and SetCommonConfigStorage read and write the stored settings, and
 * FillForm builds the rows, whose callbacks write straight into the fields. Confirm turns the
 * selected configuration into CurConfig and loads its map, and PrepareField then builds the zones
 * from it.
 */
using Vantrel.Data;

namespace Vantrel.Core.GameMode;

// Settings that the player chooses before the battle.
public sealed partial class CaptureZoneGameMode
{
    private const int MinPoints = 200, MaxPoints = 3000;

    private CaptureZoneModeConfig? _selectedConfig;

    protected override MapData? ChosenMap => _selectedConfig is null ? null : MapDataManager.Instance.GetMapDataByGuid(_selectedConfig.mapGuid);
    protected override string GetStorageGroup() => StorageGroup;
    protected override string GetQueueStorageGroup() => QueueStorageGroup;

    protected override void GetCommonConfigStorage()
    {
        base.GetCommonConfigStorage();
        // Needs _presetHelper, which OnStartNode creates before it opens the form.
        _scoreToEnd = (int)StorageAPI.GetNumberValue(_presetHelper!.ResolveGroup(StorageGroup), "ScoreToEnd", DefaultScoreToEnd);
    }

    protected override void SetCommonConfigStorage()
    {
        StorageAPI.SetNumberValue(_presetHelper!.ResolveGroup(StorageGroup), "ScoreToEnd", _scoreToEnd);
        base.SetCommonConfigStorage();
    }

    private void FillForm(BattleConfigCtrl ctrl)
    {
        CaptureZoneModeConfig[] configs = MapDataManager.Instance.WithMaps(ConfigManager.Instance.GetConfigList<CaptureZoneModeConfig>(EConfigType.CaptureZone));
        // FindLastIndex gives -1 when nothing was selected or the map is no longer listed, and Max
        // turns this into 0, the first map. With no maps at all, ElementAtOrDefault gives null.
        int chosen = Math.Max(0, Array.FindLastIndex(configs, config => config.mapGuid == _selectedConfig?.mapGuid));
        _selectedConfig = configs.ElementAtOrDefault(chosen);

        ctrl.AddSection("Battle");
        TeamChoice.AddRow(ctrl, _team, team => _team = team);
        ctrl.AddSlider("ScoreToEnd", _scoreToEnd, MinPoints, MaxPoints, wholeNumbers: true, value => _scoreToEnd = (int)value);

        ctrl.AddBox("Vehicles");
        AddBanRow(ctrl);
        AddStrategyRows(ctrl, _strategyType, strategy => _strategyType = strategy, VehicleDetailRegion, () => BuildVehicleDetail(ctrl));

        ctrl.AddSection("Map");
        ctrl.AddMapRadioGroup([.. configs.Select(static config => (config.displayName.GetDisplayName(), MapDataManager.Instance.GetMapDataByGuid(config.mapGuid)!))],
            chosen, index => _selectedConfig = configs[index]);
        ctrl.AddWeatherSection();
    }

    private void Confirm()
    {
        // Set before loading, because PrepareField reads the zones from CurConfig.
        CurConfig = _selectedConfig!;
        GameModeManager.Instance.LoadBattleScene(MapDataManager.Instance.GetMapDataByGuid(CurConfig.mapGuid), PrepareField);
    }
}
