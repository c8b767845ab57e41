namespace Vantrel.Core;

/// <summary>Invites players of the regulated edition to the international one, at most once in each period set by the server.</summary>
public static class SupervisedUpgradeManager
{
    private const string KEY_LAST_PROMPTED_WINDOW = "supervised_upgrade_last_window_token";

    private static bool s_isChecking;
    private static AccountManager? s_promptedFor;

    /// <summary>Offers the international version if the server invites the player to it, at most once for each invitation.</summary>
    public static async Task CheckAndPromptAsync()
    {
        if (s_isChecking || s_promptedFor == AccountManager.Instance || GameDataManager.IsUpgradedToInternational || !GameDataManager.isSupervisedVersion || !AccountManager.IsConfigured)
            return;

        s_isChecking = true;
        SupervisedUpgradeConfigResponse? config;
        try
        {
            config = await AccountManager.Instance.PostAsync<SupervisedUpgradeConfigRequest, SupervisedUpgradeConfigResponse>(
                WebPaths.SupervisedUpgrade, new SupervisedUpgradeConfigRequest { packageName = GameInfo.Title });
        }
        finally
        {
            s_isChecking = false;
        }

        if (config is not { enabled: true, windowToken.Length: > 0, inviteMessage.Length: > 0 } || KeyValueStore.Shared.GetString(KEY_LAST_PROMPTED_WINDOW) == config.windowToken)
            return;

        s_promptedFor = AccountManager.Instance;   // once in each run of the game
        KeyValueStore.Shared.Set(KEY_LAST_PROMPTED_WINDOW, config.windowToken);
        ShowInvitePrompt(config);
    }

    private static void ShowInvitePrompt(SupervisedUpgradeConfigResponse config) => GameDialog.Ask(config.inviteMessage, () =>
    {
        GameDataManager.MarkUpgradedToInternational();
        ShowRestartPrompt(config.restartMessage);
    });

    private static void ShowRestartPrompt(string message)
    {
        if (message.Length == 0)
            Quit();
        else
            GameDialog.ShowConfirm(message, static _ => Quit(), hasCancel: false);
    }

    private static void Quit() => SceneHost.Current.Service<DisplayService>().Display.RequestClose();
}
