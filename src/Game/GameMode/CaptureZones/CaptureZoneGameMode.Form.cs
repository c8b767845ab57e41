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

    private void OpenForm() => UDocUIManager.Instance.ShowGameComponentUI<BattleConfigCtrl>(UDocUIEnum.BATTLE_CONFIG, ctrl =>
    {
        _configCtrl = ctrl;
        ctrl.OnExitClicked = ModeAPI.ExitMode;
        ctrl.OnConfirmClicked = Confirm;
        FillForm(ctrl);
    });

    private void FillForm(BattleConfigCtrl ctrl)
    {
        ctrl.ClearOptions();
        ctrl.SetTitle(GetModeName());

        ctrl.AddSection("Battle");
        ctrl.AddOptionToggle("PlayerTeam", EnumTeam, Math.Max(0, Array.IndexOf(EnumTeam, _team)), index => _team = EnumTeam[index]);
        ctrl.AddSlider("ScoreToEnd", _scoreToEnd, FewestPoints, MostPoints, wholeNumbers: true, value => _scoreToEnd = (int)value);

        ctrl.AddSection("Vehicles");
        BuildVehicleDetail(ctrl);

        ctrl.AddSection("Map");
        CaptureZoneModeConfig[] configs = [.. ConfigAPI.GetCaptureZoneConfigs().Where(static config => MapAPI.GetMapDataByGuid(config.mapGuid) is not null)];
        int selected = Math.Max(0, Array.FindLastIndex(configs, config => config.mapGuid == _selectedConfig?.mapGuid));
        _selectedConfig = configs.ElementAtOrDefault(selected);
        ctrl.AddRadioGroup([.. configs.Select(static config => config.displayName.GetDisplayName())], selected, index => _selectedConfig = configs[index]);
    }

    private void Confirm()
    {
        if (_selectedConfig is null)
            return;

        _configCtrl = null;
        UDocUIManager.Instance.RemoveUI(UDocUIEnum.BATTLE_CONFIG);
        SetCommonConfigStorage();
        CurConfig = _selectedConfig;
        ModeAPI.LoadBattleScene(MapAPI.GetMapDataByGuid(CurConfig.mapGuid), PrepareField);
    }
}
