namespace Vantrel.Engine;

/// <summary>A baked navigation mesh. Triangles face up; neighbours share the corners between them.</summary>
/// <param name="Indices">Three for each triangle.</param>
/// <param name="Areas">One of <see cref="NavArea"/> for each triangle.</param>
public sealed record NavMeshData(Vector3[] Vertices, int[] Indices, byte[] Areas)
{
    public int TriangleCount => Areas.Length;
}
