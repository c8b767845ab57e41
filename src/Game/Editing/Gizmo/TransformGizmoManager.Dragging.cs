namespace Vantrel.Core;

// Dragging the target by the handles.
public sealed partial class TransformGizmoManager
{
    private const float RotationDegPerPixel = 0.5f, UniformScalePerPixel = 0.005f, MinUniformScale = 0.01f;

    /// <summary>In metres.</summary>
    private const float SurfaceDragMaxRayDist = 5000;

    private Vector3 _dragStartPos, _dragStartScale, _dragRotationAxis;
    private Quaternion _dragStartRot;
    private Vector2 _dragStartPointerPos;

    /// <summary>The drag plane's normal, and the point where the pointer grabbed the target.</summary>
    private Vector3 _dragPlaneNormal;
    private Vector3? _dragStartPoint;

    /// <summary>Offset from the ground under the pointer to the target, while a drag follows the ground.</summary>
    private Vector3? _surfaceGrabOffset;

    /// <summary>Direction to the point where a ring was grabbed, and the screen direction in which that point rotates.</summary>
    private (Vector3 Radial, Vector2 Tangent)? _rotGrab;

    /// <summary>Raised when a drag begins, before anything has moved.</summary>
    public StableEvent OnBeforeDrag { get; } = new();

    /// <summary>Raised repeatedly during a drag, even without a change.</summary>
    public StableEvent OnDragging { get; } = new();

    /// <summary>Raised when a drag has ended or was cancelled.</summary>
    public StableEvent OnAfterDrag { get; } = new();

    public RuntimeHandleAxis DragAxis { get; private set; }
    public bool IsDragging => DragAxis != RuntimeHandleAxis.None;

    /// <summary>True while the player drags a handle in any editor. Taps and keys must not affect the scene then, and undo has to wait.</summary>
    public static bool IsHeld => IsValid && Instance.IsDragging;

    /// <summary>Rotation since the start of the drag, in degrees.</summary>
    public float DragRotationDelta { get; private set; }

    /// <summary>Distance since the start of the drag, along the axis or in the plane; 0 for a free move.</summary>
    public float DragPositionDelta { get; private set; }

    /// <summary>Displacement since the start of the drag, along the gizmo's axes.</summary>
    public Vector3 DragPositionDeltaVec { get; private set; }

    /// <summary>True if a free move follows ground, buildings and water.</summary>
    public bool FreeDragSurfaceSnap { get; set; }

    public bool SnapEnabled { get; set; }
    public float PositionSnapStep { get; set; } = 0.25f;
    public float RotationSnapStep { get; set; } = 15;
    public float ScaleSnapStep { get; set; } = 0.1f;

    public static bool SnapHeld => Devices.Keyboard.IsDown(Key.LeftCtrl) || Devices.Keyboard.IsDown(Key.RightCtrl);
    public bool SnapActive => SnapEnabled || SnapHeld;

    public static float Snap(float value, float step) => step > 0 ? MathF.Round(value / step) * step : value;

    public Vector3 SnapPosition(Vector3 position) => new(Snapped(position.X, PositionSnapStep), Snapped(position.Y, PositionSnapStep), Snapped(position.Z, PositionSnapStep));

    /// <summary>Cancels the drag and restores the target's transform. Listeners are notified as for any other move.</summary>
    public void CancelDrag()
    {
        if (!IsDragging)
            return;

        if (Target is { Object.IsGone: false } target)
        {
            target.SetPose(_dragStartPos, _dragStartRot);
            target.LocalScale = _dragStartScale;
            OnDragging.Invoke();
        }

        EndDrag();
    }

    private float Snapped(float value, float step) => SnapActive ? Snap(value, step) : value;

    private void ProcessInput()
    {
        if (IsDragging && _pointerUp)
            EndDrag();
        else if (!IsDragging && _pointerDown && _hoveredAxis != RuntimeHandleAxis.None && !UDocUIManager.Instance.IsPointerOverInputUI(_pointerPos))
            BeginDrag();
    }

    private void BeginDrag()
    {
        DragAxis = _hoveredAxis;
        (_dragStartPos, _dragStartRot, _dragStartScale, _dragStartPointerPos) = (Target!.Position, Target.Rotation, Target.LocalScale, _pointerPos);
        if (Mode == EGizmoType.Rotation)
        {
            _dragRotationAxis = DragAxis == RuntimeHandleAxis.Free ? -_cam.Transform.Forward : GetWorldAxis(DragAxis);
            _rotGrab = CaptureRotationGrab();
        }
        else
        {
            _dragPlaneNormal = GetDragPlaneNormal();
            _dragStartPoint = PointerOnPlane(_dragPlaneNormal);
            _surfaceGrabOffset = DragAxis == RuntimeHandleAxis.Free && FreeDragSurfaceSnap ? _dragStartPos - PointerOnSurface() : null;
        }

        OnBeforeDrag.Invoke();
    }

    private void EndDrag()
    {
        (DragAxis, DragRotationDelta, DragPositionDelta, DragPositionDeltaVec) = (RuntimeHandleAxis.None, 0, 0, Vector3.Zero);
        OnAfterDrag.Invoke();
    }

    private void ProcessDrag()
    {
        if (Mode == EGizmoType.Position)
            DragPosition();
        else if (Mode == EGizmoType.Rotation)
            DragRotation();
        else
            DragScale();
        OnDragging.Invoke();
    }

