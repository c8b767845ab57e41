using Jitter2.Dynamics;
using Jitter2.LinearMath;

namespace Vantrel.Engine;

/// <summary>
/// Suspension and tyres of one vehicle. All wheels are solved together from the motion at the start of a sub-step and act on the body as
/// one impulse. A wheel on the ground casts a ray once a step, and in later sub-steps rolls on over the plane that it found.
/// </summary>
internal sealed class WheelSet
{
    /// <summary>Metres above the compressed wheel where the ray starts, so that it still finds ground that has pushed the wheel further up.</summary>
    private const float RayLift = 0.4f;

    /// <summary>Cosine of the steepest slope, seen from the vehicle, that carries a wheel.</summary>
    private const float MinGroundCosine = 0.2f;

    /// <summary>
    /// Slip sideways is measured against at least this speed, in metres per second. It decides how readily tracked vehicles pivot: lower
    /// values make tracks that turn on the spot grip like rails.
    /// </summary>
    private const float MinSlipSpeed = 4;

    /// <summary>
    /// Baumgarte stabilisation: each sub-step aims to correct this fraction of the penetration at the end stop, or of the drift of a
    /// standing wheel.
    /// </summary>
    private const float StopRecovery = 0.2f;

    /// <summary>
    /// Greatest acceleration with which the stop corrects penetration. Without the limit a step of 0.4 m jolts the hull nearly twice as hard.
    /// </summary>
    private const float StopAcceleration = 30;

    /// <summary>Speed in metres per second below which a braked wheel counts as standing.</summary>
    private const float StandingSpeed = 0.3f;

    /// <summary>Distance from its anchor, in metres, at which a standing wheel lets go.</summary>
    private const float MaxStictionOffset = 0.1f;

    /// <summary>How much faster or slower than the ground a slipping wheel can run, in metres per second.</summary>
    private const float MaxSlipSpeed = 8;

    /// <summary>Margin of the collider cache around the wheels, in metres. Few vehicles leave it within a step.</summary>
    private const float NearRoom = 1;

    /// <summary>
    /// Margin for fixed colliders, in metres. It is larger than <see cref="NearRoom"/>, since fixed colliders stay cached for several
    /// steps.
    /// </summary>
    private const float GroundRoom = 3;

    /// <summary>Distance in metres. A body that moves further in a frame was teleported, so its wheels have not rolled.</summary>
    private const float MaxRollDistance = 20;

    private readonly RigidBody _body;
    private readonly WheelCollider[] _wheels;

    // Colliders that may lie below the wheels, and the box in which they were collected. Each step collects anew, since other bodies have
    // moved.
    private readonly List<Collider> _near = [];
    private Bounds _nearIn = Bounds.Empty;

    // The fixed colliders near the wheels, and what their search depended on.
    private readonly List<Collider> _ground = [];
    private (Bounds In, int Layers, int Version) _groundKnown = (Bounds.Empty, 0, 0);

    /// <summary>Whether the wheels have cast their rays in this step.</summary>
    private bool _hasRaycast;

    // Pose and velocity of a kinematic body when its wheels last cast their rays.
    private (Vector3 Position, Quaternion Rotation, Vector3 Velocity)? _followed;

    private WheelSet(RigidBody body, WheelCollider[] wheels)
    {
        _body = body;
        _wheels = wheels;
    }

    /// <summary>Returns the working wheels of a body; null if it has none.</summary>
    public static WheelSet? Of(RigidBody body, List<Collider> colliders) => colliders.Exists(static collider => collider is WheelCollider { IsWorking: true })
        ? new WheelSet(body, [.. colliders.OfType<WheelCollider>().Where(static wheel => wheel.IsWorking)])
        : null;

    /// <summary>How far below a compressed wheel's centre the vehicle can touch ground, in metres.</summary>
    public float Reach => _wheels.Max(w => w.Radius + w.SuspensionDistance);

