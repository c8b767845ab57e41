namespace Vantrel.Engine;

/// <summary>Where a ray or a moving shape has hit a collider.</summary>
[LuaApi]
public struct RayHit
{
    public Vector3 Point;

    /// <summary>
    /// Normal of the hit, of length 1. It points against the ray, even if the ray has hit the back of the surface.
    /// </summary>
    public Vector3 Normal;

    public float Distance;

    /// <summary>Id of the collider that was hit. When many rays are cast together, 0 means that the ray has no more hits.</summary>
    public int ColliderId;

    /// <summary>The collider that was hit; null if there is none now. Only the scene's thread may read this.</summary>
    public readonly Collider? Collider => Vantrel.Engine.Collider.FromId(ColliderId);
}

/// <summary>One ray of a batch.</summary>
public struct RayCommand
{
    public Vector3 Origin;

    /// <summary>Direction of the ray, with length 1.</summary>
    public Vector3 Direction;

    public float Distance;
    public QueryParameters Query;
}
