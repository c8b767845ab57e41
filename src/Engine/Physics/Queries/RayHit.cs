namespace Vantrel.Engine;

/// <summary>Where a ray or a moving shape met a collider.</summary>
[LuaApi]
public struct RayHit
{
    public Vector3 Point;

    /// <summary>Of length 1, and always turned against the ray, from behind as from the front.</summary>
    public Vector3 Normal;

    public float Distance;

    /// <summary>0 where a batch has no more hits for its ray.</summary>
    public int ColliderId;

    /// <summary>Null once the collider is gone. Only the scene's thread may ask.</summary>
    public readonly Collider? Collider => Vantrel.Engine.Collider.FromId(ColliderId);
}

/// <summary>One ray of a batch.</summary>
public struct RayCommand
{
    public Vector3 Origin;

    /// <summary>Of length 1.</summary>
    public Vector3 Direction;

    public float Distance;
    public QueryParameters Query;
}
