namespace Vantrel.Engine;

/// <summary>A triangle, usually of a collider. Its front is the side that <see cref="Cross"/> points to.</summary>
/// <param name="Index">Its number within the shape.</param>
/// <param name="CutEdges">Edges made by cutting a larger face: the surface goes on there.</param>
internal readonly record struct Face(Vector3 A, Vector3 B, Vector3 C, int Index, TriangleEdges CutEdges = TriangleEdges.None)
{
    /// <summary>Vector along the normal. Its length is twice the triangle's area.</summary>
    public Vector3 Cross => Vector3.Cross(B - A, C - A);

    public Bounds Bounds => new(Vector3.Min(A, Vector3.Min(B, C)), Vector3.Max(A, Vector3.Max(B, C)));

    /// <param name="isMirrored">Whether the matrix mirrors the triangle. The corners then run the other way, so that the front stays the
    /// front.</param>
    public Face Moved(in Matrix4x4 matrix, bool isMirrored)
    {
        Vector3 a = Vector3.Transform(A, matrix);
        Vector3 b = Vector3.Transform(B, matrix);
        Vector3 c = Vector3.Transform(C, matrix);
        return isMirrored ? new Face(a, c, b, Index, Mirrored(CutEdges)) : new Face(a, b, c, Index, CutEdges);
    }

    /// <summary>Converts edges for a triangle whose corners B and C have changed places.</summary>
    public static TriangleEdges Mirrored(TriangleEdges edges) =>
        edges & TriangleEdges.BC |
        ((edges & TriangleEdges.AB) != 0 ? TriangleEdges.CA : 0) |
        ((edges & TriangleEdges.CA) != 0 ? TriangleEdges.AB : 0);
}
