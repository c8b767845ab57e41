namespace Vantrel.Engine;

/// <summary>
/// Collision shape in its own space, without the collider's pose. Its methods take rays and sweeps in that space. Their directions are
/// not normalised there, so distances need no conversion.
/// </summary>
internal abstract class ColliderShape
{
    public abstract Bounds Bounds { get; }

    // Hot path, tens of thousands of rays a second. Vectors are passed by reference: on Linux a vector passed by value is split over two
    // registers, and putting it together again took longer than the rest of a wheel's ray.
    /// <summary>Adds the hits of a ray.</summary>
    /// <param name="tolerance">How far triangles reach past their edges, so that no ray slips through between neighbours.</param>
    public abstract void Cast(in Vector3 from, in Vector3 dir, float tolerance, ref HitList hits);

    /// <summary>Adds every triangle near a sweep, and perhaps some others.</summary>
    public abstract void CollectFaces(in SweptBox sweep, float distance, List<Face> into);

    /// <summary>For solid shapes: whether a point lies inside.</summary>
    public virtual bool Contains(Vector3 point) => false;

    /// <summary>The edges of a face that count as internal, besides cut ones; see <see cref="NearTriangle.IsInternalEdgeAt"/>.</summary>
    public virtual TriangleEdges GetInternalEdges(int face) => TriangleEdges.None;
}
