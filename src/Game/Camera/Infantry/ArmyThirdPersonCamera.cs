namespace Vantrel.Core.FPS;

public enum ECameraState { Hip = 0, Aim = 1, Sprint = 2, Dead = 3 }

/// <summary>Works out the view over a soldier's shoulder: near when he aims, far when he runs, and never from within a wall.</summary>
public sealed class ArmyThirdPersonCamera
{
    /// <summary>Limits of the pitch in degrees; up is negative.</summary>
    private const float PITCH_MIN = -60, PITCH_MAX = 75;
    private const float SPHERE_CAST_RADIUS = 0.15f, COLLISION_MARGIN = 0.05f, CollisionRecoveryTime = 0.3f;
    private const int WallMask = 1 << SceneLayers.DefaultLayer | SceneLayers.NonWaterEnvironmentMasks;

    /// <summary>If the camera is nearer to the shoulder than this, in metres, the body fades, down to this opacity.</summary>
    private const float FADE_DISTANCE_THRESHOLD = 0.3f, FADE_MIN_ALPHA = 0.3f;

    /// <summary>Height of the pivot as a fraction of the capsule's height, and seconds in which the pivot follows a change of it.</summary>
    private const float PIVOT_HEIGHT_RATIO = 0.85f, PIVOT_SMOOTH_TIME = 0.12f;
    private const float MinTransitionTime = 0.01f, ChangeEpsilon = 0.01f;

    private static readonly CameraProfile HipProfile = new(distance: 2, horizOffset: 0.35f, vertOffset: 0.2f, fov: 65, transitionTime: 0.3f);
    private static readonly CameraProfile AimProfile = new(0.8f, 0.45f, 0.15f, 58, 0.15f);
    private static readonly CameraProfile SprintProfile = new(2.5f, 0, 0.3f, 68, 0.2f);

    private readonly CharacterController _body;
    private readonly ArmyPlayerData _playerData;
    private readonly ArmyBodyFade _fade;
    private readonly ArmyViewRecoil _recoil = new();
    private WeaponAimComponent? _aimComponent;
    private SmoothedValue _pivotHeight, _shoulderDistance, _collisionDistance = new(HipProfile.distance);
    private SmoothedValue _distance = new(HipProfile.distance), _horizOffset = new(HipProfile.horizOffset), _vertOffset = new(HipProfile.vertOffset), _fov = new(HipProfile.fov);
    private float _transitionTime = MinTransitionTime;

    /// <summary>Starts behind the soldier.</summary>
    public ArmyThirdPersonCamera(CharacterController body, ArmyPlayerData playerData, ArmyBodyFade fade)
    {
        (_body, _playerData, _fade) = (body, playerData, fade);
        _pivotHeight = new SmoothedValue(body.Height * PIVOT_HEIGHT_RATIO);
        _shoulderDistance = new SmoothedValue(body.Height);
        Yaw = Turn.Angles(body.Transform.Rotation).Y;
        TickLate(0);
    }

    public ECameraState State { get; private set; }
    public float Yaw { get; private set; }
    public float Pitch { get; private set; }
    public Vector3 ViewPosition { get; private set; }
    public Quaternion ViewRotation { get; private set; } = Quaternion.Identity;
    public float ViewFieldOfView => _fov.Value;
    public float BodyAlpha { get; private set; } = 1;

    public static CameraProfile GetProfile(ECameraState state) => state switch
    {
        ECameraState.Sprint => SprintProfile,
        ECameraState.Aim => AimProfile,
        _ => HipProfile
    };

    public void SetAimComponent(WeaponAimComponent? aimComponent) => _aimComponent = aimComponent;

    public void SetState(ECameraState newState)
    {
        if (newState == State)
            return;

        (State, _transitionTime) = (newState, GetProfile(newState).transitionTime);
        if (newState == ECameraState.Dead)
            Fade(1);
    }

    /// <summary>The point at this distance in the middle of the picture.</summary>
    public Vector3 PointAhead(float distance) => ViewPosition + Vector3.Transform(Vector3.UnitZ, ViewRotation) * distance;

    /// <param name="lookInput">Degrees to the right and upwards.</param>
    public void Tick(Vector2 lookInput)
    {
        Vector2 turn = _recoil.Absorb(new Vector2(-lookInput.Y, lookInput.X));
        Pitch = Math.Clamp(Pitch + turn.X, PITCH_MIN, PITCH_MAX);
        Yaw = Turn.Delta(0, Yaw + turn.Y);
        if (State != ECameraState.Dead)
            SetState(_aimComponent is { AimingFactor: > ChangeEpsilon } ? ECameraState.Aim : _playerData.Run.Active ? ECameraState.Sprint : ECameraState.Hip);
    }