    /// <summary>Reads the inputs of the wheels. Drives set the same values in every step, so only motor torque or a change wakes the body.</summary>
    public void BeginStep(LayerMatrix layers)
    {
        _followed = null;
        _nearIn = Bounds.Empty;
        _hasRaycast = false;
        foreach (WheelCollider wheel in _wheels)
        {
            UpdateLocalPosition(wheel, layers);
            ref WheelState state = ref wheel.Motion;

            var orders = (wheel.MotorTorque, wheel.BrakeTorque, wheel.SteerAngle, wheel.SuspensionDistance);
            if (wheel.MotorTorque != 0 || orders != state.Inputs)
                _body.WakeUp();
            state.Inputs = orders;
        }
    }

    /// <summary>
    /// Updates the wheels of a kinematic body: they find the ground and roll over it, but neither carry nor push. Their load is that of a
    /// vehicle at rest.
    /// </summary>
    public void UpdateKinematic(QueryScene queries, Vector3 gravity)
    {
        var pose = (_body.Position, _body.Rotation, _body.Velocity);
        if (_followed == pose)
            return;

        queries.FlushChanges();
        Vector3 up = Vector3.Transform(Vector3.UnitY, _body.Rotation);
        Vector3 forward = Vector3.Transform(Vector3.UnitZ, _body.Rotation);
        Vector3 displacement = _followed is { } before ? _body.Position - before.Position : Vector3.Zero;
        _followed = pose;
        _nearIn = Bounds.Empty;
        int grounded = 0;
        foreach (WheelCollider wheel in _wheels)
        {
            UpdateLocalPosition(wheel, queries.Layers);
            Vector3 center = _body.WorldCenterOfMass;
            Vector3 wheelPosition = center + Vector3.Transform(wheel.Motion.LocalPosition, _body.Rotation);
            if (RaycastGround(wheel, queries, center, _body.Rotation, up))
                grounded++;
            else
                wheel.Motion.GroundId = 0;

            // The angle follows the distance, not the speed. A vehicle that was put somewhere else has not rolled there.
            wheel.Motion.AngularVelocity = Vector3.Dot(_body.GetPointVelocity(wheelPosition), forward) / wheel.Radius;
            if (displacement.Length() < MaxRollDistance)
                wheel.Motion.Angle = (wheel.Motion.Angle + Vector3.Dot(displacement, forward) / wheel.Radius) % MathF.Tau;
        }

        foreach (WheelCollider wheel in _wheels)
            wheel.Motion.Load = wheel.IsGrounded ? _body.Mass * gravity.Length() / grounded : 0;
    }

    /// <summary>
    /// Reads the velocities of the bodies that this vehicle stands on. Must be called on the scene's thread, before each sub-step.
    /// </summary>
    public void UpdateGroundVelocities()
    {
        foreach (WheelCollider wheel in _wheels)
        {
            ref WheelState state = ref wheel.Motion;
            state.GroundVelocity = state.GroundBody is { IsGone: false } ground ? ground.GetPointVelocity(state.Point) : Vector3.Zero;
        }
    }

