using Jitter2;
using Jitter2.Dynamics.Constraints;
using Jitter2.LinearMath;
using SolverBody = Jitter2.Dynamics.RigidBody;

namespace Vantrel.Engine;

/// <summary>
/// Constrains the body on its object to another one or to the world. Without a <see cref="ConnectedAnchor"/>, the other anchor is where the
/// own one is when the joint is attached.
/// </summary>
public abstract class Joint : SceneComponent
{
    /// <summary>Anchor on the own body, in its frame.</summary>
    public Vector3 Anchor;

    /// <summary>Main axis of the joint in the own body's frame, such as the one about which a hinge turns.</summary>
    public Vector3 Axis = Vector3.UnitX;

    /// <summary>Anchor on the other body, in its frame; without a body, in the world.</summary>
    public Vector3? ConnectedAnchor;

    /// <summary>Force in newtons above which the joint breaks and removes itself.</summary>
    public float BreakForce = float.PositiveInfinity;

    /// <summary>Whether the two bodies push each other.</summary>
    public bool EnableCollision;

    private readonly List<Constraint> _constraints = [];
    private PhysicsWorld? _world;
    private RigidBody? _connectedBody;
    private RigidBody? _heldBody;
    private Vector3 _heldPoint;
    private Quaternion _heldTurn;
    private (Vector3, Vector3) _builtAround;
    private bool _isStale;

    /// <summary>The other body; null for the world.</summary>
    [Stored]
    public RigidBody? ConnectedBody
    {
        get => _connectedBody;
        set
        {
            if (_connectedBody == value)
                return;

            _connectedBody = value;
            if (_world is null)
                return;

            Detach();
            Attach();
        }
    }

    /// <summary>The body on the joint's own object.</summary>
    internal RigidBody Body { get; private set; } = null!;

    /// <summary>Whether the solver handles the joint. Springs apply their own impulses.</summary>
    private protected virtual bool NeedsSolver => true;

    /// <summary>The anchor on the other body, in that body's frame. Without another body, it is in the world.</summary>
    private protected Vector3 HeldPoint => _heldPoint;

    protected override void OnEnabled()
    {
        Body = Object.Get<RigidBody>() ?? Object.Add<RigidBody>();
        _world = Object.Host.Service<PhysicsWorld>();
        _world.Joints.Add(this);
        Attach();
    }

    protected override void OnDisabled()
    {
        Detach();
        _world!.Joints.Remove(this);
        _world = null;
    }

    /// <summary>Called before each step. Builds constraints that are missing or stale.</summary>
    internal void BeginStep(World solver)
    {
        if (!NeedsSolver)
            return;

        // Constraints are also built anew if one of their bodies has left the solver, which makes them invalid.
        var centers = (Body.CenterOfMass, _heldBody?.CenterOfMass ?? Vector3.Zero);
        if (!_isStale && centers == _builtAround && _constraints.TrueForAll(c => c.IsValid))
            return;

        RemoveConstraints();
        _isStale = true;
        SolverBody? other = _heldBody is null ? solver.NullBody : _heldBody.SolverBody;
        if (Body.SolverBody is not { } own || other is null)
            return;

        // Build the constraints in the pose in which the joint was attached: their angles count from there.
        JQuaternion present = own.Data.Orientation;
        Quaternion held = (Quaternion)other.Data.Orientation * _heldTurn;
        own.Data.Orientation = held;
        Build(new JointFrame(solver, other, own,
            other.Data.Position + (JVector)Vector3.Transform(_heldPoint - centers.Item2, other.Data.Orientation),
            own.Data.Position + (JVector)Vector3.Transform(Anchor - centers.Item1, held),
            Vector3.Transform(Vector3.Normalize(Axis), held),
            _constraints));
        own.Data.Orientation = present;
        _builtAround = centers;
        _isStale = false;
    }

    /// <summary>Called before each sub-step. Joints that the solver does not handle apply their impulses here.</summary>
    internal virtual void ApplySpring(float time) { }

    /// <summary>Called after each sub-step. True if the load exceeded <see cref="BreakForce"/>.</summary>
    internal bool HasBroken(float time) =>
        !float.IsPositiveInfinity(BreakForce) && (!NeedsSolver || _constraints.Count > 0 && _constraints[0].IsValid) && Impulse / time > BreakForce;

    /// <summary>The two bodies that do not push each other because of this joint.</summary>
    internal (RigidBody, RigidBody)? IgnoredPair => _heldBody is not null && !EnableCollision ? (Body, _heldBody) : null;

    /// <summary>Impulse of the last sub-step, in newton seconds.</summary>
    private protected abstract float Impulse { get; }

    /// <summary>Creates the constraints for the solver through the frame.</summary>
    private protected virtual void Build(in JointFrame frame) { }

    /// <summary>Makes the next step build the constraints anew.</summary>
    private protected void SettingChanged() => _isStale = true;

    private void Attach()
    {
        _heldBody = _connectedBody;
        Vector3 anchor = Body.Position + Vector3.Transform(Anchor, Body.Rotation);
        if (_heldBody is { } other)
        {
            Quaternion back = Quaternion.Conjugate(other.Rotation);
            _heldTurn = back * Body.Rotation;
            _heldPoint = ConnectedAnchor ?? Vector3.Transform(anchor - other.Position, back);
        }
        else
        {
            _heldTurn = Body.Rotation;
            _heldPoint = ConnectedAnchor ?? anchor;
        }

        _isStale = true;
        if (!NeedsSolver)
            return;

        Body.ChangeJointCount(1);
        _heldBody?.ChangeJointCount(1);
    }

    private void Detach()
    {
        RemoveConstraints();
        if (NeedsSolver)
        {
            Body.ChangeJointCount(-1);
            _heldBody?.ChangeJointCount(-1);
        }

        Body.WakeUp();
        _heldBody?.WakeUp();
        _heldBody = null;
    }

    private void RemoveConstraints()
    {
        foreach (Constraint constraint in _constraints)
        {
            if (constraint.IsValid)
                _world!.Solver.Remove(constraint);
        }

        _constraints.Clear();
    }
}

/// <summary>Input for building a joint's constraints. Positions and directions are in the world.</summary>
internal readonly record struct JointFrame(
    World Solver, SolverBody Other, SolverBody Own, JVector OtherAnchor, JVector OwnAnchor, JVector Axis, List<Constraint> Constraints)
{
    /// <summary>
    /// Compliance of a constraint relative to the inverse mass of its bodies. The library's fixed values suit a crate; a trailer of three
    /// tonnes would turn right through its limits.
    /// </summary>
    private const float Compliance = 5e-5f;

    public float Softness => Compliance * (Own.Data.InverseMassVector.X + Other.Data.InverseMassVector.X);
    public float AngularSoftness => Compliance / 3 * (Own.Data.InverseInertiaWorld.Trace() + Other.Data.InverseInertiaWorld.Trace());

    public T Add<T>() where T : Constraint, new()
    {
        T constraint = Solver.CreateConstraint<T>(Other, Own);
        Constraints.Add(constraint);
        return constraint;
    }

    /// <summary>Keeps the two anchors together.</summary>
    public BallSocket AddSocket()
    {
        BallSocket socket = Add<BallSocket>();
        socket.Initialize(OwnAnchor);
        socket.Anchor1 = OtherAnchor;
        socket.Softness = Softness;
        return socket;
    }
}
