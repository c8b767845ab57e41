namespace Vantrel.Core;

// Finds the handle under the pointer. Distances are in screen pixels.
public sealed partial class TransformGizmoManager
{
    /// <summary>Handles whose alpha has faded below this value cannot be grabbed.</summary>
    private const float HoverFadeCutoff = 0.3f;

    /// <summary>
    /// The centre has priority over the axes that meet there if the pointer is within this fraction of the distance at which handles are hit.
    /// </summary>
    private const float CenterPickFraction = 0.8f;

    /// <summary>In pixels: how far the corners of a plane's square are moved outwards for touch, so that a finger hits it.</summary>
    private const float TouchInflation = 15;

    private const int RingSamples = 48;

    private RuntimeHandleAxis _hoveredAxis;
    private Vector2 _pointerPos;
    private bool _pointerDown, _pointerUp, _pointerIsTouch, _wasTouched;

    private static InputDevices Devices => SceneHost.Current.Service<InputDevices>();

    private static float RadiusOf(RuntimeHandleAxis ring) => ring == RuntimeHandleAxis.Free ? OuterRingRadius : RingRadius;

    private static float DistPointToSegment(Vector2 point, Vector2 from, Vector2 to)
    {
        Vector2 segment = to - from;
        float t = segment.LengthSquared() < 1e-4f ? 0 : Math.Clamp(Vector2.Dot(point - from, segment) / segment.LengthSquared(), 0, 1);
        return Vector2.Distance(point, from + segment * t);
    }

    private static bool PointInTriangle(Vector2 point, Vector2 a, Vector2 b, Vector2 c)
    {
        float first = Vector2.Cross(b - a, point - a), second = Vector2.Cross(c - b, point - b), third = Vector2.Cross(a - c, point - c);
        return MathF.Min(first, MathF.Min(second, third)) >= 0 || MathF.Max(first, MathF.Max(second, third)) <= 0;
    }

    /// <summary>
    /// Reads the pointer: the first finger, also in the frame in which it is lifted, or else the mouse or the
    /// gamepad's pointer, whichever has moved last.
    /// </summary>
    private void ReadPointer()
    {
        bool isTouched = Devices.Touch.IsTouched;
        _pointerIsTouch = isTouched || _wasTouched;
        if (isTouched)
            _pointerPos = Devices.Touch.Fingers.FirstOrDefault(new Finger { Position = _pointerPos }).Position;
        else if (!_wasTouched)
            _pointerPos = SceneHost.Current.Service<UiService>().Ui.Input.PointerPosition;

        VirtualMouse? gamepad = VirtualCursorComponent.Shown;
        _pointerDown = _pointerIsTouch ? !_wasTouched : Devices.Mouse.WasPressed(MouseButton.Left) || gamepad is { WasPressed: true };
        _pointerUp = _pointerIsTouch ? !isTouched : !Devices.Mouse.IsDown(MouseButton.Left) && gamepad is not { IsPressed: true };
        _wasTouched = isTouched;
    }

    private RuntimeHandleAxis FindHovered()
    {
        float nearest = (_pointerIsTouch ? DefaultHitThresholdTouch : DefaultHitThresholdMouse) * _size;
        bool isTurning = Mode == EGizmoType.Rotation;
        if (!TryProject(Vector3.Zero, out Vector2 middle))
            return RuntimeHandleAxis.None;
        if (!isTurning && Has(RuntimeHandleAxis.Free) && Vector2.Distance(_pointerPos, middle) < CenterPickFraction * nearest)
            return RuntimeHandleAxis.Free;

        foreach (RuntimeHandleAxis plane in Planes)
        {
            if (Mode == EGizmoType.Position && IsPickable(plane) && ScreenPointInPlaneHandle(plane))
                return plane;
        }

        RuntimeHandleAxis found = RuntimeHandleAxis.None;
        foreach (RuntimeHandleAxis axis in Axes)
        {
            if (IsPickable(axis) && (isTurning ? ScreenDistToRing(axis) : ScreenDistToAxis(axis, middle)) is var distance && distance < nearest)
                (found, nearest) = (axis, distance);
        }

        return isTurning && Has(RuntimeHandleAxis.Free) && ScreenDistToOuterRing(middle) < nearest ? RuntimeHandleAxis.Free : found;
    }