    /// <summary>Solves suspension and tyres for one sub-step. Touches only this vehicle, so any thread may call it.</summary>
    public void Solve(QueryScene queries, float time, Vector3 gravity)
    {
        if (_body.SolverBody is not { IsActive: true } solverBody)
            return;

        ref RigidBodyData data = ref solverBody.Data;
        Vector3 center = data.Position;
        Quaternion rotation = data.Orientation;
        Vector3 up = Vector3.Transform(Vector3.UnitY, rotation);
        Vector3 forward = Vector3.Transform(Vector3.UnitZ, rotation);
        int grounded = 0;
        foreach (WheelCollider wheel in _wheels)
        {
            // A wheel in the air casts a ray in each sub-step, since it may land at any moment.
            bool isOnPlane = _hasRaycast && wheel.Motion.IsGrounded;
            if (isOnPlane ? ExtrapolateGround(wheel, time, center, rotation, up) : RaycastGround(wheel, queries, center, rotation, up))
                grounded++;
        }

        _hasRaycast = true;
        Vector3 velocity = data.Velocity;
        Vector3 angular = data.AngularVelocity;
        Vector3 impulse = Vector3.Zero;
        Vector3 angularImpulse = Vector3.Zero;
        float rollEase = Vector3.Dot(JVector.Transform(forward, data.InverseInertiaWorld), forward) * _body.Mass;
        var step = new StepContext(time, _body.Mass / Math.Max(grounded, 1), rollEase, up, forward, gravity * time);
        foreach (WheelCollider wheel in _wheels)
        {
            ref WheelState state = ref wheel.Motion;
            state.Angle = (state.Angle + state.AngularVelocity * time) % MathF.Tau;
            if (!state.IsGrounded)
            {
                state.StictionAnchor = null;
                state.Load = 0;
                state.AngularVelocity *= MathF.Max(0, 1 - 2 * time);
                continue;
            }

            Vector3 arm = state.Point - center;
            Vector3 speed = velocity + Vector3.Cross(angular, arm) - state.GroundVelocity;
            state.Load = ComputeSuspensionForce(wheel, speed, step);
            Vector3 suspensionImpulse = up * (state.Load * time);
            Vector3 tyreImpulse = ComputeTyreForce(wheel, speed, -Vector3.Dot(arm, up), step) * time;

            state.Impulse = suspensionImpulse + tyreImpulse;
            impulse += state.Impulse;
            angularImpulse += Vector3.Cross(arm, suspensionImpulse) + Vector3.Cross(arm + up * wheel.ForceAppPointDistance, tyreImpulse);
        }

        _body.ApplyImpulse(impulse, angularImpulse);
    }

    /// <summary>
    /// Presses down the bodies that the wheels stand on. Must be called on the scene's thread, for one vehicle after the other.
    /// </summary>
    public void ApplyReactionImpulses()
    {
        if (_body.IsSleeping)
            return;

        foreach (WheelCollider wheel in _wheels)
        {
            ref WheelState state = ref wheel.Motion;
            if (!state.IsGrounded)
                state.GroundId = 0;
            if (state.GroundId != state.KnownGroundId)
            {
                state.KnownGroundId = state.GroundId;
                state.GroundBody = Collider.FromId(state.GroundId)?.AttachedBody;
            }

            if (state.GroundBody is not { IsGone: false, IsKinematic: false } ground)
                continue;

            if (ground.IsSleeping)
                ground.WakeUp();
            ground.ApplyImpulse(-state.Impulse, Vector3.Cross(state.Point - ground.WorldCenterOfMass, -state.Impulse));
        }
    }

    private void UpdateLocalPosition(WheelCollider wheel, LayerMatrix layers)
    {
        wheel.Motion.LocalPosition = _body.PoseOnBody(wheel.Transform).Position + wheel.Center - _body.CenterOfMass;
        wheel.Motion.LayerMask = (layers.GetMask(wheel.Object.Layer) | wheel.IncludeLayers) & ~wheel.ExcludeLayers;
    }

    private bool RaycastGround(WheelCollider wheel, QueryScene queries, Vector3 center, Quaternion rotation, Vector3 up)
    {
        ref WheelState state = ref wheel.Motion;
        RayHit hit = default;
        var query = new QueryParameters { LayerMask = state.LayerMask, Triggers = TriggerMode.Ignore, IgnoredBody = _body.Id };
        float length = RayLift + wheel.SuspensionDistance + wheel.Radius;
        Vector3 from = center + Vector3.Transform(state.LocalPosition, rotation) + up * RayLift;
        if (!_nearIn.Contains(from) || !_nearIn.Contains(from - up * length))
            CollectNearbyColliders(queries, center, rotation, up);
        bool isHit = queries.Raycast(_near, from, -up, length, query, new Span<RayHit>(ref hit)) > 0;

        state.IsGrounded = isHit && Vector3.Dot(hit.Normal, up) > MinGroundCosine;
        if (state.IsGrounded)
        {
            state.Point = hit.Point;
            state.Normal = hit.Normal;
            state.GroundId = hit.ColliderId;
            state.Extension = hit.Distance - RayLift - wheel.Radius;
        }

        return state.IsGrounded;
    }

