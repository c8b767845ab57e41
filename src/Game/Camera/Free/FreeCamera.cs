namespace Vantrel.Core;

/// <summary>
/// The free camera: an orbit camera whose pivot the player moves with the keys. It runs on real time, so it flies as fast in a
/// paused battle. Editors can hold it to an axis, and lock its input.
/// </summary>
public sealed class FreeCamera(Camera camera)
{
    public const float YMinLimit = -90, YMaxLimit = 90;
    public const float MinDistance = 0.6f, MaxDistance = 20;
    public const float DefaultOrthographicSize = 5;
    public const float MinOrthographicSize = 0.1f, MaxOrthographicSize = 15;

    /// <summary>Distance of the camera in most orthographic views: nearer, it would cut into the scene.</summary>
    private const float OrthographicDistance = 50;

    /// <summary>Smoothing rate (1/s) of rotation and distance.</summary>
    private const float ZoomDampening = 25;

    /// <summary>Factor by which a notch of the wheel changes <see cref="Reach"/>.</summary>
    private const float NotchShare = 0.8f;

    /// <summary>Degrees of rotation for each unit of mouse or touch movement.</summary>
    private const float xSpeed = 0.5f, ySpeed = 0.5f;

    /// <summary>Speed in metres a second, and its factor for fast movement.</summary>
    private const float MoveSpeed = 10, Hurry = 10;

    /// <summary>In metres: the minimum height above the ground, and the height from which the ground is searched.</summary>
    private const float GroundMargin = 1, ProbeHeight = 1000;

    private readonly ClaimSet _locks = new();
    private float xDeg, yDeg;
    private float currentDistance, desiredDistance;
    private Quaternion rotation = Quaternion.Identity;

    /// <summary>Free, or looking along an axis of the world.</summary>
    public enum CameraMode { Free = 0, TopDown = 1, BottomUp = 2, LeftRight = 3, RightLeft = 4, FrontBack = 5, BackFront = 6 }

    public readonly record struct ViewSettings(float FieldOfView, float Roll, float MoveScale, float RotateScale);

    public Camera Camera => camera;
    public Transform CameraTransform => camera.Transform;

    /// <summary>The pivot. If none is set, <see cref="Init"/> creates one in front of the camera.</summary>
    public Transform? target { get; set; }
    public float distance { get; set; } = 5;

    /// <summary>Upper limit of the distance that the player can choose; larger for views of objects larger than a tank.</summary>
    public float DistanceLimit { get; set; } = MaxDistance;

    /// <summary>Touch input. While it is set, this class ignores keys and mouse.</summary>
    public TouchCameraInput? touchInput { get; set; }

    public Vector3 targetOffset { get; set; }

    public float moveScale { get; set; } = 1;
    public float rotateScale { get; set; } = 1;
    public float roll { get; set; }
    public CameraMode currentMode { get; set; }

    /// <summary>The settings that a viewer can change, to restore them afterwards.</summary>
    public ViewSettings CurrentViewSettings
    {
        get => new(camera.FieldOfView, roll, moveScale, rotateScale);
        set => (camera.FieldOfView, roll, moveScale, rotateScale) = (value.FieldOfView, value.Roll, value.MoveScale, value.RotateScale);
    }

    /// <summary>Whether to lift the camera above hills. Spectators would get lost below the ground.</summary>
    public bool StaysAboveGround { get; set; }

    /// <summary>Whether rotating the view leaves an axis view. For editors without buttons for the axes.</summary>
    public bool TurnsFree { get; set; }

    /// <summary>Whether the middle mouse button rotates the view, and not the right one. For the commander, who gives orders with that.</summary>
    public bool UseMiddleMouseRotation { get; set; }
    public bool IsOrthographic { get; private set; }
    public float OrthographicSize { get; private set; } = DefaultOrthographicSize;
    public ECameraRendererSlot RendererSlot { get; private set; }

    /// <summary>Extent of the view: the distance, or the size of an orthographic picture.</summary>
    public float Reach
    {
        get => IsOrthographic ? OrthographicSize : desiredDistance;
        set
        {
            if (IsOrthographic)
                SetOrthographicSize(Math.Clamp(value, ReachRange.Least, ReachRange.Most));
            else
                desiredDistance = value;
        }
    }

