namespace Vantrel.ContentBuilder;

/// <summary>Turns models in the making into the engine's meshes.</summary>
public static class MeshMaker
{
    private readonly record struct Corner(Vector3 Position, Vector3 Normal, Vector2 Uv);

    /// <param name="place">UV of a vertex.</param>
    /// <param name="pose">From the model's space into that of the node that will carry the mesh.</param>
    /// <returns>Null when nothing is left of the model at this level of detail.</returns>
    public static Mesh? Make(string name, ChartMesh model, int level, Func<Vertex, Vector2> place, Matrix4x4 pose)
    {
        List<int> triangles = model.Levels[level];
        if (triangles.Count == 0)
            return null;

        var numbers = new Dictionary<Corner, int>();
        var corners = new List<Corner>();
        int[] indices = new int[triangles.Count];
        for (int i = 0; i < indices.Length; i++)
        {
            Vertex vertex = model.Vertices[triangles[i]];
            var corner = new Corner(
                Vector3.Transform(vertex.Position, pose), Vector3.Normalize(Vector3.TransformNormal(vertex.Normal, pose)), place(vertex));
            if (!numbers.TryGetValue(corner, out indices[i]))
            {
                numbers.Add(corner, indices[i] = corners.Count);
                corners.Add(corner);
            }
        }

        return new Mesh([.. corners.Select(corner => corner.Position)], indices)
        {
            Name = name,
            Normals = [.. corners.Select(corner => corner.Normal)],
            Uv = [.. corners.Select(corner => corner.Uv)],
            Tangents = Tangents(corners, indices)
        };
    }

    /// <summary>A mesh without texture coordinates, such as an armour plate or a collider.</summary>
    public static Mesh Make(string name, IEnumerable<IReadOnlyList<Vector3>> faces, Matrix4x4 pose)
    {
        var positions = new List<Vector3>();
        var normals = new List<Vector3>();
        var indices = new List<int>();
        foreach (IReadOnlyList<Vector3> face in faces)
        {
            int first = positions.Count;
            positions.AddRange(face.Select(point => Vector3.Transform(point, pose)));
            Vector3 normal = Vector3.Normalize(Vector3.Cross(positions[first + 1] - positions[first], positions[first + 2] - positions[first]));
            normals.AddRange(face.Select(_ => normal));
            for (int i = 2; i < face.Count; i++)
                indices.AddRange([first, first + i - 1, first + i]);
        }

        return new Mesh([.. positions], [.. indices]) { Name = name, Normals = [.. normals] };
    }

    /// <summary>Tangents along U. W is the handedness: on which side of the tangent V runs.</summary>
    private static Vector4[] Tangents(List<Corner> corners, int[] indices)
    {
        var alongU = new Vector3[corners.Count];
        var alongV = new Vector3[corners.Count];
        for (int i = 0; i < indices.Length; i += 3)
        {
            Corner a = corners[indices[i]], b = corners[indices[i + 1]], c = corners[indices[i + 2]];
            Vector3 edge1 = b.Position - a.Position, edge2 = c.Position - a.Position;
            Vector2 place1 = b.Uv - a.Uv, place2 = c.Uv - a.Uv;

            // The tangent is not divided by the triangle's area in the texture, since large triangles should count more.
            float side = Sign(place1.X * place2.Y - place1.Y * place2.X);
            Vector3 u = (edge1 * place2.Y - edge2 * place1.Y) * side, v = (edge2 * place1.X - edge1 * place2.X) * side;
            for (int k = 0; k < 3; k++)
            {
                alongU[indices[i + k]] += u;
                alongV[indices[i + k]] += v;
            }
        }

        return [.. corners.Select((corner, i) =>
        {
            Vector3 flat = alongU[i] - corner.Normal * Vector3.Dot(alongU[i], corner.Normal);
            Vector3 tangent = flat.LengthSquared() > 1e-16f ? Vector3.Normalize(flat) : Matrices.Along(corner.Normal).Right;
            float side = Vector3.Dot(Vector3.Cross(corner.Normal, tangent), alongV[i]) < 0 ? -1 : 1;
            return new Vector4(tangent, side);
        })];
    }
}
