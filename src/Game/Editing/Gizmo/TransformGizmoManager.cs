namespace Vantrel.Core;

public enum EGizmoType { None = 0, Position = 1, Rotation = 2, Scale = 3 }

/// <summary>
/// The handles with which the player moves, turns and scales a thing in any editor. The editor gives it a target and a mode, and
/// hears of drags. It keeps its size on the screen and runs on while time stands.
/// </summary>
public sealed partial class TransformGizmoManager : IManager<TransformGizmoManager>
{
    /// <summary>Its length, for each metre that it is away.</summary>
    private const float DefaultScreenFixedSize = 0.09f;

    private const float InfinitelyFar = 1e4f;

    /// <summary>In pixels: so near counts as on a handle, and so wide are its lines.</summary>
    private const float DefaultHitThresholdMouse = 16, DefaultHitThresholdTouch = 50, DefaultLineWidth = 3;

    /// <summary>In lengths of the gizmo.</summary>
    private const float RingRadius = 0.6f, OuterRingRadius = 0.75f, PlaneQuadOffset = 0.25f, PlaneQuadSize = 0.2f;

    /// <summary>Cosines of the angle to the line of sight, between which an axis fades that is seen end-on, and a plane that is seen edge-on.</summary>
    private const float AxisFadeStart = 0.985f, AxisFadeEnd = 0.998f, PlaneFadeStart = 0.15f, PlaneFadeEnd = 0.05f;

    private static readonly RuntimeHandleAxis[] Axes = [RuntimeHandleAxis.X, RuntimeHandleAxis.Y, RuntimeHandleAxis.Z];
    private static readonly RuntimeHandleAxis[] Planes = [RuntimeHandleAxis.XY, RuntimeHandleAxis.XZ, RuntimeHandleAxis.YZ];

    private float _size = 1, _handleLength = 1;

    /// <summary>Of this frame: who looks, and where and how large the gizmo stands.</summary>
    private Camera _cam = null!;
    private Vector3 _centre;
    private Quaternion _rotation;
    private float _scale;

    /// <summary>From the eye to the gizmo. Without perspective the eye is as good as infinitely far away.</summary>
    private Vector3 _viewDirection;

    /// <summary>A handle, or as bits those that there are. A plane is the sum of its axes.</summary>
    [Flags]
    public enum RuntimeHandleAxis { None = 0, X = 1, Y = 2, Z = 4, XY = 3, XZ = 5, YZ = 6, Free = 8, All = 15 }

    /// <summary>Setting it takes back a drag that is running.</summary>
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

    /// <summary>Another one ends a drag that is running.</summary>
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

    /// <summary>The axes are the target's own, not the world's. Those for scaling always are.</summary>
    public bool UseLocalSpace { get; set; }

    /// <summary>For an editor that wants it larger or smaller than the player's setting says.</summary>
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

    /// <summary>The handles are there to be seen.</summary>
    public bool IsShown => _root is not null;

    /// <summary>The player has changed size or length in the settings.</summary>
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

        // Whoever heard of the drag may have taken the target away.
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

    /// <summary>From 1 down to 0 for a handle that could not be dragged from here.</summary>
    private float GetFade(RuntimeHandleAxis handle)
    {
        float along = MathF.Abs(Vector3.Dot(_viewDirection, GetWorldAxis(IsPlaneAxis(handle) ? GetExcludedAxis(handle) : handle))) / MathF.Max(_viewDirection.Length(), 1e-5f);
        return IsPlaneAxis(handle) || Mode == EGizmoType.Rotation
            ? Math.Clamp((along - PlaneFadeEnd) / (PlaneFadeStart - PlaneFadeEnd), 0, 1)
            : Math.Clamp((AxisFadeEnd - along) / (AxisFadeEnd - AxisFadeStart), 0, 1);
    }
}
