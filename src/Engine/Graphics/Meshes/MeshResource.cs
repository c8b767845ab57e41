namespace Vantrel.Engine;

/// <summary>A mesh's ranges in a page.</summary>
internal sealed class MeshResource(GraphicsDevice device, GeometryPage page, int firstVertex, int vertices, int firstIndex, int indices)
    : DeviceResource(device, owner: null)
{
    public GeometryPage Page => page;
    public int FirstVertex => firstVertex;
    public int FirstIndex => firstIndex;

    /// <summary>False until the vertices are uploaded; the mesh is not drawn before.</summary>
    public bool IsReady { get; set; }

    /// <summary>A mesh that changes while it is drawn, and therefore has the page for itself.</summary>
    public DynamicMesh? Rewritten { get; init; }

    protected override void Free()
    {
        if (Rewritten is null)
            page.Return(firstVertex, vertices, firstIndex, indices);
        else
            page.Dispose();
    }
}