    /// <summary>Limits of <see cref="Reach"/>.</summary>
    public (float Least, float Most) ReachRange => IsOrthographic ? (MinOrthographicSize, MaxOrthographicSize) : (MinDistance, DistanceLimit);

    /// <summary>Whether the player's input is ignored. The owner of the lock may still move the camera.</summary>
    public bool IsInputLocked => _locks.isHeld.Get();

    /// <summary>
    /// Whether a gamepad's stick moves the cursor of the photo mode. Meanwhile, it must not move the camera as well.
    /// </summary>
    private static bool IsStickPointing =>
        VirtualCursorComponent.Shown is not null && ViewSessionService.IsActive(EViewSessionKind.Photo) && !CompatibleInputManager.Instance.isTurretLocked.Get();

    public float YawDeg => xDeg;
    public float PitchDeg => yDeg;

    public static float ClampAngle(float angle, float min, float max) => Math.Clamp(angle < -360 ? angle + 360 : angle > 360 ? angle - 360 : angle, min, max);

    /// <summary>Starts at the camera's present pose.</summary>
    public void Init()
    {
        if (target is null)
        {
            target = Scene.Create("Cam Target").Transform;
            target.Position = CameraTransform.Position + CameraTransform.Forward * distance;
        }

        SyncFromCurrentTransform();
    }

    /// <summary>Continues from a pose that other code has given the camera.</summary>
    public void SyncFromCurrentTransform()
    {
        rotation = CameraTransform.Rotation;
        Vector3 angles = Turn.Angles(rotation);
        xDeg = angles.Y;
        yDeg = Turn.Delta(0, angles.X);
        if (target is not null && !IsOrthographic)
            distance = Vector3.Distance(CameraTransform.Position, target.Position);
        currentDistance = desiredDistance = distance;
    }

    /// <summary>Moves the pivot, once a frame.</summary>
    public void Tick()
    {
        if (IsInputLocked || target is null || touchInput is null && UIEventUtil.IsTextInputFocused())
            return;

        MenuControl.MenuActions held = InputActionManager.Instance.menuControl.Menu;
        if (touchInput is null && held.LeftCtrl.IsPressed)
            return;   // with Ctrl held, letters are keyboard shortcuts

        GameControl.FreeCameraActions keys = InputActionManager.Instance.gameControl.FreeCamera;
        (Vector3 ahead, Vector3 up) = currentMode == CameraMode.Free ? (CameraTransform.Forward, Vector3.UnitY) : (CameraTransform.Up, CameraTransform.Forward);
        Vector3 move = touchInput?.move ?? new Vector3(IsStickPointing ? Vector2.Zero : keys.Move.Vector, keys.ChangeHeight.Value);
        Vector3 right = CameraTransform.Right;
        if (currentMode == CameraMode.Free && CommonDataManager.Instance.GetControlSetting().freeCameraType == FreeCameraType.World)
            (ahead, right) = (Vector3.Transform(Vector3.UnitZ, Turn.Euler(0, xDeg, 0)), right with { Y = 0 });
        Vector3 planar = ahead * move.Y + right * move.X;

        float speed = MoveSpeed * moveScale * (touchInput?.accelerate ?? held.LeftShift.IsPressed ? Hurry : 1);
        target.Position += (planar + up * move.Z) * (speed * GameTime.RealDelta);
    }

