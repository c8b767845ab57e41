namespace Vantrel.Engine;

/// <summary>Computes the normals and tangents of meshes.</summary>
public static class MeshNormals
{
    /// <summary>Smooth normals: the mean of the triangles around each vertex, weighted by their area.</summary>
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

    /// <summary>
    /// Tangents for normal maps, after Lengyel: the direction in which U grows at each vertex. W is the handedness, the side on which V
    /// grows.
    /// </summary>
    public static Vector4[] Tangents(ReadOnlySpan<Vector3> corners, ReadOnlySpan<Vector3> normals, ReadOnlySpan<Vector2> uv, ReadOnlySpan<int> triangles)
    {
        var ways = new (Vector3 U, Vector3 V)[corners.Length];
        for (int i = 0; i + 2 < triangles.Length; i += 3)
        {
            (int a, int b, int c) = (triangles[i], triangles[i + 1], triangles[i + 2]);
            (Vector3 toB, Vector3 toC, Vector2 uvB, Vector2 uvC) = (corners[b] - corners[a], corners[c] - corners[a], uv[b] - uv[a], uv[c] - uv[a]);
            float side = uvB.X * uvC.Y < uvC.X * uvB.Y ? -1 : 1;
            foreach (int corner in triangles.Slice(i, 3))
            {
                ways[corner].U += (toB * uvC.Y - toC * uvB.Y) * side;
                ways[corner].V += (toC * uvB.X - toB * uvC.X) * side;
            }
        }

        var tangents = new Vector4[corners.Length];
        for (int i = 0; i < tangents.Length; i++)
        {
            if (ways[i].U.LengthSquared() > 0)
                tangents[i] = new Vector4(Vector3.Normalize(ways[i].U), Vector3.Dot(Vector3.Cross(normals[i], ways[i].U), ways[i].V) < 0 ? -1 : 1);
        }

        return tangents;
    }
}
