namespace Vantrel.Core;

/// <summary>Flies with one of the player's projectiles, and stays a moment where it ended. The player may look around meanwhile.</summary>
public sealed class FollowBulletCameraController : GroundCameraMode, IDirectionIndicator, IReplayFollowTargetCamera
{
    /// <summary>Smoothing rate (1/s) of the view's rotation.</summary>
    private const float TurnRate = 4;

    private const float _bulletNotFoundDuration = 1.5f;

    /// <summary>Added height of the camera in the widest view.</summary>
    private const float Lift = 2.5f;

    private Quaternion _lastRot = Quaternion.Identity;
    private CameraInputCache _enterInput;
    private float _bulletNotFoundTimer;
    private Vector3 _lastBulletPosition;

    /// <summary>Where the projectile ended, and its speed. The drawn one lags behind, so the camera flies on without it.</summary>
    private (Vector3 Point, float Speed)? _end;

    public override EPlayerCameraMode Mode => EPlayerCameraMode.GroundFollowBullet;
    public override bool CanUserTrigger => false;
    public override bool SupportsZoom => false;
    public long FollowTargetId { get; private set; }

    /// <summary>Sets the projectile to follow. Must be called before the mode is switched on.</summary>
    public void SetFollowTarget(long bulletUid)
    {
        FollowTargetId = bulletUid;
        _bulletNotFoundTimer = 0;
        _end = null;
    }

    public void SetReplayFollowTarget(long targetId) => SetFollowTarget(targetId);

    public Quaternion GetTargetRot(ECameraZoomType zoomType, bool isTurretTarget) => Turn.Euler(_currentInput.y, _currentInput.x, 0);

    public override void OnEnter()
    {
        // Store the input before the search for the projectile: it is restored on exit even if there is none.
        _enterInput = _cameraController.commonInput;
        _lastRot = GetTargetRot(ECameraZoomType.Sight, isTurretTarget: false);
        if (!BulletManager.Instance.TryGetBulletComponent(FollowTargetId, out BulletComponent? shell))
        {
            _cameraController.ResetToDefaultCameraController();
            return;
        }

        _lastBulletPosition = shell.SmoothedPosition;
        shell.Ending += NoteEnd;
    }

    public override void OnExit() => _cameraController.commonInput = _enterInput;

    public override void OnRecycled()
    {
        base.OnRecycled();
        SetFollowTarget(0);
        _lastRot = Quaternion.Identity;
        _enterInput = default;
        _lastBulletPosition = Vector3.Zero;
    }

    protected override void WriteCameraView(ref PlayerCameraControlState view)
    {
        if (!_cameraController.IsCameraControllerActive(this))
            return;

        float dt = _cameraController.FrameDeltaTime;
        if (BulletManager.Instance.TryGetBulletComponent(FollowTargetId, out BulletComponent? shell))
        {
            FollowTo(shell.SmoothedPosition);
            _bulletNotFoundTimer = 0;
        }
        else
        {
            if (_end is var (point, speed))
                FollowTo(Vector3.Lerp(_lastBulletPosition, point, Math.Min(1, speed * dt / Math.Max(0.01f, Vector3.Distance(_lastBulletPosition, point)))));
            if ((_bulletNotFoundTimer += dt) >= _bulletNotFoundDuration)
                _cameraController.ResetToDefaultCameraController();
        }

        _lastRot = Quaternion.Slerp(_lastRot, GetTargetRot(ECameraZoomType.Sight, isTurretTarget: false), 1 - MathF.Exp(-TurnRate * dt));
        float distance = _currentInput.distance;
        view.Position = CameraClearance.AboveGround(_lastBulletPosition - Vector3.Transform(Vector3.UnitZ, _lastRot) * distance +
            Vector3.UnitY * (distance / _cameraController.maxDistance * Lift));
        view.Rotation = _lastRot;
    }

    private void NoteEnd(BulletComponent shell)
    {
        if (shell.BulletUid == FollowTargetId)
            _end = (shell.Position, shell.Velocity.Length());
    }

    /// <summary>Moves the camera along with the projectile. Stops at the surface, since the drawn one may run on into the ground.</summary>
    private void FollowTo(Vector3 shell)
    {
        Vector3 offset = shell - _lastBulletPosition;
        float length = offset.Length();
        _lastBulletPosition = length > 0.01f && Physics.Raycast(_lastBulletPosition, offset / length, out RayHit hit, length, SceneLayers.NonWaterEnvironmentMasks)
            ? hit.Point - offset / length * 0.01f
            : shell;
    }
}
