/*
 * Computes the pose and field of view of the replay camera for each update. SelectShot and
 * SetImpactStrength supply the plan, focus and distance scale, so they must come before
 * BeginFollowBullet, which derives the side and the entry pose from them. The caller then moves
 * the shell with UpdateFollowLocalPos and changes phase with SetStage. OnUpdate converts the local
 * shell position and direction to world space, runs Follow or Settle according to the stage, and
 * adds the shake last.
 */
namespace Vantrel.Core;

/// <summary>
/// Camera of the damage replay window. Follows the shell up to the hit, then shakes and moves into an orbit around the damage.
/// Also counts down the time of the window. Callers pass positions in the space of the unit's copy, so the camera moves with it.
/// </summary>
public sealed class DamageReplayCameraController : IDisposable
{
    public const float FOLLOW_FOV_START = 52;

    // Values for following the shell. The camera starts farther out, higher up and more to the side.
    private const float FOLLOW_FOV_END = 42, FOLLOW_LOOK_AHEAD = 0.75f;
    private const float ENTRY_EASE_DURATION = 0.22f, ENTRY_DISTANCE_SCALE = 1.45f, ENTRY_PITCH_BONUS = 6, ENTRY_YAW_SCALE = 1.4f;

    // Values for the moment of the hit.
    private const float ShakeAmplitude = 0.12f, ShakeSeconds = 0.25f, FovPunch = -5, FOV_PUNCH_RECOVERY_SPEED = 12, IMPACT_TRANSITION_DURATION = 0.55f;

    // Values for the orbit around the damage, after the hit.
    private const float SIDE_VIEW_DOLLY_DURATION = 2.2f, FOCUS_AXIS_BLEND = 0.5f, ORBIT_CENTER_BIAS = 0.5f, SIDE_CLEARANCE_BIAS = 0.8f;
    private const float FOCUS_FIT_COVERAGE = 0.55f, FOCUS_FIT_MARGIN = 1.15f, MAX_FIT_SCALE = 1.5f, MAX_SETTLE_DISTANCE = 9;

    /// <summary>Minimum seconds on one target before an ordinary hit on another may replace it.</summary>
    private const float MIN_HOLD_BEFORE_CUT = 1.2f;

    private readonly DamageReplayShotDirector _shotDirector = new();
    private DamageReplayShotPlan _plan = DamageReplayShotDirector.DefaultPlan;
    private DamageReplayShotFocus _focus;
    private Transform? _root;
    private Vector3 _localPosition, _localDirection;
    /// <summary>
    /// Below zero means expired, so the window starts out expired until ResetTimer is called.
    /// </summary>
    private float _secondsLeft = -1, _mainReplayTime;
    private int _currentTargetId;
    /// <summary>
    /// The side multiplies the yaw both before and after the hit, so the camera does not change
    /// sides in between. The distance scale follows the strength: 0.6 gives 0.95, 1.05 gives 1.035,
    /// and 1.5 gives 1.12.
    /// </summary>
    private float _resolvedSide = 1, _impactStrength = 1, _distanceScale = 1;
    private float _followTotalTime, _followElapsed;
    /// <summary>
    /// World pose fixed when the replay begins. Follow blends away from it during the first 0.22 s.
    /// </summary>
    private (Vector3 Position, Quaternion Rotation) _entry;
    private float _shakeTimer, _shakeDuration, _shakeAmplitude, _fovPunchOffset;
    private float _sideViewTime;
    /// <summary>
    /// Set by TriggerImpact. Without it, Settle skips the blend and places the camera directly in
    /// the orbit.
    /// </summary>
    private bool _playImpactTransition;

    /// <summary>Offset of the camera from the centre of the orbit, and its field of view, when it began to settle.</summary>
    private (Vector3 Offset, float Fov)? _transitionStart;

    public Camera? ReplayCamera { get; private set; }
    public CertainFrameCameraRTComponent? CertainFrame { get; private set; }
    public EDamageReplayStage Stage { get; private set; }
    public bool IsExpired => _secondsLeft < 0;
    public bool IsDisposed { get; private set; }

    /// <summary>Offset of the camera from the centre of an orbit. At a yaw of 0, the camera is on the side from which the shot came.</summary>
    public static Vector3 OrbitOffset(Vector3 direction, float yaw, float pitch, float distance)
    {
        // Only the horizontal part of the direction counts. With direction (0, 0, 1), yaw 0, pitch
        // 30 and distance 10, the result is about (0, 5, -8.7).
        Vector3 level = direction with { Y = 0 };
        // A nearly vertical shot has no usable horizontal direction, and normalizing it could
        // divide by zero, so a fixed axis takes its place.
        Vector3 back = Vector3.Transform(level.LengthSquared() < 0.0001f ? -Vector3.UnitZ : -Vector3.Normalize(level), Turn.About(Vector3.UnitY, yaw));
        (float up, float along) = MathF.SinCos(pitch * Turn.ToRadians);
        return (back * along + Vector3.UnitY * up) * distance;
    }