    public void ApplyRecoilPunch(float pitchDeg, float yawDeg) => _recoil.Punch(new Vector2(pitchDeg, yawDeg));

    public void ApplyShootShake(CameraShakeSettings? shake) => _recoil.Shake(shake);

    /// <summary>Applies a recorded view, for replays.</summary>
    public void ApplyPlaybackControl(ECameraState state, float yaw, float pitch, float dt)
    {
        SetState(state);
        (Yaw, Pitch) = (yaw, Math.Clamp(pitch, PITCH_MIN, PITCH_MAX));
        TickLate(dt);
    }

    /// <summary>Updates the view. The view of a dead soldier stands still.</summary>
    public void TickLate(float dt)
    {
        if (State == ECameraState.Dead || _body.IsGone)
            return;

        CameraProfile profile = GetProfile(State);
        _pivotHeight.Follow(_body.Height * PIVOT_HEIGHT_RATIO, PIVOT_SMOOTH_TIME, dt);
        _distance.Follow(profile.distance, _transitionTime, dt);
        _horizOffset.Follow(profile.horizOffset, _transitionTime, dt);
        _vertOffset.Follow(profile.vertOffset, _transitionTime, dt);
        _fov.Follow(profile.fov, _transitionTime, dt);

        Vector2 kick = _recoil.Advance(dt);
        ViewRotation = Turn.Euler(Pitch + kick.X, Yaw + kick.Y, 0);

        // The shoulder point lies outside the soldier's capsule, so it may be inside a wall beside him or a roof above him.
        Vector3 middle = _body.Transform.ToWorld(_body.Center);
        Vector3 wanted = _body.Transform.Position + Vector3.UnitY * (_pivotHeight.Value + _vertOffset.Value) + Vector3.Transform(Vector3.UnitX, ViewRotation) * _horizOffset.Value;
        Vector3 lateral = VectorMath.NormalizeOrZero(wanted - middle), back = Vector3.Transform(-Vector3.UnitZ, ViewRotation);
        Vector3 shoulder = middle + lateral * _shoulderDistance.ClampAndRecover(GetClearDistance(middle, lateral, Vector3.Distance(middle, wanted)), dt);
        ViewPosition = shoulder + back * _collisionDistance.ClampAndRecover(GetClearDistance(shoulder, back, _distance.Value), dt);
        Fade(float.Lerp(FADE_MIN_ALPHA, 1, Math.Clamp(_collisionDistance.Value / FADE_DISTANCE_THRESHOLD, 0, 1)));
    }

    private static float GetClearDistance(Vector3 position, Vector3 direction, float wanted)
    {
        Span<RayHit> nearest = stackalloc RayHit[1];
        var walls = new QueryParameters { LayerMask = WallMask, Triggers = TriggerMode.Ignore };
        return wanted > ChangeEpsilon && Physics.SphereCastAll(position, SPHERE_CAST_RADIUS, direction, nearest, wanted, walls) > 0
            ? MathF.Max(nearest[0].Distance - COLLISION_MARGIN, 0)
            : wanted;
    }

    /// <summary>Makes the soldier's body opaque again, for other cameras that show him.</summary>
    public void ShowBody() => Fade(1);

    private void Fade(float alpha)
    {
        if (MathF.Abs(alpha - BodyAlpha) >= ChangeEpsilon || alpha == 1 && BodyAlpha < 1)
            _fade.Set(BodyAlpha = alpha);
    }

    /// <param name="distance">
    /// Distance behind the shoulder point, which the two offsets place to the right of and above the pivot.
    /// </param>
    /// <param name="transitionTime">Seconds of the transition to this profile.</param>
    public readonly record struct CameraProfile(float distance, float horizOffset, float vertOffset, float fov, float transitionTime);

    private struct SmoothedValue(float value)
    {
        private float _velocity;

        public float Value { get; private set; } = value;

        public void Follow(float target, float seconds, float dt)
        {
            if (dt > 0)
                Value = Smoothing.SmoothDamp(Value, target, ref _velocity, seconds, dt);
        }

        /// <summary>Reduces the value to the clearance at once, or lets it recover slowly.</summary>
        public float ClampAndRecover(float clearance, float dt)
        {
            if (clearance < Value)
                this = new SmoothedValue(clearance);
            else
                Follow(clearance, CollisionRecoveryTime, dt);
            return Value;
        }
    }
}
