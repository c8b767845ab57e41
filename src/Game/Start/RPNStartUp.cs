namespace Vantrel.Core;

/// <summary>The start-up object of the entry scene. It warns a player who has the game running already.</summary>
public sealed class RPNStartUp : StartUp
{
    protected override void OnAsyncStart()
    {
        base.OnAsyncStart();
        if (!SceneHost.Current.Service<SaveFolder>().IsOurs)
            GameDialog.ShowConfirm(LocalizationManager.Get("SavesInUse"), null, hasCancel: false);
    }
}
