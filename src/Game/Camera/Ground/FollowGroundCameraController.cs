/*
 * Each view update derives a goal behind and above the target from its heading and speed, eases
 * the stored camera position towards it, and aims from that new position at the target.
 */
namespace Vantrel.Core;

/// <summary>Trails a vehicle of the type Aero.</summary>
public sealed class FollowGroundCameraController : GroundCameraMode
{
    private const float TPSDistance = 6, TPSHeight = 2;

    /// <summary>Speed in m/s that moves the camera's goal a metre forwards.</summary>
    private const float SpeedPerMetre = 15;

    /// <summary>Smoothing rate (1/s).</summary>
    private const float FollowSpeed = 3;

    private static readonly Vector3 TPSOffset = new(0, 0, 0.1f);

    private Vector3 _lastViewPosition;

    public override EPlayerCameraMode Mode => EPlayerCameraMode.GroundFollow;
    public override bool CanUserTrigger => true;
    public override PlayerCameraTransitionParams BlendIn => PlayerCameraTransitionParams.Quick;

    /// <summary>
    /// Seeds the smoothing with the camera's present place, so the view glides to the vehicle
    /// instead of jumping.
    /// </summary>
    public override void OnEnter() => _lastViewPosition = _cameraController.CameraTransform.Position;

    public override void OnRecycled()
    {
        base.OnRecycled();
        _lastViewPosition = Vector3.Zero;
    }

    protected override void WriteCameraView(ref PlayerCameraControlState view)
    {
        Transform target = _cameraController.curTargetTrans;
        float speed = _vehicleInitSystem.GetRigidbody()?.Velocity.Length() ?? 0;
        // At 30 m/s the factor is 30 / 15 - 6 = -4, a goal 4 m behind; beyond 90 m/s it lies
        // ahead.
        Vector3 wanted = target.Position + target.Forward * (speed / SpeedPerMetre - TPSDistance) + Vector3.UnitY * TPSHeight;
        // The cap at 1 keeps a long frame from overshooting the goal.
        view.Position = _lastViewPosition = Vector3.Lerp(_lastViewPosition, wanted, MathF.Min(FollowSpeed * _cameraController.FrameDeltaTime, 1));
        view.Rotation = Turn.Look(target.Position + target.DirectionToWorld(TPSOffset) - _lastViewPosition);
    }
}