    public void SetCamera(Camera camera, CertainFrameCameraRTComponent frameComponent) => (ReplayCamera, CertainFrame) = (camera, frameComponent);

    public void SetCameraQuality() => CertainFrame?.SetLimitFrame(CommonDataManager.Instance.GetBaseGraphic().EffectiveModuleDamageReplay switch
    {
        ELevelMoreMoreOption.middle => 15,
        ELevelMoreMoreOption.high => 30,
        ELevelMoreMoreOption.ultra => 45,
        ELevelMoreMoreOption.fantastic => 60,
        _ => 5
    });

    public void ResetTimer() => _secondsLeft = GameMainInternalDamageReplayUIComponent.REPLAY_TOTAL_TIME / 1000;

    /// <param name="strength">From 0.6 for the smallest shell to 1.5 for the heaviest, which is filmed from farther away.</param>
    public void SetImpactStrength(float strength) => (_impactStrength, _distanceScale) = (strength, 0.95f + 0.17f * Math.Clamp((strength - 0.6f) / 0.9f, 0, 1));

    /// <summary>
    /// A further hit on the current target never cuts. An ordinary hit on another target is refused
    /// after 0.8 s and accepted after 1.3 s, while a highlight need not wait.
    /// </summary>
    public bool ShouldCutTo(int targetId, bool isHighlight) =>
        Stage == EDamageReplayStage.None || targetId != _currentTargetId && (isHighlight || _mainReplayTime >= MIN_HOLD_BEFORE_CUT);

    public void SelectShot(int targetId, DamageReplayShotFocus focus)
    {
        (_plan, _currentTargetId, _focus) = (_shotDirector.Select(targetId, focus), targetId, focus);
        // Provisional: BeginFollowBullet may choose the other side once it knows where the unit
        // stands.
        _resolvedSide = _plan.sideSign;
    }

    public void BeginFollowBullet(Transform vehicleRoot, Vector3 localStart, Vector3 localDir, int followTimeMs)
    {
        (_root, _localPosition, _localDirection) = (vehicleRoot, localStart, VectorMath.NormalizeOrZero(localDir));
        (_followTotalTime, _followElapsed, _mainReplayTime, _sideViewTime) = (followTimeMs / 1000f, 0, 0, 0);
        (_transitionStart, _playImpactTransition) = (null, false);
        // The state above is reset even without a camera; only the entry pose needs one.
        if (!ReplayCamera.Exists())
            return;

        Vector3 start = vehicleRoot.ToWorld(localStart), direction = vehicleRoot.DirectionToWorld(_localDirection);
        // Must come before the entry pose, because Behind multiplies the yaw by the resolved side.
        ResolveSettleSide(start, direction, vehicleRoot.Position);
        _entry = Behind(start, direction, _plan.followYaw * ENTRY_YAW_SCALE, _plan.followPitchStart + ENTRY_PITCH_BONUS, _plan.followDistanceStart * ENTRY_DISTANCE_SCALE);
        ReplayCamera.Transform.SetPose(_entry.Position, _entry.Rotation);
        ReplayCamera.FieldOfView = FOLLOW_FOV_START;
    }

    public void UpdateFollowLocalPos(Vector3 localPos) => _localPosition = localPos;

    public void SetStage(EDamageReplayStage stage)
    {
        // Only the step from following to fragments counts as the hit. Setting the same stage
        // again does not restart the shake.
        if (Stage == EDamageReplayStage.FollowBullet && stage == EDamageReplayStage.ScaleFrag)
        {
            TriggerImpact(ShakeAmplitude, ShakeSeconds, FovPunch);
            // A hit point too far from the damage would pull the view away from it, so the centre
            // of the focus replaces it.
            if (_focus.IsOutOfFrame(_localPosition))
                _localPosition = _focus.center;
        }

        Stage = stage;
    }

    /// <summary>
    /// Strength scales both effects: at 1.5, the hit shakes by 0.18 and narrows the view by 7.5
    /// degrees. Clearing the transition start makes the next Settle take the current camera as its
    /// starting point.
    /// </summary>
    public void TriggerImpact(float amplitude, float shakeDuration, float fovPunch)
    {
        (_shakeTimer, _shakeDuration, _shakeAmplitude, _fovPunchOffset) = (0, shakeDuration, _impactStrength * amplitude, _impactStrength * fovPunch);
        (_transitionStart, _playImpactTransition, _sideViewTime) = (null, true, 0);
    }

