namespace Vantrel.Core;

public enum EUndoRedoHotkey { None = 0, Undo = 1, Redo = 2 }

public static class WorkshopUndoRedoHotkeys
{
    public static EUndoRedoHotkey Poll()
    {
        // A drag of the handles belongs to no step yet. Ctrl lets it snap.
        MenuControl menu = InputActionManager.Instance.menuControl;
        if (!menu.Menu.LeftCtrl.IsPressed || TransformGizmoManager.IsValid && TransformGizmoManager.Instance.IsDragging)
            return EUndoRedoHotkey.None;
        return menu.Workshop.Undo.WasPerformedThisFrame ? EUndoRedoHotkey.Undo : menu.Workshop.ReDo.WasPerformedThisFrame ? EUndoRedoHotkey.Redo : EUndoRedoHotkey.None;
    }
}
