/*
 * Fills the settings list with the battle rules, clearing it first so that a repeated refresh
 * leaves no duplicate rows.
 */
namespace Vantrel.Core;

/// <summary>Rules for the next battle.</summary>
public sealed class ModeSelectSettingsComponent : UIChildComponent<ModeSelectXmlCtrl, ModeSelectPanel_ViewBinding>
{
    public override void BindL10n() => RefreshSettings();

    public void RefreshSettings()
    {
        view.SettingsList.Children.Clear();
        BattleRuleRows.AddTo(new SettingRows(view.SettingsList, BattleRuleRows.Apply));
    }
}
