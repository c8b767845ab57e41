namespace Vantrel.Engine;

public sealed partial class RigidBody
{
    /// <summary>In metres. A body that moves further in a sub-step counts as teleported, and is not swept.</summary>
    private const float MaxSweepDistance = 50;

    /// <summary>Assumed distance in metres from the middle of a body to its ends.</summary>
    private const float DefaultReach = 4;

    // The simulated pose after the last step and the one before it.
    private Vector3 _position;
    private Quaternion _rotation = Quaternion.Identity;
    private Vector3 _lastPosition;
    private Quaternion _lastRotation = Quaternion.Identity;

    private Vector3 _interpolatedPosition;
    private Quaternion _interpolatedRotation = Quaternion.Identity;
    private bool _isInterpolated;
    private int _syncedVersion;
    private bool _wasMovedByHand;
    private (Vector3 Position, Quaternion Rotation)? _target;
    private Vector3 _ccdOrigin;

    /// <summary>Position of the body in the simulation. Setting it moves the body there at once, through anything in between.</summary>
    public Vector3 Position
    {
        get => IsFollowing ? ScenePose.Position : _position;
        set => Place(value, Rotation);
    }

    public Quaternion Rotation
    {
        get => IsFollowing ? ScenePose.Rotation : _rotation;
        set => Place(Position, value);
    }

    /// <summary>Sets position and rotation at once.</summary>
    public void SetPose(Vector3 position, Quaternion rotation) => Place(position, rotation);

    /// <summary>
    /// Moves the body there in the next physics step. A kinematic body pushes away what is in the way; one that can push nothing moves at once.
    /// </summary>
    public void MovePosition(Vector3 position) => Move(position, _target?.Rotation ?? Rotation);

    public void MoveRotation(Quaternion rotation) => Move(_target?.Position ?? Position, rotation);

    /// <summary>Whether the body moves with its object, outside the solver. The steps skip such bodies.</summary>
    internal bool IsFollowing => _world is null || _isKinematic && _solverBody is null;

    /// <summary>
    /// Takes a position from the drawn, interpolated pose back to the simulated one, which is the only one that queries see. Null while
    /// both are the same.
    /// </summary>
    internal Matrix4x4? InterpolatedToSimulated
    {
        get
        {
            if (IsFollowing)
                return BodyAbove?.InterpolatedToSimulated;
            if (!_isInterpolated || !Matrix4x4.Invert(PoseMatrix(_interpolatedPosition, _interpolatedRotation), out Matrix4x4 back))
                return null;
            return back * PoseMatrix(_position, _rotation);
        }
    }

    /// <summary>Takes a position from the simulated pose to the drawn one; null while both are the same.</summary>
    internal Matrix4x4? SimulatedToInterpolated =>
        InterpolatedToSimulated is { } back && Matrix4x4.Invert(back, out Matrix4x4 shift) ? shift : null;

    private (Vector3 Position, Quaternion Rotation) ScenePose
    {
        get
        {
            if (BodyAbove?.InterpolatedToSimulated is not { } back)
                return (Transform.Position, Transform.Rotation);
            return (Vector3.Transform(Transform.Position, back), Quaternion.Normalize(Quaternion.CreateFromRotationMatrix(back) * Transform.Rotation));
        }
    }

    /// <summary>
    /// Pose of an object below this body, in the body's frame. Uses no positions in the world, which are inexact far from its origin.
    /// </summary>
    internal (Vector3 Position, Quaternion Rotation) PoseOnBody(Transform below)
    {
        Vector3 position = Vector3.Zero;
        Quaternion rotation = Quaternion.Identity;
        for (Transform? at = below; at is not null && at != Transform; at = at.Parent)
        {
            position = at.LocalPosition + Vector3.Transform(position * at.LocalScale, at.LocalRotation);
            rotation = at.LocalRotation * rotation;
        }

        return (position * Transform.Scale, rotation);
    }

    /// <summary>First half of a sync: checks whether the game has moved the object, or one above it, since the physics last did.</summary>
    internal void DetectExternalMove() => _wasMovedByHand = Transform.Version != _syncedVersion;

    /// <summary>Second half of a sync: a body that was moved by hand restarts from its new pose.</summary>
    internal void ApplyExternalMove()
    {
        if (_wasMovedByHand)
            TakePoseFromScene();
    }

