namespace Vantrel.Engine;

/// <summary>One place where two colliders touch. The normal points away from the other collider.</summary>
public readonly record struct ContactPoint(Vector3 Point, Vector3 Normal, float Depth);

/// <summary>Contact of a body with another one or with ground, as the hooks get it. Valid until the hook returns.</summary>
public sealed class Collision
{
    private readonly List<ContactPoint> _contacts = new(8);

    /// <summary>Collider on the other side.</summary>
    public Collider Collider { get; private set; } = null!;

    /// <summary>The body of the other side; null for fixed ground.</summary>
    public RigidBody? Body { get; private set; }

    /// <summary>The collider on this side.</summary>
    public Collider Own { get; private set; } = null!;

    /// <summary>Velocity of the other side relative to this one before the step resolved the contact; zero once the contact has ended.</summary>
    public Vector3 RelativeVelocity { get; private set; }

    /// <summary>The points of contact, the deepest first; empty once the contact has ended.</summary>
    public IReadOnlyList<ContactPoint> Contacts => _contacts;

    internal void Fill(Collider own, Collider other, RigidBody? body, Vector3 relativeVelocity)
    {
        Own = own;
        Collider = other;
        Body = body;
        RelativeVelocity = relativeVelocity;
        _contacts.Clear();
    }

    /// <summary>Drops all references after the hooks: one to the last ground collider would keep a whole map in memory.</summary>
    internal void Clear() => Fill(null!, null!, null, Vector3.Zero);

    internal void Add(in ContactPoint contact) => _contacts.Add(contact);
}

/// <summary>For components that want to know what the body on their object touches.</summary>
public interface ICollisionHooks
{
    void OnCollisionEnter(Collision collision) { }

    /// <summary>Called in each later step in which the two sides still touch, unless their bodies sleep.</summary>
    void OnCollisionStay(Collision collision) { }

    void OnCollisionExit(Collision collision) { }
}
