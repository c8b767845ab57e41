/*
 * Circles the camera around a target point and keeps it clear of obstacles and water. Update moves
 * that point, WriteCameraView places the view behind it along the wanted rotation, and FindAim
 * turns a wanted gun rotation into a point to aim at. They share _cameraTargetPosition, so OnEnter
 * has to fill it before a rotation is asked for. The derived class takes the finished view and
 * lifts it.
 */
namespace Vantrel.Core;

/// <summary>The classic view. It does not lag behind the mouse.</summary>
public class OrbitGroundCameraController : AbstractGroundCameraController
{
    /// <summary>Smoothing rates (1/s): turning to a locked target, and returning after an obstacle.</summary>
    private const float LockSpeed = 10, ReturnSpeed = 5;

    /// <summary>Length of the line of sight, and distance of the aim point if none is found.</summary>
    private const float SearchRange = 5000, FreeRange = 100_000;

    private Vector3 _cameraTargetPosition;
    private Quaternion currentRot = Quaternion.Identity;
    /// <summary>
    /// The distance last used, not the one wished for; recovery after an obstacle starts from it.
    /// </summary>
    private float _targetDistance;

    public override EPlayerCameraMode Mode => EPlayerCameraMode.GroundThirdPerson;
    public override bool CanUserTrigger => true;

    protected override EViewLockType ViewLockType => CommonDataManager.Instance.GetMiscSetting().classicViewLockType;

    private float OrbitDistance => _cameraController.GetCurrentTargetDistance(_currentInput.distance);
    private Vector3 currentTargetPointPosition => _cameraController.GetCurrentTargetPosition(OrbitDistance);

    public override void AddListeners()
    {
        base.AddListeners();
        Listen(
            () => _cameraController.OnZoomStateChanged += HandleOnZoomStateChanged,
            () => _cameraController.OnZoomStateChanged -= HandleOnZoomStateChanged);
    }

    public override void OnEnter()
    {
        // Must come before GetTargetRot, which works from this field and would otherwise use the
        // point of an earlier visit.
        _cameraTargetPosition = currentTargetPointPosition;
        _targetDistance = OrbitDistance;
        currentRot = GetTargetRot(_cameraController.cameraZoomType, isTurretTarget: false);
    }

    public override void OnExit()
    {
        // The call is a toggle: without the check, leaving the mode unzoomed would switch the zoom
        // on.
        if (_cameraController.inZoomState)
            _cameraController.ToggleZoomState();
    }

    public override void Update()
    {
        base.Update();
        _cameraTargetPosition = IsSmoothMove() ? SmoothMoveCamera(_cameraTargetPosition, currentTargetPointPosition) : currentTargetPointPosition;
    }

    /// <summary>The direction in which the player wants to look, or wants the gun to point.</summary>
    public Quaternion GetTargetRot(ECameraZoomType zoomType, bool isTurretTarget) => GetWantedRotation(zoomType, isTurretTarget, _cameraTargetPosition);

    protected override Vector3 FindAim(Vector3 cameraPosition, Quaternion cameraRotation)
    {
        Quaternion rotation = GetTargetRot(ECameraZoomType.Sight, isTurretTarget: true);
        if (_cameraController.IsInSight)
            return FindAimThroughSight(cameraPosition, rotation);

        // Null means that nothing was found within SearchRange. The point then lies so far out
        // that lines to it from the gun and from the camera are almost parallel.
        float distance = FindAimDistance(cameraPosition, cameraRotation, SearchRange) ?? FreeRange;
        return cameraPosition + Vector3.Transform(Vector3.UnitZ, rotation) * distance;
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        _cameraTargetPosition = Vector3.Zero;
        currentRot = Quaternion.Identity;
        _targetDistance = 0;
    }

    protected override void WriteCameraView(ref PlayerCameraControlState view)
    {
        float dt = _cameraController.FrameDeltaTime;
        Quaternion wanted = GetTargetRot(_cameraController.cameraZoomType, isTurretTarget: false);
        // A locked target is approached by a share of the remaining turn: 20% at dt = 0.02, all of
        // it from 0.1 s on. Without a lock the wanted rotation is taken at once.
        currentRot = _cameraController.isAutoAimLock ? Quaternion.Lerp(currentRot, wanted, MathF.Min(LockSpeed * dt, 1)) : wanted;
        Vector3 forward = Vector3.Transform(Vector3.UnitZ, currentRot);

        float free = CameraClearance.GetClearDistance(_cameraTargetPosition, -forward, OrbitDistance, _cameraCollisionLayer, _vehicleInitSystem.Anchor);
        // While something blocks the full distance, the clearance applies at once, so the camera
        // does not linger in a wall. Once the way is free it glides back: from 4 towards 10 at dt
        // = 0.02, the next distance is 4.6.
        _targetDistance = free < OrbitDistance || !IsSmoothMove() ? free : float.Lerp(_targetDistance, free, MathF.Min(ReturnSpeed * dt, 1));

        Vector3 position = _cameraTargetPosition - forward * _targetDistance;
        ClampPositionFromWater(ref position);
        view.Position = position;
        // Blending rotations can bring in roll. Rebuilding the rotation from the forward direction
        // alone leaves it out.
        view.Rotation = _cameraController.isAutoAimLock ? Turn.Look(forward) : currentRot;
    }

    private void HandleOnZoomStateChanged(CameraState state)
    {
        // Jumps to the new point, past the smoothing in Update. An inactive controller can ignore
        // the event, since OnEnter reads the point afresh.
        if (_cameraController.IsCameraControllerActive(this))
            _cameraTargetPosition = currentTargetPointPosition;
    }
}

/// <summary>The classic view from high above, for guns that fire over hills.</summary>
public sealed class TopOrbitGroundCameraController : OrbitGroundCameraController
{
    private const float Height = 30;

    public override EPlayerCameraMode Mode => EPlayerCameraMode.GroundTopOrbit;
    public override PlayerCameraTransitionParams BlendIn => PlayerCameraTransitionParams.Quick;

    protected override void WriteCameraView(ref PlayerCameraControlState view)
    {
        base.WriteCameraView(ref view);
        // Rotation stays as it was, so this view runs parallel to the lower one.
        view.Position.Y += Height;
    }
}
