namespace Vantrel.Core;

/// <summary>The directional view. It follows the mouse quickly, and the gun may lag behind.</summary>
public class DirectionIndicatorGroundCameraController : AbstractGroundCameraController, IDirectionIndicator
{
    /// <summary>Usual maximum angle between sight and gun, in degrees.</summary>
    private const float _maxAngle = 5;

    /// <summary>Smoothing rates (1/s) of the view's rotation.</summary>
    private const float _camZoomSmoothSpeed = 30;
    private const float _camSmoothSpeed = 14;

    /// <summary>Smoothing rate (1/s) of the camera's return after an obstacle.</summary>
    private const float ReturnSpeed = 5;

    /// <summary>Minimum distances of the camera from the player's own hull, and from the ground that it rests on.</summary>
    private const float HullMargin = 0.8f, GroundMargin = 0.5f;

    /// <summary>Length of the line of sight, and distance of the aim point if none is found.</summary>
    private const float SearchRange = 2000, FreeRange = 1000;

    private Quaternion _lastRot = Quaternion.Identity;
    private Vector3 _cameraTargetPosition;
    private Vector3 _lastCameraPosition;
    private float _targetDistance;

    /// <summary>
    /// Whether the wanted direction has been too far beside the gun since the sight was opened. It is not limited then: that would be a jolt.
    /// </summary>
    private bool _ignoreClampX;
    private float _gunYaw;
    private float _yMin;
    private float _yMax;

    public override EPlayerCameraMode Mode => EPlayerCameraMode.GroundThirdPerson;
    public override bool CanUserTrigger => true;
    protected override EViewLockType ViewLockType => CommonDataManager.Instance.GetMiscSetting().directionalViewLockType;

    private float OrbitDistance => _cameraController.GetCurrentTargetDistance(_currentInput.distance);
    private Vector3 TargetPoint => _cameraController.GetCurrentTargetPosition(OrbitDistance);
    private TankFire MainGun => _vehicleInitSystem.vehicleComponents.mainTankFire!;

    public override void AddListeners()
    {
        base.AddListeners();
        Listen(
            () => _cameraController.OnZoomStateChanged += HandleOnZoomStateChanged,
            () => _cameraController.OnZoomStateChanged -= HandleOnZoomStateChanged);
    }

    public override void OnEnter()
    {
        _lastCameraPosition = _cameraController.CameraTransform.Position;
        _cameraTargetPosition = TargetPoint;
        _targetDistance = OrbitDistance;
        _lastRot = GetViewRotation();
    }

    public override void OnExit()
    {
        if (_cameraController.inZoomState)
            _cameraController.ToggleZoomState();
    }

    /// <summary>Updates the limits for the direction of the sight.</summary>
    public override void FixedUpdate()
    {
        _gunYaw = Turn.Angles(Turn.Look(MainGun.GetFFPoint()!.Forward)).Y;
        if (_vehicleInitSystem.vehicleComponents.mainTurretController is not { turretTransform: { } turret } controller)
            return;

        float slope = Turn.Angles(turret.Rotation).X;
        _yMin = slope - controller.maxElevation - _maxAngle;
        _yMax = slope + controller.maxDepression + _maxAngle;
    }

    public override void ClampInputs(ref CameraInputCache commonInput, ref CameraInputCache zoomInput)
    {
        if (!_cameraController.IsInSight || _vehicleInitSystem.vehicleComponents.mainTankFireIndex.Get() != 0)
            return;

        if (_ignoreClampX)
        {
            _ignoreClampX = IsClampX();
        }
        else
        {
            commonInput.x = _cameraController.ClampAngle(commonInput.x, _gunYaw - _maxAngle, _gunYaw + _maxAngle);
            zoomInput.x = _cameraController.ClampAngle(zoomInput.x, _gunYaw - _maxAngle, _gunYaw + _maxAngle);
        }

        commonInput.y = _cameraController.ClampAngle(commonInput.y, _yMin, _yMax);
        zoomInput.y = _cameraController.ClampAngle(zoomInput.y, _yMin, _yMax);
    }

    public Quaternion GetTargetRot(ECameraZoomType zoomType, bool isTurretTarget) => GetTargetRot(zoomType, isTurretTarget, _lastCameraPosition);

    protected override Vector3 FindAim(Vector3 cameraPosition, Quaternion cameraRotation)
    {
        Quaternion rotation = GetTargetRot(ECameraZoomType.Sight, isTurretTarget: true, cameraPosition);
        if (_cameraController.inZoomState)
            return FindAimThroughSight(cameraPosition, rotation);

        float distance = FindAimDistance(cameraPosition, cameraRotation, SearchRange) ?? FreeRange;
        return cameraPosition + Vector3.Transform(Vector3.UnitZ, rotation) * distance;
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        _targetDistance = 0;
        _lastRot = Quaternion.Identity;
        _cameraTargetPosition = _lastCameraPosition = Vector3.Zero;
        _ignoreClampX = false;
        _gunYaw = _yMin = _yMax = 0;
    }

    protected override void WriteCameraView(ref PlayerCameraControlState view)
    {
        Quaternion rotation = GetViewRotation();
        if (!_cameraController.inZoomState)
            rotation = Damp(_lastRot, rotation, _camSmoothSpeed * CommonDataManager.Instance.GetControlSetting().groundDirectionIndicatorSensitive);
        else
            rotation = GetZoomRotation(rotation);
        _lastRot = rotation;

        _cameraTargetPosition = IsSmoothMove() ? SmoothMoveCamera(_cameraTargetPosition, TargetPoint) : TargetPoint;
        Vector3 position = _cameraController.inZoomState ? _cameraTargetPosition : FindPlace(rotation);
        ClampPositionFromWater(ref position);
        view.Rotation = rotation;
        view.Position = _lastCameraPosition = position;
    }