    /// <summary>Places the wheel on the plane that its last ray found, moved on by <paramref name="time"/>.</summary>
    private static bool ExtrapolateGround(WheelCollider wheel, float time, Vector3 center, Quaternion rotation, Vector3 up)
    {
        ref WheelState state = ref wheel.Motion;
        Vector3 wheelPosition = center + Vector3.Transform(state.LocalPosition, rotation);
        Vector3 ground = state.Point + state.GroundVelocity * time;
        float facing = Vector3.Dot(state.Normal, up);
        float depth = Vector3.Dot(wheelPosition - ground, state.Normal) / facing;
        state.IsGrounded = facing > MinGroundCosine && depth <= wheel.SuspensionDistance + wheel.Radius;
        state.Point = wheelPosition - up * depth;
        state.Extension = depth - wheel.Radius;
        return state.IsGrounded;
    }

    /// <summary>Caches all colliders that the wheels may stand on.</summary>
    private void CollectNearbyColliders(QueryScene queries, Vector3 center, Quaternion rotation, Vector3 up)
    {
        int layers = 0;
        Bounds around = Bounds.Empty;
        foreach (WheelCollider wheel in _wheels)
        {
            layers |= wheel.Motion.LayerMask;
            Vector3 wheelPosition = center + Vector3.Transform(wheel.Motion.LocalPosition, rotation);
            around = around.Union(wheelPosition + up * RayLift).Union(wheelPosition - up * (wheel.SuspensionDistance + wheel.Radius));
        }

        _nearIn = around.Grown(NearRoom);
        var query = new QueryParameters { LayerMask = layers, Triggers = TriggerMode.Ignore, IgnoredBody = _body.Id };
        bool isGroundKnown = _groundKnown.In.Contains(_nearIn.Min) && _groundKnown.In.Contains(_nearIn.Max);
        if (!isGroundKnown || _groundKnown.Layers != layers || _groundKnown.Version != queries.GroundVersion)
        {
            _groundKnown = (around.Grown(GroundRoom), layers, queries.GroundVersion);
            _ground.Clear();
            queries.CollectNearbyStatic(_groundKnown.In, query, _ground);
        }

        _near.Clear();
        _near.AddRange(_ground);
        queries.CollectNearbyMoving(_nearIn, query, _near);
    }

    /// <summary>
    /// Force of spring, damper and end stop. Implicit Euler, solved for the speed at the end of the sub-step: the divisor keeps any spring
    /// stable, however stiff its author made it.
    /// </summary>
    private static float ComputeSuspensionForce(WheelCollider wheel, Vector3 speed, in StepContext step)
    {
        (float spring, float damper, float target) = wheel.SuspensionSpring;
        float extension = wheel.Motion.Extension;
        float rise = Vector3.Dot(speed, step.Up);
        float compression = wheel.SuspensionDistance * (1 - target) - extension;
        float force = (spring * compression - (damper + spring * step.Time) * rise)
            / (1 + (damper * step.Time + spring * step.Time * step.Time) / step.Mass);

        if (extension < 0)
        {
            float stop = (-extension * StopRecovery / step.Time - rise) / step.Time;
            force = MathF.Max(force, MathF.Min(stop, StopAcceleration) * step.Mass);
        }

        return MathF.Max(force, 0);
    }

    /// <summary>The force of the tyre along the ground.</summary>
    /// <param name="height">Height of the body's centre of mass above the ground at the wheel.</param>
    private static Vector3 ComputeTyreForce(WheelCollider wheel, Vector3 speed, float height, in StepContext step)
    {
        ref WheelState state = ref wheel.Motion;
        Vector3 heading = wheel.SteerAngle == 0
            ? step.Forward
            : Vector3.Transform(step.Forward, Quaternion.CreateFromAxisAngle(step.Up, wheel.SteerAngle * Turn.ToRadians));
        Vector3 along = Vector3.Normalize(heading - state.Normal * Vector3.Dot(heading, state.Normal));
        Vector3 across = Vector3.Cross(state.Normal, along);

        // Include the speed that gravity adds in this sub-step: the tyre holds against that too.
        speed += step.Fall;
        float alongSpeed = Vector3.Dot(speed, along);
        float acrossSpeed = Vector3.Dot(speed, across);
        if (FindStictionOffset(wheel, alongSpeed, acrossSpeed) is { } pull)
        {
            alongSpeed += Vector3.Dot(pull, along) * StopRecovery / step.Time;
            acrossSpeed += Vector3.Dot(pull, across) * StopRecovery / step.Time;
        }

        return along * ComputeLongitudinalForce(wheel, alongSpeed, step) + across * ComputeLateralForce(wheel, alongSpeed, acrossSpeed, height, step);
    }

