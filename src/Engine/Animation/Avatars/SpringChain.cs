namespace Vantrel.Engine;

/// <summary>Bones that swing by themselves: a lock of hair, a cable.</summary>
public sealed class SpringChain
{
    /// <summary>Each after the one that it hangs on.</summary>
    public List<SpringBone> Joints = [];

    public List<SpringCollider> Colliders = [];

    /// <summary>The movement of this node is not felt; without one, every movement in the world is.</summary>
    public Transform? Center;
}

public sealed class SpringBone
{
    public Transform? Node;

    /// <summary>Where the bone ends, in its own space.</summary>
    public Vector3 Tail;

    /// <summary>How hard it strives back into the direction in which it was made.</summary>
    public float Stiffness = 1;

    /// <summary>The share of its speed that it loses in a sixtieth of a second.</summary>
    public float Drag = 0.5f;

    /// <summary>In the world.</summary>
    public Vector3 Gravity;

    /// <summary>So far its end stays away from colliders.</summary>
    public float Radius;
}

/// <summary>A part of the body that springs do not swing into: a ball, or a capsule if its two ends differ.</summary>
public sealed class SpringCollider
{
    public Transform? Node;
    public Vector3 Start, End;
    public float Radius;
}
