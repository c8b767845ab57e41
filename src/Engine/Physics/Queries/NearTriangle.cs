namespace Vantrel.Engine;

/// <summary>A piece of fixed ground or wall near a moving body, in the world. Its front is the side that <see cref="Normal"/> points to.</summary>
/// <param name="Face">Index within the collider. The solver identifies a lasting contact by it, so it must not change while the collider
/// stays the same.</param>
public readonly record struct NearTriangle(
    Vector3 A, Vector3 B, Vector3 C, Vector3 Normal, Collider Collider, TriangleEdges InternalEdges, int Face)
{
    /// <summary>
    /// Whether the edge nearest to a point counts as internal, like one between level faces. Shallow contacts there push along the face's
    /// normal; otherwise hulls would catch on the seams of flat ground (ghost collisions).
    /// </summary>
    public bool IsInternalEdgeAt(Vector3 point)
    {
        float ab = DistanceSquared(point, A, B);
        float bc = DistanceSquared(point, B, C);
        float ca = DistanceSquared(point, C, A);
        TriangleEdges nearest = ab <= bc && ab <= ca ? TriangleEdges.AB : bc <= ca ? TriangleEdges.BC : TriangleEdges.CA;
        return (InternalEdges & nearest) != 0;
    }

    private static float DistanceSquared(Vector3 point, Vector3 from, Vector3 to)
    {
        Vector3 edge = to - from;
        float fraction = Math.Clamp(Vector3.Dot(point - from, edge) / edge.LengthSquared(), 0, 1);
        return Vector3.DistanceSquared(point, from + edge * fraction);
    }
}

[Flags]
public enum TriangleEdges : byte { None = 0, AB = 1, BC = 2, CA = 4, All = 7 }
