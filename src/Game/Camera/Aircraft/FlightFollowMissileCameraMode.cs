namespace Vantrel.Core;

/// <summary>Flies behind a missile or bomb, stays a moment where it ended, and returns to the aircraft.</summary>
public sealed class FlightFollowMissileCameraMode(PlayerCameraModeStack stack, Camera camera) : IPlayerCameraMode
{
    private const float FollowDistance = 14, HeightOffset = 4;

    /// <summary>Smoothing rates (1/s) of the view towards the heading, and of the heading towards the missile's movement.</summary>
    private const float RotationDamp = 6, HeadingDamp = 10;
    private const float BulletLostTimeout = 1.5f;

    /// <summary>Between these sines of the climb angle, the view blends over to its last "up" direction: a vertical heading defines none.</summary>
    private const float Steep = 0.9f, Vertical = 0.995f;

    private long _playbackUid;
    private Quaternion _lastRot = Quaternion.Identity;

    /// <summary>The point that the camera follows: the missile, unless that is inside an obstacle.</summary>
    private Vector3 _pivot;
    private Vector3 _lastSampledPosition;
    private Vector3? _sampledVelocity;
    private float _bulletNotFoundTimer;

    public EPlayerCameraMode Mode => EPlayerCameraMode.FlightFollowBullet;
    public bool CanUserTrigger => false;
    public long FollowTargetId { get; private set; }

    public void SetFollowTarget(long bulletUid) => FollowTargetId = bulletUid;

    public void OnEnter()
    {
        _bulletNotFoundTimer = 0;
        if (BulletManager.Instance.TryGetBulletSmoothedTransform(FollowTargetId, out Vector3 position, out Quaternion rotation))
            SeedHistory(position, rotation);
        else
            stack.SetMode(EPlayerCameraMode.FlightFollow);
    }

    public void UpdateView(in PlayerCameraFrameContext frame, ref PlayerCameraControlState view)
    {
        if (BulletManager.Instance.TryGetBulletSmoothedTransform(FollowTargetId, out Vector3 position, out Quaternion rotation))
        {
            _bulletNotFoundTimer = 0;
            TrackBullet(position, rotation, frame.DeltaTime);
        }
        else if ((_bulletNotFoundTimer += frame.DeltaTime) >= BulletLostTimeout)
        {
            stack.SetMode(EPlayerCameraMode.FlightFollow);
        }

        ComposeChasePose(ref view);
    }

    public void Update() { }
    public void FixedUpdate() { }
    public void OnExit() { }

    /// <summary>Moves the camera behind a projectile in a replay. False if the projectile is unknown and not the last one followed.</summary>
    public bool TryDrivePlayback(long bulletUid, in PlayerCameraFrameContext frame, Camera outputCamera)
    {
        if (!BulletManager.Instance.TryGetBulletSmoothedTransform(bulletUid, out Vector3 position, out Quaternion rotation))
        {
            if (bulletUid != _playbackUid)
                return false;
        }
        else if (bulletUid == _playbackUid)
        {
            TrackBullet(position, rotation, frame.DeltaTime);
        }
        else
        {
            _playbackUid = bulletUid;
            SeedHistory(position, rotation);
        }

        var view = new PlayerCameraControlState();
        ComposeChasePose(ref view);
        PlayerCameraOutput.Apply(outputCamera, view);
        return true;
    }

    /// <summary>Looks along a heading, upright unless the heading is steep.</summary>
    private static Quaternion ChaseRotation(Vector3 heading, Quaternion previous)
    {
        if (heading.LengthSquared() < 1e-6f)
            return previous;

        heading = Vector3.Normalize(heading);
        float steepness = Math.Clamp((MathF.Abs(heading.Y) - Steep) / (Vertical - Steep), 0, 1);
        Quaternion lean = Quaternion.Slerp(Quaternion.Identity, Turn.FromTo(Vector3.UnitY, Vector3.Transform(Vector3.UnitY, previous)), steepness);
        Vector3 up = Vector3.Transform(Vector3.UnitY, lean);
        up -= heading * Vector3.Dot(up, heading);
        return Turn.Look(heading, up.LengthSquared() < 1e-4f ? Vector3.Cross(heading, Vector3.Transform(Vector3.UnitX, previous)) : up);
    }

    private void SeedHistory(Vector3 position, Quaternion rotation)
    {
        _pivot = _lastSampledPosition = position;
        _sampledVelocity = null;
        _lastRot = ChaseRotation(Vector3.Transform(Vector3.UnitZ, rotation), rotation);
    }

    private void TrackBullet(Vector3 position, Quaternion rotation, float dt)
    {
        Vector3 move = position - _lastSampledPosition;
        _lastSampledPosition = position;
        if (dt > 1e-5f && move.LengthSquared() >= 1e-8f)
            _sampledVelocity = Vector3.Lerp(_sampledVelocity ?? move / dt, move / dt, 1 - MathF.Exp(-HeadingDamp * dt));

        Vector3 offset = position - _pivot;
        _pivot = offset.Length() > 0.01f && Physics.Raycast(_pivot, Vector3.Normalize(offset), out RayHit ground, offset.Length(), SceneLayers.NonWaterEnvironmentMasks)
            ? ground.Point
            : position;
        Quaternion goal = ChaseRotation(_sampledVelocity ?? Vector3.Transform(Vector3.UnitZ, rotation), _lastRot);
        _lastRot = FlightAutopilot.Damp(_lastRot, goal, RotationDamp, dt);
    }

    private void ComposeChasePose(ref PlayerCameraControlState view)
    {
        view.Mode = Mode;
        view.NearClipPlane = camera.Near;
        view.FieldOfView = FlightCamera.maxZoom;
        view.Position = CameraClearance.AboveGround(_pivot - Vector3.Transform(Vector3.UnitZ, _lastRot) * FollowDistance + Vector3.UnitY * HeightOffset);
        view.Rotation = _lastRot;
    }
}
