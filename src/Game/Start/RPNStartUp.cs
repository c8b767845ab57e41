namespace Vantrel.Core;

/// <summary>The start-up object of the entry scene: it shows the start screen.</summary>
public sealed class RPNStartUp : AbstractStartUp
{
    protected override void OnAsyncStart()
    {
        UDocUIManager.Instance.ShowGameComponentUI(UDocUIEnum.LOGIN_PANEL);
        if (!SceneHost.Current.Service<SaveFolder>().IsOurs)
            GameDialog.ShowConfirm(LocalizationManager.Get("SavesInUse"), null, hasCancel: false);
    }

    protected override void OnLoadRuntimeFailed(string reason)
    {
        UDocUIManager.Instance.ShowGameComponentUI<LoginPanelCtrl>(UDocUIEnum.LOGIN_PANEL, screen => screen.StartAgain());
        GameDialog.ShowConfirm(string.Format(LocalizationManager.Get("LoadRuntimeFailed"), reason), null, hasCancel: false);
    }
}