    /// <summary>The rotation of an optic for a wanted direction.</summary>
    protected virtual Quaternion GetZoomRotation(Quaternion cameraRotation) => Damp(_lastRot, HoldToGun(cameraRotation), _camZoomSmoothSpeed);

    protected virtual bool IsFollowBodyRot() => _cameraController.inZoomState;

    private Quaternion GetViewRotation() => GetTargetRot(_cameraController.cameraZoomType, isTurretTarget: false, _lastCameraPosition);

    /// <summary>The direction in which the player wants to look, or wants the gun to point.</summary>
    private Quaternion GetTargetRot(ECameraZoomType zoomType, bool isTurretTarget, Vector3 reference)
    {
        Quaternion rotation = GetWantedRotation(zoomType, isTurretTarget, reference);

        // A view that follows the hull tilts with it.
        return IsFollowBodyRot() ? Turn.Look(Vector3.Transform(Vector3.UnitZ, rotation), Hull.Up) : rotation;
    }

    /// <summary>The camera's position around the pivot. Obstacles push it towards the vehicle at once; its return can be smoothed.</summary>
    private Vector3 FindPlace(Quaternion rotation)
    {
        float wanted = OrbitDistance;
        Vector3 back = -Vector3.Transform(Vector3.UnitZ, rotation);
        float free = GetClearDistance(back, wanted);
        _targetDistance = free < _targetDistance || !IsSmoothMove()
            ? free
            : float.Lerp(_targetDistance, free, Math.Clamp(ReturnSpeed * _cameraController.FrameDeltaTime, 0, 1));

        Vector3 position = _cameraTargetPosition + back * _targetDistance;
        return back.Y < 0 ? KeepOutOfHull(position, rotation, back.Y, wanted) : position;
    }

    /// <summary>
    /// When the player looks up, the camera could get between the ground and the hull. It stays clear of the hull instead, or at
    /// the height of the pivot if there is no room for that.
    /// </summary>
    private Vector3 KeepOutOfHull(Vector3 position, Quaternion rotation, float slope, float wanted)
    {
        Vector3 level = Vector3.Transform(-Vector3.UnitZ, Turn.Euler(0, Turn.Angles(rotation).Y, 0));
        float nearest = HullMargin - _vehicleInitSystem.hitboxBounds.Min.Z;
        if (wanted < nearest || GetClearDistance(level, nearest) < nearest)
            return position with { Y = MathF.Max(position.Y, _cameraTargetPosition.Y) };
        if (Vector3.Dot(position - _cameraTargetPosition, level) >= nearest)
            return position;

        position = _cameraTargetPosition + level * nearest;
        float drop = Physics.Raycast(position, -Vector3.UnitY, out RayHit ground, wanted, _cameraCollisionLayer) ? ground.Distance : wanted;

        // No lower than the line of sight, or the least look upwards would drop the camera to the ground.
        float lineOfSight = nearest * MathF.Tan(MathF.Asin(MathF.Min(-slope, 0.99f)));
        return position - Vector3.UnitY * Math.Clamp(drop - MathF.Max(-slope * CameraClearance.ObstacleMargin, GroundMargin), 0, lineOfSight);
    }

    private float GetClearDistance(Vector3 direction, float distance) =>
        CameraClearance.GetClearDistance(_cameraTargetPosition, direction, distance, _cameraCollisionLayer, _vehicleInitSystem.Anchor);

    private void HandleOnZoomStateChanged(CameraState state)
    {
        if (!_cameraController.IsCameraControllerActive(this))
            return;

        _ignoreClampX = IsClampX();
        _cameraTargetPosition = TargetPoint;
        if (!state.isInZoom)
            _lastRot = GetViewRotation();
    }

    private bool IsClampX() => _cameraController.inZoomState && MathF.Abs(Turn.Delta(_gunYaw, _currentInput.x)) > _maxAngle;

    private Quaternion HoldToGun(Quaternion rotation)
    {
        if (!_cameraController.IsInSight || _vehicleInitSystem.vehicleTextData!.isZoomPointVerticalUnconnected)
            return rotation;

        // The elevation for the range raises the gun, but not the view.
        Vector3 muzzle = Turn.Angles(Turn.Look(MainGun.GetFFPoint()!.Forward));
        float range = _vehicleInitSystem.vehicleComponents.mainTurretController?.fireAngle ?? 0;

        // Tilt the gun's direction like the view: on a slope, the difference in tilt alone could exceed the allowed angle.
        Quaternion gun = Turn.Look(Vector3.Transform(Vector3.UnitZ, Turn.Euler(muzzle.X + range, muzzle.Y, 0)), Vector3.Transform(Vector3.UnitY, rotation));
        float angle = 2 * MathF.Acos(Math.Clamp(MathF.Abs(Quaternion.Dot(gun, rotation)), 0, 1)) * Turn.ToDegrees;
        return angle > _maxAngle ? Quaternion.Slerp(gun, rotation, _maxAngle / angle) : rotation;
    }

    /// <summary>Smooths a rotation at the same speed at any frame rate.</summary>
    private Quaternion Damp(Quaternion from, Quaternion to, float rate) =>
        Quaternion.Slerp(from, to, 1 - MathF.Exp(-rate * _cameraController.FrameDeltaTime));
}

/// <summary>The directional view without smoothing and limits between the mouse and the sight.</summary>
public sealed class SimplifiedDirectionIndicatorGroundCameraController : DirectionIndicatorGroundCameraController
{
    public override void ClampInputs(ref CameraInputCache commonInput, ref CameraInputCache zoomInput) { }
    protected override Quaternion GetZoomRotation(Quaternion cameraRotation) => cameraRotation;
    protected override bool IsFollowBodyRot() => false;
}
