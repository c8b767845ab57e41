using System.Buffers;

namespace Vantrel.Engine;

/// <summary>
/// A mesh that code rewrites while it is drawn, such as track marks and wakes. Its arrays are allocated once, at their full
/// length. Write into them, report the changed range, and set the number of indices.
/// </summary>
public sealed class DynamicMesh : Mesh
{
    private DirtyRange _vertices;
    private DirtyRange _indices;

    /// <param name="vertices">Greatest number of vertices.</param>
    /// <param name="indices">Greatest number of indices, three for each triangle.</param>
    public DynamicMesh(int vertices, int indices) : base(new Vector3[vertices], new int[indices])
    {
        Normals = new Vector3[vertices];
        Tangents = new Vector4[vertices];
        Uv = new Vector2[vertices];
        Colors = new Color[vertices];
        SubMeshes = [new SubMesh(0, 0)];
        _bounds = Bounds.Empty;
        Array.Fill(Normals, Vector3.UnitY);
        Array.Fill(Colors, Color.White);
    }

    /// <summary>Raised when the bounds have been set.</summary>
    internal event Action? Reshaped;

    /// <summary>Number of indices in the first sub-mesh.</summary>
    public int IndexCount
    {
        get => SubMeshes[0].Count;
        set => SubMeshes[0] = new SubMesh(0, Math.Clamp(value, 0, Indices.Length));
    }

    internal bool HasChanges => _vertices.Count > 0 || _indices.Count > 0;

    /// <summary>Must be called after writing to positions, normals and the like.</summary>
    public void VerticesChanged(int first, int count) => _vertices = _vertices.With(first, count);

    /// <summary>Must be called after writing to the indices.</summary>
    public void IndicesChanged(int first, int count) => _indices = _indices.With(first, count);

    /// <summary>Sets the bounds for culling. They need not fit tightly.</summary>
    public void SetBounds(in Bounds bounds)
    {
        _bounds = bounds;
        Reshaped?.Invoke();
    }

    /// <summary>Uploads the changes. Called when the mesh is about to be drawn, so invisible meshes upload no changes.</summary>
    internal void SendChanges(MeshResource resource)
    {
        if (_vertices.Count > 0)
        {
            MeshVertex[] packed = ArrayPool<MeshVertex>.Shared.Rent(_vertices.Count);
            MeshUpload.Pack(this, _vertices.First, packed.AsSpan(0, _vertices.Count));
            resource.Page.Vertices.Write<MeshVertex>((resource.FirstVertex + _vertices.First) * 32, packed.AsSpan(0, _vertices.Count));
            ArrayPool<MeshVertex>.Shared.Return(packed);
        }

        if (_indices.Count > 0)
            resource.Page.Indices.Write<int>((resource.FirstIndex + _indices.First) * sizeof(int), Indices.AsSpan(_indices.First, _indices.Count));
        (_vertices, _indices) = (default, default);
    }

    private readonly record struct DirtyRange(int First, int Count)
    {
        public DirtyRange With(int first, int count)
        {
            if (Count == 0)
                return new DirtyRange(first, count);

            int start = Math.Min(First, first);
            return new DirtyRange(start, Math.Max(First + Count, first + count) - start);
        }
    }
}
