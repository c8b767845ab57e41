using Vantrel.Core.FPS;

namespace Vantrel.Core;

// Gizmo for the selected handle, and key bindings.
public sealed partial class ArmyWeaponSlotPanelComponent
{
    /// <summary>The transform that the gizmo moves. During a drag the handle follows it; otherwise it follows the handle.</summary>
    private Transform _handle = null!;

    private ArmyWeaponSlotSnapshot _dragBefore;
    private (Vector3 Position, Quaternion Rotation) _dragFrom;
    private bool _hasMoved;

    private static TransformGizmoManager Gizmo => TransformGizmoManager.Instance;

    private void TakeGizmo()
    {
        _handle = Scene.Create("WeaponSlotHandle").Transform;
        (Gizmo.AxisMask, Gizmo.UseLocalSpace, Gizmo.Mode) = (TransformGizmoManager.RuntimeHandleAxis.All, true, EGizmoType.Position);
        Listen(Gizmo.OnBeforeDrag, OnBeforeDrag);
        Listen(Gizmo.OnDragging, OnDragging);
        Listen(Gizmo.OnAfterDrag, OnAfterDrag);
        view.SlotMoveButton.Click += (_, _) => SetGizmoMode(EGizmoType.Position);
        view.SlotRotateButton.Click += (_, _) => SetGizmoMode(EGizmoType.Rotation);
        view.SlotSpaceButton.Click += (_, _) =>
        {
            Gizmo.UseLocalSpace = !Gizmo.UseLocalSpace;
            RefreshSpaceLabel();
        };
    }

    private void ReleaseGizmo()
    {
        if (TransformGizmoManager.IsValid)
        {
            (Gizmo.Target, Gizmo.Mode) = (null, EGizmoType.None);
        }

        SceneNodeManager.ObjectDestroy(_handle.Object);
    }

    /// <summary>Sets whether the gizmo moves or rotates the handle. Handles without a rotation can only be moved.</summary>
    private void SetGizmoMode(EGizmoType mode)
    {
        Gizmo.Mode = ArmyWeaponSlotEditSession.HasRotation(_activeHandle) ? mode : EGizmoType.Position;
        view.SlotMoveButton.Classes.Set(SelectedClass, Gizmo.Mode == EGizmoType.Position);
        view.SlotRotateButton.Classes.Set(SelectedClass, Gizmo.Mode == EGizmoType.Rotation);
    }

    private void RefreshSpaceLabel() => view.SlotSpaceLabel.Text = Gizmo.UseLocalSpace ? LocalizationManager.Get("Local") : LocalizationManager.Get("World");

    private void SyncHandle()
    {
        Gizmo.Target = Session.TryGetHandlePose(_activeHandle, out Vector3 position, out Quaternion rotation) ? _handle : null;
        _handle.SetPose(position, rotation);
    }

    private void ReadShortcuts()
    {
        switch (WorkshopGizmoHotkeys.Poll())
        {
            case EGizmoHotkey.Focus: Focus(); break;
            case EGizmoHotkey.Rotate: SetGizmoMode(EGizmoType.Rotation); break;
            case EGizmoHotkey.Move: SetGizmoMode(EGizmoType.Position); break;
        }

        switch (WorkshopUndoRedoHotkeys.Poll())
        {
            case EUndoRedoHotkey.Undo: _mode.RollCommand(); break;
            case EUndoRedoHotkey.Redo: _mode.ReDoCommand(); break;
        }
    }

    private void OnBeforeDrag()
    {
        // Locks the camera, which the drag must not turn.
        Flyer?.AddLockInput(this);
        _dragBefore = Session.Snapshot();
        (_dragFrom, _hasMoved) = ((_handle.Position, _handle.Rotation), false);
    }

    private void OnDragging()
    {
        // The soldier breathes: without this check, a mere click on a handle would count as a change.
        _hasMoved |= (_handle.Position, _handle.Rotation) != _dragFrom;
        if (!_hasMoved)
            return;

        if (Gizmo.Mode == EGizmoType.Rotation)
            Session.SetHandleRotation(_activeHandle, _handle.Rotation);
        else
            Session.SetHandlePosition(_activeHandle, _handle.Position);
        Session.Apply();
        RefreshValues();
    }

    private void OnAfterDrag()
    {
        Flyer?.RemoveLockInput(this);
        PushCommand(_dragBefore);
    }
}
