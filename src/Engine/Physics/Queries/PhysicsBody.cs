namespace Vantrel.Engine;

/// <summary>What colliders need to know of the body that carries them.</summary>
public abstract class PhysicsBody : SceneComponent
{
    /// <summary>
    /// While frames are drawn, a body may stand between its last two simulated poses. Queries see simulated poses only:
    /// this matrix takes a drawn place back to the simulated one. Null while both are the same.
    /// </summary>
    internal abstract Matrix4x4? DrawnToSimulated { get; }

    /// <summary>A collider moves with this body from now on.</summary>
    internal abstract void Gain(Collider collider);

    internal abstract void Lose(Collider collider);

    /// <summary>One of its colliders was switched on or off, or has another form.</summary>
    internal abstract void ColliderChanged(Collider collider);
}
