namespace Vantrel.Engine;

/// <summary>Where a character has touched something during a move.</summary>
[Flags]
public enum CollisionFlags { None = 0, Sides = 1, Above = 2, Below = 4 }

/// <param name="Normal">Of the surface, towards the character.</param>
/// <param name="Direction">Direction in which the character moved; zero if the collider pushed the character.</param>
public readonly record struct ControllerHit(Collider Collider, Vector3 Point, Vector3 Normal, Vector3 Direction);

/// <summary>For components on a character's object that want to know what it touches.</summary>
public interface IControllerHooks
{
    void OnControllerHit(in ControllerHit hit);
}

/// <summary>
/// Kinematic character: an upright capsule that the game moves, along walls, up slopes and over low steps. No force acts on it, not even
/// gravity. It does not stop rigid bodies: none can rest on it, and a body that runs into the character pushes it aside. The character
/// collides with the layers that collide with its own, but not with other colliders of the rigid body to which it belongs.
/// </summary>
public sealed partial class CharacterController : Collider
{
    private RoundShape? _shape;

    /// <summary>The steepest ground that the character walks up, in degrees.</summary>
    public float SlopeLimit = 45;

    /// <summary>The highest step that the character walks up, in metres.</summary>
    public float StepOffset = 0.3f;

    /// <summary>Distance in metres that the character keeps from all obstacles, so that moves seldom begin in contact.</summary>
    public float SkinWidth = 0.02f;

    [Stored]
    public Vector3 Center
    {
        get;
        set { field = value; ShapeChanged(); }
    }

    [Stored]
    public float Radius
    {
        get;
        set { field = value; ShapeChanged(); }
    } = 0.5f;

    /// <summary>Height of the capsule in metres, with both caps.</summary>
    [Stored]
    public float Height
    {
        get;
        set { field = value; ShapeChanged(); }
    } = 2;

    /// <summary>Whether the last move ended on ground on which the character can stand.</summary>
    public bool IsGrounded { get; private set; }

    /// <summary>
    /// Velocity of the last move: the distance that the character covered, by the time of the frame. Being pushed does not count.
    /// </summary>
    public Vector3 Velocity { get; private set; }

    internal override bool IsStatic => false;

    /// <summary>Vector from the capsule's middle to the centre of its upper cap.</summary>
    private Vector3 HalfAxis => new(0, MathF.Max(0, Height / 2 - Radius), 0);

    /// <summary>
    /// Moves sideways first, then up or down. A character on the ground follows it downhill, unless the move leads upwards.
    /// </summary>
    public CollisionFlags Move(Vector3 displacement)
    {
        if (!float.IsFinite(displacement.LengthSquared()))
            throw new ArgumentException($"A character cannot move by {displacement}.");
        if (!IsWorking)
            return CollisionFlags.None;

        Vector3 start = Transform.Position + Transform.DirectionToWorld(Center), sideways = displacement with { Y = 0 };
        _touched.Clear();
        _nearBounds = Bounds.Empty;
        Queries!.FlushChanges();
        Vector3 freed = Depenetrate(start), at = freed;
        CollisionFlags flags = Walk(ref at, sideways) | MoveVertically(ref at, displacement.Y);

        float downhill = IsGrounded ? sideways.Length() * MathF.Tan(MathF.Min(SlopeLimit, MaxDescentSlope) * Turn.ToRadians) : 0;
        IsGrounded = displacement.Y <= 0 && (TrySnapToGround(ref at, downhill + SkinWidth) || flags.HasFlag(CollisionFlags.Below));

        Transform.Position += at - start;
        Velocity = GameTime.Delta > 0 ? (at - freed) / GameTime.Delta : Vector3.Zero;
        TellHooks();
        return IsGrounded ? flags | CollisionFlags.Below : flags;
    }

    internal override ColliderShape FitShape(in Matrix4x4 objectToWorld, out Matrix4x4 shapeToWorld)
    {
        RoundShape.TakeScale(objectToWorld, Center, out shapeToWorld);
        return RoundShape.Fit(ref _shape, Radius, HalfAxis);
    }

    private void TellHooks()
    {
        // Loop by index: a hook may add or remove components, and move the character again.
        for (int i = 0; i < Object.Components.Count; i++)
        {
            for (int k = 0; k < _touched.Count && Object.Components[i] is IControllerHooks hooks and SceneComponent { IsWorking: true }; k++)
                hooks.OnControllerHit(_touched[k]);
        }
    }
}
