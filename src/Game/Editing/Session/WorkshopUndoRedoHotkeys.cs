namespace Vantrel.Core;

public enum EUndoRedoHotkey { None = 0, Undo = 1, Redo = 2 }

public static class WorkshopUndoRedoHotkeys
{
    /// <summary>
    /// True while the player may be dragging a handle, a number or a brush. Undo must wait: the unfinished change is no
    /// command yet and relies on all earlier commands, and Ctrl is used for snapping.
    /// </summary>
    private static bool IsHandBusy => SceneHost.Current.Service<InputDevices>() is var devices && (devices.Mouse.IsDown(MouseButton.Left) || devices.Touch.IsTouched);

    public static EUndoRedoHotkey Poll()
    {
        MenuControl menu = InputActionManager.Instance.menuControl;
        if (!menu.Menu.LeftCtrl.IsPressed || IsHandBusy)
            return EUndoRedoHotkey.None;
        return menu.Workshop.Undo.WasPerformedThisFrame ? EUndoRedoHotkey.Undo : menu.Workshop.ReDo.WasPerformedThisFrame ? EUndoRedoHotkey.Redo : EUndoRedoHotkey.None;
    }
}
