/*
 * Connects the shared transform gizmo to the selected decal. SyncGizmo sets its mode, axes and
 * target from the active panel and decal type. During a drag, the handlers turn the gizmo's
 * movement into offsets, pass them to the game mode and show the values that it returns, so that
 * gizmo and sliders stay in step.
 */
using static Vantrel.Core.TransformGizmoManager;

namespace Vantrel.Core;

// The gizmo moves the decal itself. The sliders follow, and clamp it to their ranges.
public sealed partial class DecalInteractXmlComponent
{
    /// <summary>
    /// Values at the start of the drag. Each drag event adds the gizmo's delta to these and not to
    /// the previous result, as movement would otherwise add up repeatedly.
    /// </summary>
    private Vector3 _dragStartPositionOffset, _dragStartRotation;

    private static TransformGizmoManager Gizmo => TransformGizmoManager.Instance;

    private void TakeGizmo()
    {
        Listen(Gizmo.OnBeforeDrag, OnBeforeDrag);
        Listen(Gizmo.OnDragging, OnDragging);
        Listen(Gizmo.OnAfterDrag, OnAfterDrag);
    }

    /// <summary>
    /// The gizmo is shared, so it is reset to its neutral state for its next user. It may already
    /// be gone when this runs, hence the check.
    /// </summary>
    private void ReleaseGizmo()
    {
        if (!TransformGizmoManager.IsValid)
            return;

        (Gizmo.Mode, Gizmo.Target, Gizmo.AxisMask, Gizmo.UseLocalSpace) = (EGizmoType.None, null, RuntimeHandleAxis.All, false);
    }

    /// <summary>Restricts the gizmo for flat decals, which only rotate on the surface and scale along it.</summary>
    private void SyncGizmo()
    {
        Gizmo.UseLocalSpace = true;
        Gizmo.AxisMask = (_currentType, _activePanel) switch
        {
            (EDecalType.Decal, ActivePanel.Rotate) => RuntimeHandleAxis.Y,
            (EDecalType.Decal, ActivePanel.Scale) => RuntimeHandleAxis.XZ,
            _ => RuntimeHandleAxis.All
        };
        // With the toggle off, the mode is None while axes and target stay current, so switching
        // it on only needs another call of this method.
        Gizmo.Mode = view.GizmoToggle.Value ? (EGizmoType)_activePanel : EGizmoType.None;
        Gizmo.Target = gameMode.TryGetInstanceObject(SlotId, out SceneObject? placed) ? placed.Transform : null;
    }

    private void OnBeforeDrag() => (_dragStartPositionOffset, _dragStartRotation) = (_positionOffset, _rotation);

    private void OnDragging()
    {
        if (!gameMode.TryGetInstanceObject(SlotId, out SceneObject? placed))
            return;

        // A free drag in the position panel can move the decal along several axes at once, so all
        // three are updated.
        RuntimeHandleAxis held = Gizmo.DragAxis == RuntimeHandleAxis.Free && _activePanel == ActivePanel.Position ? RuntimeHandleAxis.All : Gizmo.DragAxis;
        ForEachAxis(axis =>
        {
            // The shift binds before the &, so axes 0, 1 and 2 test the bits 1, 2 and 4. If only
            // bit 2 is held, axis 1 passes and the others return.
            if (((int)held & 1 << axis) == 0)
                return;

            // The step is 0 because the gizmo has already moved the object; only the wanted total
            // is passed. The returned value is what gets stored and shown.
            if (_activePanel == ActivePanel.Position)
                _positionRows[axis].Show(_positionOffset[axis] = gameMode.MoveDecalLocal(SlotId, axis, 0, _dragStartPositionOffset[axis] + Gizmo.DragPositionDeltaVec[axis]));
            else if (_activePanel == ActivePanel.Rotate)
                _rotateRows[axis].Show(_rotation[axis] = gameMode.RotateDecalLocal(SlotId, axis, 0, _dragStartRotation[axis] + Gizmo.DragRotationDelta));
            else
                gameMode.ScaleDecal(SlotId, axis, placed.Transform.LocalScale[axis], view.ScaleUniformToggle.Value);
        });
        OnAfterDrag();
    }

    /// <summary>
    /// Runs after every drag step as well as at the end, so the placement and the scale sliders are
    /// current while the player still drags.
    /// </summary>
    private void OnAfterDrag()
    {
        gameMode.ApplyDecalPlacement(SlotId);
        RefreshScaleSliders();
    }
}
