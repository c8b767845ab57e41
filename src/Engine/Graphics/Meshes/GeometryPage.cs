namespace Vantrel.Engine;

/// <summary>A vertex and an index buffer that many meshes can share, so that one call can draw several of them.</summary>
internal sealed class GeometryPage : IDisposable
{
    private readonly RangeAllocator _vertexRanges;
    private readonly RangeAllocator _indexRanges;

    public GeometryPage(GraphicsDevice device, int vertices, int indices, string name, bool hasSkins)
    {
        Skins = hasSkins ? device.CreateBuffer(vertices * SkinVertex.Bytes, BufferUse.Vertices, name + " skins") : null;
        Vertices = device.CreateBuffer(vertices * 32, BufferUse.Vertices, name + " vertices");
        Indices = device.CreateBuffer(indices * sizeof(int), BufferUse.Indices, name + " indices");
        _vertexRanges = new RangeAllocator(vertices);
        _indexRanges = new RangeAllocator(indices);
    }

    public GpuBuffer Vertices { get; }
    public GpuBuffer Indices { get; }

    /// <summary>Bones and weights of the vertices; null unless the page is for skinned meshes.</summary>
    public GpuBuffer? Skins { get; }

    public bool TryTake(int vertices, int indices, out int firstVertex, out int firstIndex)
    {
        firstIndex = -1;
        firstVertex = _vertexRanges.Allocate(vertices);
        if (firstVertex < 0)
            return false;

        firstIndex = _indexRanges.Allocate(indices);
        if (firstIndex >= 0)
            return true;

        _vertexRanges.Return(firstVertex, vertices);
        return false;
    }

    public void Return(int firstVertex, int vertices, int firstIndex, int indices)
    {
        _vertexRanges.Return(firstVertex, vertices);
        _indexRanges.Return(firstIndex, indices);
    }

    public void Dispose()
    {
        Vertices.Dispose();
        Indices.Dispose();
        Skins?.Dispose();
    }
}