    public void OnUpdate(float dt)
    {
        _secondsLeft -= dt;
        _mainReplayTime += dt;
        if (CertainFrame.Exists())
            CertainFrame.Enabled = !IsExpired;
        // The countdown above runs on even if there is no camera or the unit's copy is gone.
        if (!ReplayCamera.Exists() || _root is not { Object.IsGone: false })
            return;

        Vector3 shell = _root.ToWorld(_localPosition), direction = _root.DirectionToWorld(_localDirection);
        // Exponential decay does not depend on the frame rate: after 0.1 s, about 30% is left, so
        // -5 becomes about -1.5.
        _fovPunchOffset *= MathF.Exp(-FOV_PUNCH_RECOVERY_SPEED * dt);
        if (Stage == EDamageReplayStage.FollowBullet)
            Follow(ReplayCamera, shell, direction, dt);
        else
            Settle(ReplayCamera, shell, direction, dt);
        // Comes after the pose is set anew, so the jolts of successive frames do not add up.
        Shake(ReplayCamera.Transform, dt);
    }

    /// <summary>Ends the current replay at once.</summary>
    public void Stop()
    {
        (_secondsLeft, Stage, _root, _focus, _currentTargetId) = (-1, EDamageReplayStage.None, null, default, 0);
        // Runs once with no time passing, to switch off the frame component. The root is already
        // null, so the camera stays where it is.
        OnUpdate(0);
    }

    public void Dispose()
    {
        IsDisposed = true;
        // Must precede the release of the camera and the frame component, since it still switches
        // the latter off.
        Stop();
        _shotDirector.Reset();
        if (ReplayCamera.Exists())
            ReplayCamera.Object.Destroy();
        (ReplayCamera, CertainFrame) = (null, null);
    }

    /// <summary>
    /// A whole of zero gives 0 instead of a division by zero, so a flight without duration keeps
    /// the starting values of the plan.
    /// </summary>
    private static float Share(float part, float whole) => whole > 0 ? Math.Clamp(part / whole, 0, 1) : 0;

    /// <summary>Spherical interpolation of the direction, linear interpolation of the length.</summary>
    private static Vector3 Slerp(Vector3 from, Vector3 to, float t) =>
        Vector3.Transform(VectorMath.NormalizeOrZero(from), Quaternion.Slerp(Quaternion.Identity, Turn.FromTo(from, to), t)) * float.Lerp(from.Length(), to.Length(), t);

    private (Vector3 Position, Quaternion Rotation) Behind(Vector3 shell, Vector3 direction, float yaw, float pitch, float distance)
    {
        Vector3 position = shell + OrbitOffset(direction, yaw * _resolvedSide, pitch, distance * _distanceScale);
        return (position, Turn.Look(shell + FOLLOW_LOOK_AHEAD * direction - position));
    }

    private void Follow(Camera camera, Vector3 shell, Vector3 direction, float dt)
    {
        _followElapsed += dt;
        // Two clocks: progress covers the whole flight, entered only the first 0.22 s. In a flight
        // of 0.88 s, the entry is over when progress is 0.25.
        float progress = Share(_followElapsed, _followTotalTime), entered = Smoothing.SmoothStep(Share(_followElapsed, ENTRY_EASE_DURATION));
        (Vector3 position, Quaternion rotation) = Behind(
            shell, direction, _plan.followYaw, float.Lerp(_plan.followPitchStart, _plan.followPitchEnd, progress), float.Lerp(_plan.followDistanceStart, _plan.followDistanceEnd, progress));
        camera.Transform.SetPose(Vector3.Lerp(_entry.Position, position, entered), Quaternion.Slerp(_entry.Rotation, rotation, entered));
        // Closes only part of the gap per update, 3% at a dt of 0.02, so the view lags softly
        // behind its target. The cap prevents overshooting after a long frame.
        camera.FieldOfView = float.Lerp(camera.FieldOfView, float.Lerp(FOLLOW_FOV_START, FOLLOW_FOV_END, progress) + _fovPunchOffset, MathF.Min(1.5f * dt, 1));
    }

