namespace Vantrel.Core;

/// <summary>Box projection of a texture: each triangle is mapped from the side of the box that it faces most.</summary>
public static class UVMapper
{
    private const float MinLength = 1e-5f;

    public static Vector3 TriangleNormal(Vector3 a, Vector3 b, Vector3 c) =>
        Vector3.Cross(b - a, c - a) is var normal && normal.Length() > MinLength ? Vector3.Normalize(normal) : Vector3.Zero;

    /// <summary>The side of the box that a normal faces most: 1, 2 or 3 for X, Y or Z, negative for the opposite side.</summary>
    public static int GetBoxDir(Vector3 normal)
    {
        Vector3 size = Vector3.Abs(normal);
        int axis = size.X > size.Y && size.X > size.Z ? 0 : size.Y > size.Z ? 1 : 2;
        return normal[axis] < 0 ? -(axis + 1) : axis + 1;
    }

    public static Vector2 GetBoxUV(int direction, Vector3 vertex)
    {
        float sign = direction < 0 ? -1 : 1;
        return Math.Abs(direction) switch
        {
            1 => new Vector2(sign * vertex.Z, vertex.Y),
            2 => new Vector2(vertex.X, sign * vertex.Z),
            _ => new Vector2(-sign * vertex.X, vertex.Y)
        };
    }

    /// <summary>A copy of the mesh with new texture coordinates. Vertices that belong to several sides are split; the mesh needs normals.</summary>
    /// <param name="transform">The mesh's transform, since the box is aligned with the world's axes.</param>
    /// <param name="scale">Repeats of the texture per metre.</param>
    public static Mesh BoxUV(Mesh mesh, Transform transform, float scale)
    {
        Vector3[] world = Array.ConvertAll(mesh.Positions, transform.ToWorld);
        var corners = new OrderedDictionary<(int Old, int Direction), Vector2>();
        int[] indices = new int[mesh.Indices.Length];
        for (int first = 0; first + 2 < indices.Length; first += 3)
        {
            ReadOnlySpan<int> triangle = mesh.Indices.AsSpan(first, 3);
            int direction = GetBoxDir(TriangleNormal(world[triangle[0]], world[triangle[1]], world[triangle[2]]));
            for (int i = 0; i < 3; i++)
                corners.TryAdd((triangle[i], direction), GetBoxUV(direction, world[triangle[i]]) * scale, out indices[first + i]);
        }

        return new Mesh([.. corners.Keys.Select(corner => mesh.Positions[corner.Old])], indices)
        {
            Name = mesh.Name,
            Normals = [.. corners.Keys.Select(corner => mesh.Normals[corner.Old])],
            Uv = [.. corners.Values],
            SubMeshes = mesh.SubMeshes
        };
    }
}
