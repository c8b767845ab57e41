namespace Vantrel.Engine;

/// <summary>Finds room for meshes on the graphics card and brings them there.</summary>
internal sealed class MeshArena(GraphicsDevice device) : IDisposable
{
    private const int PageVertices = 2 << 20;
    private const int PageIndices = 6 << 20;
    private const int ArrivesFirst = 10;

    private readonly List<GeometryPage> _pages = [];

    /// <summary>Where the mesh lies. It is sent when it is first asked for.</summary>
    public MeshResource Find(Mesh mesh)
    {
        if (mesh.DeviceData is { } known && known.IsFrom(device))
            return known;

        int vertices = mesh.Positions.Length;
        int indices = mesh.Indices.Length;
        MeshResource resource = Place(Math.Max(1, vertices), Math.Max(1, indices));
        mesh.DeviceData = resource;
        device.Uploads.Add(new MeshUpload(mesh, resource), ArrivesFirst);
        return resource;
    }

    public void Dispose() => _pages.ForEach(static page => page.Dispose());

    private MeshResource Place(int vertices, int indices)
    {
        foreach (GeometryPage page in _pages)
        {
            if (page.TryTake(vertices, indices, out int firstVertex, out int firstIndex))
                return new MeshResource(device, page, firstVertex, vertices, firstIndex, indices);
        }

        _pages.Add(new GeometryPage(device, Math.Max(PageVertices, vertices), Math.Max(PageIndices, indices), $"meshes {_pages.Count}"));
        return Place(vertices, indices);
    }
}
