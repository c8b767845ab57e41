namespace Vantrel.Engine;

/// <summary>
/// Vertex layout of a <see cref="PolyMesh"/>: the vertices for its corners, and which of them share a normal. It stays valid while corners
/// only move, as in a drag.
/// </summary>
public sealed class PolySurface
{
    /// <summary>Cost factor: the mesh takes memory for one design alone, while the game's own parts share theirs.</summary>
    private const int Weight = 3;

    private readonly PolyMesh _source;
    private readonly PolyFace[] _faces;

    /// <summary>For each vertex its position in the source, and the normal that it shares.</summary>
    private readonly int[] _positionOf, _normalOf;
    private readonly int[] _firstCorner;
    private readonly int[] _indices;
    private readonly SubMesh[] _subMeshes;
    private readonly Vector3[] _normals;

    public PolySurface(PolyMesh source)
    {
        _source = source;
        _faces = [.. source.Faces.OrderBy(static face => face.SubMesh)];
        _firstCorner = new int[_faces.Length + 1];
        var corners = new OrderedDictionary<(int Face, int Position), int>();
        var normals = new Dictionary<(int Place, int Group), int>();
        List<int> indices = [];
        List<SubMesh> parts = [];
        int count = 0;
        for (int number = 0; number < _faces.Length; number++)
        {
            PolyFace face = _faces[number];
            _firstCorner[number] = corners.Count;
            int flat = face.SmoothingGroup == 0 ? count++ : -1;
            while (parts.Count <= face.SubMesh)
                parts.Add(new SubMesh(indices.Count, 0));
            parts[face.SubMesh] = parts[face.SubMesh] with { Count = parts[face.SubMesh].Count + face.Indexes.Length };
            foreach (int position in face.Indexes)
            {
                int normal = flat;
                if (flat < 0 && !normals.TryGetValue((source.WeldedIndices[position], face.SmoothingGroup), out normal))
                    normals.Add((source.WeldedIndices[position], face.SmoothingGroup), normal = count++);
                corners.TryAdd((number, position), normal, out int corner);
                indices.Add(corner);
            }
        }

        _firstCorner[^1] = corners.Count;
        (_positionOf, _normalOf) = ([.. corners.Keys.Select(static corner => corner.Position)], [.. corners.Values]);
        (_indices, _subMeshes, _normals) = ([.. indices], parts.Count == 0 ? [new SubMesh(0, 0)] : [.. parts], new Vector3[count]);
    }

    /// <summary>Creates a mesh that never changes.</summary>
    public Mesh ToMesh()
    {
        int count = _positionOf.Length;
        (Vector3[] positions, Vector3[] normals, Vector4[] tangents, Vector2[] uv) = (new Vector3[count], new Vector3[count], new Vector4[count], new Vector2[count]);
        Write(positions, normals, tangents, uv);
        return new Mesh(positions, _indices) { Normals = normals, Tangents = tangents, Uv = uv, SubMeshes = _subMeshes, CostFactor = Weight };
    }

    /// <summary>Creates a mesh to show while corners move; <see cref="Refresh"/> updates it.</summary>
    public DynamicMesh ToDynamicMesh()
    {
        var mesh = new DynamicMesh(_positionOf.Length, _indices.Length) { SubMeshes = [.. _subMeshes] };
        _indices.CopyTo(mesh.Indices, 0);
        Refresh(mesh);
        return mesh;
    }

    /// <param name="mesh">Made by <see cref="ToDynamicMesh"/>.</param>
    public void Refresh(DynamicMesh mesh)
    {
        Write(mesh.Positions, mesh.Normals, mesh.Tangents, mesh.Uv);
        mesh.VerticesChanged(0, mesh.Positions.Length);
        mesh.SetBounds(Bounds.Of(mesh.Positions));
    }

    private void Write(Vector3[] positions, Vector3[] normals, Vector4[] tangents, Vector2[] uv)
    {
        for (int i = 0; i < positions.Length; i++)
            positions[i] = _source.Positions[_positionOf[i]];

        Array.Clear(_normals);
        int at = 0;
        for (int number = 0; number < _faces.Length; number++)
        {
            Vector3 facing = Vector3.Zero;
            for (int end = at + _faces[number].Indexes.Length; at < end; at += 3)
            {
                (int a, int b, int c) = (_indices[at], _indices[at + 1], _indices[at + 2]);
                facing += Vector3.Cross(positions[b] - positions[a], positions[c] - positions[a]);
            }

            // The texture lies flat on each face, upright as far as that can be.
            Quaternion turn = Turn.Look(facing);
            Vector3 right = -Vector3.Transform(Vector3.UnitX, turn), up = Vector3.Transform(Vector3.UnitY, turn);
            for (int i = _firstCorner[number]; i < _firstCorner[number + 1]; i++)
            {
                uv[i] = new Vector2(Vector3.Dot(positions[i], right), Vector3.Dot(positions[i], up)) * _faces[number].UvScale;
                tangents[i] = new Vector4(right, -1);
                _normals[_normalOf[i]] += facing;
            }
        }

        for (int i = 0; i < normals.Length; i++)
        {
            Vector3 normal = _normals[_normalOf[i]];
            normals[i] = normal.LengthSquared() > 0 ? Vector3.Normalize(normal) : Vector3.UnitY;
        }
    }
}
