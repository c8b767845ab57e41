using Jitter2.Dynamics;
using Jitter2.LinearMath;

namespace Vantrel.Engine;

[LuaApi]
public enum ForceMode
{
    /// <summary>Newtons or newton metres, through the whole next step.</summary>
    Force,

    /// <summary>Metres or radians per second squared, whatever the mass, through the whole next step.</summary>
    Acceleration,

    /// <summary>Newton seconds or newton metre seconds, at once.</summary>
    Impulse,

    /// <summary>Metres or radians per second, whatever the mass, at once.</summary>
    VelocityChange
}

public sealed partial class RigidBody
{
    /// <summary>Moment of inertia per kilogram of a body without shapes: that of a ball with a radius of half a metre.</summary>
    private const float BallInertia = 0.1f;

    // Forces that accumulate until the next step uses them, also over frames without a step: recoil from a frame hook is not lost.
    private Vector3 _force;
    private Vector3 _torque;
    private Vector3 _angularAcceleration;

    public void AddForce(Vector3 force, ForceMode mode = ForceMode.Force) => AddForceAtPosition(force, WorldCenterOfMass, mode);

    public void AddForceAtPosition(Vector3 force, Vector3 at, ForceMode mode = ForceMode.Force)
    {
        CheckFinite(force + at);
        if (_isKinematic || force == Vector3.Zero)
            return;

        WakeUp();
        Vector3 arm = at - WorldCenterOfMass;
        if (mode is ForceMode.Acceleration or ForceMode.VelocityChange)
            force *= _mass;

        if (mode is ForceMode.Impulse or ForceMode.VelocityChange)
        {
            ApplyImpulse(force, Vector3.Cross(arm, force));
            return;
        }

        _force += force;
        _torque += Vector3.Cross(arm, force);
    }

    public void AddTorque(Vector3 torque, ForceMode mode = ForceMode.Force)
    {
        CheckFinite(torque);
        if (_isKinematic || torque == Vector3.Zero)
            return;

        WakeUp();
        switch (mode)
        {
            case ForceMode.Force:
                _torque += torque;
                break;
            case ForceMode.Acceleration:
                _angularAcceleration += torque;
                break;
            case ForceMode.Impulse:
                ApplyImpulse(Vector3.Zero, torque);
                break;
            case ForceMode.VelocityChange:
                AngularVelocity += torque;
                break;
        }
    }

    /// <summary>A force along the body's own axes.</summary>
    public void AddRelativeForce(Vector3 force, ForceMode mode = ForceMode.Force) => AddForce(Vector3.Transform(force, Rotation), mode);

    public void AddRelativeTorque(Vector3 torque, ForceMode mode = ForceMode.Force) => AddTorque(Vector3.Transform(torque, Rotation), mode);

    /// <summary>
    /// Velocity between sub-steps. Unlike the public properties, the live ones do not wake the body; otherwise none would ever sleep.
    /// </summary>
    internal Vector3 LiveVelocity
    {
        get => _solverBody is null ? _velocity : _solverBody.Data.Velocity;
        set
        {
            if (_solverBody is null)
                _velocity = value;
            else
                _solverBody.Data.Velocity = value;
        }
    }

    internal Vector3 LiveAngularVelocity
    {
        get => _solverBody is null ? _angularVelocity : _solverBody.Data.AngularVelocity;
        set
        {
            if (_solverBody is null)
                _angularVelocity = value;
            else
                _solverBody.Data.AngularVelocity = value;
        }
    }

    private Vector3 LiveCenter => _solverBody is null ? WorldCenterOfMass : _solverBody.Data.Position;

    /// <summary>Position of a point of the body's frame between sub-steps.</summary>
    internal Vector3 LivePoint(Vector3 local) => _solverBody is null
        ? Position + Vector3.Transform(local, Rotation)
        : (Vector3)_solverBody.Data.Position + Vector3.Transform(local - _center, _solverBody.Data.Orientation);

