namespace Vantrel.Engine;

/// <summary>Normals for meshes that come without.</summary>
public static class MeshNormals
{
    /// <summary>Each corner faces as the triangles around it do, the large ones counting for more.</summary>
    public static Vector3[] Smooth(ReadOnlySpan<Vector3> corners, ReadOnlySpan<int> triangles)
    {
        var normals = new Vector3[corners.Length];
        for (int i = 0; i + 2 < triangles.Length; i += 3)
        {
            (int a, int b, int c) = (triangles[i], triangles[i + 1], triangles[i + 2]);
            Vector3 face = Vector3.Cross(corners[b] - corners[a], corners[c] - corners[a]);
            normals[a] += face;
            normals[b] += face;
            normals[c] += face;
        }

        foreach (ref Vector3 normal in normals.AsSpan())
            normal = normal.LengthSquared() > 0 ? Vector3.Normalize(normal) : Vector3.UnitY;
        return normals;
    }
}
