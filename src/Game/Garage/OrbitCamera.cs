namespace Vantrel.RPNCore;

/// <summary>
/// Orbit camera: a drag rotates it, wheel and pinch change the field of view, and a tap
/// casts a ray into the scene. A gamepad uses its pointer for all that.
/// </summary>
public class OrbitCamera : SceneComponent
{
    private const float MaxTapSeconds = 0.2f, MaxTapDistance = 5;

    /// <summary>Rate of the exponential smoothing, for each second.</summary>
    private const float Follow = 5;

    private const float DegreesPerNotch = 2;

    public Transform? target;
    public Camera? orbitCamera;
    public float orbitDistance = 12;

    /// <summary>Limits of the pitch, in degrees.</summary>
    public int minY = -4;
    public int maxY = 45;
    public int minFov = 20;
    public int maxFov = 80;
    public bool canPinching;

    /// <summary>Degrees for each pixel of a drag, at the widest field of view.</summary>
    public float coffX = 0.4f;
    public float coffY = 0.4f;

    /// <summary>Yaw and pitch in degrees: positive to the right and down.</summary>
    [NotStored] public float x;
    [NotStored] public float y;

    /// <summary>The field of view approaches this value.</summary>
    [NotStored] public float targetFov = 60;

    private readonly ClaimSet _lockInputs = new();
    private Drag? _drag;

    /// <summary>The start of a press that may become a tap.</summary>
    private InputEvent? _tapStart;
    private Pinch? _pinch;
    private bool _wasTouched;

    public bool IsLocked => _lockInputs.isHeld.Get();

    private static InputDevices Devices => SceneHost.Current.Service<InputDevices>();

    public Camera? GetCamera() => orbitCamera;

    /// <summary>Initializes a camera created by code. Angles are in degrees.</summary>
    public void InitOrbit(Camera camera, Transform point, float distance, float yaw, float pitch) =>
        (orbitCamera, target, orbitDistance, x, y) = (camera, point, distance, yaw, pitch);

    /// <summary>Locks the camera until the owner removes the lock.</summary>
    public void AddLockInput(object owner) => _lockInputs.Add(owner);

    public void RemoveLockInput(object owner) => _lockInputs.Remove(owner);

    /// <summary>Rotates the camera by a drag, in pixels.</summary>
    public void HandleDelta(Vector2 delta)
    {
        if (!Enabled || _pinch is not null)
            return;

        // Rotate less when zoomed in, since the same angle then moves the picture further.
        float scale = targetFov / maxFov;
        x += coffX * delta.X * scale;
        y -= coffY * delta.Y * scale;
    }

    protected virtual void DispatchTapRay(Ray ray) => VtrEventManager.DispatchEvent(new GarageTouchRayEvent { CameraRay = ray });

    protected override void OnFirstFrame()
    {
        Vector3 angles = Turn.Angles(Turn.Look(target!.Position - orbitCamera!.Transform.Position));
        (x, y) = (angles.Y, angles.X);
    }

    /// <summary>Requests the game's input actions, which include the mouse wheel.</summary>
    protected override void OnEnabled() => InputActionManager.Instance.AddUsage(this);

    protected override void OnDisabled()
    {
        if (InputActionManager.IsValid)
            InputActionManager.Instance.RemoveUsage(this);
    }

    protected override void OnFrame(float dt)
    {
        if (IsLocked || TransformGizmoManager.IsHeld)
            return;

        Mouse mouse = Devices.Mouse;
        FollowPointer(Pointer.Mouse, mouse.WasPressed(MouseButton.Left), mouse.IsDown(MouseButton.Left), mouse.Position, mouse.Delta);
        FollowGamepad(VirtualCursorComponent.Shown);
        FollowFinger();
        FindTaps(Devices);
        MoveTowardsOrbit(dt);
        Zoom(dt);
    }

    private void FollowGamepad(VirtualMouse? pointer)
    {
        bool isDown = pointer is { IsPressed: true };
        FollowPointer(Pointer.Gamepad, isDown, isDown, pointer?.Position ?? default, pointer?.Delta ?? default);
        if (pointer is { Scroll.Y: not 0 } && !UIEventUtil.IsPointerOverUI(pointer.Position))
            targetFov -= pointer.Scroll.Y * DegreesPerNotch;
    }

    private void FollowFinger()
    {
        Finger? finger = FindFinger(0);
        bool isNew = finger is not null && !_wasTouched;
        _wasTouched = finger is not null;
        if (_pinch is null)
            FollowPointer(Pointer.Finger, isNew, _wasTouched, finger?.Position ?? default, finger?.Delta ?? default);
    }

