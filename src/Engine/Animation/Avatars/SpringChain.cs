namespace Vantrel.Engine;

/// <summary>Spring bones that share their colliders, such as those of a lock of hair or a cable.</summary>
public sealed class SpringChain
{
    /// <summary>The bones. Each is listed after the bone that it hangs on.</summary>
    public List<SpringBone> Joints = [];

    public List<SpringCollider> Colliders = [];

    /// <summary>Movement of this node does not swing the bones. Without a node, every movement in the world does.</summary>
    public Transform? Center;
}

public sealed class SpringBone
{
    public Transform? Node;

    /// <summary>End of the bone, in the bone's own space.</summary>
    public Vector3 Tail;

    /// <summary>How strongly the bone is pulled back to the direction in which it was made.</summary>
    public float Stiffness = 1;

    /// <summary>Fraction of its speed that the bone loses in a sixtieth of a second.</summary>
    public float Drag = 0.5f;

    /// <summary>In world space.</summary>
    public Vector3 Gravity;

    /// <summary>Distance that the end of the bone keeps from colliders.</summary>
    public float Radius;
}

/// <summary>A part of the body that springs do not swing into: a ball, or a capsule if its two ends differ.</summary>
public sealed class SpringCollider
{
    public Transform? Node;
    public Vector3 Start, End;
    public float Radius;
}
