namespace Vantrel.Engine;

public sealed partial class RigidBody
{
    /// <summary>Nothing flies this far in a sub-step; something has been put elsewhere.</summary>
    private const float FarthestSweep = 50;

    /// <summary>Metres from the middle of a vehicle to its ends.</summary>
    private const float UsualReach = 4;

    // The simulated pose after the last step and the one before it.
    private Vector3 _position;
    private Quaternion _rotation = Quaternion.Identity;
    private Vector3 _lastPosition;
    private Quaternion _lastRotation = Quaternion.Identity;

    private Vector3 _drawnPosition;
    private Quaternion _drawnRotation = Quaternion.Identity;
    private bool _isDrawnApart;
    private int _seenVersion;
    private bool _wasMovedByHand;
    private (Vector3 Position, Quaternion Rotation)? _target;
    private Vector3 _guardedFrom;

    /// <summary>Where the simulation has the body. Setting it places the body there without a way between.</summary>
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

    /// <summary>Sets both at once.</summary>
    public void SetPose(Vector3 position, Quaternion rotation) => Place(position, rotation);

    /// <summary>Moves there in the next step, pushing what is in the way if it is kinematic.</summary>
    public void MovePosition(Vector3 position) => Move(position, _target?.Rotation ?? Rotation);

    public void MoveRotation(Quaternion rotation) => Move(_target?.Position ?? Position, rotation);

    /// <summary>
    /// It moves with its object and the solver does not know it. Armour plates and turrets are like that, up to a hundred on a
    /// vehicle, so the steps leave them out altogether.
    /// </summary>
    internal bool IsFollowing => _world is null || _isKinematic && _solid is null;

    /// <summary>
    /// While frames are drawn, a body may stand between its last two simulated poses. Queries see simulated poses only: this
    /// matrix takes a drawn place back to the simulated one. Null while both are the same.
    /// </summary>
    internal Matrix4x4? DrawnToSimulated
    {
        get
        {
            if (IsFollowing)
                return BodyAbove?.DrawnToSimulated;
            if (!_isDrawnApart || !Matrix4x4.Invert(PoseMatrix(_drawnPosition, _drawnRotation), out Matrix4x4 back))
                return null;
            return back * PoseMatrix(_position, _rotation);
        }
    }

    /// <summary>Takes a simulated place on this body to where it is drawn; null while both are the same.</summary>
    internal Matrix4x4? SimulatedToDrawn =>
        DrawnToSimulated is { } back && Matrix4x4.Invert(back, out Matrix4x4 shift) ? shift : null;

    private (Vector3 Position, Quaternion Rotation) ScenePose
    {
        get
        {
            if (BodyAbove?.DrawnToSimulated is not { } back)
                return (Transform.Position, Transform.Rotation);
            return (Vector3.Transform(Transform.Position, back), Quaternion.Normalize(Quaternion.CreateFromRotationMatrix(back) * Transform.Rotation));
        }
    }

    /// <summary>Where an object below is in the body's frame, from local values alone: exact however far out the body is.</summary>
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

    /// <summary>First half of a sync: has somebody moved the object, or one above it, since the physics last did?</summary>
    internal void LookForMove() => _wasMovedByHand = Transform.Version != _seenVersion;

    /// <summary>Second half: a moved body starts anew where it is.</summary>
    internal void TakeMove()
    {
        if (_wasMovedByHand)
            TakePoseFromScene();
    }

    /// <summary>Before a step: what stood between two poses for the picture goes back to the simulated one.</summary>
    internal void ShowSimulatedPose()
    {
        if (_isDrawnApart || !_isKinematic && Transform.Version != _seenVersion)
            Transform.SetPose(_position, _rotation);
        _isDrawnApart = false;
    }

    /// <summary>Remembers what the scene shows now as the doing of the physics.</summary>
    internal void MarkSeen() => _seenVersion = Transform.Version;

