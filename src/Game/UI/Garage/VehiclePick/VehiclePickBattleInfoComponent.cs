using System.Globalization;
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Reminds the player what is being played, where and by which rules.</summary>
public sealed class VehiclePickBattleInfoComponent : VehiclePickXmlComponentBase
{
    public override void BindL10n() => Refresh();

    public void Refresh()
    {
        BaseGameMode? mode = GameModeManager.Instance.GetGameMode();
        view.VPModeNameLabel.Text = mode is null ? "--" : LocalizationManager.Get(mode.GetModeName());
        view.VPModeDescriptionLabel.Text = mode is null ? "" : LocalizationManager.Get(mode.GetModeDescription());
        view.VPDamageModeLabel.Text = LocalizationManager.Get(GameDataManager.DamageMode.ToString());
        view.VPMapNameLabel.Text = MapDataManager.Instance.GetMapName();

        GameModeSetting rules = CommonDataManager.Instance.GetGameModeSetting();
        view.VPModeSettingsContainer.Children.Clear();
        AddRow("RepairTimeCoff", rules.repairTimeCoff.ToString("0.0", CultureInfo.InvariantCulture));
        AddRow("ShellStrength", rules.shellStrength);
        AddRow("AllowAutoAim", rules.allowAutoAim);
        AddRow("MoonGravity", rules.isMoonGravity);
        AddRow("DisplayPenetration", rules.displayPenetration);
        AddRow("DispersionMode", rules.dispersionMode);
        if (!rules.dispersionMode.ToBool())
            AddRow("RangeFinder", rules.rangeFinder);
        AddRow("ZoomRatio", rules.zoomRatio);
        AddRow("BotSmoke", rules.botSmoke);
    }

    private void AddRow(string key, Enum value) => AddRow(key, LocalizationManager.Get(value.ToString()));

    private void AddRow(string key, string value)
    {
        Control row = ctrl.GetTemplate("tpl-info-row")!.CloneInto(view.VPModeSettingsContainer);
        UDocUIUtil.FindElement<TextBlock>(row, "info-key")!.Text = LocalizationManager.Get(key);
        UDocUIUtil.FindElement<TextBlock>(row, "info-value")!.Text = value;
    }
}