    /// <summary>Called before a step: a body that is drawn at an interpolated pose returns to the simulated one.</summary>
    internal void ShowSimulatedPose()
    {
        if (_isInterpolated || !_isKinematic && Transform.Version != _syncedVersion)
            Transform.SetPose(_position, _rotation);
        _isInterpolated = false;
    }

    /// <summary>Marks the present transform as set by the physics.</summary>
    internal void MarkSynced() => _syncedVersion = Transform.Version;

    /// <summary>
    /// Called before the first sub-step. A body with a target is placed there; a kinematic one gets the velocity that takes it there.
    /// </summary>
    internal void BeginStep(float step)
    {
        _lastPosition = _position;
        _lastRotation = _rotation;
        if (_isKinematic)
        {
            SetDrivenMotion(step);
        }
        else if (_target is { } target)
        {
            _target = null;
            (_position, _rotation) = target;
            SyncSolverBody();
        }
    }

    /// <summary>
    /// Continuous collision detection after each sub-step of a fast body: sweeps an inner sphere along the way, and puts the body back to
    /// where the sphere hits fixed ground.
    /// </summary>
    internal void PreventTunnelling(QueryScene queries)
    {
        if (_solverBody is not { IsActive: true } || _isKinematic)
            return;

        Vector3 now = _solverBody.Data.Position;
        Vector3 displacement = now - _ccdOrigin;
        float length = displacement.Length();
        float radius = InnerRadius / 2;
        if (length > radius && length < MaxSweepDistance)
        {
            Span<RayHit> hits = stackalloc RayHit[8];
            var query = new QueryParameters { LayerMask = LayersBelow(queries.Layers), Triggers = TriggerMode.Ignore, IgnoredBody = Id };
            int count = queries.SphereCast(_ccdOrigin, radius, displacement / length, length, query, hits);
            foreach (RayHit hit in hits[..count])
            {
                if (hit.Collider is not { AttachedBody: null })
                    continue;

                now = _ccdOrigin + displacement * (hit.Distance / length);
                _solverBody.Position = now;
                break;
            }
        }

        _ccdOrigin = now;
    }

    /// <summary>Called after the last sub-step: writes the pose to the scene.</summary>
    internal void EndStep()
    {
        if (_isKinematic)
        {
            EndDrivenMotion();
            return;
        }

        if (_solverBody is not null)
        {
            // Stop a sleeping body: otherwise it would keep the velocity that held it against gravity, and hop when it wakes.
            if (!_solverBody.IsActive)
                LiveVelocity = LiveAngularVelocity = Vector3.Zero;
            if (!_solverBody.IsActive && _position == _lastPosition && _rotation == _lastRotation && Transform.Version == _syncedVersion)
                return;

            Quaternion rotation = _solverBody.Orientation;
            Vector3 position = _solverBody.Position - Vector3.Transform(_center, rotation);
            if (float.IsFinite(position.LengthSquared() + rotation.LengthSquared()))
            {
                (_position, _rotation) = (position, rotation);
            }
            else
            {
                // The pose is not finite. Keep the last one, or all bodies that it touches would be lost as well.
                LiveVelocity = LiveAngularVelocity = Vector3.Zero;
                SyncSolverBody();
            }
        }

        Transform.SetPose(_position, _rotation);
    }

    /// <summary>Estimate of how far the last step moved any part of the body, in metres.</summary>
    internal float LastStepDistance => Vector3.Distance(_position, _lastPosition) + 2 * (_rotation - _lastRotation).Length() * DefaultReach;

    /// <summary>Interpolates for a frame between two steps, by <paramref name="fraction"/> from the last pose to the present one.</summary>
    /// <param name="isWatched">False for bodies that may move in whole steps.</param>
    internal void ShowInterpolatedPose(float fraction, bool isWatched)
    {
        // A kinematic body below another body is drawn at its pose relative to that body.
        bool isBetween = isWatched && Interpolation == Interpolation.Interpolate && (_lastPosition != _position || _lastRotation != _rotation) &&
            !(_isKinematic && BodyAbove is not null);
        if (isBetween)
        {
            _interpolatedPosition = Vector3.Lerp(_lastPosition, _position, fraction);
            _interpolatedRotation = Quaternion.Slerp(_lastRotation, _rotation, fraction);
            Transform.SetPose(_interpolatedPosition, _interpolatedRotation);
            _isInterpolated = true;
        }
        else if (!_isKinematic && Transform.Version != _syncedVersion)
        {
            // Restore the simulated pose, since the interpolation of the body above has moved this one along.
            Transform.SetPose(_position, _rotation);
        }
    }

