using Vantrel.Data;

namespace Vantrel.Core.GameMode;

// What the player chooses before the battle.
public sealed partial class CaptureZoneGameMode
{
    private const int FewestPoints = 600, MostPoints = 3000;

    private CaptureZoneModeConfig? _selectedConfig;

    protected override string GetStorageGroup() => StorageGroup;

    protected override void GetCommonConfigStorage()
    {
        base.GetCommonConfigStorage();
        _scoreToEnd = (int)StorageAPI.GetNumberValue(_presetHelper!.ResolveGroup(StorageGroup), "ScoreToEnd", UsualScoreToEnd);
    }

    protected override void SetCommonConfigStorage()
    {
        StorageAPI.SetNumberValue(_presetHelper!.ResolveGroup(StorageGroup), "ScoreToEnd", _scoreToEnd);
        base.SetCommonConfigStorage();
    }

    private void FillForm(BattleConfigCtrl ctrl)
    {
        ctrl.AddSection("Battle");
        TeamChoice.AddRow(ctrl, _team, team => _team = team);
        ctrl.AddSlider("ScoreToEnd", _scoreToEnd, FewestPoints, MostPoints, wholeNumbers: true, value => _scoreToEnd = (int)value);

        ctrl.AddSection("Vehicles");
        BuildVehicleDetail(ctrl);

        ctrl.AddSection("Map");
        CaptureZoneModeConfig[] configs = [.. ConfigAPI.GetCaptureZoneConfigs().Where(static config => MapAPI.GetMapDataByGuid(config.mapGuid) is not null)
            .OrderBy(static config => MapAPI.GetMapDataByGuid(config.mapGuid)!.isForPractice)];
        _selectedConfig = configs.FirstOrDefault();
        ctrl.AddRadioGroup([.. configs.Select(static config => (config.displayName.GetDisplayName(), MapAPI.GetMapDataByGuid(config.mapGuid)!))], 0, index => _selectedConfig = configs[index]);
        ctrl.SetConfirmEnabled(_selectedConfig is not null);
    }

    private void Confirm()
    {
        SetCommonConfigStorage();
        CurConfig = _selectedConfig!;
        ModeAPI.LoadBattleScene(MapAPI.GetMapDataByGuid(CurConfig.mapGuid), PrepareField);
    }
}
