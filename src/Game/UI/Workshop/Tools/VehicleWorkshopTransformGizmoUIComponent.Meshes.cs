/*
 * Lets the transform gizmo edit the selected elements of a mesh by way of the group's pivot.
 * TargetMeshSelection puts the pivot on the selection; during a drag the gizmo moves the pivot,
 * and its pose is passed to Plyform in the begin, dragging and end calls that match the gizmo's
 * mode. The mode must stay the same throughout a drag, or the calls would not pair up.
 */
using Vantrel.Core.GameMode;

namespace Vantrel.Core.VehicleWorkshop;

// Transform gizmo on the selected elements of an edited mesh.
public sealed partial class VehicleWorkshopTransformGizmoUIComponent
{
    private bool IsModelling => gameMode.CurEditType.Get() == EEditType.Plyform;

    private void TargetMeshSelection()
    {
        // Without an operation or a selected element the gizmo gets no target.
        if (!gameMode.Plyform.TryGetOperation(out IPlyformOperation? operation) || operation.SelectedCount == 0)
        {
            Gizmo.Target = null;
            return;
        }

        Transform pivot = _group.Pivot!;

        // Set the rotation in world space, too, as the gizmo's rotations are measured from this pose.
        pivot.SetPose(gameMode.Plyform.GetPosition(), gameMode.Plyform.GetRotation());
        // Starting from one makes the pivot's scale a factor for the drag: pulled to 1.5, it
        // reports 1.5 to OnScaleDragging.
        pivot.LocalScale = Vector3.One;
        Gizmo.Target = pivot;
    }

    private void BeginMeshDrag()
    {
        switch (Gizmo.Mode)
        {
            case EGizmoType.Position: gameMode.Plyform.OnPositionBeginDrag(); break;
            case EGizmoType.Rotation: gameMode.Plyform.OnRotationBeginDrag(); break;
            case EGizmoType.Scale: gameMode.Plyform.OnScaleBeginDrag(); break;
        }
    }

    private void DragMesh()
    {
        // Passes the pivot's whole current pose, not the change since the last frame.
        Transform pivot = _group.Pivot!;
        switch (Gizmo.Mode)
        {
            case EGizmoType.Position: gameMode.Plyform.OnPositionDragging(pivot.Position); break;
            case EGizmoType.Rotation: gameMode.Plyform.OnRotationDragging(pivot.Rotation); break;
            case EGizmoType.Scale: gameMode.Plyform.OnScaleDragging(pivot.LocalScale); break;
        }
    }

    /// <summary>
    /// Runs only if the gizmo has moved. A mere click calls BeginMeshDrag but not this.
    /// </summary>
    private void EndMeshDrag()
    {
        switch (Gizmo.Mode)
        {
            case EGizmoType.Position: gameMode.Plyform.OnPositionEndDrag(); break;
            case EGizmoType.Rotation: gameMode.Plyform.OnRotationEndDrag(); break;
            case EGizmoType.Scale: gameMode.Plyform.OnScaleEndDrag(); break;
        }
    }
}