    private bool IsPickable(RuntimeHandleAxis handle) => Has(handle) && GetFade(handle) >= HoverFadeCutoff;

    /// <summary>Projects a point onto the screen. False if it is behind the camera.</summary>
    /// <param name="offset">From the gizmo's centre, along the world's axes, in gizmo lengths.</param>
    /// <param name="screen">The screen position.</param>
    private bool TryProject(Vector3 offset, out Vector2 screen)
    {
        Vector3 seen = _cam.WorldToScreen(_centre + offset * _scale);
        screen = seen.AsVector2();
        return seen.Z >= 0;
    }

    /// <summary>Distance from the pointer to an axis, including the arrowhead, which most players try to grab.</summary>
    private float ScreenDistToAxis(RuntimeHandleAxis axis, Vector2 middle) =>
        TryProject(GetWorldAxis(axis) * (_handleLength + (Mode == EGizmoType.Position ? ArrowLength : 0)), out Vector2 tip) ? DistPointToSegment(_pointerPos, middle, tip) : float.MaxValue;

    private float ScreenDistToOuterRing(Vector2 middle) =>
        TryProject(_cam.Transform.Right * OuterRingRadius, out Vector2 rim) ? MathF.Abs(Vector2.Distance(_pointerPos, middle) - Vector2.Distance(rim, middle)) : float.MaxValue;

    /// <summary>Distance from the pointer to a ring. Of a ring that is seen from the side, only the nearer half is drawn and can be grabbed.</summary>
    private float ScreenDistToRing(RuntimeHandleAxis axis)
    {
        const float behind = -0.05f;
        Vector3 normal = GetWorldAxis(axis);
        Quaternion lie = _rotation * Turn.FromTo(Vector3.UnitZ, DirectionOf(axis));
        float nearest = float.MaxValue;
        Vector2? before = null;
        for (int i = 0; i <= RingSamples; i++)
        {
            (float sin, float cos) = MathF.SinCos(i * MathF.Tau / RingSamples);
            Vector3 outward = Vector3.Transform(new Vector3(cos, sin, 0), lie);
            Vector3 toEye = normal * Vector3.Dot(_viewDirection, normal) - _viewDirection;

            // If the camera is straight above the ring's disc, the whole ring is visible, and no part of it belongs to the far half.
            bool isFar = toEye.Length() > RingRadius * _scale && Vector3.Dot(Vector3.Normalize(toEye), outward) < behind;
            if (isFar || !TryProject(outward * RingRadius, out Vector2 point))
            {
                before = null;
                continue;
            }

            nearest = MathF.Min(nearest, DistPointToSegment(_pointerPos, before ?? point, point));
            before = point;
        }

        return nearest;
    }

    private bool ScreenPointInPlaneHandle(RuntimeHandleAxis plane)
    {
        (Vector3 first, Vector3 second) = GetPlaneAxes(plane);
        ReadOnlySpan<Vector3> square = [Vector3.Zero, first, first + second, second];
        Span<Vector2> corners = stackalloc Vector2[4];
        for (int i = 0; i < corners.Length; i++)
        {
            if (!TryProject(Vector3.Transform((first + second) * PlaneQuadOffset + square[i] * PlaneQuadSize, _rotation), out corners[i]))
                return false;
        }

        Vector2 middle = (corners[0] + corners[1] + corners[2] + corners[3]) / 4;
        foreach (ref Vector2 corner in corners)
            corner += _pointerIsTouch && corner != middle ? Vector2.Normalize(corner - middle) * TouchInflation : Vector2.Zero;
        return PointInTriangle(_pointerPos, corners[0], corners[1], corners[2]) || PointInTriangle(_pointerPos, corners[0], corners[2], corners[3]);
    }
}
