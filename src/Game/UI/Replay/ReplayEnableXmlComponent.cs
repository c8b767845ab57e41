/*
 * Covers the replay panel with a notice if the replay_v2 setting is replay_none. Its button closes
 * the panel and opens the settings at the Misc tab.
 */
namespace Vantrel.Core;

/// <summary>Notice that recording is off, with a button to the setting. Existing replays can still be played.</summary>
public sealed class ReplayEnableXmlComponent : ReplayXmlComponent
{
    public override void OnActivate()
    {
        // Read once, on activation; a later change of the setting shows when the panel is opened
        // again.
        view.NotEnabledOverlay.IsVisible = CommonDataManager.Instance.GetMiscSetting().replay_v2 == EReplayOption.replay_none;
        view.EnableButton.Click += static (_, _) =>
        {
            UDocUIManager.Instance.RemoveUI(UDocUIEnum.REPLAY_PANEL);
            UDocUIManager.Instance.ShowGameComponentUI<GameSettingXmlCtrl>(UDocUIEnum.GAME_SETTING_PANEL, static settings =>
            {
                settings.SetTab(eGameSettingTab.Misc);
                // Records the replay panel as the place the user came from.
                settings.CameFrom = UDocUIEnum.REPLAY_PANEL;
            });
        };
    }

    public override void BindL10n()
    {
        view.NotEnabledLabel.Text = LocalizationManager.Get("ReplayNotEnabled");
        view.EnableButton.Content = LocalizationManager.Get("EnableInSettings");
    }
}
