namespace Vantrel.Core;

public enum EGizmoType { None = 0, Position = 1, Rotation = 2, Scale = 3 }

/// <summary>
/// The transform gizmo of all editors: handles that move, rotate and scale a target. The editor sets target and mode,
/// and listens to drags. The gizmo keeps its size on the screen, and also works while the game is paused.
/// </summary>
public sealed partial class TransformGizmoManager : IManager<TransformGizmoManager>
{
    /// <summary>Default length of the gizmo for each metre between it and the camera, which keeps its size on the screen constant.</summary>
    private const float DefaultScreenFixedSize = 0.09f;

    private const float InfinitelyFar = 1e4f;

    /// <summary>Defaults in pixels: the distance within which the pointer hits a handle, by mouse and touch, and the width of lines.</summary>
    private const float DefaultHitThresholdMouse = 16, DefaultHitThresholdTouch = 50, DefaultLineWidth = 3;

    /// <summary>In gizmo lengths.</summary>
    private const float RingRadius = 0.6f, OuterRingRadius = 0.75f, PlaneQuadOffset = 0.25f, PlaneQuadSize = 0.2f;

    /// <summary>
    /// Cosines of the angle to the line of sight between which handles fade: axes that point at the viewer, and
    /// planes that are seen edge-on.
    /// </summary>
    private const float AxisFadeStart = 0.985f, AxisFadeEnd = 0.998f, PlaneFadeStart = 0.15f, PlaneFadeEnd = 0.05f;

    private static readonly RuntimeHandleAxis[] Axes = [RuntimeHandleAxis.X, RuntimeHandleAxis.Y, RuntimeHandleAxis.Z];
    private static readonly RuntimeHandleAxis[] Planes = [RuntimeHandleAxis.XY, RuntimeHandleAxis.XZ, RuntimeHandleAxis.YZ];

    private float _size = 1, _handleLength = 1;

    /// <summary>Camera and gizmo pose of the current frame.</summary>
    private Camera _cam = null!;
    private Vector3 _centre;
    private Quaternion _rotation;
    private float _scale;

    /// <summary>Vector from the camera to the gizmo. For an orthographic camera, a very long vector along its line of sight.</summary>
    private Vector3 _viewDirection;

    /// <summary>A handle, or flags for several. A plane is the sum of its axes.</summary>
    [Flags]
    public enum RuntimeHandleAxis { None = 0, X = 1, Y = 2, Z = 4, XY = 3, XZ = 5, YZ = 6, Free = 8, All = 15 }

    /// <summary>What the handles do: move, rotate or scale. Setting it cancels a running drag.</summary>
    public EGizmoType Mode
    {
        get;
        set
        {
            CancelDrag();
            field = value;
            RebuildVisuals();
        }
    }

    /// <summary>Setting another target ends a running drag.</summary>
    public Transform? Target
    {
        get;
        set
        {
            if (IsDragging && value != field)
                EndDrag();
            field = value;
        }
    }

    public RuntimeHandleAxis AxisMask
    {
        get;
        set
        {
            field = value;
            RebuildVisuals();
        }
    } = RuntimeHandleAxis.All;

    /// <summary>True for the target's axes, false for the world's. Scaling always uses the target's.</summary>
    public bool UseLocalSpace { get; set; }

    /// <summary>Factor for the gizmo's size, in addition to the player's setting.</summary>
    public float ScaleMultiplier
    {
        get;
        set
        {
            if (value == field)
                return;

            field = value;
            ApplySettings();
        }
    } = 1;

    /// <summary>Whether the handles are visible.</summary>
    public bool IsShown => _root is not null;

    /// <summary>Applies the player's settings to the gizmo.</summary>
    public void ApplySettings()
    {
        ApplySettingsFromMisc(CommonDataManager.Instance.GetMiscSetting());
        RebuildVisuals();
    }

    public void ApplySettingsFromMisc(MiscSetting misc) => (_size, _handleLength) = (misc.gizmoScale * ScaleMultiplier, misc.gizmoHandleLength);

    protected override void OnFirstFrame() => ApplySettings();

    protected override void OnFrame(float dt)
    {
        if (Target is { Object.IsGone: true })
            Target = null;
        if (Target is null || Mode == EGizmoType.None || CamManager.Instance.GetGameCamera() is not { } camera)
        {
            DestroyVisuals();
            return;
        }

        _cam = camera;
        ReadPointer();
        SyncTransform();
        if (IsDragging)
            ProcessDrag();
        else
            _hoveredAxis = FindHovered();
        ProcessInput();

        // A listener may have removed the target during the drag.
        if (Target is null || Mode == EGizmoType.None)
            return;

        SyncTransform();
        ShowVisuals();
    }

    protected override void OnRemoved()
    {
        DestroyVisuals();
        base.OnRemoved();
    }

    private static Vector3 DirectionOf(RuntimeHandleAxis axis) => axis == RuntimeHandleAxis.X ? Vector3.UnitX : axis == RuntimeHandleAxis.Y ? Vector3.UnitY : Vector3.UnitZ;

    private static bool IsPlaneAxis(RuntimeHandleAxis axis) => axis is RuntimeHandleAxis.XY or RuntimeHandleAxis.XZ or RuntimeHandleAxis.YZ;

    private static RuntimeHandleAxis GetExcludedAxis(RuntimeHandleAxis plane) => (RuntimeHandleAxis.XY | RuntimeHandleAxis.Z) & ~plane;

    private static (Vector3 First, Vector3 Second) GetPlaneAxes(RuntimeHandleAxis plane) =>
        (plane == RuntimeHandleAxis.YZ ? Vector3.UnitY : Vector3.UnitX, plane == RuntimeHandleAxis.XY ? Vector3.UnitY : Vector3.UnitZ);

    private bool Has(RuntimeHandleAxis handle) => (AxisMask & handle) == handle;

    private Vector3 GetWorldAxis(RuntimeHandleAxis axis) => Vector3.Transform(DirectionOf(axis), _rotation);

    private void SyncTransform()
    {
        _centre = Target!.Position;
        _rotation = UseLocalSpace || Mode == EGizmoType.Scale ? Target.Rotation : Quaternion.Identity;
        _viewDirection = _cam.Orthographic ? _cam.Transform.Forward * InfinitelyFar : _centre - _cam.Transform.Position;
        float distance = _cam.Orthographic ? _cam.OrthoSize / MathF.Tan(_cam.FieldOfView * Turn.ToRadians / 2) : _viewDirection.Length();
        _scale = distance * DefaultScreenFixedSize * _size;
    }

    /// <summary>Alpha of a handle, down to 0 if it cannot be dragged from this direction.</summary>
    private float GetFade(RuntimeHandleAxis handle)
    {
        float along = MathF.Abs(Vector3.Dot(_viewDirection, GetWorldAxis(IsPlaneAxis(handle) ? GetExcludedAxis(handle) : handle))) / MathF.Max(_viewDirection.Length(), 1e-5f);
        return IsPlaneAxis(handle) || Mode == EGizmoType.Rotation
            ? Math.Clamp((along - PlaneFadeEnd) / (PlaneFadeStart - PlaneFadeEnd), 0, 1)
            : Math.Clamp((AxisFadeEnd - along) / (AxisFadeEnd - AxisFadeStart), 0, 1);
    }
}