    /// <summary>Before the first sub-step: bodies with a target get there, kinematic ones by moving all the way.</summary>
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
            PlaceSolid();
        }
    }

    /// <summary>
    /// After each sub-step of a body that could outrun its contacts: a ball that fits into it follows the way it has come, and
    /// where that meets fixed ground the body is put back.
    /// </summary>
    internal void StopAtGround(QueryScene queries)
    {
        if (_solid is not { IsActive: true } || _isKinematic)
            return;

        Vector3 now = _solid.Data.Position;
        Vector3 way = now - _guardedFrom;
        float length = way.Length();
        float radius = InnerRadius / 2;
        if (length > radius && length < FarthestSweep)
        {
            Span<RayHit> hits = stackalloc RayHit[8];
            var query = new QueryParameters { LayerMask = LayersBelow(queries.Layers), Triggers = TriggerMode.Ignore, IgnoredBody = Id };
            int count = queries.SphereCast(_guardedFrom, radius, way / length, length, query, hits);
            foreach (RayHit hit in hits[..count])
            {
                if (hit.Collider is not { AttachedBody: null })
                    continue;

                now = _guardedFrom + way * (hit.Distance / length);
                _solid.Position = now;
                break;
            }
        }

        _guardedFrom = now;
    }

    /// <summary>After the last sub-step: the pose goes to the scene.</summary>
    internal void EndStep()
    {
        if (_isKinematic)
        {
            EndDrivenMotion();
            return;
        }

        if (_solid is not null)
        {
            // Falling asleep it was still held against gravity; it must not hop when it wakes.
            if (!_solid.IsActive)
                LiveVelocity = LiveAngularVelocity = Vector3.Zero;
            if (!_solid.IsActive && _position == _lastPosition && _rotation == _lastRotation && Transform.Version == _seenVersion)
                return;

            Quaternion rotation = _solid.Orientation;
            Vector3 position = _solid.Position - Vector3.Transform(_center, rotation);
            if (float.IsFinite(position.LengthSquared() + rotation.LengthSquared()))
            {
                (_position, _rotation) = (position, rotation);
            }
            else
            {
                // Pushed beyond all measure it stays where it was, or all that it touches would be gone as well.
                LiveVelocity = LiveAngularVelocity = Vector3.Zero;
                PlaceSolid();
            }
        }

        Transform.SetPose(_position, _rotation);
    }

    /// <summary>How far the last step has moved any part of it, in metres.</summary>
    internal float LastWay => Vector3.Distance(_position, _lastPosition) + 2 * (_rotation - _lastRotation).Length() * UsualReach;

    /// <summary>Between two steps: <paramref name="share"/> of the way from the last pose to the present one.</summary>
    /// <param name="isWatched">Otherwise it stays where it is shown until the next step.</param>
    internal void Draw(float share, bool isWatched)
    {
        // What a body above carries along is drawn with that one.
        bool isBetween = isWatched && Interpolation == Interpolation.Interpolate && (_lastPosition != _position || _lastRotation != _rotation) &&
            !(_isKinematic && BodyAbove is not null);
        if (isBetween)
        {
            _drawnPosition = Vector3.Lerp(_lastPosition, _position, share);
            _drawnRotation = Quaternion.Slerp(_lastRotation, _rotation, share);
            Transform.SetPose(_drawnPosition, _drawnRotation);
            _isDrawnApart = true;
        }
        else if (!_isKinematic && Transform.Version != _seenVersion)
        {
            // The body above is drawn elsewhere and took this one along.
            Transform.SetPose(_position, _rotation);
        }
    }

    /// <summary>
    /// While it moves, a kinematic body needs a speed: put from place to place it would pass through what it should push.
    /// </summary>
    private void SetDrivenMotion(float step)
    {
        if (_solid is null)
            return;

        if (_target is { } target)
        {
            Vector3 center = target.Position + Vector3.Transform(_center, target.Rotation);
            _solid.Velocity = (center - (Vector3)_solid.Position) / step;
            _solid.AngularVelocity = TurnBetween(_rotation, target.Rotation) / step;
        }
        else if (BodyAbove is { IsFollowing: false } above)
        {
            _solid.Velocity = above.GetPointVelocity(_solid.Position);
            _solid.AngularVelocity = above.AngularVelocity;
        }
    }

    /// <summary>Where it ends is what was asked for, or where the body above has taken it.</summary>
    private void EndDrivenMotion()
    {
        if (_solid is null)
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

        // Not by the properties, which would forget the contacts in every step.
        _solid.Velocity = _velocity;
        _solid.AngularVelocity = _angularVelocity;
        _solid.Data.Orientation = _rotation;
        _solid.Data.Position = _position + Vector3.Transform(_center, _rotation);
    }

    /// <summary>A body that breaks off something moving has that motion, not none: without it, it would jolt what it hangs on.</summary>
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
        StartAnewHere();
    }

    private void TakePoseFromScene()
    {
        (_position, _rotation) = ScenePose;
        StartAnewHere();
    }

    private void StartAnewHere()
    {
        _lastPosition = _position;
        _lastRotation = _rotation;
        _isDrawnApart = false;
        _target = null;
        PlaceSolid();
        MarkSeen();
    }

    private void PlaceSolid()
    {
        if (_solid is null)
            return;

        // Both setters forget old contacts and wake the body.
        _solid.Orientation = _rotation;
        _solid.Position = _position + Vector3.Transform(_center, _rotation);
        _guardedFrom = _solid.Position;
    }

    private static Matrix4x4 PoseMatrix(Vector3 position, Quaternion rotation)
    {
        Matrix4x4 matrix = Matrix4x4.CreateFromQuaternion(rotation);
        matrix.Translation = position;
        return matrix;
    }

    /// <summary>The shortest turn from one rotation to another, as an axis as long as the angle in radians.</summary>
    private static Vector3 TurnBetween(Quaternion from, Quaternion to)
    {
        Quaternion way = to * Quaternion.Conjugate(from);
        if (way.W < 0)
            way = -way;
        var axis = new Vector3(way.X, way.Y, way.Z);
        float sin = axis.Length();
        return sin < 1e-6f ? axis * 2 : axis * (2 * MathF.Atan2(sin, way.W) / sin);
    }
}
