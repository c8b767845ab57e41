namespace Vantrel.Core;

/// <summary>The start-up object of the entry scene: it shows the start screen.</summary>
public sealed class RPNStartUp : AbstractStartUp
{
    protected override void OnAsyncStart()
    {
        UDocUIManager.Instance.ShowGameComponentUI(UDocUIEnum.LOGIN_PANEL);
        SaveFolder saves = SceneHost.Current.Service<SaveFolder>();
        if (saves.HasLostFiles)
            GameDialog.ShowConfirm(string.Format(LocalizationManager.Get("SavesUnreadable"), GamePaths.Saves), null, hasCancel: false);
        else if (!saves.IsOurs)
            GameDialog.ShowConfirm(LocalizationManager.Get("SavesInUse"), null, hasCancel: false);
    }

    protected override void OnLoadRuntimeFailed(string reason)
    {
        UDocUIManager.Instance.ShowGameComponentUI<LoginPanelCtrl>(UDocUIEnum.LOGIN_PANEL, screen => screen.StartAgain());
        GameDialog.ShowConfirm(string.Format(LocalizationManager.Get("LoadRuntimeFailed"), reason), null, hasCancel: false);
    }
}
