namespace Vantrel.Core.FPS;

public struct ArmyPhysicsControllerConfig
{
    public CharacterController? characterController;
}

/// <summary>Moves a soldier's capsule through the world: adds gravity to the movement of the states, and detects edges.</summary>
public sealed class ArmyPhysicsController : GameComponent<ArmyPhysicsControllerConfig>
{
    /// <summary>Seconds without ground after which a soldier counts as falling. On stairs, the gaps are shorter.</summary>
    private const float FALL_GRACE_TIME = 0.15f;
    private const float DefaultGravity = 18;

    /// <summary>Vertical speed in m/s that keeps a soldier in touch with the ground.</summary>
    private const float GroundPush = -0.5f;
    private const int MaxObstacles = 16;

    private Vector3 _cachedHorizontalMove;
    private float _capsuleBottom;
    private bool _wasGrounded;
    private float _fallGraceTimer;

    /// <summary>Raised when the soldier has fallen off an edge.</summary>
    public event Action? OnFellOffEdge;

    public CharacterController Controller => Config.characterController!;

    /// <summary>Normal of the last surface touched.</summary>
    public Vector3 SurfaceNormal { get; private set; }

    /// <summary>Height of the capsule of a soldier who stands upright.</summary>
    public float DefaultHeight { get; private set; }
    public CollisionFlags LastCollisionFlags { get; private set; }
    public float Gravity { get; set; } = DefaultGravity;
    public bool ForbidGravity { get; set; }
    public float VerticalSpeed { get; set; }
    public Vector3 Velocity => Controller.Velocity;
    public bool IsGrounded => Controller.IsGrounded;

    public void Initialize(float gravity)
    {
        Gravity = gravity;
        DefaultHeight = Controller.Height;
        _capsuleBottom = Controller.Center.Y - Controller.Height / 2;
        _wasGrounded = IsGrounded;
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen(sceneObject!.Get<CollisionProxy>()?.onControllerColliderHit, NoteSurface);
    }

    /// <summary>Sets the horizontal move, in metres, for the next <see cref="Simulate"/>.</summary>
    public void SetHorizontalMove(Vector3 move) => _cachedHorizontalMove = move;

    public void AddHorizontalMove(Vector3 delta) => _cachedHorizontalMove += delta;

    public void Simulate(float dt)
    {
        if (!Controller.Enabled)
            return;

        // Moves at the mean vertical speed of the frame. Otherwise the height of a jump would depend on the frame rate.
        float before = VerticalSpeed;
        if (!ForbidGravity)
            VerticalSpeed -= Gravity * dt;
        Vector3 step = FallingTrees.StepAroundTrunks(Controller.Transform.Position, Controller.Radius, _cachedHorizontalMove);
        LastCollisionFlags = Controller.Move(step + Vector3.UnitY * ((before + VerticalSpeed) / 2 * dt));
        _cachedHorizontalMove = Vector3.Zero;

        if (IsGrounded && VerticalSpeed < 0)
            VerticalSpeed = GroundPush;
        else if (VerticalSpeed > 0 && (LastCollisionFlags & CollisionFlags.Above) != 0)
            VerticalSpeed = 0;

        if (IsGrounded)
            _fallGraceTimer = 0;
        else if (_wasGrounded && VerticalSpeed <= 0)
            _fallGraceTimer = FALL_GRACE_TIME;
        _wasGrounded = IsGrounded;

        if (_fallGraceTimer > 0 && (_fallGraceTimer -= dt) <= 0)
            OnFellOffEdge?.Invoke();
    }

    /// <summary>Sets the height of the capsule. The soldier's feet stay where they are.</summary>
    public void SetHeight(float height)
    {
        Controller.Height = height;
        Controller.Center = new Vector3(0, height / 2 + _capsuleBottom, 0);
    }

    /// <summary>Whether an obstacle prevents the soldier from having this height.</summary>
    public bool HasObstacleAbove(float targetHeight, int mask)
    {
        float growth = targetHeight - Controller.Height;
        if (growth <= 0)
            return false;

        Transform body = Controller.Transform;
        Vector3 head = body.ToWorld(Controller.Center) + Vector3.UnitY * (Controller.Height / 2 - Controller.Radius);
        Span<RayHit> hits = stackalloc RayHit[MaxObstacles];
        int count = Physics.SphereCastAll(head, Controller.Radius, Vector3.UnitY, hits, growth, new QueryParameters { LayerMask = mask, Triggers = TriggerMode.Ignore });
        foreach (RayHit hit in hits[..count])
        {
            if (hit.Collider is { } obstacle && !obstacle.Transform.IsBelow(body))
                return true;
        }

        return false;
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        OnFellOffEdge = null;
        SurfaceNormal = _cachedHorizontalMove = Vector3.Zero;
        DefaultHeight = VerticalSpeed = _capsuleBottom = _fallGraceTimer = 0;
        LastCollisionFlags = CollisionFlags.None;
        Gravity = DefaultGravity;
        ForbidGravity = _wasGrounded = false;
    }

    private void NoteSurface(ControllerHit hit) => SurfaceNormal = hit.Normal;
}
