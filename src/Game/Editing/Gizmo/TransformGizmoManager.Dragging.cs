namespace Vantrel.Core;

// What a drag does to the target.
public sealed partial class TransformGizmoManager
{
    private const float RotationDegPerPixel = 0.5f, UniformScalePerPixel = 0.005f, MinUniformScale = 0.01f;

    /// <summary>In metres.</summary>
    private const float SurfaceDragMaxRayDist = 5000;

    private Vector3 _dragStartPos, _dragStartScale, _dragRotationAxis;
    private Quaternion _dragStartRot;
    private Vector2 _dragStartPointerPos;

    /// <summary>The plane on which the pointer moves the target, by its normal, and where it has taken hold of it.</summary>
    private Vector3 _dragPlaneNormal;
    private Vector3? _dragStartPoint;

    /// <summary>From the ground that was under the pointer to the target, for a drag that follows the ground.</summary>
    private Vector3? _surfaceGrabOffset;

    /// <summary>Towards where a ring was taken, and the way on the screen in which that place turns.</summary>
    private (Vector3 Radial, Vector2 Tangent)? _rotGrab;

    /// <summary>The drag has begun, and nothing has moved yet.</summary>
    public StableEvent OnBeforeDrag { get; } = new();

    /// <summary>Every frame of it, also if nothing has changed.</summary>
    public StableEvent OnDragging { get; } = new();

    /// <summary>It has ended, or was taken back.</summary>
    public StableEvent OnAfterDrag { get; } = new();

    public RuntimeHandleAxis DragAxis { get; private set; }
    public bool IsDragging => DragAxis != RuntimeHandleAxis.None;

    /// <summary>The player holds a handle, in whatever editor. Taps and keys do not mean the scene then, and no step of a history is whole.</summary>
    public static bool IsHeld => IsValid && Instance.IsDragging;

    /// <summary>So far, in degrees.</summary>
    public float DragRotationDelta { get; private set; }

    /// <summary>So far along the axis, or within the plane; 0 for a free move.</summary>
    public float DragPositionDelta { get; private set; }

    /// <summary>The move so far, along the gizmo's axes.</summary>
    public Vector3 DragPositionDeltaVec { get; private set; }

    /// <summary>A free move follows ground, houses and water.</summary>
    public bool FreeDragSurfaceSnap { get; set; }

    public bool SnapEnabled { get; set; }
    public float PositionSnapStep { get; set; } = 0.25f;
    public float RotationSnapStep { get; set; } = 15;
    public float ScaleSnapStep { get; set; } = 0.1f;

    public static bool SnapHeld => Devices.Keyboard.IsDown(Key.LeftCtrl) || Devices.Keyboard.IsDown(Key.RightCtrl);
    public bool SnapActive => SnapEnabled || SnapHeld;

    public static float Snap(float value, float step) => step > 0 ? MathF.Round(value / step) * step : value;

    public Vector3 SnapPosition(Vector3 position) => new(Snapped(position.X, PositionSnapStep), Snapped(position.Y, PositionSnapStep), Snapped(position.Z, PositionSnapStep));

    /// <summary>Puts the target back as it was before the drag. Whoever goes with it hears of that like of any other move.</summary>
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

    /// <summary>For an axis, that of all planes through it which faces the camera most.</summary>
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

    /// <summary>Along axes and planes the way snaps, in a free move the place.</summary>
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

    /// <summary>For a ring that was taken at no place that could be told: the way on the screen that turns it.</summary>
    private Vector2 GetScreenTangent()
    {
        if (!TryProject(Vector3.Zero, out Vector2 middle) || !TryProject(_dragRotationAxis, out Vector2 tip) || Vector2.Distance(middle, tip) < 1)
            return Vector2.UnitX;

        Vector2 axis = Vector2.Normalize(tip - middle);
        return new Vector2(-axis.Y, axis.X) * (Vector3.Dot(_dragRotationAxis, _cam.Transform.Forward) > 0 ? -1 : 1);
    }

    /// <summary>The middle enlarges to the right and upwards. Along an axis, one length of the gizmo adds 1.</summary>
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
