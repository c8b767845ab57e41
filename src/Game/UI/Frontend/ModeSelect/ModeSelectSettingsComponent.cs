namespace Vantrel.Core;

/// <summary>The rules of the battle that is about to be chosen.</summary>
public sealed class ModeSelectSettingsComponent : UIChildComponent
{
    private ModeSelectPanel_ViewBinding View => (ModeSelectPanel_ViewBinding)RootUI.ViewResource;

    public override void BindL10n() => RefreshSettings();

    public void RefreshSettings()
    {
        View.SettingsList.Children.Clear();
        BattleRuleRows.AddTo(new SettingRows(View.SettingsList, BattleRuleRows.Apply));
    }
}