    /// <summary>Normal of the drag plane. For an axis, this is the plane through it that faces the camera most.</summary>
    private Vector3 GetDragPlaneNormal()
    {
        if (IsPlaneAxis(DragAxis))
            return GetWorldAxis(GetExcludedAxis(DragAxis));

        Vector3 axis = GetWorldAxis(DragAxis), normal = Vector3.Cross(axis, Vector3.Cross(_viewDirection, axis));
        return DragAxis == RuntimeHandleAxis.Free || normal.LengthSquared() < 1e-6f ? _cam.Transform.Forward : Vector3.Normalize(normal);
    }

    private Vector3? PointerOnPlane(Vector3 normal)
    {
        Ray ray = _cam.ScreenRay(_pointerPos);
        float distance = Vector3.Dot(_dragStartPos - ray.Origin, normal) / Vector3.Dot(ray.Direction, normal);
        return distance > 0 && float.IsFinite(distance) ? ray.At(distance) : null;
    }

    private Vector3? PointerOnSurface()
    {
        Ray ray = _cam.ScreenRay(_pointerPos);
        return Physics.Raycast(ray.Origin, ray.Direction, out RayHit hit, SurfaceDragMaxRayDist, SceneLayers.EnvironmentMasks) ? hit.Point : null;
    }

    private (Vector3 Radial, Vector2 Tangent)? CaptureRotationGrab()
    {
        const float ahead = 0.1f;
        if (PointerOnPlane(_dragRotationAxis) - _centre is not { } offset || offset.LengthSquared() < 1e-6f)
            return null;

        Vector3 radial = Vector3.Normalize(offset), rim = radial * RadiusOf(DragAxis);
        return TryProject(rim, out Vector2 here) && TryProject(rim + Vector3.Cross(_dragRotationAxis, radial) * ahead, out Vector2 next) && Vector2.DistanceSquared(here, next) >= 1e-4f
            ? (radial, Vector2.Normalize(next - here))
            : null;
    }

    /// <summary>Moves the target. Snapping rounds the distance moved along an axis or plane, but the target's position in a free move.</summary>
    private void DragPosition()
    {
        if (_surfaceGrabOffset is { } grab)
        {
            if (PointerOnSurface() + grab is not { } place)
                return;

            Target!.Position = SnapPosition(place) with { Y = place.Y };
        }
        else if (PointerOnPlane(_dragPlaneNormal) - _dragStartPoint is not { } way)
        {
            return;
        }
        else if (DragAxis == RuntimeHandleAxis.Free)
        {
            Target!.Position = SnapPosition(_dragStartPos + way);
        }
        else
        {
            Vector3 move = Vector3.Zero;
            foreach (RuntimeHandleAxis axis in Axes)
                move += (DragAxis & axis) == 0 ? Vector3.Zero : GetWorldAxis(axis) * Snapped(Vector3.Dot(way, GetWorldAxis(axis)), PositionSnapStep);
            Target!.Position = _dragStartPos + move;
            DragPositionDelta = IsPlaneAxis(DragAxis) ? move.Length() : Vector3.Dot(move, GetWorldAxis(DragAxis));
        }

        DragPositionDeltaVec = Vector3.Transform(Target.Position - _dragStartPos, Quaternion.Inverse(_rotation));
    }

    private void DragRotation()
    {
        float pixels = Vector2.Dot(_pointerPos - _dragStartPointerPos, _rotGrab?.Tangent ?? GetScreenTangent());
        DragRotationDelta = Snapped(pixels * RotationDegPerPixel, RotationSnapStep);
        Target!.Rotation = Quaternion.Normalize(Turn.About(_dragRotationAxis, DragRotationDelta) * _dragStartRot);
    }

    /// <summary>The screen direction in which a drag rotates the target, for rings of which the grabbed point is unknown.</summary>
    private Vector2 GetScreenTangent()
    {
        if (!TryProject(Vector3.Zero, out Vector2 middle) || !TryProject(_dragRotationAxis, out Vector2 tip) || Vector2.Distance(middle, tip) < 1)
            return Vector2.UnitX;

        Vector2 axis = Vector2.Normalize(tip - middle);
        return new Vector2(-axis.Y, axis.X) * (Vector3.Dot(_dragRotationAxis, _cam.Transform.Forward) > 0 ? -1 : 1);
    }

    /// <summary>
    /// Scales the target. Dragging the centre right or up enlarges it. Dragging an axis by the gizmo's length adds 1 to the scale.
    /// </summary>
    private void DragScale()
    {
        if (DragAxis == RuntimeHandleAxis.Free)
        {
            float factor = 1 + Vector2.Sum(_pointerPos - _dragStartPointerPos) * UniformScalePerPixel;
            Target!.LocalScale = _dragStartScale * MathF.Max(Snapped(factor, ScaleSnapStep), MinUniformScale);
        }
        else if (PointerOnPlane(_dragPlaneNormal) - _dragStartPoint is { } way && _scale > 1e-4f)
        {
            Target!.LocalScale = _dragStartScale + DirectionOf(DragAxis) * Snapped(Vector3.Dot(way, GetWorldAxis(DragAxis)) / _scale, ScaleSnapStep);
        }
    }
}
