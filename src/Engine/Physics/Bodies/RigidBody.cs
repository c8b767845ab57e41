using Jitter2.Dynamics;
using SolverBody = Jitter2.Dynamics.RigidBody;

namespace Vantrel.Engine;

/// <summary>Whether frames between two physics steps draw a body between its last two poses.</summary>
public enum Interpolation { None, Interpolate }

public enum CollisionDetection
{
    Discrete,

    /// <summary>Does not pass through fixed ground and walls at high speed.</summary>
    Swept
}

/// <summary>Directions in the world in which a body cannot move or turn.</summary>
[Flags]
public enum Freeze
{
    None = 0,
    PositionX = 1, PositionY = 2, PositionZ = 4, Position = 7,
    RotationX = 8, RotationY = 16, RotationZ = 32, Rotation = 56,
    All = 63
}

/// <summary>
/// Moves its object by forces and collisions. All colliders on the object and below it belong to the body, except those of another body in
/// between. Without wheels, joints and colliders that can push, it moves freely through everything.
/// </summary>
[LuaApi]
public sealed partial class RigidBody : SceneComponent
{
    /// <summary>Loss of speed per second, as a multiple of the present speed.</summary>
    public float Drag;

    public float AngularDrag = 0.05f;

    /// <summary>In radians per second.</summary>
    public float MaxAngularVelocity = 7;

    public bool UseGravity = true;
    public Interpolation Interpolation = Interpolation.Interpolate;
    public CollisionDetection Detection;

    [Stored] private Vector3? _centerOfMass;
    [Stored] private Vector3? _inertiaTensor;
    private float _mass = 1;
    private bool _isKinematic;
    private Freeze _constraints;

    private PhysicsWorld? _world;
    private SolverBody? _solverBody;

    // Velocities of bodies outside the solver, and those that the game set for kinematic ones.
    private Vector3 _velocity;
    private Vector3 _angularVelocity;

    /// <summary>In kilograms.</summary>
    [Stored]
    public float Mass
    {
        get => _mass;
        set
        {
            _mass = Math.Max(value, 1e-4f);
            _isMassStale = true;
        }
    }

    /// <summary>
    /// Whether only the game moves the body. It pushes other bodies, but they do not push it. Its velocity does not move it, but tells
    /// others how fast it is; its wheels feel the ground and roll.
    /// </summary>
    [Stored]
    public bool IsKinematic
    {
        get => _isKinematic;
        set
        {
            if (_isKinematic == value)
                return;

            bool hasFollowed = IsFollowing;
            _isKinematic = value;
            _velocity = _angularVelocity = Vector3.Zero;
            if (_solverBody is not null)
            {
                _solverBody.Velocity = _solverBody.AngularVelocity = Vector3.Zero;
                _solverBody.MotionType = value ? MotionType.Kinematic : MotionType.Dynamic;
            }

            if (_world is null)
                return;

            if (hasFollowed)
                TakePoseFromScene();
            _world.SetMoving(this, !IsFollowing);
        }
    }

    internal override long Cost => SceneBudget.Body;

    [Stored]
    public Freeze Constraints
    {
        get => _constraints;
        set
        {
            if (_constraints == value)
                return;

            _constraints = value;
            if (_solverBody is not null)
                _solverBody.AllowedMotion = AllowedMotion;
        }
    }

    public bool FreezeRotation
    {
        get => (_constraints & Freeze.Rotation) == Freeze.Rotation;
        set => Constraints = value ? _constraints | Freeze.Rotation : _constraints & ~Freeze.Rotation;
    }

    /// <summary>In the body's own coordinates. It is calculated from the colliders that can push, until it is set.</summary>
    public Vector3 CenterOfMass
    {
        get
        {
            Refresh();
            return _center;
        }
        set
        {
            _centerOfMass = value;
            _isMassStale = true;
        }
    }