    /// <summary>Turns and places the camera, late in a frame.</summary>
    public void TickLate()
    {
        // Drags during a lock are dropped.
        Vector2? drag = touchInput?.look;
        touchInput?.look = Vector2.Zero;
        if (IsInputLocked)
            return;

        CompatibleInputManager hand = CompatibleInputManager.Instance;
        MenuControl menu = InputActionManager.Instance.menuControl;
        bool isTurning = (UseMiddleMouseRotation ? menu.UI.MiddleClick : menu.Menu.RightMouseButton).IsPressed || hand.isTurretLocked.Get();
        Vector2 look = drag ?? (isTurning ? hand.groundMouseDelta : Vector2.Zero);
        if (TurnsFree && look != Vector2.Zero)
            currentMode = CameraMode.Free;
        xDeg += look.X * rotateScale * xSpeed;
        yDeg -= look.Y * rotateScale * ySpeed;
        if (drag is null && hand.groundScroll != 0 && !UIEventUtil.IsScrollInputUsedByUI())
            Reach *= MathF.Pow(NotchShare, hand.groundScroll);

        Approach(MathF.Min(GameTime.RealDelta * ZoomDampening, 1));
    }

    public void MoveTo(Vector3 position) => target?.Position = position;
    public void SetDistance(float value) => desiredDistance = value;
    public float GetDistance() => desiredDistance;

    public void SetOrbit(float yawDeg, float pitchDeg)
    {
        (xDeg, yDeg) = (yawDeg, pitchDeg);
        SnapPose();
    }

    public void AddOrbit(float yawDelta, float pitchDelta, float distanceDelta)
    {
        desiredDistance += distanceDelta;
        SetOrbit(xDeg + yawDelta, yDeg + pitchDelta);
    }

    /// <summary>Jumps to the pose that the camera is moving to.</summary>
    public void SnapPose() => Approach(1);

    public void ApplyPose()
    {
        if (target is null)
            return;

        // In free mode, a camera that looks upwards from the orthographic distance could be below the ground.
        bool isFarOut = IsOrthographic && (currentMode != CameraMode.Free || yDeg >= 0);
        Vector3 back = Vector3.Transform(Vector3.UnitZ, rotation) * (isFarOut ? OrthographicDistance : currentDistance) + targetOffset;
        if (StaysAboveGround)
            target.Position += Vector3.UnitY * MathF.Max(DepthOf(target.Position), DepthOf(target.Position - back));
        CameraTransform.SetPose(target.Position - back, rotation);
    }

    public void AddLockInput(object owner) => _locks.Add(owner);
    public void RemoveLockInput(object owner) => _locks.Remove(owner);

    public void SetOrthographic(bool isOrthographic)
    {
        IsOrthographic = isOrthographic;
        ApplyProjection();
    }

    public void SetOrthographicSize(float size)
    {
        OrthographicSize = size;
        ApplyProjection();
    }

    public void SetRendererSlot(ECameraRendererSlot slot)
    {
        RendererSlot = slot;
        ApplyRendererSlot();
    }

    public void ApplyProjection() => (camera.Orthographic, camera.OrthoSize) = (IsOrthographic, OrthographicSize);
    public void ApplyRendererSlot() => CameraRendererSlotComponent.Of(camera).SetBase(RendererSlot);

    /// <summary>How far a position is below the minimum height; 0 if it is not.</summary>
    private static float DepthOf(Vector3 position) =>
        Physics.Raycast(position + Vector3.UnitY * ProbeHeight, -Vector3.UnitY, out RayHit ground, ProbeHeight + GroundMargin, 1 << SceneLayers.TerrainLayer)
            ? ground.Point.Y + GroundMargin - position.Y
            : 0;

    /// <summary>Moves towards the wanted view by this fraction of the remaining difference.</summary>
    private void Approach(float fraction)
    {
        (xDeg, yDeg) = currentMode switch
        {
            CameraMode.TopDown => (0, 90),
            CameraMode.BottomUp => (0, -90),
            CameraMode.LeftRight => (90, 0),
            CameraMode.RightLeft => (-90, 0),
            CameraMode.FrontBack => (180, 0),
            CameraMode.BackFront => (0, 0),
            _ => (xDeg, ClampAngle(yDeg, YMinLimit, YMaxLimit))
        };
        desiredDistance = Math.Clamp(desiredDistance, MinDistance, DistanceLimit);
        rotation = Quaternion.Slerp(CameraTransform.Rotation, Turn.Euler(yDeg, xDeg, roll), fraction);
        currentDistance = float.Lerp(currentDistance, desiredDistance, fraction);
        ApplyPose();
    }
}