    /// <summary>Static friction by an anchor spring: the offset from where a braked wheel came to stand on fixed ground. Null for all other wheels.</summary>
    private static Vector3? FindStictionOffset(WheelCollider wheel, float alongSpeed, float acrossSpeed)
    {
        ref WheelState state = ref wheel.Motion;
        bool isStanding = wheel.BrakeTorque > 0 && MathF.Abs(alongSpeed) < StandingSpeed && MathF.Abs(acrossSpeed) < StandingSpeed
            && state.GroundBody is null;
        if (!isStanding)
        {
            state.StictionAnchor = null;
            return null;
        }

        state.StictionAnchor ??= state.Point;
        Vector3 pull = state.Point - state.StictionAnchor.Value;
        if (pull.LengthSquared() > MaxStictionOffset * MaxStictionOffset)
            state.StictionAnchor = null;
        return pull;
    }

    /// <summary>Longitudinal force: the motor against brake and damping, limited by the tyre's grip.</summary>
    private static float ComputeLongitudinalForce(WheelCollider wheel, float speed, in StepContext step)
    {
        ref WheelState state = ref wheel.Motion;
        float drive = wheel.MotorTorque / wheel.Radius;
        float resistance = MathF.Max(0, wheel.BrakeTorque + wheel.WheelDampingRate * MathF.Abs(state.AngularVelocity)) / wheel.Radius;
        float force = drive + Math.Clamp(-(speed * step.Mass / step.Time + drive), -resistance, resistance);
        if (MathF.Abs(force) <= state.Load * wheel.ForwardFriction.Peak)
        {
            state.AngularVelocity = speed / wheel.Radius;
            return force;
        }

        // The tyre slips: slowed by the brake, otherwise spun up or down by the torque that the ground does not take.
        force = MathF.CopySign(state.Load * wheel.ForwardFriction.Sliding, force);
        float inertia = wheel.Mass * wheel.Radius * wheel.Radius;
        float spin = wheel.BrakeTorque > 0 ? 0 : state.AngularVelocity + (wheel.MotorTorque - force * wheel.Radius) / inertia * step.Time;
        state.AngularVelocity = Math.Clamp(spin, (speed - MaxSlipSpeed) / wheel.Radius, (speed + MaxSlipSpeed) / wheel.Radius);
        return force;
    }

    /// <summary>
    /// Lateral force, never more than stops the sliding. Below the centre of mass the push also rolls the body, which moves the wheel even
    /// further: without counting that, tall and narrow vehicles shake where they stand.
    /// </summary>
    private static float ComputeLateralForce(WheelCollider wheel, float alongSpeed, float acrossSpeed, float height, in StepContext step)
    {
        float slip = MathF.Abs(acrossSpeed) / MathF.Max(MathF.Abs(alongSpeed), MinSlipSpeed);
        bool isBraked = wheel.BrakeTorque > 0 && MathF.Abs(acrossSpeed) < 0.5f;
        float friction = isBraked ? wheel.SidewaysFriction.Peak : wheel.SidewaysFriction.At(slip);
        float roll = MathF.Max(0, height * (height - wheel.ForceAppPointDistance) * step.RollEase);
        float stopping = step.Mass * MathF.Abs(acrossSpeed) / step.Time * 0.9f / (1 + roll);
        return -MathF.CopySign(MathF.Min(friction * wheel.Motion.Load, stopping), acrossSpeed);
    }

    /// <param name="Mass">The part of the vehicle that each grounded wheel carries.</param>
    /// <param name="RollEase">How readily the vehicle rolls sideways: its mass over its moment of inertia.</param>
    /// <param name="Fall">What gravity adds to the speed in this sub-step.</param>
    private readonly record struct StepContext(float Time, float Mass, float RollEase, Vector3 Up, Vector3 Forward, Vector3 Fall);
}