    /// <summary>
    /// The moments of inertia about the body's own axes, in kilogram square metres. While this is null, they are calculated from the
    /// colliders that can push. Once set, they stay the same, even if shapes, mass or centre change.
    /// </summary>
    public Vector3? InertiaTensor
    {
        get => _inertiaTensor;
        set
        {
            if (value is { } moments && !(moments is { X: > 0, Y: > 0, Z: > 0 } && float.IsFinite(moments.LengthSquared())))
                throw new ArgumentException($"A body cannot have the moments of inertia {moments}.");

            _inertiaTensor = value;
            _isMassStale = true;
        }
    }

    public Vector3 WorldCenterOfMass => Position + Vector3.Transform(CenterOfMass, Rotation);

    /// <summary>Velocity of the centre of mass, in metres per second.</summary>
    public Vector3 Velocity
    {
        get => _solverBody is null ? _velocity : _solverBody.Velocity;
        set
        {
            CheckFinite(value);
            Refresh();
            if (_solverBody is null || _isKinematic)
                _velocity = value;
            if (_solverBody is not null)
                _solverBody.Velocity = value;
        }
    }

    /// <summary>In radians per second about the world's axes.</summary>
    public Vector3 AngularVelocity
    {
        get => _solverBody is null ? _angularVelocity : _solverBody.AngularVelocity;
        set
        {
            CheckFinite(value);
            Refresh();
            if (_solverBody is null || _isKinematic)
                _angularVelocity = value;
            if (_solverBody is not null)
                _solverBody.AngularVelocity = value;
        }
    }

    /// <summary>Velocity of the point of the body that is now at this position in the world.</summary>
    public Vector3 GetPointVelocity(Vector3 at) => Velocity + Vector3.Cross(AngularVelocity, at - WorldCenterOfMass);

    /// <summary>Whether the body is at rest, and is not simulated until something touches or moves it.</summary>
    public bool IsSleeping => _solverBody is { IsActive: false };

    public void Sleep()
    {
        Refresh();
        _solverBody?.SetActivationState(false);
    }

    public void WakeUp()
    {
        Refresh();
        _solverBody?.SetActivationState(true);
    }

    /// <summary>The solver's body; null while the solver does not hold this one.</summary>
    internal SolverBody? SolverBody => _solverBody;

    /// <summary>Whether a component on the body's object has collision hooks. Looked up before each step.</summary>
    internal bool HasContactHooks { get; private set; }

    /// <summary>Number of scene objects above the body's own.</summary>
    internal int Depth { get; set; }

    private MotionAxes AllowedMotion => (MotionAxes)(~(int)_constraints & (int)MotionAxes.All);

    protected override void OnCreated()
    {
        Object.Host.Service<QueryScene>().FindBodies(Object);
        StartWithBodyAbove();
    }

    protected override void OnEnabled()
    {
        _world = Object.Host.Service<PhysicsWorld>();
        _isStale = true;
        TakePoseFromScene();
        Refresh();
        _world.SetMoving(this, !IsFollowing);
    }

    protected override void OnDisabled()
    {
        RemoveSolverBody();
        _velocity = _angularVelocity = Vector3.Zero;
        _world!.SetMoving(this, false);
        _world = null;

        // The wheels hold ground colliders, and through them the whole map. A reference to a wreck must not keep those in memory.
        Wheels = null;
    }

    protected override void OnRemoved()
    {
        // The colliders of a removed body now belong to the next body above, if there is one.
        QueryScene queries = Object.Host.Service<QueryScene>();
        RigidBody? above = BodyAbove;
        foreach (Collider collider in _colliders.ToArray())
        {
            collider.AttachedBody = above;
            if (collider.Queries is not null)
                queries.ShapeChanged(collider);
        }
    }

    private RigidBody? BodyAbove => Transform.Parent?.Object.GetAbove<RigidBody>();

    /// <summary>Rejects NaN and infinity, which would spread from body to body through the whole scene.</summary>
    private static void CheckFinite(Vector3 value)
    {
        if (!float.IsFinite(value.X + value.Y + value.Z))
            throw new ArgumentException($"A body cannot take {value}.");
    }
}
