/*
 * Moves the camera towards the pose that the current shot asks for. A new vehicle needs
 * BeginFollowing before BeginTransition; then TickTransition runs until the glide is over, and
 * TickFollow takes over. Both get their goal from GetDesiredPose, which advances SmoothTarget when
 * a vehicle is shown, and hand the result to the camera through Show. The smoothed _targetSpeed
 * feeds SpeedFactor, so a fast subject is followed more tightly than a slow one.
 */
namespace Vantrel.Core.OB;

// The camera's movement: smoothing, transitions and occlusion.
public sealed partial class OBCameraDirector
{
    /// <summary>Smoothing times in seconds: for a slow subject, and for a fast one.</summary>
    private const float PositionSmoothSlow = 1, PositionSmoothFast = 0.15f;
    private const float LookSmoothSlow = 1.2f, LookSmoothFast = 0.2f;
    private const float TargetPosSmoothSlow = 0.6f, TargetPosSmoothFast = 0.05f;

    /// <summary>Smoothing rates (1/s).</summary>
    private const float RotationSmoothSlow = 3, RotationSmoothFast = 8, FwdSmoothSpeed = 0.8f, FovSmoothSpeed = 3, TargetSpeedSmoothSpeed = 2;

    /// <summary>Seconds of a transition to the next shot, and of one to a subject beyond this distance.</summary>
    private const float TransitionDuration = 1, QuickCutDuration = 0.3f, QuickCutDistance = 50;
    private const float TransitionArcHeight = 15;

    /// <summary>In metres a second.</summary>
    private const float SpeedLow = 3, SpeedHigh = 12, VelocityDirThreshold = 3;

    /// <summary>A vehicle that is hidden for this many seconds gets another shot, if one shows it.</summary>
    private const float OcclusionSwitchDelay = 0.5f;

    // The director's own pose and motion: other code may move the camera between two frames.
    private Vector3 _position;
    private Quaternion _rotation = Quaternion.Identity;
    private Vector3 _posVelocity, _lookVelocity, _targetPosVelocity;
    private Vector3 _lookTarget, _smoothedTargetPos;
    private Vector3 _smoothedFwd = Vector3.UnitZ;
    private bool _lookInitialized, _targetPosInitialized;
    private float _targetSpeed;
    private float _currentFov;
    private float _occlusionTimer;
    private bool _transitioning;
    private float _transTimer, _transDuration;
    private Vector3 _transStartPos, _transArcMid;
    private Quaternion _transStartRot;

    /// <summary>
    /// 0 up to 3 m/s and 1 from 12 m/s; at 7.5 m/s it is (7.5 - 3) / 9 = 0.5.
    /// </summary>
    private float SpeedFactor => Math.Clamp((_targetSpeed - SpeedLow) / (SpeedHigh - SpeedLow), 0, 1);

    /// <summary>
    /// Takes over the camera's pose, so _camera must be set before. With _lookInitialized false,
    /// the next TickFollow jumps to its goal.
    /// </summary>
    private void ResetMotion()
    {
        _transitioning = _lookInitialized = _targetPosInitialized = false;
        _targetPosVelocity = Vector3.Zero;
        ForgetSpeed();
        if (_camera is not null)
            (_position, _rotation) = (_camera.Transform.Position, _camera.Transform.Rotation);
    }

    /// <summary>
    /// Damp keeps its speed in these fields between frames. After a change of goal, the old speed
    /// would still carry the camera the old way.
    /// </summary>
    private void ForgetSpeed()
    {
        _posVelocity = _lookVelocity = Vector3.Zero;
        _occlusionTimer = 0;
    }

    /// <summary>
    /// Clearing _targetPosInitialized makes SmoothTarget start at the new vehicle instead of
    /// sliding over from the last one. The speed starts at its real value, because PickVehicleShot
    /// already weighs by it.
    /// </summary>
    private void BeginFollowing(BaseInitSystem vehicle)
    {
        _smoothedFwd = Flat(Vector3.Transform(Vector3.UnitZ, vehicle.GetRotation())) ?? Vector3.UnitZ;
        _targetPosInitialized = false;
        _targetPosVelocity = Vector3.Zero;
        _targetSpeed = (VelocityOf(vehicle) with { Y = 0 }).Length();
    }

