namespace Vantrel.Core;

// Animation of wheels and tracks.
public sealed partial class TrackController
{
    /// <summary>If steering is more than this fraction of the whole input, a single transmission stops the inner track.</summary>
    private const float SteeringDominates = 0.8f;
    private const float MinTurn = 0.01f;
    private const float MinTrackSpeed = 0.0001f;

    /// <summary>Track textures are made to scroll at twice the speed of the track.</summary>
    private const float TextureSpeed = 2;

    private static readonly ShaderProperty TrackOffset = ShaderProperty.Id("_TrackOffset");

    private (float Left, float Right)? _replaySpeeds;
    private TrackTexture _leftTexture, _rightTexture;

    /// <summary>Speed of the drawn tracks, in metres per second.</summary>
    public float leftTrackSpeed { get; private set; }
    public float rightTrackSpeed { get; private set; }

    /// <summary>Distance that the tracks ran in this frame, times trackDeltaMetreScale. Tracks with links follow it.</summary>
    public float leftTrackDeltaMetre { get; private set; }
    public float rightTrackDeltaMetre { get; private set; }

    /// <summary>Average rotation speed of the road wheels of a track, in degrees per second.</summary>
    public float leftTrackAngularVelocity { get; private set; }
    public float rightTrackAngularVelocity { get; private set; }

    /// <summary>From now on, the tracks run at recorded speeds.</summary>
    public void SetReplayTrackSpeeds(float left, float right) => _replaySpeeds = (left, right);

    public void Update(float dt)
    {
        engineAction?.OnUpdated();
        if (!_isInitialized)
            return;

        // Measure the tracks of hidden vehicles too, since replays record their speeds.
        MeasureSide(isLeft: true, dt);
        MeasureSide(isLeft: false, dt);
        if (!isVisible.Get())
            return;

        SpinWheels(_leftWheelInfos, _leftUpperInfos, leftTrackSpeed, leftTrackAngularVelocity * TrackParam.animationScale, dt);
        SpinWheels(_rightWheelInfos, _rightUpperInfos, rightTrackSpeed, rightTrackAngularVelocity * TrackParam.animationScale, dt);
        foreach (RoadWheelRuntimeInfo wheel in _steerWheelInfos)
        {
            wheel.col.GetWorldPose(out Vector3 position, out Quaternion rotation);
            wheel.wheelTransform.SetPose(position, rotation);
        }

        if (B_CalculateWheelOrBonePosition)
        {
            AlignPairs(leftTrackPairs, _leftWheelInfos);
            AlignPairs(rightTrackPairs, _rightWheelInfos);
        }
        else
        {
            ScrollTexture(leftTrack, leftTrackSpeed, ref _leftTexture, dt);
            ScrollTexture(rightTrack, rightTrackSpeed, ref _rightTexture, dt);
        }
    }

    private void ResetVisuals()
    {
        _replaySpeeds = null;
        _leftTexture = _rightTexture = default;
        leftTrackSpeed = rightTrackSpeed = 0;
        leftTrackDeltaMetre = rightTrackDeltaMetre = 0;
        leftTrackAngularVelocity = rightTrackAngularVelocity = 0;
    }

    private void MeasureSide(bool isLeft, float dt)
    {
        RoadWheelRuntimeInfo[] wheels = isLeft ? _leftWheelInfos : _rightWheelInfos;
        if (wheels.Length == 0)
            return;

        float turn = 0, rim = 0;
        foreach (RoadWheelRuntimeInfo wheel in wheels)
        {
            turn += wheel.col.Rpm * (360f / 60);
            rim += wheel.col.Rpm * (MathF.Tau / 60) * wheel.radius;
        }

        turn /= wheels.Length;
        float speed = rim / wheels.Length * TrackParam.animationScale;
        if (_replaySpeeds is { } replay)
            speed = isLeft ? replay.Left : replay.Right;
        else if (TrackParam.transmissionFlowType == TransmissionFlowType.Single && IsHeldBySteering(isLeft))
            speed = 0;

        SetTrack(isLeft, speed, turn, speed * TrackParam.trackDeltaMetreScale * dt);
    }

