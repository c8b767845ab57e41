namespace Vantrel.Core;

/// <summary>The start-up object of the entry scene. It warns a player whose saves are lost or held by another program, or who has the game running already.</summary>
public sealed class RPNStartUp : StartUp
{
    protected override void OnAsyncStart()
    {
        base.OnAsyncStart();
        SaveFolder saves = SceneHost.Current.Service<SaveFolder>();
        if (saves.HasLostFiles)
            GameDialog.ShowConfirm(LocalizationManager.Format("SavesUnreadable", GamePaths.Saves), null, hasCancel: false);
        else if (saves.HeldFile is { } held)
            GameDialog.ShowConfirm(LocalizationManager.Format("SavesHeld", held), null, hasCancel: false);
        else if (!saves.IsOurs)
            GameDialog.ShowConfirm(LocalizationManager.Get("SavesInUse"), null, hasCancel: false);
    }
}