    private void BeginTransition()
    {
        // Must precede GetDesiredPose, as the hotspot sweep derives its angle from this timer. The
        // same holds for the side of a flyby.
        _dwellTimer = 0;
        GameLog.Info(LogModule.System, $"[OB] Shot: {CurrentShot}");
        if (CurrentShot == ShotType.Flyby)
            _flybySide = Rand.Cosmetic.Chance(0.5f) ? 1 : -1;
        if (_camera is null)
            return;

        (_transitioning, _transTimer, _transStartPos, _transStartRot) = (true, 0, _position, _rotation);
        Vector3 goal = GetDesiredPose().Eye;
        Vector3 subject = CurrentTarget?.GetPosition() ?? _currentHotspot?.Center ?? Vector3.Zero;
        _transDuration = Vector3.Distance(_position, subject) > QuickCutDistance ? QuickCutDuration : TransitionDuration;
        // Control point of the arc. With heights of 10 and 20 it lies at 35, but the path is only
        // at 25 halfway, since the curve doesn't reach its control point.
        _transArcMid = (_position + goal) / 2;
        _transArcMid.Y = MathF.Max(_position.Y, goal.Y) + TransitionArcHeight;
        ForgetSpeed();
    }

    private void TickTransition(Camera camera)
    {
        _transTimer += GameTime.Delta;
        (Vector3 eye, Vector3 look) = GetDesiredPose();
        float t = Smoothing.SmoothStep(_transTimer / _transDuration);
        // Quadratic Bézier curve. Its end is this frame's eye, not the goal at the start, so the
        // glide still meets a vehicle that moves on.
        _position = Vector3.Lerp(Vector3.Lerp(_transStartPos, _transArcMid, t), Vector3.Lerp(_transArcMid, eye, t), t);
        _rotation = Quaternion.Slerp(_transStartRot, Turn.Look(look - _position), t);
        Show(camera, t);
        if (_transTimer < _transDuration)
            return;

        (_transitioning, _lookTarget, _lookInitialized) = (false, look, true);
    }

    private void TickFollow(Camera camera)
    {
        (Vector3 eye, Vector3 look) = GetDesiredPose();
        if (!_lookInitialized)
        {
            (_position, _rotation, _lookTarget, _lookInitialized, _occlusionTimer) = (eye, Turn.Look(look - eye), look, true, 0);
            Show(camera, 1);
            return;
        }

        (float dt, float speed) = (GameTime.Delta, SpeedFactor);
        // Not stored yet: if the occlusion check below switches the shot, this step towards the
        // old shot's eye is dropped.
        Vector3 next = Damp(_position, eye, ref _posVelocity, float.Lerp(PositionSmoothSlow, PositionSmoothFast, speed), dt);
        // A single frame with a clear line resets the time. If no other shot sees the vehicle, the
        // time stays over the limit and the search is repeated while it is hidden.
        _occlusionTimer = IsHidden(look, next) ? _occlusionTimer + dt : 0;
        if (_occlusionTimer >= OcclusionSwitchDelay && _targetMode == TargetMode.Vehicle && TrySwitchToUnoccludedShot())
            return;

        _position = next;
        _lookTarget = Damp(_lookTarget, look, ref _lookVelocity, float.Lerp(LookSmoothSlow, LookSmoothFast, speed), dt);
        if (Vector3.DistanceSquared(_position, _lookTarget) > 0.01f)
            _rotation = Quaternion.Slerp(_rotation, Turn.Look(_lookTarget - _position), Math.Clamp(float.Lerp(RotationSmoothSlow, RotationSmoothFast, speed) * dt, 0, 1));
        Show(camera, Math.Clamp(FovSmoothSpeed * dt, 0, 1));
    }