    /// <summary>Whether steering stops this track: the inner track stands still in sharp turns.</summary>
    private bool IsHeldBySteering(bool isLeft)
    {
        var input = new Vector2(_gasInput, _steerInput);
        bool isTurning = MathF.Abs(input.Y) > SteeringDominates * input.Length() && input.Length() > 1e-5f;
        return isTurning && (isLeft ? _steerInput < 0 : _steerInput > 0);
    }

    private void SetTrack(bool isLeft, float speed, float turn, float distance)
    {
        if (isLeft)
            (leftTrackSpeed, leftTrackAngularVelocity, leftTrackDeltaMetre) = (speed, turn, distance);
        else
            (rightTrackSpeed, rightTrackAngularVelocity, rightTrackDeltaMetre) = (speed, turn, distance);
    }

    private static void SpinWheels(RoadWheelRuntimeInfo[] wheels, UpperWheelRuntimeInfo[] upperWheels, float speed, float turn, float dt)
    {
        if (speed == 0)
            return;

        foreach (RoadWheelRuntimeInfo wheel in wheels)
        {
            // Where the track sags, the wheel spins freely and slows down.
            bool isDriven = wheel.sagWeight <= 0;
            wheel.angularVelocity = isDriven ? turn : wheel.angularVelocity * (1 - Math.Clamp(dt, 0, 1));
            float pitch = isDriven ? speed / wheel.radius * Turn.ToDegrees : wheel.angularVelocity;
            wheel.wheelRotationAngles = Spin(wheel.wheelTransform, wheel.wheelRotationAngles, pitch * dt);
        }

        foreach (UpperWheelRuntimeInfo wheel in upperWheels)
            wheel.wheelRotationAngles = Spin(wheel.wheelTransform, wheel.wheelRotationAngles, speed / wheel.radius * Turn.ToDegrees * dt);
    }

    private static Vector3 Spin(Transform wheel, Vector3 angles, float by)
    {
        if (MathF.Abs(by) <= MinTurn)
            return angles;

        angles.X = (angles.X + by) % 360;
        // Nearly all wheels only roll. This is done hundreds of times a frame, and one sine is cheaper than three.
        wheel.LocalRotation = angles is { Y: 0, Z: 0 } ? Quaternion.CreateFromAxisAngle(Vector3.UnitX, angles.X * Turn.ToRadians) : Turn.Euler(angles);
        return angles;
    }

    /// <summary>Moves the nodes that are paired with those of road wheels.</summary>
    private void AlignPairs(TrackPairRuntimeInfo[] pairs, RoadWheelRuntimeInfo[] wheels)
    {
        float most = GetSagMaxDistance();
        foreach (TrackPairRuntimeInfo pair in pairs)
        {
            if (pair.baseNodeIndex < 0 || pair.baseNodeIndex >= wheels.Length)
                continue;

            float distance = pair.distance + wheels[pair.baseNodeIndex].GetSagDistance(most);
            pair.connectedNode.Position = pair.baseNode.Position + pair.baseNode.DirectionToWorld(pair.localDir) * distance;
        }
    }

    private void ScrollTexture(MeshRenderer? track, float speed, ref TrackTexture texture, float dt)
    {
        if (track is null || MathF.Abs(speed) < MinTrackSpeed && texture.IsApplied)
            return;

        texture = new TrackTexture(Wrap(texture.Offset + speed * TextureSpeed * dt), IsApplied: true);
        track.Overrides.Set(TrackOffset, TrackParam.trackAxis == TrackAxis.Y ? new Vector4(0, texture.Offset, 0, 0) : new Vector4(texture.Offset, 0, 0, 0));
    }

    /// <summary>Wraps into -1 to 1, which keeps the precision however far the vehicle drives.</summary>
    private static float Wrap(float offset) => offset + 1 - 2 * MathF.Floor((offset + 1) / 2) - 1;

    private readonly record struct TrackTexture(float Offset, bool IsApplied);
}
