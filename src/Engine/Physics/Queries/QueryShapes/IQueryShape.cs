namespace Vantrel.Engine;

/// <summary>First contact of a swept query shape.</summary>
internal struct SweepHit
{
    public float Distance;
    public Vector3 Point;

    /// <summary>Normal of the contact, pointing towards the query shape.</summary>
    public Vector3 Normal;
}

/// <summary>
/// Convex shape that is swept through the scene or tested for overlaps, in world space. Things that it moves away from are seldom hits: a shell
/// that bounces off a plate still touches it when its next sweep begins.
/// </summary>
internal interface IQueryShape
{
    Vector3 Center { get; }

    /// <summary>Half the size of the axis-aligned box around the shape.</summary>
    Vector3 Extents { get; }

    bool OverlapsFace(in Face face);

    /// <summary>Whether the shape touches a ball or capsule.</summary>
    bool OverlapsCapsule(Vector3 a, Vector3 b, float radius);

    /// <summary>Finds the first contact with a triangle if it is nearer than the one in <paramref name="hit"/>.</summary>
    /// <param name="includeBackFaces">Also counts faces hit from behind, and those that the shape touches and leaves.</param>
    bool SweepFace(in Face face, Vector3 dir, bool includeBackFaces, ref SweepHit hit);

    bool SweepCapsule(Vector3 a, Vector3 b, float radius, Vector3 dir, ref SweepHit hit);
}
