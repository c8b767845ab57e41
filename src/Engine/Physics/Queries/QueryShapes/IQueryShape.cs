namespace Vantrel.Engine;

/// <summary>Where a probe first touches something on its way.</summary>
internal struct SweepHit
{
    public float Distance;
    public Vector3 Point;

    /// <summary>Of the thing that was met, against the probe.</summary>
    public Vector3 Normal;
}

/// <summary>
/// A solid form that is moved through the scene, or held into it to see what it touches. All calls are in the world's space.
/// "Leaving" things are no hits: a shell that bounces off a plate still touches it when its next sweep begins.
/// </summary>
internal interface IQueryShape
{
    Vector3 Center { get; }

    /// <summary>From the centre to the sides of the box around it.</summary>
    Vector3 Extents { get; }

    bool OverlapsFace(in Face face);

    /// <summary>Whether it touches a ball or capsule.</summary>
    bool OverlapsCapsule(Vector3 a, Vector3 b, float radius);

    /// <summary>Finds the first contact with a triangle if it is nearer than the one in <paramref name="hit"/>.</summary>
    /// <param name="includeBackFaces">Counts faces from behind, and those that it touches and leaves.</param>
    bool SweepFace(in Face face, Vector3 dir, bool includeBackFaces, ref SweepHit hit);

    bool SweepCapsule(Vector3 a, Vector3 b, float radius, Vector3 dir, ref SweepHit hit);
}