    private void Settle(Camera camera, Vector3 shell, Vector3 direction, float dt)
    {
        _sideViewTime += dt;
        // The orbit turns around the midpoint between shell and focus. Without a valid focus, both
        // are the shell's position.
        Vector3 focus = GetFocusCenter(shell), center = GetOrbitCenter(shell);
        (Vector3 startOffset, float startFov) = _transitionStart ??= (camera.Transform.Position - center, camera.FieldOfView);

        float blend = _playImpactTransition ? Smoothing.SmoothStep(Share(_sideViewTime, IMPACT_TRANSITION_DURATION)) : 1;
        // The orbit and the dolly wait for the transition. One second after a hit, the orbit has
        // run for 0.45 s and the dolly is at about 20%.
        float orbitTime = MathF.Max(0, _sideViewTime - (_playImpactTransition ? IMPACT_TRANSITION_DURATION : 0));
        float planned = _distanceScale * float.Lerp(_plan.settleDistanceStart, _plan.settleDistanceEnd, Share(orbitTime, SIDE_VIEW_DOLLY_DURATION));
        // For a focus of radius 2 whose centre is 1 from the orbit centre, and a field of view of
        // 40, this is 2.1 / tan(20°) * 1.15, about 6.6. Without a focus it is 0, so the planned
        // distance wins.
        float fit = GetFitDistance(center, focus);
        // Moves back to fit the damage, within limits: a plan of 5 and a fit of 12 give 7.5, and a
        // plan of 7 gives 9.
        float distance = planned > fit ? planned : MathF.Min(fit, MathF.Min(MAX_FIT_SCALE * planned, MAX_SETTLE_DISTANCE));

        Vector3 offset = OrbitOffset(GetSettleBasis(direction), _resolvedSide * (_plan.settleYaw + orbitTime * _plan.settleOrbitSpeed), _plan.settlePitch, distance);
        // Swings the offset around the centre, since a straight line between opposite sides would
        // lead the camera through it.
        Vector3 position = center + (blend < 1 ? Slerp(startOffset, offset, blend) : offset), aim = shell + _plan.lookAhead * direction;
        camera.Transform.SetPose(position, Turn.Look((_focus.valid ? Vector3.Lerp(aim, focus, _plan.focusBias) : aim) - position));
        camera.FieldOfView = float.Lerp(startFov, _plan.settleFov, blend) + _fovPunchOffset;
    }

    private void Shake(Transform camera, float dt)
    {
        if (_shakeTimer >= _shakeDuration)
            return;

        _shakeTimer += dt;
        // Squared below, so the shake dies away quickly: halfway through, a quarter of the
        // amplitude is left.
        float left = 1 - Share(_shakeTimer, _shakeDuration);
        Vector3 jolt = Rand.Cosmetic.InSphere() * (_shakeAmplitude * left * left);
        // Moves only across the picture; the depth part of the jolt is dropped.
        camera.Position += camera.Right * jolt.X + camera.Up * jolt.Y;
    }

    /// <summary>Takes the side on which the camera is clearly farther from the unit, so that it does not end up inside.</summary>
    private void ResolveSettleSide(Vector3 impactPos, Vector3 impactDir, Vector3 vehiclePos)
    {
        // Clearances of 6 and 5.5 differ by less than 0.8, so the planned side stays. With 6.5 and
        // 5.5, the side with more room wins.
        float further = Clearance(_plan.settleYaw) - Clearance(-_plan.settleYaw);
        _resolvedSide = MathF.Abs(further) > SIDE_CLEARANCE_BIAS ? MathF.Sign(further) : _plan.sideSign;

        float Clearance(float yaw)
        {
            // Measures at the final settle distance, horizontally, since height says nothing about
            // which side is free.
            Vector3 camera = GetOrbitCenter(impactPos) + OrbitOffset(GetSettleBasis(impactDir), yaw, _plan.settlePitch, _plan.settleDistanceEnd * _distanceScale);
            return ((camera - vehiclePos) with { Y = 0 }).Length();
        }
    }

    /// <summary>
    /// A valid focus needs a root. OnUpdate checks for it, and BeginFollowBullet stores it before
    /// it resolves the side.
    /// </summary>
    private Vector3 GetFocusCenter(Vector3 fallback) => _focus.valid ? _root!.ToWorld(_focus.center) : fallback;

    private Vector3 GetOrbitCenter(Vector3 impactPos) => Vector3.Lerp(impactPos, GetFocusCenter(impactPos), ORBIT_CENTER_BIAS);

    /// <summary>
    /// Turns halfway from the shot towards the axis of the damage. An axis of almost no length has
    /// no direction, so the shot's own is used.
    /// </summary>
    private Vector3 GetSettleBasis(Vector3 impactDir) =>
        _focus.valid && _focus.axis.LengthSquared() >= 0.0001f ? Slerp(impactDir, _root!.DirectionToWorld(_focus.axis), FOCUS_AXIS_BLEND) : impactDir;

    /// <summary>The distance from which most of the damage is in the picture.</summary>
    private float GetFitDistance(Vector3 orbitCenter, Vector3 focusCenter) => _focus.valid
        ? (Vector3.Distance(orbitCenter, focusCenter) + FOCUS_FIT_COVERAGE * _focus.radius) / MathF.Tan(_plan.settleFov / 2 * Turn.ToRadians) * FOCUS_FIT_MARGIN
        : 0;
}