    internal Vector3 LiveSpeedAt(Vector3 point) => LiveVelocity + Vector3.Cross(LiveAngularVelocity, point - LiveCenter);

    /// <summary>Inverse effective mass: the speed that a point gains along a direction for each newton second applied there.</summary>
    internal float InverseEffectiveMassAt(Vector3 point, Vector3 direction)
    {
        if (_solverBody is null)
            return _isKinematic ? 0 : 1 / _mass;

        ref RigidBodyData data = ref _solverBody.Data;
        Vector3 lever = Vector3.Cross(point - (Vector3)data.Position, direction);
        return Vector3.Dot(direction * (Vector3)data.InverseMassVector, direction)
            + Vector3.Dot(JVector.Transform(lever, data.InverseInertiaWorld), lever);
    }

    internal void ApplyImpulseAt(Vector3 point, Vector3 impulse)
    {
        // Bodies outside the solver hang on springs by their centre; their rotation does not matter.
        ApplyImpulse(impulse, _solverBody is null ? Vector3.Zero : Vector3.Cross(point - LiveCenter, impulse));
    }

    /// <summary>Changes the motion at once, as mass and inertia allow.</summary>
    internal void ApplyImpulse(Vector3 impulse, Vector3 angularImpulse)
    {
        if (_solverBody is not null)
        {
            ref RigidBodyData data = ref _solverBody.Data;
            LiveVelocity += impulse * (Vector3)data.InverseMassVector;
            LiveAngularVelocity += JVector.Transform(angularImpulse, data.InverseInertiaWorld);
        }
        else if (!_isKinematic)
        {
            _velocity += impulse / _mass;
            _angularVelocity += _inertiaTensor is { } moments
                ? Vector3.Transform(Vector3.Transform(angularImpulse, Quaternion.Conjugate(_rotation)) / moments, _rotation)
                : angularImpulse / (BallInertia * _mass);
        }
    }

    /// <summary>Applies drag and the accumulated forces for one sub-step.</summary>
    internal void ApplyForces(float time)
    {
        if (_isKinematic || IsSleeping)
            return;

        LiveVelocity *= MathF.Max(0, 1 - Drag * time);
        LiveAngularVelocity *= MathF.Max(0, 1 - AngularDrag * time);
        ApplyImpulse(_force * time, _torque * time);

        Vector3 angular = LiveAngularVelocity + _angularAcceleration * time;
        float speed = angular.Length();
        LiveAngularVelocity = speed > MaxAngularVelocity ? angular * (MaxAngularVelocity / speed) : angular;
    }

    /// <summary>Forgets the forces at the end of a step, which has used them up.</summary>
    internal void ClearForces()
    {
        _force = Vector3.Zero;
        _torque = Vector3.Zero;
        _angularAcceleration = Vector3.Zero;
    }

    /// <summary>Integrates a body that the solver does not hold, such as the sprung nodes of a belt.</summary>
    internal void IntegrateUnsolved(float time, Vector3 gravity)
    {
        if (_solverBody is not null)
            return;

        if (UseGravity)
            _velocity += gravity * time;
        _velocity *= Free(Freeze.PositionX);
        _angularVelocity *= Free(Freeze.RotationX);
        _position += _velocity * time;
        float angle = _angularVelocity.Length() * time;
        if (angle > 1e-6f)
            _rotation = Quaternion.Normalize(Quaternion.CreateFromAxisAngle(Vector3.Normalize(_angularVelocity), angle) * _rotation);

        // 1 for each free axis, 0 for each frozen one. Takes the flag for X; those for Y and Z follow it.
        Vector3 Free(Freeze first) => new(
            (_constraints & first) == 0 ? 1 : 0,
            ((int)_constraints & (int)first << 1) == 0 ? 1 : 0,
            ((int)_constraints & (int)first << 2) == 0 ? 1 : 0);
    }
}