    /// <summary>The pointer that is pressed first rotates the camera, unless it was pressed on a screen.</summary>
    private void FollowPointer(Pointer pointer, bool canBegin, bool isDown, Vector2 position, Vector2 delta)
    {
        if (_drag is null && canBegin && isDown)
        {
            // Ignore the movement of this frame: on a slow machine, the pointer may have come from far away before the press.
            _drag = new Drag(pointer, UIEventUtil.IsPointerOverUI(position));
            return;
        }

        if (_drag is not { } drag || drag.By != pointer)
            return;

        if (!isDown)
            _drag = null;
        else if (!drag.IsOverUI)
            HandleDelta(delta);
    }

    /// <summary>Finds taps by the timestamps of the events, since a frame on a slow machine may last longer than a tap.</summary>
    private void FindTaps(InputDevices devices)
    {
        ReadOnlySpan<InputEvent> events = devices.Events;
        for (int i = 0; i < events.Length; i++)
        {
            InputEvent input = VirtualCursorComponent.Shown?.AsClick(events[i]) ?? events[i];
            bool isTouch = input.Kind is InputEventKind.TouchDown or InputEventKind.TouchUp;
            if (!isTouch && input.Code != (int)MouseButton.Left)
                continue;

            if (input.Kind is InputEventKind.MouseDown or InputEventKind.TouchDown)
            {
                bool isSecondFinger = isTouch && (_tapStart is { Kind: InputEventKind.TouchDown } || FindFinger(1) is not null);
                _tapStart = isSecondFinger || devices.IsClaimed(i) || UIEventUtil.IsPointerOverUI(input.Position) ? null : input;
            }
            else if (input.Kind is InputEventKind.MouseUp or InputEventKind.TouchUp && _tapStart is { } start)
            {
                _tapStart = null;

                // For touch, use the position where the tap began, since a finger moves slightly as it is lifted.
                if (!input.IsCancelled && input.Time - start.Time < MaxTapSeconds && Vector2.Distance(start.Position, input.Position) < MaxTapDistance)
                    DispatchTapRay(orbitCamera!.ScreenRay(isTouch ? start.Position : input.Position));
            }
        }
    }

    private void MoveTowardsOrbit(float dt)
    {
        y = Math.Clamp(y, minY, maxY);
        Quaternion rotation = Turn.Euler(y, x, 0);
        Vector3 position = target!.Position - Vector3.Transform(Vector3.UnitZ, rotation) * orbitDistance;
        float blend = GetBlendFactor(dt);
        Transform eye = orbitCamera!.Transform;
        eye.SetPose(Vector3.Lerp(eye.Position, position, blend), Quaternion.Lerp(eye.Rotation, rotation, blend));
    }

    private void Zoom(float dt)
    {
        orbitCamera!.FieldOfView += (targetFov - orbitCamera.FieldOfView) * GetBlendFactor(dt);
        if (!UIEventUtil.IsPointerOverUI(Devices.Mouse.Position))
            targetFov -= InputActionManager.Instance.gameControl.VehicleBase.CameraScroll.Value / Mouse.ScrollPerNotch * DegreesPerNotch;
        if (canPinching)
            FollowPinch();
        targetFov = Math.Clamp(targetFov, minFov, maxFov);
    }

    private void FollowPinch()
    {
        if (FindFinger(0) is not { } one || FindFinger(1) is not { } other)
        {
            _pinch = null;
            return;
        }

        float distance = Vector2.Distance(one.Position, other.Position);
        if (_pinch is { } pinch)
        {
            targetFov = pinch.Fov / (distance / pinch.Distance);
            return;
        }

        _pinch = new Pinch(Math.Max(distance, 1), targetFov);
        _drag = null;
    }

    private static float GetBlendFactor(float dt) => Math.Clamp(Follow * dt, 0, 1);

    private static Finger? FindFinger(int index)
    {
        if (!Devices.Touch.IsTouched)
            return null;

        foreach (Finger finger in Devices.Touch.Fingers)
        {
            if (finger.Index == index)
                return finger;
        }

        return null;
    }

    private enum Pointer { Mouse, Finger, Gamepad }

    /// <summary>A press that is still held.</summary>
    private readonly record struct Drag(Pointer By, bool IsOverUI);

    /// <summary>Distance of two fingers and the field of view at the start of a pinch.</summary>
    private readonly record struct Pinch(float Distance, float Fov);
}