    /// <summary>
    /// Gives a kinematic body the velocity that takes it to its target, or that of the body above. A teleported body would pass
    /// through what it should push.
    /// </summary>
    private void SetDrivenMotion(float step)
    {
        if (_solverBody is null)
            return;

        if (_target is { } target)
        {
            Vector3 center = target.Position + Vector3.Transform(_center, target.Rotation);
            _solverBody.Velocity = (center - (Vector3)_solverBody.Position) / step;
            _solverBody.AngularVelocity = RotationBetween(_rotation, target.Rotation) / step;
        }
        else if (BodyAbove is { IsFollowing: false } above)
        {
            _solverBody.Velocity = above.GetPointVelocity(_solverBody.Position);
            _solverBody.AngularVelocity = above.AngularVelocity;
        }
    }

    /// <summary>Sets the pose of a kinematic body after the step: its target, or else where its object is.</summary>
    private void EndDrivenMotion()
    {
        if (_solverBody is null)
            return;

        if (_target is { } target)
        {
            _target = null;
            (_position, _rotation) = target;
            Transform.SetPose(_position, _rotation);
        }
        else
        {
            (_position, _rotation) = ScenePose;
        }

        // Write position and rotation directly into the solver's data: the properties would clear the contacts in every step.
        _solverBody.Velocity = _velocity;
        _solverBody.AngularVelocity = _angularVelocity;
        _solverBody.Data.Orientation = _rotation;
        _solverBody.Data.Position = _position + Vector3.Transform(_center, _rotation);
    }

    /// <summary>
    /// Gives a body that is created below a moving one the motion of that body. Starting at rest, it would jolt what it hangs on.
    /// </summary>
    private void StartWithBodyAbove()
    {
        if (_isKinematic || _velocity != Vector3.Zero || _angularVelocity != Vector3.Zero || BodyAbove is not { } above)
            return;

        _velocity = above.GetPointVelocity(ScenePose.Position);
        _angularVelocity = above.AngularVelocity;
    }

    private void Move(Vector3 position, Quaternion rotation)
    {
        if (IsFollowing)
            Place(position, rotation);
        else
            _target = (position, rotation);
    }

    private void Place(Vector3 position, Quaternion rotation)
    {
        rotation = Quaternion.Normalize(rotation);
        CheckFinite(position + new Vector3(rotation.X, rotation.Y, rotation.Z));
        Transform.SetPose(position, rotation);
        if (_world is null || IsFollowing)
            return;

        _position = position;
        _rotation = rotation;
        ResetInterpolation();
    }

    private void TakePoseFromScene()
    {
        (_position, _rotation) = ScenePose;
        ResetInterpolation();
    }

    private void ResetInterpolation()
    {
        _lastPosition = _position;
        _lastRotation = _rotation;
        _isInterpolated = false;
        _target = null;
        SyncSolverBody();
        MarkSynced();
    }

    private void SyncSolverBody()
    {
        if (_solverBody is null)
            return;

        // Both setters forget old contacts and wake the body.
        _solverBody.Orientation = _rotation;
        _solverBody.Position = _position + Vector3.Transform(_center, _rotation);
        _ccdOrigin = _solverBody.Position;
    }

    private static Matrix4x4 PoseMatrix(Vector3 position, Quaternion rotation)
    {
        Matrix4x4 matrix = Matrix4x4.CreateFromQuaternion(rotation);
        matrix.Translation = position;
        return matrix;
    }

    /// <summary>Shortest rotation from one orientation to another as a rotation vector: the axis, as long as the angle in radians.</summary>
    private static Vector3 RotationBetween(Quaternion from, Quaternion to)
    {
        Quaternion difference = to * Quaternion.Conjugate(from);
        if (difference.W < 0)
            difference = -difference;
        var axis = new Vector3(difference.X, difference.Y, difference.Z);
        float sin = axis.Length();
        return sin < 1e-6f ? axis * 2 : axis * (2 * MathF.Atan2(sin, difference.W) / sin);
    }
}