    /// <summary>
    /// The share is the part of the remaining gap to close: 1 sets the wanted field of view at
    /// once, 0.5 goes from 60 to 65 if 70 is wanted.
    /// </summary>
    private void Show(Camera camera, float fovShare)
    {
        _currentFov = float.Lerp(_currentFov, TargetFov, fovShare);
        camera.FieldOfView = _currentFov;
        camera.Transform.SetPose(_position, _rotation);
    }

    /// <summary>Switches to the first other shot that sees the vehicle. The camera glides there.</summary>
    private bool TrySwitchToUnoccludedShot()
    {
        ShotType before = CurrentShot;
        foreach (ShotType shot in VehicleShotCandidates)
        {
            if (shot == before)
                continue;

            // GetDesiredPose reads CurrentShot, so each candidate is set on trial, and the old
            // shot is restored if none fits. IsHidden reports very short distances as visible,
            // hence the extra distance check.
            CurrentShot = shot;
            (Vector3 eye, Vector3 look) = GetDesiredPose();
            if (Vector3.Distance(eye, look) < 0.1f || IsHidden(look, eye))
                continue;

            ForgetSpeed();
            _lookTarget = look;
            GameLog.Info(LogModule.System, $"[OB] Occlusion switch: {before} -> {shot}");
            return true;
        }

        CurrentShot = before;
        return false;
    }

    private static bool IsHidden(Vector3 subject, Vector3 eye) =>
        Vector3.Distance(subject, eye) >= 0.1f && Physics.Linecast(subject, eye, SceneLayers.NonWaterEnvironmentMasks);

    /// <summary>Smooths the vehicle's position. Each call advances it by a frame.</summary>
    private Vector3 SmoothTarget(BaseInitSystem vehicle)
    {
        float dt = GameTime.Delta;
        Vector3 position = vehicle.GetPosition(), velocity = VelocityOf(vehicle) with { Y = 0 };
        float speed = velocity.Length();
        // Closes 4 % of the gap in a frame of 0.02 s. Comes before the position, whose smoothing
        // time depends on this speed.
        _targetSpeed += (speed - _targetSpeed) * Math.Clamp(TargetSpeedSmoothSpeed * dt, 0, 1);
        _smoothedTargetPos = _targetPosInitialized
            ? Damp(_smoothedTargetPos, position, ref _targetPosVelocity, float.Lerp(TargetPosSmoothSlow, TargetPosSmoothFast, SpeedFactor), dt)
            : position;
        _targetPosInitialized = true;
        // At lower speeds the old heading stays, so a stopping vehicle doesn't swing the camera.
        // Above, the heading follows the movement and not the hull, also when the vehicle
        // reverses.
        if (speed > VelocityDirThreshold)
        {
            Quaternion turn = Quaternion.Slerp(Quaternion.Identity, Turn.FromTo(_smoothedFwd, velocity), Math.Clamp(FwdSmoothSpeed * dt, 0, 1));
            _smoothedFwd = Flat(Vector3.Transform(_smoothedFwd, turn)) ?? _smoothedFwd;
        }

        return _smoothedTargetPos;
    }

    private static Vector3 VelocityOf(BaseInitSystem vehicle) => vehicle.GetRigidbody()?.Velocity ?? Vector3.Zero;

    /// <summary>Horizontal unit vector, or null for a vertical direction.</summary>
    private static Vector3? Flat(Vector3 direction) => (direction with { Y = 0 }) is var flat && flat.LengthSquared() > 1e-6f ? Vector3.Normalize(flat) : null;

    /// <summary>
    /// Smooths each axis on its own. A value needs its own velocity field, kept from frame to
    /// frame.
    /// </summary>
    private static Vector3 Damp(Vector3 value, Vector3 target, ref Vector3 velocity, float seconds, float dt) => new(
        Smoothing.SmoothDamp(value.X, target.X, ref velocity.X, seconds, dt),
        Smoothing.SmoothDamp(value.Y, target.Y, ref velocity.Y, seconds, dt),
        Smoothing.SmoothDamp(value.Z, target.Z, ref velocity.Z, seconds, dt));
}
