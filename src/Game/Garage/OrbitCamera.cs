namespace Vantrel.RPNCore;

/// <summary>
/// Circles a point: a drag turns it, wheel and pinch zoom by the field of view, and a tap is handed on as a ray into the scene.
/// </summary>
public class OrbitCamera : SceneComponent
{
    private const float LongestTap = 0.2f, FurthestTap = 5;

    /// <summary>How quickly it follows, in shares of the way a second.</summary>
    private const float Follow = 5;

    public Transform? target;
    public Camera? orbitCamera;
    public float orbitDistance = 12;

    /// <summary>How far it looks up and down, in degrees.</summary>
    public int minY = -4;
    public int maxY = 45;
    public int minFov = 20;
    public int maxFov = 80;
    public bool canPinching;

    /// <summary>Degrees for each pixel of a drag while the view is at its widest.</summary>
    public float coffX = 0.4f;
    public float coffY = 0.4f;

    /// <summary>Where it looks, to the right and downwards, in degrees.</summary>
    [NotStored] public float x;
    [NotStored] public float y;

    /// <summary>The field of view that it goes over to.</summary>
    [NotStored] public float targetFov = 60;

    private readonly ClaimSet _lockInputs = new();
    private Drag? _drag;
    private Pinch? _pinch;
    private bool _wasTouched;

    public bool IsLocked => _lockInputs.isHeld.Get();

    private static InputDevices Devices => SceneHost.Current.Service<InputDevices>();

    public Camera? GetCamera() => orbitCamera;

    /// <summary>Keeps it still until the owner takes the lock back.</summary>
    public void AddLockInput(object owner) => _lockInputs.Add(owner);

    public void RemoveLockInput(object owner) => _lockInputs.Remove(owner);

    /// <summary>Turns it by a drag of so many pixels.</summary>
    public void HandleDelta(Vector2 delta)
    {
        if (!Enabled || _pinch is not null)
            return;

        // Zoomed in, the same movement would sweep over the whole vehicle.
        float scale = targetFov / maxFov;
        x += coffX * delta.X * scale;
        y -= coffY * delta.Y * scale;
    }

    protected virtual void DispatchTapRay(Ray ray)
    {
        GarageTouchRayEvent tap = RecyclableVtrEvent.Get<GarageTouchRayEvent>();
        tap.CameraRay = ray;
        VtrEventManager.DispatchEvent(tap);
    }

    protected override void OnFirstFrame()
    {
        Vector3 angles = Turn.Angles(Turn.Look(target!.Position - orbitCamera!.Transform.Position));
        (x, y) = (angles.Y, angles.X);
    }

    /// <summary>The wheel is one of the game's actions, which are on only while somebody uses them.</summary>
    protected override void OnEnabled() => InputActionManager.Instance.AddUsage(this);

    protected override void OnDisabled()
    {
        if (InputActionManager.IsValid)
            InputActionManager.Instance.RemoveUsage(this);
    }

    protected override void OnFrame(float dt)
    {
        if (IsLocked)
            return;

        FollowMouse(Devices.Mouse);
        FollowFinger();
        MoveTowardsOrbit(dt);
        Zoom(dt);
    }

    private void FollowMouse(Mouse mouse)
    {
        if (_drag is null && mouse.WasPressed(MouseButton.Left))
            _drag = Drag.Begin(mouse.Position, isTouch: false);
        if (_drag is not { IsTouch: false } drag)
            return;

        if (mouse.IsDown(MouseButton.Left) && !drag.IsOverUI)
            HandleDelta(mouse.Delta);
        if (mouse.WasReleased(MouseButton.Left))
            EndDrag(drag, mouse.Position, mouse.Position);
    }

    private void FollowFinger()
    {
        Finger? finger = FindFinger(0);
        bool isNew = finger is not null && !_wasTouched;
        _wasTouched = finger is not null;
        if (_pinch is not null)
            return;

        if (isNew && _drag is null)
            _drag = Drag.Begin(finger!.Value.Position, isTouch: true);
        if (_drag is not { IsTouch: true } drag)
            return;

        if (finger is { } held)
        {
            if (!drag.IsOverUI)
                HandleDelta(held.Delta);
            _drag = drag with { Last = held.Position };
        }
        else
        {
            EndDrag(drag, drag.Last, drag.Start);
        }
    }

    private void EndDrag(Drag drag, Vector2 end, Vector2 rayAt)
    {
        _drag = null;
        if (!drag.IsOverUI && GameTime.RealNow - drag.Since < LongestTap && Vector2.Distance(drag.Start, end) < FurthestTap)
            DispatchTapRay(orbitCamera!.ScreenRay(rayAt));
    }

    private void MoveTowardsOrbit(float dt)
    {
        y = Math.Clamp(y, minY, maxY);
        Quaternion rotation = Turn.Euler(y, x, 0);
        Vector3 place = target!.Position - Vector3.Transform(Vector3.UnitZ, rotation) * orbitDistance;
        float share = ShareIn(dt);
        Transform eye = orbitCamera!.Transform;
        eye.SetPose(Vector3.Lerp(eye.Position, place, share), Quaternion.Lerp(eye.Rotation, rotation, share));
    }

    private void Zoom(float dt)
    {
        orbitCamera!.FieldOfView += (targetFov - orbitCamera.FieldOfView) * ShareIn(dt);
        if (!UIEventUtil.IsPointerOverUI(Devices.Mouse.Position))
            targetFov -= InputActionManager.Instance.gameControl.VehicleBase.CameraScroll.Value * dt;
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

    private static float ShareIn(float dt) => Math.Clamp(Follow * dt, 0, 1);

    private static Finger? FindFinger(int index)
    {
        foreach (Finger finger in Devices.Touch.Fingers)
        {
            if (finger.Index == index)
                return finger;
        }

        return null;
    }

    /// <summary>A press that is still held.</summary>
    private readonly record struct Drag(Vector2 Start, Vector2 Last, float Since, bool IsTouch, bool IsOverUI)
    {
        public static Drag Begin(Vector2 place, bool isTouch) => new(place, place, GameTime.RealNow, isTouch, UIEventUtil.IsPointerOverUI(place));
    }

    /// <summary>How two fingers began to zoom.</summary>
    private readonly record struct Pinch(float Distance, float Fov);
}
