namespace Vantrel.Core;

public enum EGizmoHotkey { None = 0, SelectNone = 1, Move = 2, Rotate = 3, Scale = 4, Focus = 5 }

public static class WorkshopGizmoHotkeys
{
    /// <summary>
    /// The gizmo hotkey pressed in this frame. If several are pressed at once, the first one in the order of the checks counts.
    /// </summary>
    public static EGizmoHotkey Poll()
    {
        MenuControl.WorkshopActions keys = InputActionManager.Instance.menuControl.Workshop;
        return keys.Move.WasPerformedThisFrame ? EGizmoHotkey.Move
            : keys.Rotate.WasPerformedThisFrame ? EGizmoHotkey.Rotate
            : keys.Scale.WasPerformedThisFrame ? EGizmoHotkey.Scale
            : keys.None.WasPerformedThisFrame ? EGizmoHotkey.SelectNone
            : keys.Focus.WasPerformedThisFrame ? EGizmoHotkey.Focus
            : EGizmoHotkey.None;
    }
}
